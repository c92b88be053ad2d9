/*
 * Chooses the size of the space that screens are laid out in from the window's shape, and fills
 * what the window has left around it. chooseDesign() reads the window once and gives the director
 * a Surroundings node. At each draw the node compares window and design, covers the strips between
 * them with parts of one painting, and draws the edge on the two sides where the gap is wider.
 */
#include "app/design.h"

#include <algorithm>
#include <cmath>

#include "engine/director.h"
#include "engine/engine.h"
#include "engine/renderer.h"
#include "engine/texture.h"
#include "services/config.h"

namespace zaro {
namespace {

// A dim painting behind the screen, and the screen's golden edge: what a longer or squarer window shows beside it.
class Surroundings : public Node {
 protected:
  void draw(Renderer& renderer, const DrawState& state) override {
    if (!painting_) painting_ = engine().textures().load(std::string(g_load_ui) + "surroundings.jpg");
    Size window = engine().windowSize(), design = engine().designSize();
    float left = (window.width - design.width) / 2, low = (window.height - design.height) / 2;
    // Left, right, bottom and top. With a window of 1560 by 720 and a design of 1281 by 720, left
    // is 139.5 and low is 0, so only the first two are drawn.
    for (Rect part : {Rect{0, 0, left, window.height}, Rect{window.width - left, 0, left, window.height},
                      Rect{left, 0, design.width, low}, Rect{left, window.height - low, design.width, low}})
      if (part.width >= 1 && part.height >= 1) drawPainting(renderer, part, window, state);
    drawEdge(renderer, {left, low, design.width, design.height}, left > low, state);
  }

 private:
  void drawPainting(Renderer& renderer, Rect part, Size window, const DrawState& state) {
    if (!painting_) return;
    Size size = painting_->size();
    // The larger ratio covers the window without distortion, and what sticks out is cut evenly on
    // both sides. A painting of 1000 by 500 in a window of 1560 by 720 gets 1.56, not 1.44.
    float scale = std::max(window.width / size.width, window.height / size.height);
    float x = (size.width - window.width / scale) / 2, y = (size.height - window.height / scale) / 2;
    // The picture counts y from its top and the window from its bottom, so the strip's upper edge
    // gives the first row.
    Rect pixels{x + part.x / scale, y + (window.height - part.y - part.height) / scale, part.width / scale,
                part.height / scale};
    renderer.image(*painting_, pixels, part, state);
  }

  static void drawEdge(Renderer& renderer, Rect screen, bool upright, DrawState state) {
    struct Line {
      float from, width;  // counted from the screen outwards
      Color color;
    };
    for (auto [from, width, color] : {Line{0, 2, {20, 14, 10}}, Line{2, 3, {227, 178, 90}}, Line{5, 2, {90, 58, 24}}}) {
      state.red = float(color.r) / 255;
      state.green = float(color.g) / 255;
      state.blue = float(color.b) / 255;
      float out = from + width;
      if (upright) {
        renderer.fill({screen.x - out, screen.y, width, screen.height}, state);
        renderer.fill({screen.x + screen.width + from, screen.y, width, screen.height}, state);
      } else {
        renderer.fill({screen.x, screen.y - out, screen.width, width}, state);
        renderer.fill({screen.x, screen.y + screen.height + from, screen.width, width}, state);
      }
    }
  }

  Ref<Texture> painting_;
};

}  // namespace

void chooseDesign() {
  constexpr float least = 1200, most = 1281, height = 720, photo = 1.5f;
  // A 16:9 window gets 1280 by 720. At 2:1 the width would be 1440 and is held at 1281; at 4:3 it
  // would be 960 and is raised to 1200. A 3:2 window gets 1200 by 800.
  Size window = engine().windowSize();
  float shape = window.width / window.height;
  if (g_config.GAME_IS_KORLU && window.width == 2048 && window.height == 1536) engine().setDesignSize({least, 900});
  else if (std::abs(shape - photo) < 0.01f) engine().setDesignSize({least, least / photo});
  else engine().setDesignSize({std::clamp(std::round(height * shape), least, most), height});
  engine().director().setSurroundings(make<Surroundings>());
}

}  // namespace zaro
