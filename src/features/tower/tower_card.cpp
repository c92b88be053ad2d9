/*
 * Shows three cards and turns those that are drawn. A tap leads through the price question to
 * draw, whose answer goes to turn, which removes the back and lets showDrops bring in the rewards.
 * The same turn is called after a login from the player's record, so a draw whose answer never
 * came still shows. A card's back is its state: once it is null, the card can be neither drawn nor
 * turned again. Leaving opens the tower and sends god_pve_continue, which its screen waits for.
 */
#include "features/tower/tower_card.h"

#include <algorithm>

#include "battle/view/copy_bg.h"
#include "engine/action.h"
#include "features/tower/npc_tower.h"
#include "model/role_data.h"
#include "proto/record.pb.h"
#include "proto/trials.pb.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/open/tower_open.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

void NpcTowerCardUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.closeButton = false, .showResources = true});
  TowerPlace place = towerPlace();
  // The picture is that of the floor just cleared, or of the present one if none is kept. With
  // neither, the screen has no background.
  if (Stage* cleared = place.cleared ? place.cleared : place.floor) {
    auto ground = make<BattleCopyBg>(cleared->info.text("fight_bg"), contentSize());
    ground->setColor({110, 110, 120});
    addChild(ground, -10);
  }
  Vec2 title{width() / 2, height() - 150};
  auto rays = add_img(g_load_ui + "battle_win_sunshine.png", "", title.x, title.y, this);
  rays->setScale(0.8f);
  rays->runAction(act::repeatForever(act::rotateBy(12, 360)));
  add_img(g_load_ui + "npc_tower_pass_text.png", "", title.x, title.y, this);
  hint_ = createMMLabel(getTxt("x07012"), 28, {title.x, title.y - 78});
  addChild(hint_);
  for (int card = 0; card < 3; ++card) addCard(card);
  auto leave = add_btn(g_load_ui + "btn/btn_green.png", "btn_leave", width() - 94, 46, this, getTxt("x07041"), 24);
  leave->setOnClickHandlerWithSound([this] { onBackHandler(); });
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &NpcTowerCardUI::onRecord);
}

// Zero means free: addCard then writes a word in place of a price, and onOpenItem draws without
// asking.
int64_t NpcTowerCardUI::getCost(int card) {
  if (card == proto::TowerCardReq::FREE) return 0;
  bool silver = card == proto::TowerCardReq::SILVER;
  return g_dataManager->getVariableInt(silver ? "GOD_SILVER_CARD_COST" : "GOD_GOLD_CARD_COST");
}

// What a paid card gave, by the player's record. For the free card the list is empty.
static DropList drawnBefore(int card) {
  auto& record = g_roleData->record().player();
  return card == proto::TowerCardReq::SILVER ? record.silver_drops()
         : card == proto::TowerCardReq::GOLD ? record.gold_drops()
                                             : DropList();
}

void NpcTowerCardUI::addCard(int index) {
  constexpr float step = 340, size = 0.88f;
  Card& card = cardItemList_[size_t(index)];
  // Card 1 stands in the middle, card 0 340 to the left and card 2 340 to the right.
  card.place = {width() / 2 + step * float(index - 1), 278};
  // A set bit in is_draw means that the card still waits. With is_draw 6, binary 110, card 0 is
  // drawn and cards 1 and 2 are not. A drawn card gets no back and shows its drops without delay.
  if (!(g_roleData->player.is_draw >> index & 1)) return showDrops(index, drawnBefore(index), 0);
  std::string number = toText(index + 1);
  card.back =
      add_btn(g_load_ui + "npc_tower_card_" + number + ".png", "btn_card_" + number, card.place.x, card.place.y, this);
  card.back->setScale(size);
  card.back->setPressScale(1.1f);
  card.back->setOnClickHandlerWithSound([this, index] { onOpenItem(index); });
  // The price hangs 26 below the card's lower edge, reckoned with the scaled height: for a picture
  // 300 high that is 132 + 26 = 158 below its centre.
  Vec2 below{card.place.x, card.place.y - card.back->height() * size / 2 - 26};
  if (!getCost(index)) {
    card.price = createMMLabel(getTxt("all11005"), 28, below, {.color = C3_GREEN});
  } else {
    card.price = createScale9Sprite(g_load_ui + "battle_info_bg.png", {30, 20, 30, 20}, {155, 46});
    card.price->setPosition(below);
    add_img(g_load_ui + "img/costIcon9.png", "", 24, 23, card.price.get());
    card.price->addChild(createMMLabel(toText(getCost(index)), 28, {88, 23}));
  }
  addChild(card.price);
}

