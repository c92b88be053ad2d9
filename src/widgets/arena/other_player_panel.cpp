/*
 * Deals four opponent cards from a pile at the first place and gathers them there again when
 * others come. OtherPlayerPanel keeps the opponents and times the cards; each PlayerRender fills
 * itself, moves and shows its own hit. A refresh runs in a fixed order: the old cards are retired
 * and gathered, then filled anew once all lie on the pile, and then dealt.
 */
#include "widgets/arena/other_player_panel.h"

#include "engine/action.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "widgets/arena/ability_num.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"

namespace zaro {

void PlayerRender::ctor(int index) {
  index_ = index;
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  auto ground = createScale9Sprite(g_load_ui + "arenaPlayerBg.png", {24, 24, 24, 24}, kSize, {0, 0});
  ground->setName("arena_card_" + toText(index + 1));
  addChild(ground);
  // Set once for the card's whole life: lineUp_ is read at the press, so it follows whoever is
  // shown, and an empty card gives no tip.
  setPressTip(*ground, [this] { return lineUp_ ? lineUp_() : nullptr; });
}

void PlayerRender::updatePanelData(const Opponent* opponent) {
  // Everything of the last opponent goes first, so that null leaves a bare card with neither
  // button nor tip.
  if (content_) content_->removeFromParent();
  content_ = nullptr;
  attack_ = nullptr;
  lineUp_ = {};
  if (!opponent) return;
  lineUp_ = opponent->lineUp;
  constexpr float middle = kSize.width / 2;
  content_ = make<Node>();
  addChild(content_);
  auto text = [&](const std::string& text, float size, float y, Color color) {
    content_->addChild(createMMLabel(text, size, {middle, y}, {.color = color, .maxWidth = kSize.width - 24}));
  };
  text(getTxt("d00104") + toText(opponent->rank), 24, 340, C3_WHITE);
  auto head = createHeadImg(opponent->picture, int(opponent->level));
  head->setPosition(middle, 250);
  content_->addChild(head);
  text(opponent->name, 24, 164, C3_WHITE);
  auto ability = make<AbilityNum>(opponent->ability);
  ability->setPosition(middle, 124);
  // A long number is shrunk to the 182 that fit, so one 260 wide gets a scale of 0.7; a short one
  // is not enlarged.
  ability->setScale(std::min(1.f, (kSize.width - 24) / ability->width()));
  content_->addChild(ability);
  attack_ = add_btn(g_load_ui + "btn/btn_red.png", "arena_attack_" + toText(index_ + 1), middle, 54, content_.get(),
                    getTxt("c00001"));
  attack_->setOnClickHandlerWithSound(opponent->attack);
}

// The old face stays visible while the card travels to the pile, but it can no longer be attacked
// or looked at.
void PlayerRender::retire() {
  lineUp_ = {};
  if (attack_) attack_->setLocked(true);
}

void PlayerRender::moveTo(Vec2 place, float wait, std::function<void()> arrived) {
  // A hidden card appears only when its wait is over, which is how beginShowCard keeps the pile
  // unseen until each card's turn.
  act::ActionList steps{act::delay(wait), act::show(), act::moveTo(0.2f, place)};
  if (arrived) steps.push_back(act::call(std::move(arrived)));
  runAction(act::sequence(std::move(steps)));
}

void PlayerRender::beginShotHdr(float wait) {
  // A mark left from an earlier deal is removed, so a card carries one at most.
  dropShot();
  static constexpr Vec2 head{kSize.width / 2, 250}, hit{head.x + 46, head.y + 46};  // its corner, the face stays free
  mark_ = createSprite(g_load_ui + "arena_beginEffect1.png", 620, hit.y + 60);
  mark_->setScale(0.34f);
  mark_->setVisible(false);
  addChild(mark_, 5);
  mark_->runAction(
      act::sequence({act::delay(wait), act::show(), act::moveTo(0.2f, hit), act::call([this] {
                       g_mediaManager->playEffect("arena_shot_voice");
                       shaker_.shake(this, {.seconds = 0.3f, .frequency = 30, .range = 5});
                       auto burst = createSprite(g_load_ui + "arena_begin_effect2.png", head.x, head.y);
                       addChild(burst, 4);
                       burst->runAction(act::sequence(
                           {act::spawn({act::scaleTo(0.3f, 0.5f), act::fadeOut(0.3f)}), act::removeSelf()}));
                     })}));
}

void PlayerRender::dropShot() {
  if (mark_) mark_->removeFromParent();
  mark_ = nullptr;
}

void OtherPlayerPanel::ctor(bool shots) {
  shots_ = shots;
  setContentSize(kSize);
  for (int i = 0; i < kCards; ++i) {
    auto card = make<PlayerRender>(i);
    card->setVisible(false);
    addChild(card, kCards - i);  // the first lies on top
    cards_[size_t(i)] = card;
  }
}

void OtherPlayerPanel::updatePlayerHdr(const std::vector<Opponent>& opponents) {
  // beginShowCard and refreshCard pass opponents_ itself; the assignment then leaves it unchanged.
  // Cards without an opponent are emptied.
  opponents_ = opponents;
  for (size_t i = 0; i < kCards; ++i) cards_[i]->updatePanelData(i < opponents.size() ? &opponents[i] : nullptr);
}

bool OtherPlayerPanel::isShown(const std::vector<Opponent>& opponents) const {
  // Lists of different length or order count as different. The actions can't be compared, and the
  // pictures are not looked at.
  return std::equal(opponents.begin(), opponents.end(), opponents_.begin(), opponents_.end(), [](auto& a, auto& b) {
    return a.name == b.name && a.rank == b.rank && a.level == b.level && a.ability == b.ability;
  });
}

void OtherPlayerPanel::beginShowCard(bool animated) {
  updatePlayerHdr(opponents_);
  for (int i = 0; i < kCards; ++i) {
    PlayerRender& card = *cards_[size_t(i)];
    card.setPosition(placeOf(animated ? 0 : i));
    card.setVisible(!animated);
  }
  if (animated) moveIn();
}

void OtherPlayerPanel::moveIn() {
  for (int i = 0; i < kCards; ++i) {
    PlayerRender& card = *cards_[size_t(i)];
    // The third card's arrival starts all the shots. The cards arrive after 0.8, 0.6, 0.4 and 0.2
    // seconds, the last one first; the shots begin at 0.4 and set off for the fourth card at once,
    // for the first at 1.0, so each finds its card in place.
    auto shoot = [this] {
      for (int i = 0; i < kCards; ++i) cards_[size_t(i)]->beginShotHdr(0.2f * float(kCards - 1 - i));
    };
    card.stopAllActions();
    card.moveTo(placeOf(i), 0.2f * float(kCards - 1 - i), shots_ && i == 2 ? shoot : std::function<void()>());
  }
}

void OtherPlayerPanel::deal() {
  g_mediaManager->playEffect("arena_show_player");
  for (auto& card : cards_) card->setPosition(placeOf(0));
  moveIn();
}

void OtherPlayerPanel::refreshCard(const std::vector<Opponent>& opponents) {
  // Kept in the member, as the cards are filled half a second later, when the caller's list may be
  // gone. If another refresh comes meanwhile, the newest list is the one dealt.
  opponents_ = opponents;
  g_mediaManager->playEffect("arena_close_player");
  for (int i = 0; i < kCards; ++i) {
    PlayerRender& card = *cards_[size_t(i)];
    auto arrived = [this, i] {
      cards_[size_t(i)]->dropShot();
      // The first card waits longest, 0.3 seconds, and arrives at 0.5, after the others at 0.2,
      // 0.3 and 0.4. So its arrival means that the pile is complete and can be filled unseen.
      if (i > 0) return;
      updatePlayerHdr(opponents_);
      deal();
    };
    card.retire();
    card.stopAllActions();
    card.moveTo(placeOf(0), 0.1f * float(kCards - 1 - i), arrived);
  }
}

}  // namespace zaro
