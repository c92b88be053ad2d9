// Whatever an answer changes of a player on the server, the client holds the same afterwards.
#include "engine/clock.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "proto/campaign.pb.h"
#include "proto/heroes.pb.h"
#include "proto/purchases.pb.h"
#include "proto/tasks.pb.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class PlayerRecordTest : public GameTest {
 protected:
  void edit(const std::function<void(server::Player&)>& change) {
    server_->perform([&] { change(*server_->sessionOf(g_roleData->player.id)->player); });
    ask<proto::HeartbeatRes>(proto::HeartbeatReq());
    play(0.1f);
  }
  template <class Reply>
  Reply ask(const Message& request) {
    Reply got;
    bool done = false;
    g_socketManager->request<Reply>(
        request, nullptr, [&](const Reply& reply) { got = reply, done = true; },
        [&](const RequestFailure& failure) { refusal = failure.status, done = true; }, {.ownErrors = true});
    refusal = 0;
    for (int i = 0; i < 300 && !done; ++i) frame();
    EXPECT_TRUE(done);
    return got;
  }

  // A login now would bring the same as what the client holds.
  void expectSame() {
    proto::PlayerRes record;
    server_->perform([&] { record = server_->sessionOf(g_roleData->player.id)->player->record(); });
    auto& player = record.player();
    auto& mine = g_roleData->player;
    EXPECT_EQ(mine.gold, player.gold());
    EXPECT_EQ(mine.diamond, player.diamond());
    EXPECT_EQ(mine.energy, player.energy());
    EXPECT_EQ(mine.level, player.level());
    EXPECT_EQ(mine.xp, player.xp());
    EXPECT_EQ(mine.last_level, player.last_level());
    ASSERT_EQ(int(g_roleData->heroes.size()), record.heroes_size());
    for (auto& hero : record.heroes()) {
      ClientHero fresh;
      fresh.updateData(hero);
      ClientHero* held = g_roleData->getHeroByEntry(hero.entry());
      ASSERT_TRUE(held);
      EXPECT_EQ(held->unit.values(), fresh.unit.values()) << hero.entry();
      EXPECT_EQ(held->base_unit.values(), fresh.base_unit.values());
      EXPECT_EQ(held->items, fresh.items);
      EXPECT_EQ(held->spells, fresh.spells);
      EXPECT_EQ(held->runes.size(), fresh.runes.size());
      EXPECT_EQ(std::tuple(held->level, held->star, held->quality, held->ability, held->xp),
                std::tuple(fresh.level, fresh.star, fresh.quality, fresh.ability, fresh.xp));
    }
    EXPECT_EQ(int(g_roleData->inventory.size()), record.inventory_size());
    for (auto& stock : record.inventory()) EXPECT_EQ(g_roleData->getItemNum(stock.entry()), stock.amount()) << stock.entry();
    for (auto& angel : record.angels())
      EXPECT_EQ(g_roleData->getAngelByEntry(angel.angel_entry())->serverInfo->SerializeAsString(), angel.SerializeAsString());
  }

  int refusal = 0;
};

TEST_F(PlayerRecordTest, TheClientFollowsEveryChange) {
  login("mid");
  expectSame();
  int levelUps = 0;
  struct Listener : EventTarget {
    int* count;
    void hear(const proto::LevelUpNtf& message) { *count += message.newlevel() > message.oldlevel(); }
  } listener;
  listener.count = &levelUps;
  g_socketListener->addEventListener(&listener, &Listener::hear);
  edit([&](server::Player& player) {
    EXPECT_EQ(player.pay(COST_COIN_TYPE, 1234), 0);
    EXPECT_NE(player.pay(COST_CASH_TYPE, 1LL << 40), 0);
    EXPECT_EQ(player.payItem(1001, player.amount(ITEM_TYPE, 1001)), 0);
    player.give(ITEM_TYPE, 3, 30002);
    auto& hero = *player.record().mutable_heroes(3);
    player.growHero(hero, 100000);
    hero.set_star(hero.star() % 5 + 1);
    hero.set_items(2, 0);
    auto& rune = *hero.add_runes();
    rune.set_idx(1), rune.set_level(4), rune.set_rune_val(99);
    server_->units().update(hero);
    player.growAngel(*player.record().mutable_angels(0), 5000);
    player.give(PLAYER_EXP_TYPE, 200000);
    for (int entry = 100000; entry < 314000; entry += 1000)
      if (!player.hero(entry) && server_->row("hero_info", "entry", entry)) {
        player.addHero(entry, 5);
        break;
      }
  });
  expectSame();
  EXPECT_EQ(levelUps, 1);
}

