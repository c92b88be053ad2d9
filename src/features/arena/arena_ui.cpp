/*
 * Shows the player's rank, opponents and remaining attacks, and leads to the line-ups, shop,
 * ranking, reports and score prizes. What is drawn comes through shown(): the live arena data as a
 * rule, but after an attack first the copy from before it. Once the result has been told,
 * battleOverHdr drops that copy and refreshes, so the player sees the change happen. Checks and
 * prices for an attack or a purchase use the live data instead. Updates of the data arrive by
 * event and redraw the screen.
 */
#include "features/arena/arena_ui.h"

#include "engine/action.h"
#include "features/arena/arena_award_panel.h"
#include "model/role_data.h"
#include "proto/asset_type.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/media_player.h"
#include "shell/function_type.h"
#include "shell/open/arena_open.h"
#include "shell/open/player_card_open.h"
#include "shell/open/store_open.h"
#include "shell/replay.h"
#include "shell/system_event_manager.h"
#include "widgets/arena/ability_num.h"
#include "widgets/arena/arena_rows.h"
#include "widgets/arena/line_up_tip.h"

namespace zaro {

constexpr int kDefenceStep = 11720;

void ArenaUI::ctor(const OpenArgs& data) {
  open_ = data.getOr<ArenaOpen>();
  // Coming back from a fight need not mean an attack: one watched from the reports carries a
  // WatchedFight instead, and then no old state is kept.
  auto* attack = open_.fightBackData ? open_.fightBackData->fight->extraAs<ArenaAttack>() : nullptr;
  // Comes before the base is built, so what is drawn first through shown() is already the old
  // state.
  if (attack) before_ = attack->before;
  ArenaScreen::ctor(data, {.title = getTxt("d00105"),
                           .shade = "arenaBigBg",
                           .coins = COST_ARENA_COIN_TYPE,
                           .attacksCaption = getTxt("d00103"),
                           .cooldownCaption = getTxt("d00100"),
                           .shots = true});
  ability_ = make<AbilityNum>();
  ability_->setAnchor(0, 0.5f);
  ability_->setPosition(16, 312);
  info_->addChild(ability_);
  // The menu's indices count from 1, the buttons in menu_ from 0.
  g_newGuideManager->setCheckPoint(kDefenceStep, menu_[Defence - 1].get(), UI_ARENA_UI,
                                   [this] { menuSelect(Defence); });
  addEventListener(ARENA_TOLD, this, &ArenaUI::refreshInfo);
  addEventListener(ARENA_FOUGHT, this, &ArenaUI::battleOverHdr);
  addEventListener(RED_POINTS_CHANGED, this, &ArenaUI::showNews);
}

void ArenaUI::onEnter() {
  BaseUI::onEnter();
  bool back = open_.fightBackData.has_value();
  // Heard on a plain visit and after a win, but not after a lost fight.
  if (!back || open_.fightBackData->win) g_mediaManager->playEffect("arena_beginVoice");
  enter(!back);
  // The old standing stays in view for a second before the result is told and the new one replaces
  // it. before_ is set only with an attack in fightBackData, so both can be read here.
  if (before_)
    performWithDelay([this] { battleOverHdr(open_.fightBackData->fight->extraAs<ArenaAttack>()->answer); }, 1);
  if (open_.showRank) performWithDelay([this] { showRanking(); }, 1.2f);
  g_newGuideManager->check(kDefenceStep);
}

void ArenaUI::close() {
  // Brings the red point outside this screen up to date with prizes taken or newly reached, from
  // the live data even if the old state is still shown.
  g_roleData->btnDataManager.updateBtnDataHdr(RedPointOf::ArenaRewards, checkIsCouldReward(**g_arenaData));
  BaseUI::close();
}

ArenaUI::Standing ArenaUI::standing() {
  const proto::ArenaJoinRes& arena = shown();
  Standing now{.rank = arena.rank(), .limits = limitsOf(arena)};
  for (auto& enemy : arena.enemy()) {
    // The callbacks copy the enemy, because the reply he is read from can be replaced while his
    // card is still on screen.
    now.opponents.push_back(opponentOf(
        enemy, enemy.ability(), [this, enemy] { attack(enemy); },
        [enemy] { return make<CommonLayout>(enemy.heroes(), enemy.angel(), enemy.nickname()); }));
  }
  return now;
}

void ArenaUI::refreshInfo() {
  ArenaScreen::refreshInfo();
  ability_->setAbility(getLayFightAbility(defenceOf(shown())));
  menu_[Rewards - 1]->updateBtnData(shown().score());
  // Follows shown() as well, so a prize reached by the last attack isn't announced before its
  // result.
  menu_[Rewards - 1]->isShowRedPoint(checkIsCouldReward(shown()));
  showNews();
}

void ArenaUI::showNews() {
  menu_[Reports - 1]->isShowRedPoint(g_roleData->btnDataManager.get(RedPointOf::ArenaReports) > 0);
}

void ArenaUI::menuSelect(int index) {
  switch (index) {
    case Defence: return g_systemEventManager->openUI(UI_ARENA_LINE);
    case Shop:
      g_functionType->openPlayerShop(FunctionType::ARENA_TYPE, {.shopType = STORE_TYPE_ARENA, .bigBg = "arenaBigBg"});
      return;
    case Ranking: return showRanking();
    case Reports: return showReports();
    case Rewards: return openPanel(make<ArenaAwardPanel>());
  }
}

// --- the opponents

void ArenaUI::attack(const proto::ArenaEnemy& enemy) {
  AttackLimits limits = limitsOf(**g_arenaData);
  // Having no attacks left is checked before the cooldown: a player with neither is asked to buy
  // first. In both cases the line-up stays closed.
  if (limits.left() <= 0) return times_->askToBuy(true);
  if (limits.isCooling()) return cdPanel_->askToClear("d00284");
  g_systemEventManager->openUI(UI_ARENA_BATTLE_LINE, enemy);
}

void ArenaUI::battleOverHdr(const proto::ArenaFightRes& fight) {
  std::optional<Vec2> place;
  // Stays empty without diamonds, and the message then goes to its default place.
  if (fight.diamond() > 0) place = g_gameManager->screenCenter() + Vec2{0, 290};  // above the new rank
  g_alertManager->floatMsg(getTxt(fight.fight_result() == proto::FIGHT_WON ? "d00092" : "d00091"), C3_VIP_YELLOW_LIGHT,
                           place);
  // A copy, as what is replaced here may hold `fight`.
  proto::ArenaFightRes told = fight;
  // Must come before the refresh, which would otherwise draw the old state again. After a fight
  // whose record didn't come there is nothing to drop, and the refresh does no harm.
  before_.reset();
  refreshInfo();
  if (told.diamond() > 0)
    make<NewRankPanel>(told.max_up_rank(), told.rank(), COST_CASH_TYPE, told.diamond())->show(*this);
}

void ArenaUI::askForAttacks(MMSButton& button) {
  // The price is worked out at the tap, from the live data; the other two orders below do the
  // same.
  order<proto::ArenaBuyAttacksRes>(button, proto::ArenaBuyAttacksReq(), limitsOf(**g_arenaData).attackPrice(),
                                   "d00087");
}

void ArenaUI::askToAttackNow(MMSButton& button) {
  order<proto::ArenaClearCooldownRes>(button, proto::ArenaClearCooldownReq(), limitsOf(**g_arenaData).clearPrice(),
                                      "d00088");
}

void ArenaUI::askForEnemies(MMSButton& button) {
  order<proto::ArenaGetEnemyRes>(button, proto::ArenaGetEnemyReq(), limitsOf(**g_arenaData).refreshPrice(), "d00089");
}

// --- ranking and reports

void ArenaUI::showRanking() {
  auto show = [this](const proto::ArenaRankRes& reply) {
    std::vector<proto::ArenaEnemy> players(reply.players().begin(), reply.players().end());
    // Players of equal rank keep the order of the reply.
    std::stable_sort(players.begin(), players.end(), [](auto& a, auto& b) { return a.rank() < b.rank(); });
    std::vector<RankEntry> entries;
    for (auto& player : players) entries.push_back(rankEntryOf(player));
    // The index of a tapped row fits `players` because the entries were made from it after
    // sorting. The callback has its own copy, as the reply doesn't outlive this function.
    auto openCard = [players](int index, Node&) {
      auto& player = players[size_t(index)];
      // A tap on the player himself does nothing.
      if (player.player_id() == g_roleData->player.id) return;
      // Closing the card reopens the arena with showRank, and onEnter then brings the ranking
      // back.
      g_systemEventManager->openUI(UI_CHALLENGE_ROLEDETAILINFO,
                                   PlayerCardOpen{.player_id = player.player_id(),
                                                  .player_type = player.player_type(),
                                                  .nickname = player.nickname(),
                                                  .avatar = player.avatar(),
                                                  .avatar_type = player.avatar_type(),
                                                  .level = player.level(),
                                                  .rank = player.rank(),
                                                  .back = [] { openArena({.showRank = true}); }});
    };
    openRanking(entries, "arena_rank_titleBg", openCard);
  };
  spend<proto::ArenaRankRes>(*menu_[Ranking - 1], proto::ArenaRankReq(), this, show);
}

void ArenaUI::showReports() {
  auto show = [this](const proto::ArenaReportsRes& reply) {
    std::vector<ReportEntry> entries;
    std::vector<std::pair<int64_t, bool>> records;
    for (auto& fight : reply.fight_record()) {
      entries.push_back(reportEntryOf(fight, fight.is_win() == 1));
      entries.back().changedRank = fight.change_rank();
      // Kept in step with the entries, so a row's index finds its record. The flag is true when
      // the player was the one attacked.
      records.emplace_back(fight.reporter_id(), !fight.is_attacker());
    }
    auto watch = [this, records](int index, MMSButton& button) {
      auto [record, defended] = records[size_t(index)];
      watchFight(button, record, this,
                 {.fightType = FightType::ARENA, .extra = std::make_shared<WatchedFight>(defended)});
    };
    openPanel(make<BattleReport>(entries, watch));
    // Done in the reply's handler, so the mark stays until the reports have come.
    g_roleData->btnDataManager.updateBtnDataHdr(RedPointOf::ArenaReports, 0);
  };
  spend<proto::ArenaReportsRes>(*menu_[Reports - 1], proto::ArenaReportsReq(), this, show);
}

}  // namespace zaro
