/*
 * Lays out a row or column of lit and dark marks and sizes itself to fit them, so that its anchor
 * applies to the whole. Each change of the count rebuilds the marks from the stored style.
 */
#include "widgets/star_panel.h"

#include "widgets/gui_creator.h"

namespace zaro {

void MMStarPanel::ctor(int count, const StarStyle& style) {
  setAnchor(0.5f, 0.5f);
  style_ = style;
  if (style_.light.empty()) style_.light = g_load_ui + "img/img_star_light.png";
  setStar(count);
}

void MMStarPanel::setStar(int count) {
  count_ = std::clamp(count, 0, kMost);
  // Without a dark picture only the lit ones stand: 3 of 5 makes 3 sprites, with a dark one 5. A
  // count above the maximum still shows in full.
  int all = style_.dark.empty() ? count_ : std::max(count_, style_.max);
  for (auto& star : std::exchange(stars_, {})) star->removeFromParent();
  for (int i = 0; i < all; ++i) stars_.push_back(createSprite(i < count_ ? style_.light : style_.dark));
  if (stars_.empty()) return setContentSize({});
  Size one = stars_[0]->contentSize();
  // Five stars 40 wide stand 40 - 2 * 4 = 32 apart, which makes the panel 4 * 32 + 40 = 168 wide.
  float step = style_.step > 0 ? style_.step : one.width - 2 * float(all - 1);  // many stars overlap a little
  float length = step * float(all - 1);
  setContentSize(style_.column ? Size{one.width, one.height + length} : Size{one.width + length, one.height});
  for (int i = 0; i < all; ++i) {
    Vec2 at{one.width / 2, one.height / 2};
    (style_.column ? at.y : at.x) += step * float(i);
    stars_[size_t(i)]->setPosition(at);
    addChild(stars_[size_t(i)]);
  }
}

void StarGroup::ctor(float x, float y, int count, int max, bool showDark) {
  StarStyle style{.light = g_load_ui + "zaro_rolePanelUI/rolePanelStarLight.png"};
  // A count of 0 leaves out the dark stars too, so the group is empty.
  if (showDark && count > 0) {
    style.dark = g_load_ui + "zaro_rolePanelUI/rolePanelStarEmp.png";
    style.max = max;
  }
  MMStarPanel::ctor(count, style);
  // Has to follow the base's ctor, which sets the anchor to the middle.
  setAnchor(0, 0.5f);
  setPosition(x, y);
}

}  // namespace zaro
