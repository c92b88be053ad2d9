/*
 * Sets a word picture and a digit label side by side and sizes the node to both.
 */
#include "widgets/arena/ability_num.h"

#include "base/text.h"
#include "widgets/gui_creator.h"

namespace zaro {

void AbilityNum::ctor(int64_t ability, const std::string& word) {
  constexpr float glyph = 16, height = 30;
  setAnchor(0.5f, 0.5f);
  word_ = createSprite(g_load_ui + word, 0, height / 2, {0, 0.5f});
  addChild(word_);
  number_ = add_label_atlas("", g_load_ui + "arena_ability_Num.png", word_->width() + 2, 0, glyph, height, '0', this);
  number_->setAnchor(0, 0);
  setAbility(ability);
}

void AbilityNum::setAbility(int64_t ability) {
  number_->setText(toText(ability));
  // The digits change the width, so it is measured after the text is set; otherwise the middle
  // would be off.
  setContentSize({number_->x() + number_->width(), number_->height()});
}

}  // namespace zaro
