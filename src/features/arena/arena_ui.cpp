#include "features/arena/arena_ui.h"

#include "engine/action.h"
#include "features/arena/arena_award_panel.h"
#include "model/role_data.h"
#include "proto/asset_type.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "shell/function_type.h"
#include "shell/open/player_card_open.h"
#include "shell/replay.h"
#include "shell/screen_names.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/arena/battle_report.h"
#include "widgets/arena/line_up_tip.h"
#include "widgets/portrait.h"
#include "widgets/rank_row.h"
#include "widgets/spend.h"

namespace zaro {

constexpr int kArenaShop = 3, kDefenceStep = 11720;

void ArenaUI::ctor(const OpenArgs& data) {
  open_ = data.getOr<ArenaOpen>();
  uiLayerBg = "arenaBigBg";
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .showResources = true, .resources = {true, true, false, true}});
  add_txt(36, getTxt("d00105"), 100, height() - 40, this, {.anchor = {0, 0.5f}});
  mainSp_ = make<Node>();
  mainSp_->setContentSize({1240, 620});
  mainSp_->setAnchor(0.5f, 0.5f);
  mainSp_->setPosition(width() / 2, height() / 2 - 40);
  addChild(mainSp_);
  buildInfo();
  buildMenu();

  auto ground = createScale9Sprite(g_load_ui + "arena_innerBg1.png", {20, 20, 20, 20}, {920, 430}, {0, 0});
  ground->setPosition(312, 160);
  mainSp_->addChild(ground);
  otherPlayerPanel_ = make<OtherPlayerPanel>(
      OpponentActions{.attack = [this](int index) { attack(index); },
                      .lineUp = [](int index) -> Ref<Node> {
                        auto& enemy = g_arenaData->enemy[size_t(index)];
                        return make<CommonLayout>(enemy.heroes(), enemy.angel());
                      }},
      true);
  otherPlayerPanel_->setPosition(312 + (920 - OtherPlayerPanel::kSize.width) / 2, 189);
  mainSp_->addChild(otherPlayerPanel_);
  addEventListener(ARENA_ENEMIES_CHANGED, this, &ArenaUI::refreshRecieveHdr);
  addEventListener(SUVO_ARENA_RANK_CHANGEED_NOTIFY_EVENT, this, &ArenaUI::onRank);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &ArenaUI::onPlayerChange);
  addEventListener(NewGuide_Click_Event, this, &ArenaUI::onGuide);
}

void ArenaUI::buildInfo() {
  constexpr Size size{280, 570};
  auto panel = createScale9Sprite(g_load_ui + "bg/arenaBg1.png", {30, 30, 30, 30}, size, {0, 0});
  panel->setPosition(10, 20);
  mainSp_->addChild(panel);
  constexpr float left = 24, middle = size.width / 2;
  auto head = make<MMPlayerHeadBox>();
  head->setPosition(middle, 490);
  panel->addChild(head);
  add_txt(26, g_roleData->player.nickname, middle, 404, panel.get(), {.maxWidth = size.width - 40});
  add_txt(24, getTxt("d00101"), left, 356, panel.get(), {.anchor = {0, 0.5f}});
  rank_ = add_txt(28, "", left + 80, 356, panel.get(), {.anchor = {0, 0.5f}, .color = C3_GOLD});
  ability_ = make<AbilityNum>();
  ability_->setAnchor(0, 0.5f);
  ability_->setPosition(left - 8, 312);
  panel->addChild(ability_);
  coins_ = make<CostNode>(COST_ARENA_COIN_TYPE);
  coins_->setPosition(left, 238);
  panel->addChild(coins_);
  times_ = make<ChallengeTimesPanel>(g_arenaData->limits, getTxt("d00103"), [this](MMSButton& button) { buyAttacks(button); });
  times_->setPosition(left, 166);
  panel->addChild(times_);
  cdPanel_ = make<CdPanel>(
      g_arenaData->limits, [this](MMSButton& button) { clearCooldown(button); }, [this](MMSButton& button) { refreshEnemies(button); });
  cdPanel_->setPosition(left, 34);
  panel->addChild(cdPanel_);
}

