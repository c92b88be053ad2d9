// Whatever an answer changes of a player on the server, the client holds the same afterwards.
#include <bit>

#include "proto/angels.pb.h"
#include "proto/campaign.pb.h"
#include "proto/fight.pb.h"
#include "proto/fight_kind.h"
#include "proto/heroes.pb.h"
#include "proto/player.pb.h"
#include "proto/purchases.pb.h"
#include "proto/tasks.pb.h"
#include "proto/tavern.pb.h"
#include "proto/training.pb.h"
#include "proto/training_state.pb.h"
#include "proto/unit_kind.h"
#include "support/player_test.h"
#include "tables/new_levels.h"
#include "tables/row_kinds.h"

namespace zaro {
namespace {

using PlayerRecordTest = PlayerTest;

// Changes many parts of the record in one go on the server, then compares both sides. expectSame()
// also runs before the changes, so a difference left by the login is not blamed on them.
TEST_F(PlayerRecordTest, TheClientFollowsEveryChange) {
  login("mid");
  expectSame();
  int levelUps = 0;
  struct Listener : EventTarget {
    // A local struct can't reach the test's variables, so the counter is handed over as a pointer.
    int* count;
    void hear(const proto::LevelUpNtf& message) {
      *count += message.newlevel() > message.oldlevel();
      EXPECT_GT(message.newenergy(), message.oldenergy());  // a new level gives some, whatever the way there cost
    }
  } listener;
  listener.count = &levelUps;
  g_socketListener->addEventListener(&listener, &Listener::hear);
  edit([&](server::Player& player) {
    EXPECT_EQ(player.pay(COST_COIN_TYPE, 1234), 0);
    EXPECT_EQ(player.pay(COST_SPRITE_TYPE, 90), 0);
    // More than the player owns: the payment is refused, and the comparison below also covers that
    // the refusal left both sides equal.
    EXPECT_NE(player.pay(COST_CASH_TYPE, 1LL << 40), 0);
    // Pays away the whole stock, which covers an item whose amount falls to zero.
    EXPECT_EQ(player.payItem(1001, player.amount(ITEM_TYPE, 1001)), 0);
    player.give(ITEM_TYPE, 3, 30002);
    auto& hero = *player.record().mutable_heroes(3);
    player.growHero(hero, 100000);
    // Moves the star to a different value within 1 to 5, whatever it was: 3 becomes 4, and 5 wraps
    // round to 1.
    hero.set_star(hero.star() % 5 + 1);
    hero.set_items(2, 0);
    auto& rune = *hero.add_runes();
    rune.set_idx(1);
    rune.set_level(4);
    rune.set_rune_val(99);
    // The fields above were written straight into the record, past the player's own methods, so
    // the hero is handed to units() explicitly.
    server_->units().update(hero);
    player.growAngel(*player.record().mutable_angels(0), 5000);
    player.give(PLAYER_EXP_TYPE, 200000);
    // Adds the first hero that the table knows and the player doesn't own yet, so the test doesn't
    // depend on who is in the saved record.
    for (int entry = 100000; entry < 314000; entry += 1000) {
      if (!player.hero(entry) && server_->row("hero_info", "entry", entry)) {
        player.addHero(entry, 5);
        break;
      }
    }
  });
  expectSame();
  // The experience is given in one piece and has to be announced by one message, however many
  // levels it spans.
  EXPECT_EQ(levelUps, 1);
}

TEST_F(PlayerRecordTest, ANewLevelTellsAllTheEnergyThatItBrings) {
  login("early");
  proto::LevelUpNtf told;
  struct : EventTarget {
  } ear;
  // This form takes the message type at run time and passes a plain Message. CopyFrom needs both
  // sides to be of the same type, which the descriptor given here ensures.
  g_socketListener->addEventListener(proto::LevelUpNtf::descriptor(), &ear,
                                     [&](const Message& message, int) { told.CopyFrom(message); });
  edit([](server::Player& player) {
    // A fixed start makes the numbers below known: 53 less the 6 paid is 47, which has to be
    // reported as the energy before the new level.
    player.info().set_energy(53);
    player.pay(COST_SPRITE_TYPE, 6);
    player.give(PLAYER_EXP_TYPE, 600);  // the seventh level opens a feature that comes with energy
  });
  EXPECT_EQ(told.newlevel(), 7);
  EXPECT_EQ(told.oldenergy(), 47);
  // Strictly more than the level's own share: a message that left out the feature's energy would
  // tell exactly 47 + kEnergyOfLevel and fail.
  EXPECT_GT(told.newenergy(), 47 + kEnergyOfLevel);
}

TEST_F(PlayerRecordTest, WhatALostLinkMissedIsToldOnceItIsBack) {
  login("mid");
  struct Ear : EventTarget {
    int players = 0, items = 0, levels = 0;
    void onPlayer(const FieldChanges&) { ++players; }
    void onItems(const ItemChange&) { ++items; }
    void onLevel(const proto::LevelUpNtf&) { ++levels; }
  } ear;
  step("server stop");
  server_->perform([&] {
    // Found by name and not through a session, since the player has no link while the server is
    // stopped.
    server::Player& player = *server_->players().findByName("mid");
    player.pay(COST_COIN_TYPE, 1234);
    player.give(PLAYER_EXP_TYPE, 200000);
    player.give(ITEM_TYPE, 5, 30002);
    // Adds the first of these angels that is still missing. The return leaves the whole lambda, so
    // anything else to change has to come before this loop.
    for (int kind : {701000, 702000, 901000, 903000}) {
      if (!player.angel(kind)) {
        player.addAngel(kind);
        return;
      }
    }
  });
  // The listeners are added after the changes and before the restart, so they count just what the
  // renewed link brings.
  qx_eventManager->addEventListener(INFO_CHANGE_NTF_PLAYER, &ear, &Ear::onPlayer);
  qx_eventManager->addEventListener(INFO_CHANGE_NTF_ITEM, &ear, &Ear::onItems);
  g_socketListener->addEventListener(&ear, &Ear::onLevel);
  step("server start");
  play(5);
  // Player and item events may come more than once, but the level-up has to be told exactly once.
  // Comparing tuples shows all three results in one failure message.
  EXPECT_EQ(std::tuple(ear.players > 0, ear.items > 0, ear.levels), std::tuple(true, true, 1));
  expectSame();
}

TEST_F(PlayerRecordTest, EnergyComesBackAndADayBeginsAnew) {
  login("mid");
  edit([](server::Player& player) {
    player.info().set_energy(0);
    player.record().mutable_levels(0)->set_count(3);
    player.record().mutable_stats()->set_sweep(5);
  });
  // Counts the marks in the lowest seven bits: 0b0000011 gives 2. Just the number of marks is
  // compared later, so it doesn't matter which bit the new day sets.
  int days = std::popcount(uint32_t(g_roleData->player.login_award) & 127);
  // Just past 360, the time in which a single point of energy comes back from zero.
  play(361);
  expectSame();
  EXPECT_EQ(g_roleData->player.energy, 1);
  engine_->clock().advance(86400);
  // The clock jumped without any frames running; this gives both sides time to notice the new day.
  play(31);
  expectSame();
  // A whole day would bring more than the maximum, so this also checks that the refill stops
  // there.
  EXPECT_EQ(g_roleData->player.energy, g_roleData->player.max_energy);
  // Looks at the server's own record, because expectSame() would also pass if both sides had
  // missed the reset.
  server_->perform([&] {
    auto& record = server_->sessionOf(g_roleData->player.id)->player->record();
    EXPECT_EQ(record.stats().sweep(), 0);
    EXPECT_EQ(record.levels(0).count(), 0);
    EXPECT_EQ(std::popcount(uint32_t(record.player().login_award()) & 127), days + 1);
  });
}

TEST_F(PlayerRecordTest, ABeginnerWinsTheFirstStage) {
  login("beginner");
  proto::LevelIntoReq enter;
  enter.set_level(g_levelManager->getMaxLevel(1));
  EXPECT_EQ(ask<proto::LevelIntoRes>(enter).urandom_size(), 64);
  proto::FightUnitsReq units;
  units.set_fight_type(FightKind::MAIN_LINE_COPY);
  // Seven places, of which the zeros are empty. The server's answer leaves those out, hence the
  // single unit expected below.
  for (int unit : {0, 0, g_roleData->heroes[0]->entry, 0, 0, 0, 0}) units.add_units(unit);
  EXPECT_EQ(ask<proto::FightUnitsRes>(units).team_base().units_size(), 1);
  proto::LevelOutReq result;
  result.set_level(enter.level());
  result.set_star(3);
  result.add_heroes(g_roleData->heroes[0]->entry);
  EXPECT_EQ(ask<proto::LevelOutRes>(result).star(), 3);
  qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);  // the end of a battle that is shown would have noted the stage
  play(1);
  expectSame();
  EXPECT_EQ(g_roleData->player.last_level, enter.level());
  int64_t gold = g_roleData->player.gold;
  // An identical result is answered as before instead of being refused, so a client that lost the
  // first answer can ask again.
  EXPECT_EQ(ask<proto::LevelOutRes>(result).star(), 3);  // sent again: the answer may have been lost
  // A second reward would arrive as a separate change; without this pause the comparison could run
  // before it.
  play(0.1f);
  EXPECT_EQ(g_roleData->player.gold, gold) << "one fight counts once";
  // The same fight with another outcome is no repetition, so it is refused.
  result.set_star(1);
  ask<proto::LevelOutRes>(result);
  EXPECT_NE(refusal, 0) << "it can't be changed afterwards";
  enter.set_level(19031);
  ask<proto::LevelIntoRes>(enter);
  EXPECT_NE(refusal, 0) << "far ahead";
}

TEST_F(PlayerRecordTest, TasksAreDoneByWhatThePlayerDoes) {
  login("mid");
  constexpr int kFights = 10030, kLevel = 11013;
  // One task has yet to be worked for and the other is done from the start, which lets the test
  // follow both courses to the payment and the next day.
  ClientEvent* task = g_roleData->getTaskData(kFights);
  ASSERT_TRUE(task);
  EXPECT_EQ(task->cur_progress, 0);
  EXPECT_TRUE(g_roleData->getTaskData(kLevel)->done);
  proto::LevelCleanReq sweep;
  sweep.set_level(10000);
  sweep.set_times(10);
  // Ten sweeps in a single request count as ten fights, which is what takes the task from 0 to 10.
  ask<proto::LevelCleanRes>(sweep);
  play(0.1f);
  // Looked up again instead of read through the earlier pointer, so the check doesn't rely on the
  // entry having stayed in place.
  EXPECT_EQ(g_roleData->getTaskData(kFights)->cur_progress, 10);
  EXPECT_TRUE(g_roleData->getTaskData(kFights)->done);
  proto::TaskPrizeReq prize;
  prize.set_entry(kFights);
  EXPECT_EQ(ask<proto::TaskPrizeRes>(prize).entry(), kFights);
  ask<proto::TaskPrizeRes>(prize);
  EXPECT_NE(refusal, 0) << "a task pays once";
  // Pushes the progress beyond the point where the task was already done; a test for equality with
  // the goal would turn it back to undone.
  edit([](server::Player& player) {
    for (auto& task : *player.record().mutable_events())
      if (task.entry() == kLevel) task.set_cur_progress(task.cur_progress() + 1);
  });
  play(31);
  EXPECT_TRUE(g_roleData->getTaskData(kLevel)->done) << "what is done stays done when it goes on";
  expectSame();
  prize.set_entry(kLevel);
  // Paid before the day changes, so that the next day can tell the two kinds apart: the daily task
  // returns unpaid, the one for a level stays away.
  ask<proto::TaskPrizeRes>(prize);
  engine_->clock().advance(86400);
  play(31);
  ASSERT_TRUE(g_roleData->getTaskData(kFights)) << "each day brings its tasks again";
  EXPECT_FALSE(g_roleData->getTaskData(kFights)->done);
  EXPECT_FALSE(g_roleData->getTaskData(kLevel)) << "what was reached has been paid";
}

TEST_F(PlayerRecordTest, EnergyAndGoldAreSoldSomeTimesADay) {
  login("mid");
  int64_t energy = g_roleData->player.energy;
  // The limit comes from the server, so the loop uses it up exactly and the purchase after it is
  // the first one too many.
  int max = ask<proto::QueryBuyEnergyRes>(proto::QueryBuyEnergyReq()).max();
  for (int i = 0; i < max; ++i) ask<proto::BuyEnergyRes>(proto::BuyEnergyReq());
  EXPECT_EQ(refusal, 0);
  ask<proto::BuyEnergyRes>(proto::BuyEnergyReq());
  EXPECT_NE(refusal, 0);
  // A lower bound and not an exact sum, since energy also comes back with time while the test
  // runs.
  EXPECT_GE(g_roleData->player.energy, energy + max * 120);
  int64_t gold = g_roleData->player.gold;
  proto::BuyGoldReq buy;
  buy.set_use_times(3);
  auto bought = ask<proto::BuyGoldRes>(buy);
  play(0.1f);
  ASSERT_EQ(bought.gold_size(), 3);
  // Three purchases in one request are answered with three separate amounts; the client's gold has
  // to grow by their sum.
  EXPECT_EQ(g_roleData->player.gold, gold + bought.gold(0) + bought.gold(1) + bought.gold(2));
  expectSame();
}

TEST_F(PlayerRecordTest, SweepsAttemptsAndStarBoxes) {
  login("max");
  proto::LevelCleanReq sweep;
  sweep.set_level(110000);
  sweep.set_times(3);
  EXPECT_EQ(ask<proto::LevelCleanRes>(sweep).drops_size(), 3);
  // The first sweep used up the attempts. The server answers this with a flag in a regular reply,
  // not with a refusal.
  EXPECT_EQ(ask<proto::LevelCleanRes>(sweep).flag(), proto::LevelCleanRes::NO_ATTEMPTS_LEFT);
  proto::LevelResetReq reset;
  reset.set_level(110000);
  EXPECT_EQ(ask<proto::LevelResetRes>(reset).reset_count(), 1);
  // The reset gives back the full number of attempts, so the same request works again.
  EXPECT_EQ(ask<proto::LevelCleanRes>(sweep).drops_size(), 3);
  proto::LevelChapterPrizeReq box;
  box.set_chapter(1);
  EXPECT_EQ(ask<proto::LevelChapterPrizeRes>(box).chapter(), 1);
  ask<proto::LevelChapterPrizeRes>(box);
  // A chapter's box can be opened once.
  EXPECT_NE(refusal, 0);
  play(0.1f);
  expectSame();
}

TEST_F(PlayerRecordTest, AHeroIsRaisedInEveryWay) {
  login("max");
  ClientHero* hero = g_roleData->heroes[0].get();
  // Puts the hero low in all respects, without equipment or skills, so that there is room to rise
  // in each way tried below.
  edit([&](server::Player& player) {
    auto& record = *player.hero(hero->entry);
    record.set_star(2);
    record.set_quality(21);
    record.set_level(60);
    for (int& item : *record.mutable_items()) item = 0;
    for (int i = 0; i < 4; ++i) record.set_spells(i, 0);
    server_->units().update(record);
  });
  int power = hero->ability;
  // Checks one way of raising: it was accepted, the power went up and both sides agree. The power
  // then becomes the new mark, so each step has to beat the one before it.
  auto raised = [&](const char* what) {
    play(0.1f);
    EXPECT_EQ(refusal, 0) << what;
    EXPECT_GT(hero->ability, power) << what;
    power = hero->ability;
    expectSame();
  };
  // Works for any request that names a hero, whatever its type.
  auto about = [&](auto request) {
    request.set_hero(hero->entry);
    return request;
  };
  // Has to come before the advance, which needs the full equipment and uses it up. That is why the
  // second advance further down is refused.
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
  // A refused summon must not cost anything.
  EXPECT_EQ(g_roleData->player.gold, gold);
}

TEST_F(PlayerRecordTest, TheTavernKeepsItsPromises) {
  login("mid");
  // Takes away the item that could pay for a draw, so that the diamonds counted below are the sole
  // price.
  edit([](server::Player& player) { player.payItem(1001, player.amount(ITEM_TYPE, 1001)); });
  auto info = ask<proto::GachaInfoRes>(proto::GachaInfoReq());
  EXPECT_EQ(info.todays_size(), 3);
  int64_t diamonds = g_roleData->player.diamond;
  proto::GachaReq draw;
  draw.set_gacha(TavernDraw::DiamondOne);
  EXPECT_EQ(info.next(), 0) << "the first one keeps a promise";
  auto first = ask<proto::GachaRes>(draw);
  EXPECT_EQ(first.items(0).category(), HERO_TYPE);
  // Makes all but the last of the draws up to the next promise. With 10 left, nine are made here
  // and the tenth, below, has to bring a hero.
  for (int i = first.next(); i > 1; --i) ask<proto::GachaRes>(draw);
  EXPECT_EQ(ask<proto::GachaRes>(draw).items(0).category(), HERO_TYPE);
  play(0.1f);
  // Eleven draws were made and ten of them paid, 2800 diamonds in all.
  EXPECT_EQ(g_roleData->player.diamond, diamonds - 10 * 280) << "the first one is free";
  draw.set_gacha(TavernDraw::DiamondTen);
  auto ten = ask<proto::GachaRes>(draw);
  EXPECT_EQ(ten.items_size(), 10);
  EXPECT_TRUE(
      std::any_of(ten.items().begin(), ten.items().end(), [](auto& item) { return item.category() == HERO_TYPE; }));
  play(0.1f);
  expectSame();
}

TEST_F(PlayerRecordTest, UnitsTrainWhileTimePasses) {
  login("mid");
  ClientHero* hero = g_roleData->heroes.back().get();
  edit([&](server::Player& player) {
    player.state<proto::TrainingState>().clear_trains();
    // A low level without experience leaves the hero room to gain from the training.
    player.hero(hero->entry)->set_level(5);
    player.hero(hero->entry)->set_xp(0);
  });
  proto::TrainUpgradeReq open;
  open.set_train(1);
  // The same request opens a place that is still closed and improves one that is open, so the
  // quality goes from 1 to 2.
  EXPECT_EQ(ask<proto::TrainUpgradeRes>(open).train().quality(), 1);
  EXPECT_EQ(ask<proto::TrainUpgradeRes>(open).train().quality(), 2);
  proto::TrainUseReq use;
  use.set_train(1);
  use.set_op(proto::TrainUseReq::PUT_IN);
  use.set_refer_type(int(UnitKind::Hero));
  use.set_refer_id(hero->entry);
  EXPECT_EQ(ask<proto::TrainUseRes>(use).train().refer_id(), hero->entry);
  EXPECT_EQ(ask<proto::TrainUseRes>(use).train().refer_id(), hero->entry)
      << "asked again: the answer may have been lost";
  engine_->clock().advance(3600);
  auto info = ask<proto::TrainInfoRes>(proto::TrainInfoReq());
  EXPECT_GT(info.trains(0).addxp(), 500);
  // Asking credits what has been gained and starts the count afresh, so a second question at the
  // same moment finds nothing.
  EXPECT_EQ(ask<proto::TrainInfoRes>(proto::TrainInfoReq()).trains(0).addxp(), 0) << "told once";
  proto::TrainItemReq scroll;
  scroll.set_train(1);
  scroll.set_item(30000);
  scroll.set_amount(2);
  int level = hero->level;
  EXPECT_GE(ask<proto::TrainItemRes>(scroll).train().addxp(), 1200);
  play(0.1f);
  EXPECT_GT(hero->level, level - 1);
  expectSame();
}

TEST_F(PlayerRecordTest, AnAngelIsSummonedAndRaised) {
  login("beginner");
  constexpr int kAngel = 701000;
  // The client has an entry for the angel before she is owned; she becomes callable once there are
  // enough of her items, which bear the same number as she does.
  ClientAngel* angel = g_roleData->getAngelByEntry(kAngel);
  ASSERT_TRUE(angel && !angel->callable());
  edit([&](server::Player& player) { player.give(ITEM_TYPE, angel->activation_item_num, kAngel); });
  ASSERT_TRUE(angel->callable());
  proto::SummonAngelReq summon;
  summon.set_angel_entry(kAngel);
  // The angel in the answer is applied by the test itself here, before it asks the entry whether
  // she has been called.
  angel->updateData(ask<proto::SummonAngelRes>(summon).angel());
  EXPECT_TRUE(angel->called());
  // Noted after the first summon, so that the repeated one is shown to take no more of her items.
  int64_t souls = g_roleData->getItemNum(kAngel);
  EXPECT_EQ(ask<proto::SummonAngelRes>(summon).angel().angel_entry(), kAngel) << "asked again, she comes once";
  EXPECT_EQ(g_roleData->getItemNum(kAngel), souls);
  // Provides items, coins and a level for the three ways of raising that follow.
  edit([&](server::Player& player) {
    player.give(ITEM_TYPE, 500, kAngel);
    player.give(COST_COIN_TYPE, 1000000);
    player.angel(kAngel)->set_level(10);
  });
  proto::UpgradeAngelStarReq star;
  star.set_angel_entry(kAngel);
  int power = angel->serverInfo->ability();
  angel->updateData(ask<proto::UpgradeAngelStarRes>(star).angel());
  EXPECT_EQ(angel->star, 2);
  proto::UpgradeAngelSpellReq spell;
  spell.set_angel_entry(kAngel);
  spell.set_spell(angel->serverInfo->spells(0));
  // An improved skill gets another number in the same slot, so a changed number is the sign of
  // success.
  EXPECT_NE(ask<proto::UpgradeAngelSpellRes>(spell).angel().spells(0), spell.spell());
  proto::UpgradeAngelAuraReq aura;
  aura.set_angel_entry(kAngel);
  aura.set_aura(angel->serverInfo->auras(1));
  // The answer names the aura by its place in the list, and auras(1) was the one asked for.
  EXPECT_EQ(ask<proto::UpgradeAngelAuraRes>(aura).aura_index(), 1);
  play(0.1f);
  EXPECT_GT(angel->serverInfo->ability(), power);
  expectSame();
}

}  // namespace
}  // namespace zaro
