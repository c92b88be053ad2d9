/*
 * Covers the given width with pictures scaled to its height, laid from left to right.
 */
#include "battle/view/copy_bg.h"

#include <algorithm>

#include "base/text.h"
#include "engine/sprite.h"

namespace zaro {

void BattleCopyBg::ctor(const std::string& fightBg, Size size) {
  setContentSize(size);
  auto names = split(fightBg, "|");
  for (float x = 0; x < size.width;) {
    auto picture = make<Sprite>("assets/map/" + names[0] + "/" + names[0] + "_1.jpg");
    // The lower bounds keep a picture without size from dividing by zero, and let x advance so
    // that the loop ends.
    float scale = size.height / std::max(1.f, picture->height()), width = std::max(100.f, picture->width() * scale);
    if (names.size() == 2 && x + width >= size.width)
      picture->setPicture("assets/map/" + names[0] + "/" + names[0] + "_2.jpg");
    picture->setAnchor(0, 0);
    picture->setPosition(x, 0);
    picture->setScale(scale);
    addChild(picture);
    x += width - 1;  // no seam
  }
}

}  // namespace zaro
