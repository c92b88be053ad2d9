// What players do every day, as the development server answers it.
#include <google/protobuf/text_format.h>

#include "base/chat_markup.h"
#include "proto/activities.pb.h"
#include "proto/arena.pb.h"
#include "proto/arena_state.pb.h"
#include "proto/bag.pb.h"
#include "proto/battle.pb.h"
#include "proto/chat.pb.h"
#include "proto/crossarena.pb.h"
#include "proto/crossarena_state.pb.h"
#include "proto/fight.pb.h"
#include "proto/guild.pb.h"
#include "proto/guild_state.pb.h"
#include "proto/guildwar.pb.h"
#include "proto/mail.pb.h"
#include "proto/profile.pb.h"
#include "proto/ranking.pb.h"
#include "proto/redpacket.pb.h"
#include "proto/server_state.pb.h"
#include "proto/shop.pb.h"
#include "proto/shop_state.pb.h"
#include "proto/signin.pb.h"
#include "proto/trials.pb.h"
#include "proto/trials_state.pb.h"
#include "server/guilds.h"
#include "server/war_fights.h"
#include "services/data_manager.h"
#include "services/kinds.h"
#include "services/server_time.h"
#include "support/player_test.h"
#include "tables/row_kinds.h"
#include "tables/store_types.h"

