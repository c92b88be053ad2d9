// A client may say what it likes: it harms neither the server nor others, and wins nothing that it hasn't earned.
#include <gtest/gtest.h>

#include "proto/battle.pb.h"
#include "proto/campaign.pb.h"
#include "proto/fight_kind.h"
#include "proto/guild.pb.h"
#include "proto/guild_state.pb.h"
#include "proto/guildwar.pb.h"
#include "proto/login.pb.h"
#include "proto/options.pb.h"
#include "proto/profile.pb.h"
#include "proto/training.pb.h"
#include "proto/trials.pb.h"
#include "server/caller.h"
#include "server/fights.h"
#include "server/guilds.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/war_digs.h"
#include "server/war_fights.h"
#include "server/world.h"
#include "tables/row_kinds.h"
#include "tables/store_types.h"

namespace zaro::server {
namespace {

using namespace proto;
using google::protobuf::FieldDescriptor;

// The server runs in a scratch folder, and one connection is used throughout. open_ has to be
// declared before caller_: members are built in that order, and caller_ needs the port of a
// running server. They go in the reverse order, so the connection closes first.
class CheatsTest : public testing::Test {
 protected:
  CheatsTest() : open_("cheats"), caller_(open_.server->gamePort()) {}

  // The name must be one that the server has, for the result is used without a check. The
  // reference is to the server's own player, so tests read and change what's in it inside look().
  Player& player(const char* name) { return *open_.server->players().findByName(name); }
  // A failed ASSERT returns from this helper and not from the test, which then goes on with the
  // failure noted. ASSERT also requires that the helper returns nothing.
  void login(const char* name) {
    LoginReq request;
    request.set_username(name);
    ASSERT_EQ(caller_.ask(request), 0);
    ASSERT_EQ(caller_.ask(PlayerReq()), 0);
  }
  // What the server knows, looked at between two of its answers.
  template <class Look>
  auto look(Look look) {
    // The result is built empty and then assigned, so its type needs a default constructor and
    // can't be void. That is why lambdas that merely change something return 0. Here look names
    // the parameter, not this method.
    decltype(look()) seen{};
    open_.server->perform([&] { seen = look(); });
    return seen;
  }
  // The angel goes in first and the heroes after it, and the tests count on that: units(0) is the
  // angel, units(1) the first hero.
  FightUnitsReq team(Player& own, int fight) {
    FightUnitsReq request;
    Team best = look([&] { return bestTeam(own); });
    request.set_fight_type(fight);
    request.add_units(best.angel());
    request.mutable_units()->MergeFrom(best.heroes());
    return request;
  }