void ArenaUI::buildMenu() {
  constexpr float step = 116;
  auto bar = createScale9Sprite(g_load_ui + "arena_main_menuBg.png", {40, 30, 40, 30}, {920, 116}, {0, 0});
  bar->setPosition(312, 20);
  mainSp_->addChild(bar);
  for (int i = 1; i <= 5; ++i) {
    auto button = make<MMSBtnWithNum>(g_load_ui + "arenaTopBtn" + toText(int64_t(i)) + ".png",
                                      bar->width() / 2 + step * 1.3f * float(i - 3), bar->height() / 2);
    button->setName("topBtnClick_" + toText(int64_t(i)));
    button->setOnClickHandlerWithSound([this, i] { menuSelect(i); });
    bar->addChild(button);
    menu_[size_t(i) - 1] = button;
  }
  g_newGuideManager->setCheckPoint(kDefenceStep, menu_[Defence - 1].get(), UI_ARENA_UI);
}

static std::vector<Opponent> opponents() {
  std::vector<Opponent> list;
  for (auto& enemy : g_arenaData->enemy)
    list.push_back({enemy.rank(), ClientPlayer::getGroupHeadUrl(enemy.avatar(), enemy.avatar_type()), enemy.nickname(), enemy.level(),
                    enemy.ability()});
  return list;
}

void ArenaUI::onEnter() {
  BaseUI::onEnter();
  bool back = open_.fightBackData.has_value();
  if (!back || open_.fightBackData->win) g_mediaManager->playEffect("arena_beginVoice");
  Vec2 rest = mainSp_->position();
  mainSp_->setPosition(rest + Vec2{0, height()});
  mainSp_->runAction(act::ease(Ease::ElasticOut, act::moveTo(1.2f, rest)));
  refreshAll();
  performWithDelay([this, back] { otherPlayerPanel_->beginShowCard(!back); }, back ? 0 : 0.4f);
  if (open_.showRank) performWithDelay([this] { showRanking(); }, 1.2f);
  g_newGuideManager->check(kDefenceStep);
}

void ArenaUI::show() {
  BaseUI::show();
  refreshAll();
}

void ArenaUI::refreshAll() {
  refreshInfo();
  otherPlayerPanel_->updatePlayerHdr(opponents());
  if (g_arenaData->battleOver) performWithDelay([this] { battleOverHdr(); }, 1);
}

void ArenaUI::openPanel(const Ref<MMDialog>& panel) {
  panel->show(*this);
  panel->setY(panel->y() - 30);  // below the resource bar
}

void ArenaUI::close() {
  g_arenaData->tellRedPoint();
  BaseUI::close();
}

void ArenaUI::refreshInfo() {
  rank_->setText(toText(g_arenaData->rank));
  ability_->setAbility(getLayFightAbility(g_arenaData->defence));
  coins_->refresh();
  times_->updateNumHdr();
  cdPanel_->updateCdHdr();
  menu_[Rewards - 1]->updateBtnData(int(g_arenaData->score));
  menu_[Rewards - 1]->isShowRedPoint(g_arenaData->checkIsCouldReward());
  menu_[Reports - 1]->isShowRedPoint(g_roleData->btnDataManager.get(GameBtnDataManager::Arena) > 0);
}

void ArenaUI::refreshRecieveHdr() {
  refreshInfo();
  otherPlayerPanel_->refreshCard(opponents());
}

void ArenaUI::onGuide(const GuideClick& click) {
  if (click.id == kDefenceStep) menuSelect(Defence);
}

void ArenaUI::menuSelect(int index) {
  switch (index) {
    case Defence: return g_systemEventManager->openUI(UI_ARENA_LINE);
    case Shop: g_functionType->openPlayerShop(FunctionType::ARENA_TYPE, {.shopType = kArenaShop, .bigBg = "arenaBigBg"}); return;
    case Ranking: return showRanking();
    case Reports: return showReports();
    case Rewards: {
      auto panel = make<ArenaAwardPanel>();
      panel->onClosed([this] { refreshInfo(); });
      openPanel(panel);
    }
  }
}

// --- the opponents

void ArenaUI::attack(int index) {
  if (g_arenaData->limits.left() <= 0) return times_->askToBuy(true);
  if (g_arenaData->limits.isCooling()) return cdPanel_->askToClear("d00284");
  g_systemEventManager->openUI(UI_ARENA_BATTLE_LINE, g_arenaData->enemy[size_t(index)]);
}