namespace zaro {
namespace {

using DailyLifeTest = PlayerTest;

// The arena shop has to offer eight things, take the price in arena points, and keep its stock
// until the day is over.
TEST_F(DailyLifeTest, AShopSellsEachThingOnceAndIsRenewed) {
  login("max");
  proto::StoreReq open;
  open.set_op(proto::StoreReq::ASK);
  open.set_type(STORE_TYPE_ARENA);
  auto store = ask<proto::StoreRes>(open).store();
  ASSERT_EQ(store.merchandise_size(), 8);
  int64_t coins = g_roleData->player.arena_point;
  proto::BuyGoodsReq buy;
  buy.set_type(STORE_TYPE_ARENA);
  // Something that the bag still has room for.
  for (int slot = 0; slot < 8; ++slot) {
    // The loop stops at the first slot that is accepted, and the request keeps that slot. The next
    // purchase therefore asks for the same thing again and has to fail. If all eight were refused,
    // refusal would stay set and the check after the loop would report it.
    buy.set_index(slot);
    ask<proto::BuyGoodsRes>(buy);
    if (!refusal) break;
  }
  EXPECT_EQ(refusal, 0);
  ask<proto::BuyGoodsRes>(buy);
  EXPECT_NE(refusal, 0) << "sold out";
  play(0.1f);
  EXPECT_LT(g_roleData->player.arena_point, coins);
  // Asking again at once must not renew the stock, while a day later it must have a later time.
  EXPECT_EQ(ask<proto::StoreRes>(open).store().lastupdate(), store.lastupdate());
  engine_->clock().advance(86400);
  EXPECT_GT(ask<proto::StoreRes>(open).store().lastupdate(), store.lastupdate());
  play(0.1f);
  expectSame();
  open.set_type(STORE_TYPE_RANDOM);
  EXPECT_GT(ask<proto::StoreRes>(open).store().merchandise_size(), 0);
  // This shop has goods when first asked, but three hours later even a renewal is refused.
  engine_->clock().advance(3 * 3600);
  open.set_op(proto::StoreReq::RENEW);
  ask<proto::StoreRes>(open);
  EXPECT_NE(refusal, 0) << "the merchant has gone";
}

// Three purses pay 30000 together, and the one thing sold brings 100, so the gold must grow by
// exactly 30100. The counts are read before the first request, and play runs before the client's
// data is compared with them.
TEST_F(DailyLifeTest, ThingsAreSoldAndOpened) {
  login("mid");
  int64_t gold = g_roleData->player.gold, purses = g_roleData->getItemNum(50001);
  proto::UseItemReq use;
  use.set_item(50001);
  use.set_amount(3);
  EXPECT_EQ(ask<proto::UseItemRes>(use).prizes(0).amount(), 30000);
  proto::SellItemReq sell;
  sell.set_item(60001);
  sell.set_amount(1);
  ask<proto::SellItemRes>(sell);
  play(0.1f);
  EXPECT_EQ(g_roleData->player.gold, gold + 30000 + 100);
  EXPECT_EQ(g_roleData->getItemNum(50001), purses - 3);
  // A negative amount must be refused, or selling could add things and take gold. expectSame comes
  // after it, so a refused request that changed something would show.
  sell.set_amount(-5);
  ask<proto::SellItemRes>(sell);
  EXPECT_NE(refusal, 0);
  expectSame();
}

// Relies on "mid" not having signed in yet, since the first answer must count 1. The second
// attempt on the same day is refused, but the VIP sign-in is counted apart and still goes through.
// Of the login awards the first can be taken and the second can't.
TEST_F(DailyLifeTest, SigningInCountsOnceADay) {
  login("mid");
  auto info = ask<proto::SignInfoRes>(proto::SignInfoReq());
  EXPECT_EQ(info.awards_size(), info.total_days());
  EXPECT_EQ(ask<proto::SignRes>(proto::SignReq()).total_checkin_times(), 1);
  ask<proto::SignRes>(proto::SignReq());
  EXPECT_NE(refusal, 0);
  ask<proto::SignVipRes>(proto::SignVipReq());
  EXPECT_EQ(refusal, 0);
  proto::LoginAwardReq day;
  day.set_award_index(1);
  EXPECT_GT(ask<proto::LoginAwardRes>(day).awards_size(), 0);
  play(0.1f);
  EXPECT_TRUE(g_roleData->isSevenTaken(1));
  day.set_award_index(2);
  ask<proto::LoginAwardRes>(day);
  EXPECT_NE(refusal, 0) << "that day is still to come";
}

TEST_F(DailyLifeTest, AFestivalCountsTheDaysOnWhichThePlayerWasThere) {
  login("mid");
  // Moves the clock on by that many days and then asks, so the calls add up: they look at days 0,
  // 1, 16 and 18.
  auto days = [this](int later) {
    engine_->clock().advance(later * 86400);
    return ask<proto::PacketGoalsRes>(proto::PacketGoalsReq()).red_envelope_infos(1).progress();
  };
  EXPECT_EQ(days(0), 1);
  EXPECT_EQ(days(1), 2);
  EXPECT_EQ(days(15), 1) << "the next one";
  // Two days have passed since the last look, but the player was there on just one of them, so the
  // count goes from 1 to 2 and not to 3.
  EXPECT_EQ(days(2), 2) << "a day away";
}

// The second message follows at once and is refused, so the last line of the history is still the
// first message. Of that, the first text is left without its line break, written as chatMarkup
// writes plain words; the sender's colour and the second text are gone.
TEST_F(DailyLifeTest, EverybodyHearsWhatIsSaid) {
  login("mid");
  proto::TalkSpeakReq speak;
  // As a changed client sends it: in the system's red, and over two lines.
  speak.set_words("<content> <text value='hel\nlo' color ='16711680' tag='1'/> <text value='!'/> </content>");
  ask<proto::TalkSpeakRes>(speak);
  ask<proto::TalkSpeakRes>(speak);
  EXPECT_NE(refusal, 0) << "too soon";
  auto lines = ask<proto::QueryHistoryTalkRes>(proto::QueryHistoryTalkReq());
  auto& line = lines.speaks(lines.speaks_size() - 1);
  EXPECT_EQ(line.speakerid(), g_roleData->player.id);
  EXPECT_EQ(line.words(), chatMarkup("hello"));
}

// Made-up players, who fill the server's lists, and "max", who isn't logged in.
TEST_F(DailyLifeTest, TheOthersLiveOnMeanwhile) {
  login("mid");
  int hires = 0;
  auto hiresOfMax = [&] {
    // Looks at the server's own record, since max has no client here. The sum starts from 0 inside
    // the call, so that the second reading doesn't add to the first.
    server_->perform([&] {
      hires = 0;
      for (auto& lent : server_->players().findByName("max")->state<proto::GuildLife>().mercenaries())
        hires += lent.rent_count();
    });
    return hires;
  };
  int before = hiresOfMax();
  ask<proto::PacketsRes>(proto::PacketsReq());
  auto lastWords = [this] {
    auto lines = ask<proto::QueryHistoryTalkRes>(proto::QueryHistoryTalkReq());
    return lines.speaks(lines.speaks_size() - 1).words();
  };
  std::string words = lastWords();
  // Five days in steps of three hours make 40 steps, with play after each, so the others can act
  // in between instead of meeting one leap of five days.
  for (int day = 0; day < 5; ++day) {
    for (int hour = 0; hour < 24; hour += 3) {
      engine_->clock().advance(3 * 3600);
      play(0.1f);
    }
  }
  EXPECT_NE(lastWords(), words);
  // At least three hires a day over the five days make the 15.
  EXPECT_GE(hiresOfMax(), before + 15) << "a lent hero is hired on each day";
  auto packets = ask<proto::PacketsRes>(proto::PacketsReq());
  EXPECT_GT(packets.red_envelopes_size(), 8) << "there are others every day";
  auto hall = ask<proto::GuildHallRes>(proto::GuildHallReq()).guild();
  ASSERT_GT(hall.member_size(), 5);
  // Members whose login time is 0 are left out; the rest must have been there within the last 24
  // hours.
  for (auto& member : hall.member())
    if (member.last_login_time()) EXPECT_GT(member.last_login_time(), server_->now() - 86400);
}

TEST_F(DailyLifeTest, AGuildGrowsByWhatItsMembersDoThoughNobodyLooks) {
  login("mid");
  // Lets max do that many arena deeds and returns his guild's experience right afterwards. With 0
  // deeds it just reads.
  auto exp = [this](int deeds) {
    int exp = 0;
    server_->perform([&] {
      server::Player& max = *server_->players().findByName("max");
      max.did(server::Deed::Arena, deeds);
      exp = guildOf(*server_, max)->exp();
    });
    return exp;
  };
  int before = exp(5);
  engine_->clock().advance(86400);
  ask<proto::HeartbeatRes>(proto::HeartbeatReq());
  // The five deeds are worth 10 each, but they aren't in the first reading: they are credited
  // after the day has changed. The heartbeat comes from mid and asks nothing about the guild.
  EXPECT_EQ(exp(0), before + 50);
}

// Goes through an attack on an outdated rank, a real one, the same one repeated, and a new one
// during the cooldown. The order matters, because the cooldown begins with the real fight.
TEST_F(DailyLifeTest, TheArenaIsClimbedByWinning) {
  login("max");
  auto arena = ask<proto::ArenaJoinRes>(proto::ArenaJoinReq());
  ASSERT_EQ(arena.enemy_size(), 4);
  EXPECT_GE(ask<proto::ArenaReportsRes>(proto::ArenaReportsReq()).fight_record_size(), 3) << "neighbours came by";
  proto::ArenaFightReq attack;
  *attack.mutable_heroes() = arena.heroes();
  attack.set_angel(arena.angel());
  attack.set_player_id(arena.enemy(0).player_id());
  // One rank off on purpose, as if the enemy had moved since the list was fetched. The server
  // answers with FIGHT_OFF and a new list, from which the next attack is taken.
  attack.set_rank(arena.enemy(0).rank() + 1);
  auto moved = ask<proto::ArenaFightRes>(attack);
  EXPECT_EQ(moved.fight_result(), proto::FIGHT_OFF) << "somebody else has that rank now";
  ASSERT_EQ(moved.enemy_size(), 4) << "others to choose from";
  const proto::ArenaEnemy& enemy = moved.enemy(0);
  attack.set_player_id(enemy.player_id());
  attack.set_rank(enemy.rank());
  auto result = ask<proto::ArenaFightRes>(attack);
  ASSERT_EQ(refusal, 0);
  // The player takes the enemy's rank if he wins and that rank is the better, smaller number. From
  // rank 50, beating rank 40 gives 40; losing to it, or beating rank 60, leaves 50.
  EXPECT_EQ(result.rank(), result.fight_result() && enemy.rank() < arena.rank() ? enemy.rank() : arena.rank());
  proto::FightRecordReq watch;
  // The fight's fight_script serves as the key under which its record is fetched.
  watch.set_reporter_id(result.fight_script());
  EXPECT_EQ(ask<proto::FightRecordRes>(watch).teams_size(), 2);
  // The same request again must return the same fight and not start another. With a different
  // enemy, below, it counts as a new attack and meets the cooldown.
  EXPECT_EQ(ask<proto::ArenaFightRes>(attack).fight_script(), result.fight_script())
      << "asked again: the answer may have been lost";
  attack.set_player_id(moved.enemy(1).player_id());
  attack.set_rank(moved.enemy(1).rank());
  ask<proto::ArenaFightRes>(attack);
  EXPECT_NE(refusal, 0) << "the team rests";
  play(0.1f);
  expectSame();
}

TEST_F(DailyLifeTest, OnlyHeroesThatOthersLendGoAlong) {
  login("max");
  proto::MercenariesReq toHire;
  toHire.set_op(proto::MercenariesReq::TO_HIRE);
  auto mercenaries = ask<proto::MercenariesRes>(toHire);
  ASSERT_GT(mercenaries.rents_size(), 0);
  auto hero = mercenaries.rents(0);
  proto::FightUnitsReq team;
  // A 0 leaves a place empty. The player's own hero stands in the second place and the hired one
  // in the third, so the server must count two units.
  for (int unit : {0, g_roleData->sortHeroes().front()->entry}) team.add_units(unit);
  for (int unit : {0, 0, hero.entry()}) team.add_renter_units(unit);
  team.set_renter(hero.renter_id());
  EXPECT_EQ(ask<proto::FightUnitsRes>(team).team_base().units_size(), 2);
  // Looks for a hero of the same lender that isn't on offer and puts it in the hired one's place.
  // The lender needs at least one such hero: otherwise the team stays as it was and the last check
  // fails.
  for (auto& other : server_->players().find(hero.renter_id())->record().heroes()) {
    if (std::none_of(mercenaries.rents().begin(), mercenaries.rents().end(),
                     [&](auto& lent) { return lent.renter_id() == hero.renter_id() && lent.entry() == other.entry(); }))
      team.set_renter_units(2, other.entry());
  }
  ask<proto::FightUnitsRes>(team);
  EXPECT_NE(refusal, 0) << "he stays at home";
}

TEST_F(DailyLifeTest, TrialsPayForDamageStarsAndFloors) {
  // Puts max back below the first tower floor. This happens before the login, so that the client
  // starts from the same state.
  server_->perform([&] { server_->players().findByName("max")->info().set_last_god_level(0); });
  login("max");
  // Sends a team for that kind of fight: an empty first place and the first five of the sorted
  // heroes, so max must own at least five.
  auto setOut = [&](int fightType) {
    proto::FightUnitsReq team;
    team.set_fight_type(fightType);
    team.add_units(0);
    auto heroes = g_roleData->sortHeroes();
    for (size_t i = 0; i < 5; ++i) team.add_units(heroes[i]->entry);
    ask<proto::FightUnitsRes>(team);
  };
  proto::GoldTrailsInfoReq gold;
  int day = g_timeManager->today().weekday();  // each has its own stages
  // A weekday of 0 is looked up as 7 in this table, whereas herotrials_stage_info further down is
  // asked with the 0 itself.
  int stage = int(g_dataManager->getRow("gold_trails_recommend_info", day ? day : 7, "day").integer("stage"));
  gold.set_level(stage);
  ask<proto::GoldTrailsInfoRes>(gold);
  ASSERT_EQ(refusal, 0);
  setOut(FightType::GOLD_TRY);
  proto::GoldTrailsOutReq damage;
  damage.set_level(stage);
  int64_t before = g_roleData->player.gold;
  auto paid = ask<proto::GoldTrailsOutRes>(damage);
  play(0.1f);
  EXPECT_GT(paid.gold(), 0);
  // The extra gold is reported apart from the main sum, and the player must receive both.
  EXPECT_EQ(g_roleData->player.gold, before + paid.gold() + paid.addition_gold());
  ask<proto::GoldTrailsInfoRes>(gold);
  EXPECT_NE(refusal, 0) << "the next one takes a while";

  proto::HeroTrialIntoReq enter;
  int trial = int(g_dataManager->getRow("herotrials_stage_info", day, "weekday").integer("entry"));
  enter.set_trialentry(trial);
  ask<proto::HeroTrialIntoRes>(enter);
  proto::HeroTrialsOutReq won;
  won.set_trialentry(trial);
  won.set_star(3);
  // Entering isn't enough: without a team sent out, three stars are refused. The test then enters
  // again, sends a team and claims the same result with success.
  ask<proto::HeroTrialsOutRes>(won);
  EXPECT_NE(refusal, 0) << "nobody has fought";
  ask<proto::HeroTrialIntoRes>(enter);
  setOut(FightType::HERO_TRY);
  auto counted = ask<proto::HeroTrialsOutRes>(won);
  // Which of the three counters goes up depends on the day's trial, so their sum is compared.
  EXPECT_EQ(counted.zs_trialtimes() + counted.fs_trialtimes() + counted.ss_trialtimes(), 1);

  // The first floor has one group: beating it opens the way up and lays out three cards.
  auto [first, none, second] = g_levelManager->getLevelData(0, kTowerChapters);
  // Stops here unless there is a floor to climb and another after it, because both entries are
  // used below.
  ASSERT_TRUE(first && second && !none);
  proto::TowerIntoReq climb;
  climb.set_chapter(first->entry);
  ask<proto::TowerIntoRes>(climb);
  setOut(FightType::GOD_PVE);
  proto::GodPveOutReq beaten;
  beaten.set_chapter(first->entry);
  beaten.set_result(proto::FIGHT_WON);
  EXPECT_EQ(ask<proto::GodPveOutRes>(beaten).is_draw(), 7);
  // One card can be drawn, and a second request must fail. Then the floor just beaten is closed
  // and the one above is open.
  EXPECT_EQ(ask<proto::TowerCardRes>(proto::TowerCardReq()).drops_size(), 1);
  ask<proto::TowerCardRes>(proto::TowerCardReq());
  EXPECT_NE(refusal, 0) << "a card is drawn once";
  ask<proto::TowerIntoRes>(climb);
  EXPECT_NE(refusal, 0) << "that floor is behind";
  climb.set_chapter(second->entry);
  ask<proto::TowerIntoRes>(climb);
  EXPECT_EQ(refusal, 0);
  play(0.1f);
  expectSame();
}

// Buys another try in the arena, the cross arena, the tower sweep and the war robberies. Each
// lambda asks the server afresh, so the numbers before and after are two separate answers.
TEST_F(DailyLifeTest, WhoPaysForAnotherTryHasOne) {
  login("max");
  edit([&](server::Player& max) {
    // Both cooldowns are set ten minutes ahead first. Without that, cd_time could be 0 from the
    // start and clearing it would prove nothing.
    max.state<proto::ArenaState>().set_cd_time(server_->now() + 600);
    max.state<proto::CrossArenaState>().set_cd_time(server_->now() + 600);
  });
  auto arena = [&] { return ask<proto::ArenaJoinRes>(proto::ArenaJoinReq()); };
  int attacks = arena().paid_count();
  ask<proto::ArenaBuyAttacksRes>(proto::ArenaBuyAttacksReq());
  ask<proto::ArenaClearCooldownRes>(proto::ArenaClearCooldownReq());
  EXPECT_GT(arena().paid_count(), attacks);
  EXPECT_EQ(arena().cd_time(), 0);

  auto crossArena = [&] { return ask<proto::BattlefieldQueryRes>(proto::BattlefieldQueryReq()); };
  int fights = crossArena().fight_count();
  ask<proto::BattlefieldBuyFightRes>(proto::BattlefieldBuyFightReq());
  ask<proto::BattlefieldResetCdRes>(proto::BattlefieldResetCdReq());
  EXPECT_GT(crossArena().fight_count(), fights);
  EXPECT_EQ(crossArena().cd_time(), 0);

  auto sweeps = [&] { return ask<proto::TowerSweepInfoRes>(proto::TowerSweepInfoReq()).clean_max(); };
  int sweepsBefore = sweeps();
  ask<proto::TowerBuySweepRes>(proto::TowerBuySweepReq());
  EXPECT_GT(sweeps(), sweepsBefore);

  auto robberies = [&] { return ask<proto::WarMapRes2>(proto::WarMapReq2()).rob_times(); };
  int robberiesBefore = robberies();
  ask<proto::WarBuyRobRes>(proto::WarBuyRobReq());
  EXPECT_GT(robberies(), robberiesBefore);
}

// Marks many daily limits as used up, lets passTime begin a new day, and expects none of the marks
// to be left. A new daily limit is covered by one more line in the table.
TEST_F(DailyLifeTest, NothingIsUsedUpWhenADayBegins) {
  login("max");
  edit([&](server::Player& max) {
    // The states are held by reference, so that the merge and passTime work on the same messages.
    // An entry must be written just as ShortDebugString prints it, since it is later looked for as
    // a substring. The entries for levels(0) need max to have at least one level.
    struct {
      google::protobuf::Message& state;
      const char* usedUp;  // one of its fields, in protobuf's text
    } limits[] = {
        {max.state<proto::ArenaState>(), "daily_count: 9"},
        {max.state<proto::ArenaState>(), "paid_count: 9"},
        {max.state<proto::ArenaState>(), "score: 9"},
        {max.state<proto::ArenaState>(), "prize_score: 1"},
        {max.state<proto::ArenaState>(), "cd_time: 9"},
        {max.state<proto::TopArenaState>(), "daily_count: 9"},
        {max.state<proto::CrossArenaState>(), "daily_count: 9"},
        {max.state<proto::CrossArenaState>(), "cd_time: 9"},
        {max.state<proto::CrossArenaState>(), "paid_count: 9"},
        {max.state<proto::HeroTrialState>(), "used: 9"},
        {max.state<proto::TowerState>(), "resets: 9"},
        {max.state<proto::TowerState>(), "bought: 9"},
        {max.state<proto::TowerState>(), "sweeps: 9"},
        {max.state<proto::TowerState>(), "sweeps_bought: 9"},
        {max.state<proto::GuildLife>(), "awards: 1"},
        {max.state<proto::GuildLife>(), "gold_donations: 9"},
        {max.state<proto::GuildLife>(), "diamond_donations: 9"},
        {max.state<proto::GuildLife>(), "banquets { key: 1 value: 9 }"},
        {max.state<proto::GuildLife>(), "helped: 1"},
        {max.state<proto::GuildLife>(), "got_help: 9"},
        {max.state<proto::GuildLife>(), "hired: 1"},
        {max.state<proto::PacketState>(), "rich_grabbed: 9"},
        {max.state<proto::PacketState>(), "year_grabbed: 9"},
        {max.state<proto::StoresState>(), "refreshed { key: 1 value: 9 }"},
        {max.state<proto::ActivityState>(), "claimed: 301"},  // for gold that was bought
        {max.state<proto::WarMember>(), "protections: 9"},
        {server::visitOf(max, server::kFirstWar), "hires: 9"},
        {server::visitOf(max, server::kFirstWar), "boss { times: 9 }"},
        {max.state<proto::SpardaMember>(), "robs: 9"},
        {max.state<proto::SpardaMember>(), "bought: 9"},
        {*max.record().mutable_gift_everyday_record(), "everyday_draw: 1"},
        {*max.record().mutable_levels(0), "reset_count: 9"},
        {*max.record().mutable_levels(0), "clean_elite_count: 9"},
    };
    // Merging sets the named field and leaves the others of that message alone, so several lines
    // can share one state.
    for (auto& [state, usedUp] : limits) ASSERT_TRUE(google::protobuf::TextFormat::MergeFromString(usedUp, &state));
    constexpr int64_t kYear = 365 * 86400;  // by which the server's clock has gone back since
    // The stored times lie a year ahead of the present clock. If passTime merely waited for them,
    // no new day would begin for a year.
    max.state<proto::Account>().set_new_day(server_->nextDay() + kYear);
    max.state<proto::Account>().set_energy_time(server_->now() + kYear);
    max.state<proto::GuildLife>().set_applied(server_->now() + kYear);
    max.state<proto::GuildLife>().set_donate_cooldown(server_->now() + kYear);
    max.info().set_guild_level_time(server_->now() + kYear);
    max.passTime();
    // A mark also matches inside a longer name: "bought: 9" would be found in "sweeps_bought: 9"
    // as well, so one field left over can make two lines fail.
    for (auto& [state, usedUp] : limits) {
      EXPECT_THAT(state.ShortDebugString(), testing::Not(testing::HasSubstr(usedUp))) << state.GetTypeName();
    }
    // Times that lie too far ahead are drawn back: these two to the present, the donation cooldown
    // and the guild level time to the start of the next day.
    EXPECT_EQ(max.state<proto::Account>().energy_time(), server_->now());
    EXPECT_EQ(max.state<proto::GuildLife>().applied(), server_->now());
    EXPECT_EQ(max.state<proto::GuildLife>().donate_cooldown(), server_->nextDay());
    EXPECT_EQ(max.info().guild_level_time(), server_->nextDay());
  });
}

// The deed is done on the server and its reward isn't claimed. A day later there must be exactly
// one mail with this subject, so the reward is neither lost nor sent twice.
TEST_F(DailyLifeTest, WhatADaysTasksHaveEarnedIsntLostWithTheDay) {
  login("mid");
  edit([](server::Player& mid) { mid.did(server::Deed::BuyEnergy); });
  engine_->clock().advance(86400);
  auto mails = ask<proto::MailsRes>(proto::MailsReq()).mails();
  EXPECT_EQ(std::ranges::count(mails, "每日任务奖励", &proto::Mail::subject), 1);
}

// The list must hold 100 players, the first with at least the last one's score. The first one's
// name is then tried for the rename and must be refused as taken.
TEST_F(DailyLifeTest, NamesAreUniqueAndRanksFollowPower) {
  login("mid");
  auto ranking = ask<proto::RankingRes>(proto::RankingReq());
  ASSERT_EQ(ranking.ladder_info_size(), 100);
  EXPECT_GE(ranking.ladder_info(0).score(), ranking.ladder_info(99).score());
  EXPECT_GT(ranking.my_rank(), 0);
  proto::RenameReq rename;
  rename.set_nickname(ranking.ladder_info(0).nickname());
  ask<proto::RenameRes>(rename);
  EXPECT_NE(refusal, 0);
  // These hold a character that turns the writing direction, a blank filler, a soft hyphen,
  // control characters, an emoji, and the characters that have a meaning in markup.
  for (const char* refused :
       {"a\u202eb", "\u3164", "a\u00adb", "a\x01", "a\nb", "a\U0001F600", "a<b", "a>b", "a&b", "a'b", "a\"b"}) {
    rename.set_nickname(refused);
    ask<proto::RenameRes>(rename);
    EXPECT_NE(refusal, 0) << refused;
  }
  // Circled digits, Chinese, Greek and a flower must pass, so the check can't simply turn away
  // whatever isn't ASCII.
  rename.set_nickname("①夜·Ω❀");
  ask<proto::RenameRes>(rename);
  EXPECT_EQ(refusal, 0);
}

}  // namespace
}  // namespace zaro