  OpenServer open_;
  Caller caller_;
};

// Puts the number into each int32 and int64 field, also in nested messages; strings, flags and
// other types stay unset. Lists get one element. An int32 keeps the low half of a larger number:
// INT64_MAX becomes -1 and INT64_MIN becomes 0. A message type that contained itself would recurse
// without end.
void fill(Message& message, int64_t number) {
  auto* reflection = message.GetReflection();
  for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
    auto* field = message.GetDescriptor()->field(i);
    bool list = field->is_repeated();
    switch (field->cpp_type()) {
      case FieldDescriptor::CPPTYPE_INT32:
        if (list) reflection->AddInt32(&message, field, int32_t(number));
        else reflection->SetInt32(&message, field, int32_t(number));
        break;
      case FieldDescriptor::CPPTYPE_INT64:
        if (list) reflection->AddInt64(&message, field, number);
        else reflection->SetInt64(&message, field, number);
        break;
      // Reflection shows a map as a list of entry messages, so without the check it would be
      // filled like one.
      case FieldDescriptor::CPPTYPE_MESSAGE:
        if (!field->is_map())
          fill(list ? *reflection->AddMessage(&message, field) : *reflection->MutableMessage(&message, field), number);
        break;
      default: break;
    }
  }
}

// The requests are sent with tell(), without waiting for answers, so each number goes through the
// whole protocol quickly. What counts is the state afterwards: the server still answers, and the
// player's stock makes sense.
TEST_F(CheatsTest, AnyNumberCanBeSaid) {
  login("max");  // who leads a guild, as long as he stays in it, and may do much
  for (int64_t number : {int64_t(0), int64_t(-1), int64_t(1), INT64_MAX, INT64_MIN, int64_t(INT32_MAX)}) {
    for (auto* file : protoFiles()) {
      for (int i = 0; i < file->message_type_count(); ++i) {
        auto* type = file->message_type(i);
        // The messages of login.proto and the one for leaving the guild are passed over, so that
        // the others still come from the guild's leader.
        bool leaves = file->name() == "proto/login.proto" || type == LeaveGuildReq::descriptor();
        if (leaves || !type->name().ends_with("Req")) continue;
        // A request type may carry several ids. Each is sent on the service that its own id names,
        // as the same message can be served in more than one place.
        for (int k = 0; k < type->options().ExtensionSize(proto::id); ++k) {
          std::string id = type->options().GetExtension(proto::id, k);
          auto request = newMessage(id);
          fill(*request, number);
          caller_.tell(*request, splitMessageId(id).service);
        }
      }
    }
  }
  // This goes out last on the same connection. Caller reads past the answers to the earlier
  // requests until it finds the one with its own number.
  EXPECT_EQ(caller_.ask(HeartbeatReq()), 0);
  Player& max = player("max");
  PlayerRes record = look([&] { return max.record(); });
  // A stock that is used up has to be gone from the list. An amount of zero or less would mean
  // that a number from a request had got into the books.
  for (auto& stock : record.inventory()) EXPECT_GT(stock.amount(), 0) << stock.entry();
}

// Whatever pays, and costs nothing, does so a few times at most.
TEST_F(CheatsTest, NoPrizeCanBeFetchedForEver) {
  // Each request is tried with the numbers 0 to 12, and up to twelve times with each. One that
  // pays three times and then stops ends with gifts at 3 and passes; one that still pays at the
  // twelfth try reaches 12 and fails.
  constexpr int kOften = 12, kNumbers = 12;
  login("max");
  Player& max = player("max");
  // The ids set here are 1 or 2, within the range of numbers tried below. fill() puts the same
  // number into all integer fields of a request, so a prize with an id above kNumbers would not be
  // asked for.
  look([&] {  // what play would have left to be fetched
    max.info().set_last_god_chest(1);
    auto& war = max.state<WarMember>();
    WarRecord& record = *war.add_records();
    record.set_batch_id(1);
    record.set_is_win(1);
    RankPrize& prize = *war.add_prizes();
    prize.set_ranking(1);
    *prize.add_gifts() = makeDrop(COST_COIN_TYPE, 100);
    for (int service : {kFirstWar, kSecondWar}) {
      visitOf(max, service).mutable_boss()->set_damage(INT32_MAX);
      WarEvent& event = *visitOf(max, service).add_events();
      event.set_id(service == kFirstWar ? 1 : 2);
      event.set_entry(WarEventKind::Gift);
    }
    return 0;
  });
  // Takes everything the player owns as one map. Kinds of goods stand under negative keys and
  // entries of the inventory under positive ones, so the two don't mix. ITEM_TYPE itself is left
  // out, as the inventory tells the items one by one; several stocks of one entry are added up.
  auto wealth = [&] {
    return look([&] {
      std::map<int, int64_t> all;
      for (int kind = 1; kind < ITEM_TYPE * 4; ++kind)
        if (kind != ITEM_TYPE) all[-kind] = max.amount(kind);
      for (auto& stock : max.record().inventory()) all[stock.entry()] += stock.amount();
      return all;
    });
  };
  // A gift is a change in which nothing became less. 100 coins turned into an item are a purchase,
  // while the item alone is a gift. now is a copy because now[thing] adds a zero for what has
  // gone, and that zero then counts as less.
  auto isGift = [](const auto& before, auto now) {
    for (auto& [thing, amount] : before)
      if (now[thing] < amount) return false;
    return now != before;
  };
  // Remembers which requests paid at least once. Without it the test would also pass if all of
  // them were refused.
  std::set<std::string> paid;
  for (auto* file : protoFiles()) {
    for (int i = 0; i < file->message_type_count(); ++i) {
      auto* reply = file->message_type(i);
      // A reply leads to its request by name, within the same file. The result is null if there is
      // no such request, and the reply itself if its name has no "Res" in it; both are skipped
      // below.
      auto* type = file->FindMessageTypeByName(replaceAll(std::string(reply->name()), "Res", "Req"));
      bool pays = false;
      // message_type() is null for fields that aren't messages, so these simply don't match.
      for (int k = 0; k < reply->field_count(); ++k) pays |= reply->field(k)->message_type() == Drop::descriptor();
      if (!pays || !type || type == reply) continue;
      for (int k = 0; k < type->options().ExtensionSize(proto::id); ++k) {
        for (int number = 0; number <= kNumbers; ++number) {
          std::string id = type->options().GetExtension(proto::id, k);
          auto request = newMessage(id);
          fill(*request, number);
          int gifts = 0;
          for (auto before = wealth(); gifts < kOften; ++gifts) {
            // The status doesn't matter here: a refused request leaves the wealth as it was, and
            // that ends the loop.
            caller_.ask(*request, splitMessageId(id).service);
            // std::exchange hands over the old wealth and keeps the new one, so each try is
            // compared with the one just before it, not with the start.
            if (auto now = wealth(); !isGift(std::exchange(before, now), now)) break;
          }
          if (gifts) paid.insert(std::string(type->name()));
          EXPECT_LT(gifts, kOften) << type->name() << " " << request->ShortDebugString();
        }
      }
    }
  }
  // For these the state was prepared above or is there from the start, so they must have paid.
  for (const char* prize : {"WarGiftReq", "WarBossPrizeReq", "WarRecordPrizeReq", "WarRankPrizeReq", "SignReq"})
    EXPECT_TRUE(paid.contains(prize)) << prize;
}

// Entering, sending the team and claiming the result are three requests. A client can mix those of
// different fights, so the claim is held against what was entered, not against what the client
// calls it.
TEST_F(CheatsTest, AFightBringsOnlyWhatItWasEnteredFor) {
  login("mid");
  Player& mid = player("mid");
  LevelIntoReq into;
  into.set_level(mid.record().levels(0).level());
  GoldTrailsOutReq out;
  out.set_level(into.level());
  // The stage is entered and the team is accepted, although it names a gold trial. The refusal
  // comes with the claim for that trial.
  ASSERT_EQ(caller_.ask(into), 0);
  ASSERT_EQ(caller_.ask(team(mid, kGoldTrial)), 0);
  EXPECT_EQ(caller_.ask(out), status::kFightRefused) << "any stage would be a gold trial";

  // The tower's first group is beaten already.
  int floor = look([&] {
    mid.info().set_fight_status(1);
    return mid.info().last_god_level();
  });
  TowerIntoReq second;
  second.set_chapter(floor);
  second.set_group(1);
  // The claim has the right chapter and says that the fight was won, but the group that was
  // entered is the second one.
  GodPveOutReq first;
  first.set_chapter(floor);
  first.set_result(FIGHT_WON);
  ASSERT_EQ(caller_.ask(second), 0);
  ASSERT_EQ(caller_.ask(team(mid, kTowerFight)), 0);
  EXPECT_EQ(caller_.ask(first), status::kFightRefused);
}

// A client that lost the answer sends the same request again. It has to get the same bytes, report
// number included, and the fight may not be counted a second time.
TEST_F(CheatsTest, AFightWhoseAnswerWasLostIsToldAgainAndCountsOnce) {
  login("mid");
  Player& mid = player("mid");
  FightUnitsReq fighters = team(mid, FightKind::CHANGLLENGE);
  ChallengeReq challenge;
  challenge.set_player_id(player("max").id());
  challenge.set_angel(fighters.units(0));
  // units(0) is the angel, which has a field of its own in this request, so the heroes begin at 1.
  challenge.mutable_heroes()->Assign(fighters.units().begin() + 1, fighters.units().end());
  auto first = caller_.ask<ChallengeRes>(challenge), again = caller_.ask<ChallengeRes>(challenge);
  EXPECT_GT(first.report_id(), 0);
  EXPECT_EQ(again.SerializeAsString(), first.SerializeAsString());
  // pk_num is compared with the first answer: had the repeated request counted too, the player's
  // own number would be ahead of it.
  EXPECT_EQ(look([&] { return mid.record().stats().pk_num(); }), first.pk_num());
  // The same heroes in another order are enough to make it a new challenge, and that one has to
  // wait.
  challenge.mutable_heroes()->SwapElements(0, 1);
  EXPECT_EQ(caller_.ask(challenge), status::kCoolingDown) << "that is another one";
}

TEST_F(CheatsTest, AMercenaryIsOnlyOne) {
  login("mid");
  Player& mid = player("mid");
  // The player's own best team is the base. Below, his heroes give up their places one after the
  // other to the hero that a guild member lends.
  FightUnitsReq request = team(mid, kCampaignFight);
  look([&] {
    for (Player* member : membersOf(*open_.server, *guildOf(*open_.server, mid))) {
      if (auto& lent = member->state<GuildLife>().mercenaries(); member != &mid && !lent.empty()) {
        request.set_renter(member->id());
        // Places 0 to 6 are filled with zeros, for nobody, and then place 1 gets the first hero
        // that the member lends.
        for (int place = 0; place <= 6; ++place) request.add_renter_units(0);
        request.set_renter_units(1, lent[0].entry());
      }
    }
    return 0;
  });
  // Without a member who lends a hero the rest would test nothing.
  ASSERT_GT(request.renter(), 0);
  // The own hero leaves place 1, as the mercenary stands there.
  request.set_units(1, 0);
  EXPECT_EQ(caller_.ask(request), 0);
  // Now place 2 is cleared as well and gets the same mercenary, so the one hero would fight twice.
  request.set_units(2, 0);
  request.set_renter_units(2, request.renter_units(1));
  EXPECT_EQ(caller_.ask(request), status::kInvalidTeam) << "the same one twice";
}

TEST_F(CheatsTest, AFightForOneMineRobsNoOther) {
  login("mid");
  Player& mid = player("mid");
  ASSERT_EQ(caller_.ask(WarMapReq2()), 0);
  // The test needs two mines that this player may rob: one to fight for properly and one to try
  // the trick on.
  auto digs =
      look([&] { return digsOf(*open_.server, [&](auto& dig) { return canBeRobbed(*open_.server, dig, mid); }); });
  ASSERT_GT(digs.size(), 1u);
  WarRobReq rob;
  rob.set_mine(digs[0]->id());
  FightUnitsReq fighters = team(mid, kRobbery);
  // This request carries the mine together with the team, while a plain FightUnitsReq has just the
  // fighters.
  WarRobFightReq fight;
  fight.set_mine(rob.mine());
  *fight.mutable_team()->mutable_units() = fighters.units();
  ASSERT_EQ(caller_.ask(rob), 0);
  ASSERT_EQ(caller_.ask(fight), 0);
  // The first robbery is over. The second mine is entered, and then the plain team is sent, which
  // doesn't say what mine it is for, so it is refused.
  rob.set_mine(digs[1]->id());
  ASSERT_EQ(caller_.ask(rob), 0);
  EXPECT_EQ(caller_.ask(fighters), status::kFightRefused);
}

TEST_F(CheatsTest, NobodyBuysOrDigsWhereHeIsNotLetIn) {
  RegisterReq newcomer;
  newcomer.set_username("nobody");
  ASSERT_EQ(caller_.ask(newcomer), 0);
  WarGatherReq gather;
  gather.set_island(1);
  gather.set_entry(1);
  EXPECT_EQ(caller_.ask(gather), status::kNoRight);
  login("max");
  BuyMerchandiseReq buy;
  buy.set_amount(1);
  // Keeps the last row that belongs to the arena's store. The purchase names it directly, without
  // going through the arena.
  for (auto& goods : look([&] { return open_.server->table("merchandise_info"); }))
    if (goods.integer("store") == STORE_TYPE_ARENA) buy.set_merchandise(int(goods.integer("entry")));
  EXPECT_EQ(caller_.ask(buy), status::kNotFound) << "the arena sells that, when it has it";
}

TEST_F(CheatsTest, AGuildHasALeaderAndLeavesNothingToTheNextOne) {
  login("max");
  Player& max = player("max");
  int64_t old = look([&] { return max.info().guild_id(); });
  ASSERT_EQ(caller_.ask(LeaveGuildReq()), 0);
  // The guild that was left must have a leader who is himself still in it, not the one who went.
  look([&] {
    int64_t leader = 0;
    for (auto& guild : world(*open_.server).guilds())
      if (guild.id() == old) leader = guild.leader();
    EXPECT_EQ(open_.server->players().find(leader)->info().guild_id(), old);
    return 0;
  });
  // The first name shows nothing: a Hangul filler and a right-to-left override. The second is
  // markup.
  for (const char* name : {"\u3164\u202E", "<b>"}) {
    CreateGuildReq refused;
    refused.set_guild_name(name);
    EXPECT_NE(caller_.ask(refused), 0) << name;
  }
  // The same name is founded and left twice. Two different ids mean that the second guild doesn't
  // take over the number of the first.
  std::set<int64_t> founded;
  for (int i = 0; i < 2; ++i) {
    CreateGuildReq create;
    create.set_guild_name("夜航船");
    ASSERT_EQ(caller_.ask(create), 0);
    founded.insert(look([&] { return max.info().guild_id(); }));
    ASSERT_EQ(caller_.ask(LeaveGuildReq()), 0);
  }
  EXPECT_EQ(founded.size(), 2u);
}

// As if the power had failed: another server goes on with what the file holds.
TEST_F(CheatsTest, WhatWasAnsweredIsKeptForEverybody) {
  login("max");
  Player& max = player("max");
  // Finds an ordinary member to be thrown out. The last return is an int64_t because all returns
  // of a lambda must have the same type.
  int64_t member = look([&] {
    for (Player* one : membersOf(*open_.server, *guildOf(*open_.server, max)))
      if (roleIn(*guildOf(*open_.server, max), one->id()) == GUILD_MEMBER) return one->id();
    return int64_t(0);
  });
  KickMemberReq kick;
  kick.set_player_id(member);
  ASSERT_EQ(caller_.ask(kick), 0);
  AnnouncementReq notice;
  notice.set_announcement("gone");
  ASSERT_EQ(caller_.ask(notice), 0);
  // The new server throws while it is being made, before the pointer is assigned, so the first one
  // stays in place and runs on.
  EXPECT_THROW(open_.start(), std::runtime_error) << "two servers would overwrite each other's players";
  OpenServer later("later");
  // The constructor has already started a server in this folder. It has to let go of its files
  // before others are copied over them.
  later.server.reset();
  // SQLite may hold the latest commits in the -wal file until they are moved into the main one.
  // Without it the copy could lack just what was answered last.
  for (std::string file : {"players.db", "players.db-wal"}) {
    std::filesystem::copy_file(open_.folder.path + "/" + file, later.folder.path + "/" + file,
                               std::filesystem::copy_options::overwrite_existing);
  }
  later.start();
  later.server->perform([&] {
    EXPECT_EQ(later.server->players().find(member)->info().guild_id(), 0);
    EXPECT_EQ(guildOf(*later.server, *later.server->players().findByName("max"))->notice(), "gone");
  });
}

}  // namespace
}  // namespace zaro::server
