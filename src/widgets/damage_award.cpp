/*
 * Shows one line of a reward list: the damage it needs, and a button or a picture for its state.
 * The award is only pointed to, so showState() reads its present values each time; call it again
 * when they have changed.
 */
#include "widgets/damage_award.h"

#include "base/text.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

void DamageAwardItem::ctor(const RoleData::DamageAward& award, int index, int64_t damage,
                           std::function<void(MMSButton&)> claim) {
  award_ = &award;
  index_ = index;
  damage_ = damage;
  claim_ = std::move(claim);
  setContentSize(kSize);
  add_img(g_load_ui + "coin_try_award_item_bg.png", "", kSize.width / 2, kSize.height / 2, this);
  addChild(createMMLabel(toText(damage), 30, {28, kSize.height / 2}, {.anchor = {0, 0.5f}}));
  showState();
}

void DamageAwardItem::showState() {
  if (state_) state_->removeFromParent();
  Vec2 place{kSize.width - 112, kSize.height / 2};
  // The button appears when the damage is reached and the reward not yet taken: for a line at
  // 1000, a total of 1000 is enough. Otherwise a picture tells which of the two is missing.
  if (!award_->isGot(index_) && award_->damage >= damage_) {
    auto button =
        createButton(g_load_ui + "btn_green.png", "", place, "btn_claim_" + toText(index_), getTxt("c00054"), 30);
    button->setPressScale(1.15f);
    // The button keeps this handler, so it is captured as a plain pointer and doesn't hold itself.
    button->setOnClickHandlerWithSound([this, button = button.get()] { claim_(*button); });
    state_ = button;
  } else {
    state_ = createSprite(g_load_ui + (award_->isGot(index_) ? "coin_try_award_get.png" : "coin_try_award_notget.png"),
                          place.x, place.y);
  }
  addChild(state_);
}

}  // namespace zaro
