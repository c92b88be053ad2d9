/*
 * Shares compiled shader programs by name among their users, and copies a node's present look into
 * a child sprite.
 */
#include "widgets/drawing.h"

#include <map>

#include "engine/clip.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/sprite.h"

namespace zaro {

MMShader::MMShader(const std::string& name, const std::string& vertexFile, const std::string& fragmentFile) {
  // The name alone is the key: while a program under it is still in use, the file names passed
  // with it are not looked at.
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

}  // namespace zaro