TEST_F(PlayerRecordTest, EnergyComesBackAndADayBeginsAnew) {
  login("mid");
  edit([](server::Player& player) {
    player.info().set_energy(0);
    player.record().mutable_levels(0)->set_count(3);
    player.record().mutable_stats()->set_sweep(5);
  });
  play(361);
  expectSame();
  EXPECT_EQ(g_roleData->player.energy, 1);
  engine_->clock().advance(86400);
  play(31);
  expectSame();
  EXPECT_EQ(g_roleData->player.energy, g_roleData->player.max_energy);
  server_->perform([&] {
    auto& record = server_->sessionOf(g_roleData->player.id)->player->record();
    EXPECT_EQ(record.stats().sweep(), 0);
    EXPECT_EQ(record.levels(0).count(), 0);
    EXPECT_EQ(record.player().login_award() & 127, 3);
  });
}

TEST_F(PlayerRecordTest, ABeginnerWinsTheFirstStage) {
  login("beginner");
  proto::LevelIntoReq enter;
  enter.set_level(g_levelManager->getMaxLevel(1));
  EXPECT_EQ(ask<proto::LevelIntoRes>(enter).urandom_size(), 64);
  proto::FightUnitsReq units;
  units.set_fight_type(2);
  for (int unit : {0, 0, g_roleData->heroes[0]->entry, 0, 0, 0, 0}) units.add_units(unit);
  EXPECT_EQ(ask<proto::FightUnitsRes>(units).team_base().units_size(), 1);
  proto::LevelOutReq result;
  result.set_level(enter.level());
  result.set_star(3);
  result.add_heroes(g_roleData->heroes[0]->entry);
  EXPECT_EQ(ask<proto::LevelOutRes>(result).star(), 3);
  play(0.1f);
  expectSame();
  EXPECT_EQ(g_roleData->player.last_level, enter.level());
  ask<proto::LevelOutRes>(result);
  EXPECT_NE(refusal, 0) << "one fight counts once";
  enter.set_level(19031);
  ask<proto::LevelIntoRes>(enter);
  EXPECT_NE(refusal, 0) << "far ahead";
}

TEST_F(PlayerRecordTest, TasksAreDoneByWhatThePlayerDoes) {
  login("mid");
  constexpr int kFights = 10030, kLevel = 11013;
  ClientEvent* task = g_roleData->getTaskData(kFights);
  ASSERT_TRUE(task);
  EXPECT_EQ(task->cur_progress, 0);
  EXPECT_TRUE(g_roleData->getTaskData(kLevel)->done);
  proto::LevelCleanReq sweep;
  sweep.set_level(10000);
  sweep.set_times(10);
  ask<proto::LevelCleanRes>(sweep);
  play(0.1f);
  EXPECT_EQ(g_roleData->getTaskData(kFights)->cur_progress, 10);
  EXPECT_TRUE(g_roleData->getTaskData(kFights)->done);
  proto::TaskPrizeReq prize;
  prize.set_entry(kFights);
  EXPECT_EQ(ask<proto::TaskPrizeRes>(prize).entry(), kFights);
  ask<proto::TaskPrizeRes>(prize);
  EXPECT_NE(refusal, 0) << "a task pays once";
  play(0.1f);
  expectSame();
}

