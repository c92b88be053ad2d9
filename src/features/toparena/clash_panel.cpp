/*
 * Shows two line-ups of three teams as rows, either before a fight or with its result. The first
 * ctor() lets the player swap and adjust teams; fight() sends them, onFought() stores the result
 * and lineAction() reveals it row by row. The second ctor() starts from a known result and shows
 * it at once. Both go through build(), which must come first because it fills rows_, and both end
 * in VictoryShowAction(), which reads result_.
 */
#include "features/toparena/clash_panel.h"

#include "engine/action.h"
#include "engine/touch.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "shell/open/toparena_open.h"
#include "shell/replay.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/arena/line_up_tip.h"
#include "widgets/masks.h"
#include "widgets/spend.h"

namespace zaro {
namespace {

constexpr float kWidth = 1200, kHeight = 720, kMiddle = kWidth / 2, kRow = 186;
constexpr float kBadgeScale = 0.82f, kTeamScale = 1.18f, kTeam = 315;  // from the middle
constexpr float kMeet = 30;                                            // how far they run at each other
constexpr float kTeamY = 26, kBelow = -50;                             // in a row

// A template because the fight reply and the report are separate messages with fields of the same
// shape. Results or records that the server leaves out keep their defaults: not won, and record 0.
template <class Slots, class Results, class Records>
ClashResult makeResult(const Slots& own, const Slots& enemy, const Results& won, const Records& records) {
  ClashResult result{.own = foughtTeams(own), .enemy = foughtTeams(enemy)};
  for (int t = 0; t < kTopTeams; ++t) {
    if (t < won.size()) result.won[size_t(t)] = won[t] == proto::FIGHT_WON;
    if (t < records.size()) result.records[size_t(t)] = records[t];
  }
  return result;
}

}  // namespace

ClashResult resultOf(const proto::TopArenaFightRes& reply) {
  return makeResult(reply.attackers(), reply.defenders(), reply.fight_result(), reply.reported_id());
}

// A report names attackers and defenders, the panel own and enemy. The sides are exchanged when
// the player defended; results and records are copied as they come.
ClashResult resultOf(const proto::TopArenaReport& report) {
  bool attacked = report.is_attacker();
  ClashResult result =
      makeResult(attacked ? report.attackers() : report.defenders(), attacked ? report.defenders() : report.attackers(),
                 report.fight_result(), report.reporter_id());
  result.defended = !attacked;
  return result;
}

void ClashPanel::ctor(const TopTeams& own, const proto::TopArenaEnemy& enemy, const ClashActions& actions) {
  enemy_ = enemy;
  build(actions);
  updateOwnLine(own);
  // The hidden numbers count teams from 1, the rows from 0: a 3 in the list covers the row with t
  // = 2. The ability is hidden along with the line-up, as it would tell how strong the team is.
  auto hidden = getHideNum(enemy.rank());
  for (int t = 0; t < std::min(kTopTeams, enemy.lineup_size()); ++t) {
    Row& row = rows_[size_t(t)];
    showLineUp(*row.enemy, enemy.lineup(t).heros(), enemy.lineup(t).angel());
    row.enemyAbility->setAbility(enemy.lineup(t).ability());
    bool isHidden = std::find(hidden.begin(), hidden.end(), t + 1) != hidden.end();
    row.enemy->setHindInfo(isHidden);
    row.enemyAbility->setVisible(!isHidden);
  }
}

void ClashPanel::ctor(const ClashResult& result, const ClashActions& actions) {
  // Stored before the rows are shown, because VictoryShowAction() takes badges and fallen heroes
  // from result_, not from the argument.
  result_ = result;
  build(actions);
  changeHideCall();
  for (int t = 0; t < kTopTeams; ++t) {
    Row& row = rows_[size_t(t)];
    auto &own = result.own[size_t(t)].team, &enemy = result.enemy[size_t(t)].team;
    showLineUp(*row.own, own.heros(), own.angel());
    showLineUp(*row.enemy, enemy.heros(), enemy.angel());
    VictoryShowAction(t, false);
  }
}

void ClashPanel::build(const ClashActions& actions) {
  actions_ = actions;
  setContentSize({kWidth, kHeight});
  addChild(make<GameMaskPanel>(MaskStyle{.opacity = 225}), -10);
  onBackKey(this, [this] {
    onBack();
    return true;
  });
  add_img(g_load_ui + "topArena/selfIcon.png", "", kMiddle - kTeam, kHeight - 34, this);
  add_img(g_load_ui + "topArena/enemyIcon.png", "", kMiddle + kTeam, kHeight - 34, this);
  for (int t = 0; t < kTopTeams; ++t) rows_.push_back(makeRow(t));
  // Only own_ is reordered, then the rows are redrawn from it. updateOwnLine() assigns its
  // argument to own_, so it gets a copy instead of own_ itself.
  swap_.onSwap([this](int a, int b) {
    own_.SwapElements(a, b);
    updateOwnLine(TopTeams(own_));
  });
  // Negative when the screen is wider than the panel: at 1400 it is -100, which puts the button at
  // x = -58, left of the panel's own area.
  float left = (kWidth - g_gameManager->winSize.width) / 2;  // of the screen, over whose own button it stands
  back_ = add_btn(g_load_ui + "btn/backBtn2.png", "btn_clash_back", left + 42, kHeight - 42, this);
  TouchDispatcher::setWayBack(*back_);
  back_->setOnClickHandlerWithSound([this] { onBack(); });
  adjust_ = add_btn(g_load_ui + "btn/btn_green.png", "btn_clash_adjust", kMiddle - kTeam, 64, this, getTxt("b00030"));
  adjust_->setOnClickHandlerWithSound([this] { openLine(); });
  fight_ = add_btn(g_load_ui + "btn/btn_red.png", "btn_clash_fight", kMiddle + kTeam, 64, this, getTxt("c00001"));
  fight_->setOnClickHandlerWithSound([this] { fight(); });
}

ClashPanel::Row ClashPanel::makeRow(int team) {
  // Rows are placed by their centres from the top down: 720 - 70 - 186 * 0.5 = 557 for the first,
  // then 371 and 185.
  float y = kHeight - 70 - kRow * (float(team) + 0.5f);
  auto ground = createScale9Sprite(g_load_ui + "arena_report_render.png", {30, 30, 30, 30}, {kWidth - 16, kRow - 8});
  ground->setPosition(kMiddle, y);
  addChild(ground);
  Row row;
  // Side is -1 for the player and 1 for the enemy. It sets the place, x = 285 or 915, and also the
  // sign of the horizontal scale, so the player's line is mirrored to face the other.
  auto line = [&](float side) {
    auto line = make<TeamLine>();
    line->setScale(side * kTeamScale, kTeamScale);
    line->setPosition(kMiddle + side * kTeam, y + kTeamY);
    addChild(line);
    return line;
  };
  // The numbers are children of the panel, not of the lines, or the player's would be mirrored
  // too.
  auto ability = [&](float side) {
    auto label = make<AbilityNum>();
    label->setPosition(kMiddle + side * kTeam, y + kBelow);
    addChild(label);
    return label;
  };
  row.own = line(-1);
  row.enemy = line(1);
  row.ownAbility = ability(-1);
  row.enemyAbility = ability(1);
  row.versus = add_img(g_load_ui + "kfArena_vs.png", "", kMiddle, y + kTeamY, this);
  row.versus->setScale(0.4f);
  // The picture here is a placeholder; VictoryShowAction() picks the right one before the badge
  // appears.
  row.badge = add_img(g_load_ui + "arena_battle_win.png", "", kMiddle, y + kTeamY, this);
  row.badge->setVisible(false);
  swap_.add(add_btn(kSwapPicture, "btn_clash_swap_" + toText(team + 1), 84, y + kBelow, this));
  row.replay =
      add_btn(g_load_ui + "arena_look_report.png", "btn_clash_replay_" + toText(team + 1), kMiddle, y + kBelow, this);
  row.replay->setVisible(false);
  // Captures the team number, not the row, which is a local about to be moved into rows_. Both the
  // row and result_ are looked up at the tap, when the result is known. The replay gets its own
  // copy of the result, so it does not depend on this panel staying alive.
  row.replay->setOnClickHandlerWithSound([this, team] {
    watchFight(*rows_[size_t(team)].replay, result_.records[size_t(team)], this,
               {.fightType = FightType::TOP_ARENA_TYPE, .extra = std::make_shared<ClashReplay>(result_)});
  });
  return row;
}

// --- before the fight

void ClashPanel::updateOwnLine(const TopTeams& teams) {
  own_ = teams;
  for (int t = 0; t < std::min(kTopTeams, own_.size()); ++t) {
    showLineUp(*rows_[size_t(t)].own, own_[t].heros(), own_[t].angel());
    rows_[size_t(t)].ownAbility->setAbility(own_[t].ability());
  }
}

void ClashPanel::openLine() {
  // The line-up screen holds the panel weakly, so a change handed back after the panel is gone is
  // dropped.
  auto changed = [self = Weak<ClashPanel>(this)](const ThreeLines& lines) {
    if (self) self->updateOwnLine(ownTeams(lines));
  };
  g_systemEventManager->openUI(UI_TOP_ARENA_LINE, TopArenaLineOpen{.lines = linesOf(own_), .changed = changed});
}

void ClashPanel::fight() {
  // Saved before the request goes out, so the chosen teams are kept whatever becomes of it.
  saveAttackTeams(own_);
  proto::TopArenaFightReq request;
  request.set_player_id(enemy_.player_id());
  request.set_player_type(enemy_.player_type());
  request.set_rank(enemy_.rank());
  fillLines(linesOf(own_), *request.mutable_lineup());
  // Only a lost request is noted, since the server may have fought without the answer arriving;
  // other failures are left alone here. A reply that does arrive settles it through heard().
  auto unheard = [this](const RequestFailure& failure) {
    if (failure.lost) unheard_.lost();
  };
  spend<proto::TopArenaFightRes>(*fight_, request, this,
                                 [this, off = back_->hold()](const proto::TopArenaFightRes& reply) { onFought(reply); },
                                 unheard, {.countsOnce = true});
}

void ClashPanel::onFought(const proto::TopArenaFightRes& reply) {
  unheard_.heard();
  // A refresh brings no result to show: the player is told and the panel closes.
  if (reply.is_refresh()) {
    g_alertManager->floatMsg(getTxt("f00239"), C3_VIP_YELLOW_LIGHT);
    return close();
  }
  reply_ = reply;
  result_ = resultOf(reply);
  changeHideCall();
  // Until the rows are through, neither back nor a replay can leave the panel, so actions_.shown
  // is reached. Without a better rank the player may leave early.
  if (reply.max_up_rank() > 0) setLeavable(false);  // the new rank is told first
  lineAction(0);
}

// --- after it

void ClashPanel::changeHideCall() {
  swap_.setVisible(false);
  // The casts give both buttons one type, which the braced list needs.
  for (Node* node : {(Node*)fight_.get(), (Node*)adjust_.get()}) node->setVisible(false);
  for (auto& row : rows_) {
    for (Node* node : {(Node*)row.ownAbility.get(), (Node*)row.enemyAbility.get()}) node->setVisible(false);
    row.enemy->setHindInfo(false);
  }
}

// Each row waits 0.5, runs 30 towards the other side and back in 0.2, then shows its result and
// starts the next. Three rows take 2.1, and 0.2 later the panel is unlocked and the result
// reported as seen.
void ClashPanel::lineAction(int team) {
  Row& row = rows_[size_t(team)];
  auto meet = [](float way) { return act::sequence({act::moveBy(0.1f, {way, 0}), act::moveBy(0.1f, {-way, 0})}); };
  row.enemy->runAction(act::sequence({act::delay(0.5f), meet(-kMeet)}));
  row.own->runAction(act::sequence({act::delay(0.5f), meet(kMeet), act::call([this, team] {
                                      VictoryShowAction(team, true);
                                      if (team + 1 < kTopTeams) return lineAction(team + 1);
                                      performWithDelay(
                                          [this] {
                                            setLeavable(true);
                                            actions_.shown(reply_);
                                          },
                                          0.2f);
                                    })}));
}

void ClashPanel::VictoryShowAction(int team, bool animated) {
  Row& row = rows_[size_t(team)];
  setDiedPlayerGray(team);
  row.versus->setVisible(false);
  row.replay->setVisible(true);
  row.badge->setPicture(g_load_ui + (result_.won[size_t(team)] ? "arena_battle_win.png" : "arena_battle_lost.png"));
  row.badge->setVisible(true);
  // An animated badge starts from nothing, overshoots to 1.8 and settles at the size that a still
  // one has from the start.
  row.badge->setScale(animated ? 0 : kBadgeScale);
  if (animated) row.badge->runAction(act::sequence({act::scaleTo(0.1f, 1.8f), act::scaleTo(0.1f, kBadgeScale)}));
}

// The losing team turns grey as a whole, the winning one only where a hero fell. Slots count from
// 1 and the fallen flags from 0, so fallen[2] greys slot 3.
void ClashPanel::setDiedPlayerGray(int team) {
  bool won = result_.won[size_t(team)];
  Row& row = rows_[size_t(team)];
  (won ? row.enemy : row.own)->setGrayAll(true);
  auto& winners = (won ? result_.own : result_.enemy)[size_t(team)];
  for (int slot = 1; slot <= 6; ++slot) (won ? row.own : row.enemy)->setGray(slot, winners.fallen[size_t(slot) - 1]);
}

void ClashPanel::setLeavable(bool leavable) {
  back_->setEnabled(leavable);
  for (auto& row : rows_) row.replay->setEnabled(leavable);
}

void ClashPanel::onBack() {
  // The back key and outside callers come here without touching the button, so its state is
  // checked again.
  if (back_->isEnabled()) close();
}

void ClashPanel::close() {
  // Copied first, because removal may destroy the panel and actions_ with it.
  auto closed = actions_.closed;
  removeFromParent();
  if (closed) closed();
}

}  // namespace zaro