void NpcTowerCardUI::onOpenItem(int card) {
  if (!getCost(card)) return draw(card);
  MMAlert::show(getTxt("x07013", getCost(card)),
                {.ok = [this, card] { draw(card); }, .isCancel = true, .target = this});
}

void NpcTowerCardUI::draw(int card) {
  // The price question may be answered after onRecord has turned the card, so the back is tested
  // again here.
  if (!cardItemList_[size_t(card)].back) return;
  std::vector<std::shared_ptr<void>> off;  // one draw at a time
  // Holds all backs that are left, not just the one tapped. Both callbacks keep copies of the
  // holds, which end when the last copy goes; the failure callback needs its capture although its
  // body is empty.
  for (auto& other : cardItemList_)
    if (other.back) off.push_back(other.back->hold());
  proto::TowerCardReq request;
  request.set_idx(card);
  g_socketManager->request<proto::TowerCardRes>(
      request, this, [this, card, off](const proto::TowerCardRes& reply) { turn(card, reply.drops()); },
      [off](const RequestFailure&) {});
}

// Turns all cards that are drawn by the server's record. It doesn't tell what was on the free one: if that answer got
// lost, GameNews shows the reward.
void NpcTowerCardUI::onRecord() {
  // Cards turned earlier are passed over by turn, so a second login doesn't show their drops
  // twice.
  for (int card = 0; card < 3; ++card)
    if (!(g_roleData->player.is_draw >> card & 1)) turn(card, drawnBefore(card));
}

void NpcTowerCardUI::turn(int index, const DropList& drops) {
  constexpr float seconds = 0.5f;
  Card& card = cardItemList_[size_t(index)];
  // Taking the back out first makes a second call return at once, whether the answer or the record
  // comes first.
  auto back = std::exchange(card.back, nullptr);
  if (!back) return;
  // Counted after this card's back is gone, so the hint disappears with the last card.
  hint_->setVisible(std::any_of(cardItemList_.begin(), cardItemList_.end(), [](auto& one) { return one.back; }));
  card.price->removeFromParent();
  back->setLocked(true);
  back->stopAllActions();
  // The back spins and shrinks for half a second, and the drops wait just as long before they grow
  // in its place.
  back->runAction(
      act::sequence({act::spawn({act::rotateBy(seconds, 1200), act::scaleTo(seconds, 0)}), act::removeSelf()}));
  showDrops(index, drops, seconds);
}

void NpcTowerCardUI::showDrops(int card, const DropList& drops, float after) {
  // Centres the row on the card with 130 between items: three drops start 130 to the left, then
  // follow at 0 and 130 to the right. With an empty list the loop doesn't run and the start is not
  // used.
  float x = cardItemList_[size_t(card)].place.x - float(drops.size() - 1) * 65;
  for (auto& drop : drops) {
    auto item = make<MMAwardDropItem>(shownDrop(drop));
    item->setPosition(x, cardItemList_[size_t(card)].place.y);
    item->setScale(0);
    item->runAction(act::sequence({act::delay(after), act::ease(Ease::BackOut, act::scaleTo(0.3f, 1))}));
    addChild(item);
    x += 130;
  }
}

void NpcTowerCardUI::onBackHandler() {
  if (!g_roleData->player.needShowDraw()) {
    // The event comes last, after the tower has been asked to open, so that its onContinue plays
    // the fall there.
    onCloseHandler();
    g_systemEventManager->openUI(UI_NPC_TOWER);  // it lies below
    return dispatchEvent(god_pve_continue);
  }
  g_alertManager->floatMsg(getTxt("x07042"));
  // The free card hops for half a second. While it still moves, further taps add nothing, so the
  // hops can't add up and shift it.
  if (auto& free = cardItemList_[0].back; free && !free->hasActions())
    free->runAction(act::repeat(5, act::sequence({act::moveBy(0.05f, {0, 15}), act::moveBy(0.05f, {0, -15})})));
}

}  // namespace zaro