TEST_F(PlayerRecordTest, EnergyAndGoldAreSoldSomeTimesADay) {
  login("mid");
  int64_t energy = g_roleData->player.energy;
  int max = ask<proto::QueryBuyEnergyRes>(proto::QueryBuyEnergyReq()).max();
  for (int i = 0; i < max; ++i) ask<proto::BuyEnergyRes>(proto::BuyEnergyReq());
  EXPECT_EQ(refusal, 0);
  ask<proto::BuyEnergyRes>(proto::BuyEnergyReq());
  EXPECT_NE(refusal, 0);
  EXPECT_GE(g_roleData->player.energy, energy + max * 120);
  int64_t gold = g_roleData->player.gold;
  proto::BuyGoldReq buy;
  buy.set_use_times(3);
  auto bought = ask<proto::BuyGoldRes>(buy);
  play(0.1f);
  ASSERT_EQ(bought.gold_size(), 3);
  EXPECT_EQ(g_roleData->player.gold, gold + bought.gold(0) + bought.gold(1) + bought.gold(2));
  expectSame();
}

TEST_F(PlayerRecordTest, SweepsAttemptsAndStarBoxes) {
  login("max");
  proto::LevelCleanReq sweep;
  sweep.set_level(110000);
  sweep.set_times(3);
  EXPECT_EQ(ask<proto::LevelCleanRes>(sweep).drops_size(), 3);
  EXPECT_EQ(ask<proto::LevelCleanRes>(sweep).flag(), 1);
  proto::LevelResetReq reset;
  reset.set_level(110000);
  EXPECT_EQ(ask<proto::LevelResetRes>(reset).reset_count(), 1);
  EXPECT_EQ(ask<proto::LevelCleanRes>(sweep).drops_size(), 3);
  proto::LevelChapterPrizeReq box;
  box.set_chapter(1);
  EXPECT_EQ(ask<proto::LevelChapterPrizeRes>(box).chapter(), 1);
  ask<proto::LevelChapterPrizeRes>(box);
  EXPECT_NE(refusal, 0);
  play(0.1f);
  expectSame();
}

TEST_F(PlayerRecordTest, AHeroIsRaisedInEveryWay) {
  login("max");
  ClientHero* hero = g_roleData->heroes[0].get();
  edit([&](server::Player& player) {
    auto& record = *player.hero(hero->entry);
    record.set_star(2), record.set_quality(21), record.set_level(60);
    for (int& item : *record.mutable_items()) item = 0;
    for (int i = 0; i < 4; ++i) record.set_spells(i, 0);
    server_->units().update(record);
  });
  int power = hero->ability;
  auto raised = [&](const char* what) {
    play(0.1f);
    EXPECT_EQ(refusal, 0) << what;
    EXPECT_GT(hero->ability, power) << what;
    power = hero->ability;
    expectSame();
  };
  auto about = [&](auto request) {
    request.set_hero(hero->entry);
    return request;
  };
  ask<proto::HeroEquipAllRes>(about(proto::HeroEquipAllReq()));
  raised("equipment");
  ask<proto::HeroAdvanceRes>(about(proto::HeroAdvanceReq()));
  raised("quality");
  EXPECT_EQ(hero->quality, 22);
  ask<proto::HeroStarUpRes>(about(proto::HeroStarUpReq()));
  raised("star");
  ask<proto::HeroSpellUpRes>(about(proto::HeroSpellUpReq()));
  raised("skill");
  ask<proto::HeroAdvanceRes>(about(proto::HeroAdvanceReq()));
  EXPECT_NE(refusal, 0) << "without equipment";
  int64_t gold = g_roleData->player.gold;
  proto::SummonHeroReq summon;
  summon.set_hero(hero->entry);
  ask<proto::SummonHeroRes>(summon);
  EXPECT_NE(refusal, 0) << "owned already";
  EXPECT_EQ(g_roleData->player.gold, gold);
}

}  // namespace
}  // namespace zaro
