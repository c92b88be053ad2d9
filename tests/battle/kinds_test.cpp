// Every kind of battle is fought to its end, and comes back with what the server said.
#include "battle/scene/battle_scene.h"
#include "battle/scene/fight_extras.h"
#include "engine/director.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "proto/battle.pb.h"
#include "proto/fight.pb.h"
#include "proto/login.pb.h"
#include "proto/war_state.pb.h"
#include "server/fights.h"
#include "server/guild_war.h"
#include "server/teams.h"
#include "server/war_fights.h"
#include "services/data_manager.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "support/game_test.h"
#include "tables/row_kinds.h"

namespace zaro {
namespace {

class KindsTest : public GameTest, public EventTarget {
 protected:
  KindsTest() { login("mid"); }

  FightInput fightOf(int type, int stage) {
    auto fight = std::make_shared<FightData>();
    fight->fightType = type;
    fight->levelEntry = stage;
    fight->played = true;
    int place = 0;
    for (auto& hero : g_roleData->sortHeroes())
      if (place < 5) fight->attacker.push_back({.info = hero, .pos = ++place});
    int angel = g_roleData->angelManager.getCalledAngelTable().front()->angel_entry;
    fight->attacker.push_back({.info = OwnAngel{angel}, .pos = kAngelSlot});
    return fight;
  }

  FightInput bossFight(int type) {
    auto fight = fightOf(type, int(first("boss_coming_info").integer("level_stage")));
    auto boss = std::make_shared<GuildBossFight>();
    boss->player_level = int(g_roleData->player.level);
    fight->extra = boss;
    fight->max_tick = int(g_dataManager->getVariableInt("BOSS_COMING_FIGHT_TICK"));
    return fight;
  }
  // The server always fights on the floor where the player stands.
  static int towerFloor() {
    int last = int(g_roleData->player.last_god_level);
    return last ? last : g_levelManager->getLevelData(0, kTowerChapters).stage->entry;
  }

  // As the question that opens such a fight does.
  void enter(server::StageFight fight, int stage) {
    server_->perform([&] { server::letIn(*server_->players().find(g_roleData->player.id), fight, stage); });
  }

  // A fight of a guild war is ordered on its map, with its team.
  void order(const FightInput& fight) {
    server_->perform([&] {
      proto::WarOrder order;
      order.set_war(server::warOf(fight->fightType));
      order.set_fight(fight->fightType);
      order.set_target(fight->levelEntry);
      order.mutable_team()->add_units(g_roleData->angelManager.getCalledAngelTable().front()->angel_entry);
      for (auto& hero : g_roleData->sortHeroes())
        if (order.team().units_size() < 6) order.mutable_team()->add_units(hero->entry);
      server_->players().find(g_roleData->player.id)->state<proto::WarOrder>() = order;
    });
  }

