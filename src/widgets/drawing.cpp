#include "widgets/drawing.h"

#include <algorithm>
#include <map>

#include "engine/clip.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/sprite.h"
#include "services/game_manager.h"

namespace zaro {

MMShader::MMShader(const std::string& name, const std::string& vertexFile, const std::string& fragmentFile) {
  static std::map<std::string, Weak<ShaderProgram>> programs;
  auto& known = programs[name];
  if (known) {
    program_ = known.get();
    return;
  }
  auto source = [](const std::string& file) { return file.empty() ? "" : engine().files().read(file).value_or(""); };
  program_ = make<ShaderProgram>(source(vertexFile), source(fragmentFile));
  known = program_;
}

void DrawNode::ctor(Node& target, Size size) {
  setContentSize(size);
  auto picture = make<Sprite>(RenderTexture::capture(target, size));
  picture->setAnchor(0, 0);
  addChild(picture);
}

void MMCamara2D::focusAt(Vec2 point) const {
  if (!target_) return;
  auto start = [](float middle, float from, float size, float window) {
    return std::min(from + size - window, std::max(from, middle - window / 2));
  };
  Size window = g_gameManager->winSize;
  target_->setPosition(-start(point.x, world_.x, world_.width, window.width),
                       -start(point.y, world_.y, world_.height, window.height));
}

}  // namespace zaro
