/*
 * Draws a player on a card and runs a reel of three such cards until an opponent is known. start()
 * fills the clipped window with unknown faces and schedules update(), which moves them each frame.
 * willStop() hands over the enemy and a callback, and update() ends the reel through stop() once
 * both the enemy and the least number of frames are there; refresh() and cancel() cut it short.
 * start() has to come before willStop(), because it clears found_.
 */
#include "features/crossarena/search_panel.h"

#include "engine/clip.h"
#include "features/crossarena/cross_arena.h"
#include "model/line_up.h"
#include "model/role_data.h"
#include "proto/record.pb.h"
#include "services/kinds.h"
#include "widgets/game_ui_tools.h"

namespace zaro {

constexpr float kStep = 151, kFall = 40;  // from card to card, and how far they move each frame
constexpr int kLeastFrames = 90;

void KFArenaHeroBox::ctor() {
  const ClientPlayer& player = g_roleData->player;
  // A figure of zero or less counts as unknown, so the strength is worked out from the stored
  // arena line-up.
  int64_t ability = (*g_crossArena)->ability();
  if (ability <= 0) ability = getLayFightAbility(readLayInfoFromFront(LineType::STORE_TYPE_ARENA));
  build(player.getGroupHeadUrl(), int(player.level), player.server_name, player.nickname, ability);
}

void KFArenaHeroBox::ctor(const proto::BattlefieldEnemy& enemy) {
  build(ClientPlayer::getGroupHeadUrl(enemy.avatar(), enemy.avatar_type()), enemy.level(), enemy.origin(), enemy.name(),
        enemy.fightability());
}

void KFArenaHeroBox::build(const std::string& picture, int level, const std::string& district, const std::string& name,
                           int64_t ability) {
  constexpr float text = 136;
  setContentSize(kSize);
  addChild(createScale9Sprite(g_load_ui + "arena_report_render.png", {30, 30, 30, 30}, kSize, {0, 0}));
  auto head = createHeadImg(picture, level);
  head->setScale(0.86f);
  head->setPosition(72, kSize.height / 2);
  addChild(head);
  add_txt(20, district, text, 112, this, {.anchor = {0, 0.5f}, .color = C3_RED1, .maxWidth = 190});
  add_txt(26, name, text, 78, this, {.anchor = {0, 0.5f}, .maxWidth = 190});
  if (ability <= 0) return;
  auto power = make<AbilityNum>(ability);
  power->setAnchor(0, 0.5f);
  power->setPosition(text - 8, 36);
  addChild(power);
}

void KFArenaHeroInfoBox::ctor() {
  setContentSize(KFArenaHeroBox::kSize);
  window_ = make<ClipRect>(Rect{0, 0, width(), height()});
  addChild(window_);
}

void KFArenaHeroInfoBox::start() {
  window_->removeAllChildren();
  infoList_.clear();
  found_.reset();
  timeIndex_ = kLeastFrames;
  for (int i = 0; i < 3; ++i) {
    proto::BattlefieldEnemy unknown;
    unknown.set_name("？？？");
    unknown.set_avatar(i + 1);
    unknown.set_avatar_type(proto::AVATAR_BASE);
    auto card = make<KFArenaHeroBox>(unknown);
    card->setY(kStep * float(i));
    window_->addChild(card);
    infoList_.push_back(card);
  }
  scheduleUpdate();
}

void KFArenaHeroInfoBox::update(float) {
  // The count goes on below zero while nobody is found, so a late enemy ends the reel on the next
  // frame; an early one waits for the 90th.
  if (--timeIndex_ <= 0 && found_) return stop();
  for (auto& card : infoList_) {
    card->setY(card->y() - kFall);
    // Three cards wrap by 3 * 151 = 453, which keeps their spacing: one from 0 passes -40, -80,
    // -120, reaches -160 and reappears at 293.
    if (card->y() < -kStep) card->setY(card->y() + kStep * float(infoList_.size()));
  }
}

void KFArenaHeroInfoBox::refresh(const proto::BattlefieldEnemy& enemy) {
  cancel();
  window_->addChild(make<KFArenaHeroBox>(enemy));
}

void KFArenaHeroInfoBox::willStop(const proto::BattlefieldEnemy& enemy, std::function<void()> stopped) {
  found_ = enemy;
  stopped_ = std::move(stopped);
  if (infoList_.empty()) return;
  auto& first = infoList_.front();  // the enemy turns with the others until the reel stops
  auto card = make<KFArenaHeroBox>(enemy);
  card->setY(first->y());
  window_->addChild(card);
  std::exchange(first, card)->removeFromParent();
}

void KFArenaHeroInfoBox::stop() {
  refresh(proto::BattlefieldEnemy(*found_));
  // The member is emptied before the call, so the callback runs once and may itself hand over a
  // new one.
  if (auto stopped = std::exchange(stopped_, {})) stopped();
}

void KFArenaHeroInfoBox::cancel() {
  unscheduleUpdate();
  infoList_.clear();
  window_->removeAllChildren();
}

}  // namespace zaro
