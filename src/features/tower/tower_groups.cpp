/*
 * Lays out a floor's groups as cards and keeps them up to date from two sources: the player's
 * record says who is beaten, while g_tower holds the resets, the used heroes and angels and the
 * rest time. News of either ends in show, which redraws the button, the count, the cards and the
 * countdown. Resetting and buying just send a request; what changes by them comes back through the
 * events. A fight opens the line-up with the used units named.
 */
#include "features/tower/tower_groups.h"

#include "features/tower/tower_state.h"
#include "services/language_manager.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/open/tower_open.h"
#include "shell/system_event_manager.h"
#include "tables/tower.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_alert.h"
#include "widgets/spend.h"

namespace zaro {

void TowerGroups::ctor(const Stage& floor) {
  constexpr float step = 300;
  // Kept as a pointer for later clicks, so the floor must outlive this panel.
  floor_ = &floor;
  int plate = floor.idx == 10 ? 4 : floor.idx == 6 ? 3 : 2;
  auto name = add_img(g_load_ui + "npc_tower_level_name_bg_" + toText(plate) + ".png", "", -350, 226, this);
  name->addChild(
      createMMLabel(floor.info.text("name"), 26, {name->width() / 2, name->height() / 2}, {.color = C3_YELLOW_GOLD}));
  addChild(createMMLabel(floor.info.text("description"), 24, {0, 226}, {.maxWidth = 420}));
  int count = groupCount(floor);
  for (int i = 0; i < count; ++i) {
    // The table's columns count from group0, while cards and onStartFight count from 1.
    auto card = make<NpcTowerMonstorTeam>(i + 1, int(floor.info.integer("group" + toText(i))),
                                          [this, i] { onStartFight(i + 1); });
    // Spreads the cards evenly around the middle. Three cards 260 wide have their centres at -300,
    // 0 and 300, so their left edges lie at -430, -130 and 170.
    card->setPosition(step * (float(i) - float(count - 1) / 2) - card->width() / 2, -222);
    addChild(card);
    npcItemList_.push_back(card);
  }
  showBeaten();  // the record knows it before the tower answers
  resetLine_ = createMMLabel("", 24, {350, 252});
  addChild(resetLine_);
  resetBtn_ = add_btn(g_load_ui + "btn/btn_green.png", "btn_reset", 350, 206, this, getTxt("x07005"), 28);
  resetBtn_->setScale(0.9f);
  resetBtn_->setOnClickHandlerWithSound([this] { onResetClick(); });
  coolDown_ = createMMLabel("", 26, {0, -252});
  addChild(coolDown_);
  addEventListener(TOWER_TOLD, this, &TowerGroups::show);
  addEventListener(TOWER_RESETS_TOLD, this, &TowerGroups::show);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &TowerGroups::onPlayerChange);
  // Asked for just once: when the resets are known already, what is there is used.
  if (!g_tower->resets) g_tower->resets.ask({}, true);
}

void TowerGroups::onPlayerChange(const FieldChanges& changes) {
  if (changes.has("fight_status")) show();
}

void TowerGroups::showBeaten() {
  for (size_t i = 0; i < npcItemList_.size(); ++i)
    npcItemList_[i]->showAsDead(g_roleData->player.isGodPveMonstorPass(int(i)));
}

void TowerGroups::show() {
  auto& info = *g_tower->floor;
  auto& player = g_roleData->player;
  resetBtn_->setTitle(getTxt(mayBuy() ? "x07010" : "x07005"));
  bool needed = needsTowerReset(player.fight_status, info.heros_size() + info.angel_size());
  // Either a reset can be bought, or one is left and there is something to bring back. With one
  // left on an untouched floor the button stays off.
  resetBtn_->setEnabled(mayBuy() || (info.balance() > 0 && needed));
  resetLine_->setText(getTxt("x07006", info.balance(), info.max()));
  resetLine_->setColor(info.balance() <= 0 ? C3_RED : C3_WHITE);
  showBeaten();
  showCoolDown();
}

// The end of the rest is compared with the present time at each call, so it runs out without any
// news.
bool TowerGroups::isResting() const { return g_tower->restUntil > g_timeManager->getTime(); }

void TowerGroups::showCoolDown() {
  // The count that may still run from an earlier call is stopped first, and the text is emptied in
  // case there is no rest now.
  coolDown_->stopCountDown();
  coolDown_->setText("");
  if (!isResting()) return;
  coolDown_->setColor(g_tower->floor->cd() == 1 ? C3_RED : C3_WHITE);
  coolDown_->countDown(g_tower->restUntil,
                       {.format = [](int64_t seconds) { return getTxt("x07040", getTimeStr5(seconds)); },
                        .finished = [this] { coolDown_->setText(""); }});
}

// --- resets

bool TowerGroups::mayBuy() {
  auto& resets = g_tower->resets;
  // Buying is for when no reset is left. Both answers must be there, and with 2 used of at most 3
  // it is still allowed, with 3 of 3 no longer.
  return g_tower->floor && g_tower->floor->balance() <= 0 && resets && resets->used() < resets->max();
}

std::string TowerGroups::resetQuestion() const {
  // A player who can sweep this chapter now gets an extra line in the question.
  bool canSweep = g_roleData->player.isCanSweepNpcTower(floor_->chapter->entry).allowed;  // until the reset
  return getTxt("x07009") + (canSweep ? "\n" + getTxt("x07050") : "");
}

void TowerGroups::onResetClick() {
  if (!g_tower->floor) return;
  auto& price = *g_tower->resets;
  if (mayBuy()) {
    // The price is copied when the question opens, so the request names the amount the player
    // agreed to, even if the resets are told anew meanwhile.
    MMAlert::show(getTxt("x07011", price.diamond(), price.used(), price.max()),
                  {.ok = [this, diamonds = price.diamond()] { buyReset(diamonds); }, .isCancel = true, .target = this});
  } else {
    MMAlert::show(resetQuestion(), {.ok = [this] { reset(); }, .isCancel = true, .target = this});
  }
}

// The cards are not touched here; they change when the events bring the new state.
void TowerGroups::reset() {
  spend<proto::TowerResetRes>(*resetBtn_, proto::TowerResetReq(), this,
                              [](const proto::TowerResetRes&) { g_alertManager->floatMsg(getTxt("x07008")); });
}

void TowerGroups::buyReset(int price) {
  proto::TowerBuyResetReq request;
  request.set_price(price);
  spend<proto::TowerBuyResetRes>(*resetBtn_, request, this, {});
}

// The index counts from 1. Before the floor is told nothing happens, as the used units would be
// unknown.
void TowerGroups::onStartFight(int index) {
  if (!g_tower->floor) return;
  auto& info = *g_tower->floor;
  if (info.cd() > 0 && isResting()) {
    g_alertManager->floatMsg(getTxt("x07039"));
    return;
  }
  // The heroes and angels named here are those that NpcTowerLine treats as resting.
  g_systemEventManager->openUI(UI_NPC_TOWER_LINE,
                               TowerLineOpen{.levelEntry = floor_->entry,
                                             .teamIndex = index,
                                             .excludeHeros = {info.heros().begin(), info.heros().end()},
                                             .excludeAngels = {info.angel().begin(), info.angel().end()}});
}

}  // namespace zaro