  // Fights by itself, and goes on from the result.
  std::optional<FightEnd> fightOut(const FightInput& fight) {
    std::optional<FightEnd> end;
    qx_eventManager->addEventListener(FIGHT_END, this,
                                      std::function<void(const FightEnd&)>([&](auto& it) { end = it; }));
    FightType::setAuto(fight->fightType, g_roleData->player.username, true);
    g_functionType->openFight(fight);
    for (int second = 0; second < 600 && !end; ++second) {
      play(1);
      if (engine_->director().runningScene()->childByName("returnBtn")) step("tap returnBtn");
    }
    releaseListeners();
    EXPECT_TRUE(end) << "kind " << fight->fightType;
    return end;
  }
  static Row first(const char* table) { return g_dataManager->getWholeTable(table).front(); }
};

TEST_F(KindsTest, TheGoldTrialPaysForDamage) {
  auto fight = fightOf(FightType::GOLD_TRY, 10000);
  fight->max_tick = server::kGoldTrialTicks;
  enter(server::kGoldTrial, 10000);
  int64_t gold = g_roleData->player.gold;
  auto end = fightOut(fight);
  ASSERT_TRUE(end && end->resultAs<proto::GoldTrailsOutRes>());
  EXPECT_TRUE(end->win);
  EXPECT_GT(end->resultAs<proto::GoldTrailsOutRes>()->damage(), 0);
  EXPECT_GT(g_roleData->player.gold, gold);
}

TEST_F(KindsTest, TrialsAndTowerAgreeWithTheServer) {
  auto trial = std::make_shared<HeroTryFight>();
  trial->heroTryInfo = first("herotrials_stage_info");
  auto fight = fightOf(FightType::HERO_TRY, int(trial->heroTryInfo.integer("level_stage")));
  fight->extra = trial;
  enter(server::kHeroTrial, int(trial->heroTryInfo.integer("entry")));
  auto end = fightOut(fight);
  ASSERT_TRUE(end && end->resultAs<proto::HeroTrialsOutRes>());
  EXPECT_FALSE(end->resultAs<proto::HeroTrialsOutRes>()->fight().upload());

  auto floor = std::make_shared<TowerFight>();
  int entry = towerFloor();
  fight = fightOf(FightType::GOD_PVE, entry);
  fight->extra = floor;
  enter(server::kTowerFight, entry);
  end = fightOut(fight);
  ASSERT_TRUE(end && end->resultAs<proto::GodPveOutRes>());
  EXPECT_TRUE(end->win);
  EXPECT_FALSE(end->resultAs<proto::GodPveOutRes>()->fight().upload());
}

TEST_F(KindsTest, AGuildBossCountsTheDamage) {
  auto fight = bossFight(FightType::GUILD_BATTLE_BOSS);
  order(fight);
  auto end = fightOut(fight);
  ASSERT_TRUE(end && end->resultAs<proto::GuildBossOutRes>());
  EXPECT_TRUE(end->win);
  EXPECT_GT(end->resultAs<proto::GuildBossOutRes>()->damage(), 0);
}

TEST_F(KindsTest, WhoLeavesAGuildBossKeepsTheDamageDone) {
  auto fight = bossFight(FightType::GUILD_SPARDA_BOSS);
  order(fight);
  g_functionType->openFight(fight);
  step("wait stopBtn 30");
  play(10);
  step("tap stopBtn");
  step("tap 确定");
  step("wait 本次造成伤害");
  auto& deeds = server::visitOf(*server_->players().findByName("mid"), server::kSecondWar).boss();
  EXPECT_GT(deeds.damage(), 0);
  EXPECT_LT(deeds.damage(), 30'000) << "the whole time brings more";
  EXPECT_EQ(deeds.times(), 1);
}

TEST_F(KindsTest, AGuildBossHasTheDamageThatWasDoneWhenTheProgramEnded) {
  auto fight = bossFight(FightType::GUILD_SPARDA_BOSS);
  order(fight);
  g_functionType->openFight(fight);
  step("wait stopBtn 30");
  play(10);
  start();
  login("mid");
  step("wait 上一场首领战已结算");
  auto& deeds = server::visitOf(*server_->players().findByName("mid"), server::kSecondWar).boss();
  EXPECT_GT(deeds.damage(), 0);
  EXPECT_EQ(deeds.times(), 1);
}

TEST_F(KindsTest, WhoIsThrownOutBeforeABossFightBeginsLosesNothing) {
  auto fight = bossFight(FightType::GUILD_SPARDA_BOSS);
  order(fight);
  g_functionType->openFight(fight);
  play(1);
  login("mid");
  server::Player& player = *server_->players().findByName("mid");
  server_->perform([&] { server::leaveWarFight(*server_, player); });  // as the way to the map does
  EXPECT_GT(server::visitOf(player, server::kSecondWar).boss().damage(), 0);
}

// Whoever fought to the end gets what he fought for: after a minute without a link, and after the program's end.
TEST_F(KindsTest, AResultThatCouldNotBeSentCountsWithTheNextLogin) {
  auto trial = std::make_shared<HeroTryFight>();
  trial->heroTryInfo = first("herotrials_stage_info");
  int stage = int(g_roleData->player.last_level), trialEntry = int(trial->heroTryInfo.integer("entry"));
  int floor = towerFloor();
  auto heroTrial = fightOf(FightType::HERO_TRY, int(trial->heroTryInfo.integer("level_stage")));
  heroTrial->extra = trial;
  auto tower = fightOf(FightType::GOD_PVE, floor);
  tower->extra = std::make_shared<TowerFight>();
  auto boss = bossFight(FightType::GUILD_SPARDA_BOSS);
  auto goldTrial = fightOf(FightType::GOLD_TRY, 10000);
  goldTrial->max_tick = server::kGoldTrialTicks;
  auto gold = [&] { return server_->players().findByName("mid")->info().gold(); };
  struct Case {
    FightInput fight;
    std::function<void()> begin;
  };
  bool killed = false;
  for (auto& [fight, begin] :
       {Case{fightOf(FightType::MAIN_LINE_COPY, stage), [&] { enter(server::kCampaignFight, stage); }},
        {goldTrial, [&] { enter(server::kGoldTrial, 10000); }},
        {heroTrial, [&] { enter(server::kHeroTrial, trialEntry); }},
        {tower, [&] { enter(server::kTowerFight, floor); }},
        {boss, [&] { order(boss); }}}) {
    SCOPED_TRACE(fight->fightType);
    begin();
    FightType::setAuto(fight->fightType, g_roleData->player.username, true);
    g_functionType->openFight(fight);
    step("wait stopBtn 30");
    int64_t before = gold();
    step("server stop");
    step("wait 重试 600");
    for (int times = 0; times < 4; ++times) {  // more than a server that doesn't answer would be asked
      step("tap 重试");
      step("wait 重试 30");
    }
    EXPECT_EQ(gold(), before);
    killed = !killed;
    if (killed) start();
    else step("tap 返回主城");
    step("server start");
    login("mid");
    EXPECT_GT(gold(), before);
    step("wait 恭喜获得 5");
    before = gold();
    login("mid");
    EXPECT_EQ(gold(), before) << "a fight is paid once";
  }
}

TEST_F(KindsTest, AFightIsWonFromItsLastBlowOn) {
  int floor = towerFloor();
  auto fight = fightOf(FightType::GOD_PVE, floor);
  fight->extra = std::make_shared<TowerFight>();
  enter(server::kTowerFight, floor);
  FightType::setAuto(fight->fightType, g_roleData->player.username, true);
  g_functionType->openFight(fight);
  step("wait stopBtn 30");
  step("gone stopBtn 300");
  int64_t gold = g_roleData->player.gold;
  start();  // the program ends while the winners cheer
  login("mid");
  EXPECT_GT(g_roleData->player.gold, gold);
}

TEST_F(KindsTest, AResultThatTheServerSawEndDifferentlyIsReported) {
  std::optional<proto::ErrorReportReq> report;
  server_->perform([&] {
    server_->on<proto::SpardaBossOutReq, proto::SpardaBossOutRes>([](auto&, auto& request, auto& reply) {
      reply.set_damage(request.damage());
      reply.mutable_fight()->set_upload(true);
      reply.mutable_fight()->set_reporter_id(77);
      return 0;
    });
    server_->hear<proto::ErrorReportReq>([&](auto&, auto& request) { report = request; });
  });
  auto fight = fightOf(FightType::GUILD_SPARDA_BOSS, int(first("boss_coming_info").integer("level_stage")));
  fight->max_tick = 300;
  order(fight);
  fightOut(fight);
  ASSERT_TRUE(report);
  EXPECT_EQ(report->reason(), "BattleDisMatch");
  EXPECT_EQ(report->category(), "15");
  EXPECT_EQ(report->description(), "77");
  for (const char* part : {"[logic md5=", "\nurandom", "\nbattle=3", "\nresult,score=", "\nop="})
    EXPECT_NE(report->attachments().find(part), std::string::npos) << part;
}

TEST_F(KindsTest, AnAngelTrialBeginsAndEndsWithTheWoundsOfBothSides) {
  std::optional<proto::AngelTrialsOutReq> told;
  server_->perform([&] {
    server_->on<proto::AngelTrialsOutReq, proto::AngelTrialsOutRes>([&](auto&, auto& request, auto&) {
      told = request;
      return 0;
    });
  });
  auto fight = fightOf(FightType::ANGEL_TRY, 0);
  for (auto& entry : fight->attacker) {
    entry.hp = 900;
    entry.energy = 0;
  }
  Row monster = g_dataManager->getRow("npc_info", 1991001, "entry");
  fight->defenders = {{{.info = NpcHero{monster}, .pos = 2, .hp = 5}}};
  auto end = fightOut(fight);
  ASSERT_TRUE(end && told);
  EXPECT_TRUE(told->success());
  ASSERT_EQ(told->units_size(), 6);
  for (auto& unit : told->units())
    EXPECT_LE(unit.hp(), 900 + unit.max_hp() / 5) << "what they began with, and a little rest";
  ASSERT_EQ(told->enemyunits_size(), 1);
  EXPECT_EQ(told->enemyunits(0).hp(), 0);
}

TEST_F(KindsTest, TheServerDecidesWhoWonAMine) {
  std::optional<proto::FightResult> told;
  server_->perform([&] {
    server_->on<proto::GuildMineOutReq, proto::GuildMineOutRes>([&](auto& session, auto& request, auto&) {
      told = request.fight();
      session.player->template state<proto::WarOrder>().Clear();
      return 0;  // lost, whatever the client saw
    });
  });
  auto war = std::make_shared<GuildFight>();
  war->defender_npc_level = 10;
  war->defender_npc_factor = 0.5;
  war->defenderDies = {true, true, false, true, true, true, true};
  auto fight = fightOf(FightType::GUILD_BATTLE_RES, 10000);
  fight->extra = war;
  server_->perform([&] { server::warWorld(*server_).add_mines()->set_id(fight->levelEntry); });
  order(fight);
  auto end = fightOut(fight);
  ASSERT_TRUE(end && told);
  EXPECT_EQ(told->fight_result(), proto::FIGHT_WON);
  EXPECT_EQ(told->stats(1).stats_size(), 1);
  EXPECT_FALSE(end->win);
}

TEST_F(KindsTest, ARecordEndsAsItDid) {
  proto::FightRecordRes record;
  server_->perform([&] {
    auto all = server_->players().all();
    auto team = [&](int64_t id) {
      server::Player& player = *server_->players().find(id);
      return server::fightTeam(*server_, player, server::defence(player));
    };
    record.set_fight_type(FightType::ARENA);
    server::duel(*server_, record, team(all[20]), {team(all[21])});
    record.set_reporter_id(server_->players().keepFight(record));
  });
  auto fight = std::make_shared<FightData>();
  fight->initByReporterData(record);
  bool won = false;
  int ticks = 0;
  g_functionType->openFight(fight);
  for (int second = 0; second < 300 && !ticks; ++second) {
    play(1);
    auto* scene = dynamic_cast<BattleScene*>(g_RPGGame->scene());
    if (!scene || !scene->battle() || !scene->battle()->truelyDone) continue;
    ticks = scene->battle()->doneTicks;
    won = scene->battle()->IsAttackerWin();
  }
  EXPECT_EQ(ticks, record.ticks());
  EXPECT_EQ(won, record.fight_result() == proto::FIGHT_WON);
}

}  // namespace
}  // namespace zaro