void ArenaUI::battleOverHdr() {
  if (!g_arenaData->battleOver) return;
  proto::ArenaFightRes fight = *std::exchange(g_arenaData->battleOver, {});
  bool won = fight.fight_result() == 1;
  g_alertManager->floatMsg(getTxt(won ? "d00092" : "d00091"), C3_VIP_YELLOW_LIGHT);
  if (won) {
    g_arenaData->rank = fight.rank();
    g_arenaData->updateEnemy(fight.enemy());
    refreshRecieveHdr();
  }
  if (fight.diamond() > 0) make<NewRankPanel>(fight.max_up_rank(), fight.rank(), COST_CASH_TYPE, fight.diamond())->show(*this);
}

void ArenaUI::buyAttacks(MMSButton& button) {
  spend<proto::ArenaBuyAttacksRes>(button, proto::ArenaBuyAttacksReq(), this, [this](const proto::ArenaBuyAttacksRes&) {
    g_alertManager->floatMsg(getTxt("d00087"), C3_VIP_YELLOW_LIGHT);
    ++g_arenaData->limits.bought;
    refreshInfo();
  });
}

void ArenaUI::clearCooldown(MMSButton& button) {
  spend<proto::ArenaClearCooldownRes>(button, proto::ArenaClearCooldownReq(), this, [this](const proto::ArenaClearCooldownRes&) {
    g_alertManager->floatMsg(getTxt("d00088"), C3_VIP_YELLOW_LIGHT);
    g_arenaData->limits.ready = 0;
    refreshInfo();
  });
}

void ArenaUI::refreshEnemies(MMSButton& button) {
  spend<proto::ArenaGetEnemyRes>(button, proto::ArenaGetEnemyReq(), this, [this](const proto::ArenaGetEnemyRes& reply) {
    g_alertManager->floatMsg(getTxt("d00089"), C3_VIP_YELLOW_LIGHT);
    ++g_arenaData->limits.refreshed;
    g_arenaData->updateEnemy(reply.enemy());
    refreshRecieveHdr();
  });
}

// --- ranking and reports

void ArenaUI::showRanking() {
  auto show = [this](const proto::ArenaRankRes& reply) {
    std::vector<proto::ArenaEnemy> players(reply.players().begin(), reply.players().end());
    std::stable_sort(players.begin(), players.end(), [](auto& a, auto& b) { return a.rank() < b.rank(); });
    std::vector<RankEntry> entries;
    for (auto& player : players)
      entries.push_back({.rank = player.rank(), .picture = ClientPlayer::getGroupHeadUrl(player.avatar(), player.avatar_type()),
                         .level = player.level(), .name = player.nickname(), .value = toText(int64_t(player.ability()))});
    RankPanelStyle style{.ownRank = g_arenaData->rank, .hint = getTxt("d00083")};
    for (size_t i = 0; i < 3; ++i) style.headings[i] = g_load_ui + "arena_rank_titleBg" + toText(int64_t(i + 1)) + ".png";
    style.tapped = [players](int index, Node&) {
      auto& player = players[size_t(index)];
      if (player.player_id() == g_roleData->player.id) return;
      g_systemEventManager->openUI(
          UI_CHALLENGE_ROLEDETAILINFO,
          PlayerCardOpen{.player_id = player.player_id(), .player_type = player.player_type(), .nickname = player.nickname(),
                         .avatar = player.avatar(), .avatar_type = player.avatar_type(), .level = player.level(), .rank = player.rank(),
                         .back = [] { openArena({.showRank = true}); }});
    };
    openPanel(make<RankPanel>(entries, style));
  };
  spend<proto::ArenaRankRes>(*menu_[Ranking - 1], proto::ArenaRankReq(), this, show);
}

void ArenaUI::showReports() {
  auto show = [this](const proto::ArenaReportsRes& reply) {
    std::vector<ReportEntry> entries;
    std::vector<int64_t> records;
    for (auto& fight : reply.fight_record()) {
      entries.push_back({.won = fight.is_win() == 1, .picture = ClientPlayer::getGroupHeadUrl(fight.enemy_avatar(), fight.enemy_avatar_type()),
                         .name = fight.enemy_nickname(), .time = fight.fight_time(), .changedRank = fight.change_rank()});
      records.push_back(fight.reporter_id());
    }
    auto watch = [this, records](int index, MMSButton& button) {
      watchFight(button, records[size_t(index)], this, {.fightType = FightType::ARENA});
    };
    openPanel(make<BattleReport>(entries, watch));
    g_roleData->btnDataManager.updateBtnDataHdr(GameBtnDataManager::Arena, 0);
    refreshInfo();
  };
  spend<proto::ArenaReportsRes>(*menu_[Reports - 1], proto::ArenaReportsReq(), this, show);
}

}  // namespace zaro
