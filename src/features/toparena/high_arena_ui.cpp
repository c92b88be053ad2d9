/*
 * Runs the top arena's main screen on top of ArenaScreen, which asks it for the standing, the
 * prices and what each menu button does. What is shown comes from g_topArena: each TOP_ARENA_TOLD
 * leads to refreshInfo. Fights and replays both go through openClash, which lets one clash panel
 * exist at a time and hides the player info until the panel closes. Rankings, reports and rewards
 * are fetched when their button is pressed.
 */
#include "features/toparena/high_arena_ui.h"

#include "features/toparena/high_arena_reward.h"
#include "model/role_data.h"
#include "proto/asset_type.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/open/store_open.h"
#include "widgets/arena/arena_rows.h"

namespace zaro {

void HighArenaUI::ctor(const OpenArgs& data) {
  open_ = data.getOr<TopArenaOpen>();
  ArenaScreen::ctor(data, {.title = getTxt("f00230"),
                           .shade = "highArenaBg",
                           .coins = COST_TOP_ARENA_TYPE,
                           .attacksCaption = getTxt("f00238"),
                           .cooldownCaption = getTxt("f00235"),
                           .buttons = {1, 2, 3, 4, 6}});
  // Menu buttons are found by their enumerator less one, here as in showNews, showRanking and
  // showReports.
  MMSButton& button = *menu_[Defence - 1];
  defenceGlow_ = add_img(g_load_ui + "topArena/defenceGuang.png", "", button.width() / 2, button.height() / 2, &button);
  defenceGlow_->setVisible(false);
  // The panel takes the size of the cards' area and lies in it, so it starts hidden; toggleDefence
  // swaps it with the opponents.
  defencePanel_ = make<DefencePanel>(cards_->contentSize(), [this] { toggleDefence(); });
  defencePanel_->setVisible(false);
  cards_->addChild(defencePanel_);
  addEventListener(TOP_ARENA_TOLD, this, &HighArenaUI::refreshInfo);
  addEventListener(RED_POINTS_CHANGED, this, &HighArenaUI::showNews);
}

void HighArenaUI::onEnter() {
  BaseUI::onEnter();
  enter(true);
  // The cast gives null when nothing was watched as well as when the extra is of another kind;
  // both open the plain screen.
  auto* watched = dynamic_cast<ClashReplay*>(open_.watched.get());
  if (watched) openClash(make<ClashPanel>(watched->result, clashActions()));
}

void HighArenaUI::show() {
  ArenaScreen::show();
  // openClash hid the player info. While its panel is still open, showing the screen again must
  // leave it hidden.
  if (clash_) g_uiLayer->setPlayerInfoVisible(false);
}

HighArenaUI::Standing HighArenaUI::standing() {
  const proto::TopArenaRes& arena = **g_topArena;
  Standing now{.rank = arena.rank(), .limits = {"TOP_ARENA", arena}};
  for (auto& enemy : arena.enemy()) {
    int64_t sum = 0;
    for (auto& team : enemy.lineup()) sum += team.ability();
    // An enemy without a power of its own gets the average of its teams, in whole numbers: 900,
    // 1000 and 1101 make 3001 / 3 = 1000. The callbacks hold copies of the enemy, because they run
    // later, when the answer that this loop walks through may have been replaced.
    now.opponents.push_back(opponentOf(
        enemy, enemy.ability() ? enemy.ability() : sum / kTopTeams, [this, enemy] { attack(enemy); },
        [enemy] { return make<LineUpTip>(enemy); }));
  }
  return now;
}

void HighArenaUI::refreshInfo() {
  ArenaScreen::refreshInfo();
  // The line is built anew for every answer, so the old one has to go first or they would pile up
  // on info_. The first time there is none.
  if (best_) best_->removeFromParent();
  best_ = createContentNode({{.text = getTxt("f00252")},
                             {.text = toText((*g_topArena)->max_rank()), .color = C3_GREEN},
                             {.text = getTxt("f00253")}});
  best_->setAnchor(0, 0.5f);
  best_->setPosition(24, 312);
  info_->addChild(best_);
  defencePanel_->onTold((*g_topArena)->lineup());
  showNews();
}

void HighArenaUI::showNews() {
  menu_[Rewards - 1]->isShowRedPoint(g_roleData->btnDataManager.get(RedPointOf::TopArena) > 0);
}

void HighArenaUI::menuSelect(int index) {
  switch (index) {
    case Defence: return toggleDefence();
    case Shop:
      g_functionType->openPlayerShop(FunctionType::TOP_ARENA_TYPE,
                                     {.shopType = STORE_TYPE_TOPARENA, .bigBg = "highArenaBg"});
      return;
    case Ranking: return showRanking();
    case Reports: return showReports();
    case Rewards: return showRewards();
  }
}

void HighArenaUI::toggleDefence() {
  // The panel's own visibility is the only state. Glow, panel and opponents change together here,
  // whether the menu, the panel's callback or askForEnemies calls.
  bool shown = !defencePanel_->isVisible();
  defencePanel_->setVisible(shown);
  defenceGlow_->setVisible(shown);
  otherPlayerPanel_->setVisible(!shown);
}

// --- a fight

void HighArenaUI::attack(const proto::TopArenaEnemy& enemy) {
  // Worked out afresh at each press, since time and answers change it. The cooldown is asked about
  // before the attacks left, so with both in the way the player is first offered to clear the
  // cooldown. Neither offer goes on to the fight; he has to press again.
  AttackLimits limits = standing().limits;
  if (limits.isCooling()) return cdPanel_->askToClear();
  if (limits.left() <= 0) return times_->askToBuy();
  // The teams of the last attack are preferred, and the defence stands in when the device has
  // none. ownTeams looks the saved entries up again, so levels and power are today's and not those
  // of the file.
  auto saved = readAttackTeams();
  openClash(make<ClashPanel>(saved ? ownTeams(*saved) : defencePanel_->teams(), enemy, clashActions()));
}

void HighArenaUI::openClash(const Ref<ClashPanel>& panel) {
  if (clash_) return;  // two cards were tapped together
  panel->setPosition((width() - panel->width()) / 2, (height() - panel->height()) / 2);
  addChild(panel, 1000);
  // The screen's children keep the panel alive and clash_ only watches it. When the panel is gone,
  // clash_ turns null by itself, and with it end the guard above and hidesCards.
  clash_ = panel.get();
  g_uiLayer->setPlayerInfoVisible(false);
}

ClashActions HighArenaUI::clashActions() {
  auto shown = [this](const proto::TopArenaFightRes& reply) {
    // Only a reply with a positive max_up_rank brings up the new rank panel.
    if (reply.max_up_rank() <= 0) return;
    make<NewRankPanel>(reply.max_up_rank(), reply.rank(), COST_TOP_ARENA_TYPE, reply.coins())->show(*this);
  };
  // Undoes what openClash did to the player info. It captures nothing, so it doesn't depend on
  // this screen.
  return {.shown = shown, .closed = [] { g_uiLayer->setPlayerInfoVisible(true); }};
}

void HighArenaUI::askForAttacks(MMSButton& button) {
  order<proto::TopArenaBuyAttacksRes>(button, proto::TopArenaBuyAttacksReq(), standing().limits.attackPrice(),
                                      "d00087");
}

void HighArenaUI::askToAttackNow(MMSButton& button) {
  order<proto::TopArenaClearCooldownRes>(button, proto::TopArenaClearCooldownReq(), standing().limits.clearPrice(),
                                         "d00088");
}

void HighArenaUI::askForEnemies(MMSButton& button) {
  if (defencePanel_->isVisible()) toggleDefence();  // he wants to see them
  order<proto::TopArenaGetEnemyRes>(button, proto::TopArenaGetEnemyReq(), standing().limits.refreshPrice(), "d00089");
}

// --- the other buttons

void HighArenaUI::showRanking() {
  spend<proto::TopArenaRankRes>(
      *menu_[Ranking - 1], proto::TopArenaRankReq(), this, [this](const proto::TopArenaRankRes& reply) {
        // Copied out of the reply, because showTeams runs at a later touch. Entries are made in
        // the same order, so a row's index finds its player.
        std::vector<proto::TopArenaEnemy> players(reply.players().begin(), reply.players().end());
        std::vector<RankEntry> entries;
        for (auto& player : players) entries.push_back(rankEntryOf(player));
        auto showTeams = [this, players](int index, Node& row) {
          proto::TopArenaTeamsReq request;
          request.set_ref_id(players[size_t(index)].player_id());
          request.set_ref_type(players[size_t(index)].player_type());
          auto show = [player = players[size_t(index)], row = Weak<Node>(&row)](const proto::TopArenaTeamsRes& reply) {
            // The row may have disappeared while the request was under way, and then the tip has
            // no place to point at.
            if (!row) return;
            // The captured player is const here, so a copy takes the teams from the reply and goes
            // to the tip.
            proto::TopArenaEnemy shown = player;
            *shown.mutable_lineup() = reply.lineups();
            g_tipsManager->showTipAt(make<LineUpTip>(shown), row->worldRect());
          };
          g_socketManager->request<proto::TopArenaTeamsRes>(request, this, show, {}, {.safeToRepeat = true});
        };
        openRanking(entries, "topArena/top_arena_rank_title_", showTeams);
      });
}

void HighArenaUI::showReports() {
  spend<proto::TopArenaReportsRes>(
      *menu_[Reports - 1], proto::TopArenaReportsReq(), this, [this](const proto::TopArenaReportsRes& reply) {
        std::vector<proto::TopArenaReport> reports(reply.fight_record().begin(), reply.fight_record().end());
        std::vector<ReportEntry> entries;
        for (auto& report : reports) {
          auto& results = report.fight_result();
          // Two won fights of the three win the whole: won, lost, won counts 2 and is a victory.
          entries.push_back(reportEntryOf(report, std::count(results.begin(), results.end(), proto::FIGHT_WON) >= 2));
          entries.back().changedRank = report.change_rank();
          entries.back().shared = false;
        }
        // The reports are captured by value for the same reason as the ranking's players: a button
        // may be pressed long after the reply is gone.
        openPanel(make<BattleReport>(entries, [this, reports](int index, MMSButton&) {
          openClash(make<ClashPanel>(resultOf(reports[size_t(index)]), clashActions()));
        }));
      });
}

void HighArenaUI::showRewards() {
  // HighArenaReward reads the answer in its constructor, so the panel opens only from the
  // callback. The screen may be closed by then, hence the weak self.
  g_topArenaPrize->ask([self = Weak<HighArenaUI>(this)] {
    if (self) self->openPanel(make<HighArenaReward>());
  });
}

}  // namespace zaro
