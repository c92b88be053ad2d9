// What the wars' windows never ask for, but a changed client may.
#include "features/guildwar/war_test.h"
#include "proto/mail.pb.h"
#include "server/fights.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/war_digs.h"
#include "server/war_mines.h"
#include "support/player_test.h"

namespace zaro {
namespace {

using namespace proto;
namespace status = server::status;

// Puts questions to the development server directly instead of through the windows, and checks the
// refusal code, the reply and the server's own records. Most tests enter a war's map, change mines
// or members on the server in place, and then ask. In the first war a fight goes from order(),
// which hands back the line-up, to begin() with that same line-up, and then to GuildMineOutReq for
// the result. A fight's time mostly runs out by setting its end into the past, not by waiting.
class WarRulesTest : public OnWarMap<PlayerTest> {
 protected:
  // Ordered against monsters, with everybody on his place.
  WarAttackers order() {
    WarMineFightReq request;
    // The first mine without an owner is taken, so a second order names the same mine as long as
    // that one stays free.
    for (auto& mine : server::warWorld(*server_).mines())
      if (!mine.owner() && !request.mine_id()) request.set_mine_id(mine.id());
    Team team = server::bestTeam(player());
    // The angel goes first. The tests below count on units(0) being the angel and units(2) the
    // second hero.
    request.mutable_team()->add_units(team.angel());
    for (int hero : team.heroes()) request.mutable_team()->add_units(hero);
    ask<WarFightRes>(request);
    return request.team();
  }
  FightUnitsRes begin(const WarAttackers& team, int fight = server::kMineFight) {
    FightUnitsReq request;
    *request.mutable_units() = team.units();
    request.set_fight_type(fight);
    return ask<FightUnitsRes>(request);
  }
};

TEST_F(WarRulesTest, AFightIsFoughtOnceAndWithTheTeamItWasOrderedWith) {
  enter(War::First);
  // The copy becomes a line-up that was not ordered: the loop puts a hero from outside the team in
  // place 2. The player must own such a hero, or both teams would be equal and the refusal below
  // would not come.
  WarAttackers team = order(), other = team;
  EXPECT_EQ(refusal, 0);
  for (auto& hero : player().record().heroes()) {
    if (std::find(team.units().begin(), team.units().end(), hero.entry()) == team.units().end())
      other.set_units(2, hero.entry());
  }
  begin(other);
  EXPECT_EQ(refusal, status::kFightRefused);
  // Both replies are compared byte for byte, random numbers included, so beginning again yields
  // the same fight and not a new draw.
  FightUnitsRes first = begin(team), again = begin(team);
  EXPECT_GT(first.urandom_size(), 0);
  EXPECT_EQ(first.SerializeAsString(), again.SerializeAsString()) << "nobody draws until the numbers suit him";
  order();
  EXPECT_EQ(first.SerializeAsString(), begin(team).SerializeAsString()) << "who orders a fight again hasn't left it";

  // Starting a fight of another type counts as leaving the one for the mine. It then has a price:
  // lives are recorded, the hero's activity falls below 100, and the result can't be handed in any
  // more.
  begin(team, server::kCampaignFight);  // so the player has left the other fight
  EXPECT_EQ(refusal, 0);
  EXPECT_GT(player().state<WarMember>().lives_size(), 0);
  EXPECT_LT(server::tiredOf(*server_, player(), UnitKind::Hero, team.units(2)).activity(), 100);
  ask<GuildMineOutRes>(GuildMineOutReq());
  EXPECT_EQ(refusal, status::kFightRefused);
}

TEST_F(WarRulesTest, WhoIsTiredRecoversByTheMinuteHoweverOftenSomebodyLooks) {
  enter(War::First);
  int hero = player().record().heroes(0).entry();
  auto tired = [&]() -> Tired& { return server::tiredOf(*server_, player(), UnitKind::Hero, hero); };
  tired().set_activity(10);
  // Four looks move the time back by 90 seconds each, 360 in all, so six minutes turn 10 into 16.
  // Each look may count whole minutes only and has to keep the half minute left over; if that were
  // dropped, the result would be 14.
  for (int look = 0; look < 4; ++look) tired().set_at(tired().at() - 90);
  EXPECT_EQ(tired().activity(), 16);
}

// Two have ordered a fight for the same mine: it is his who begins first, unless he takes too long.
TEST_F(WarRulesTest, WhoBeginsToFightForAMineFirstKeepsOthersAway) {
  enter(War::First);
  WarAttackers team = order();
  auto& merits = server::warWorld(*server_).merits();
  // The rival must come from another guild and be idle, so that no attack of his own stands in the
  // way.
  auto idle = std::find_if(merits.begin(), merits.end(),
                           [&](auto& merit) { return merit.idle() && merit.guild() != player().info().guild_id(); });
  server::Player& rival = *server_->players().find(idle->player());
  // Copying the order makes the rival a second player who ordered a fight for the very same mine,
  // without a client of his own.
  rival.state<WarOrder>() = player().state<WarOrder>();
  ASSERT_TRUE(server::beginMineFight(*server_, rival));
  begin(team);
  EXPECT_EQ(refusal, status::kChanged);
  order();
  EXPECT_EQ(refusal, status::kChanged);

  // Once the rival's time is over the mine is free to fight for again, but the player needs a new
  // order for it.
  rival.state<WarMember>().set_until(server_->now() - 1);
  begin(order());
  EXPECT_EQ(refusal, 0);
  // Now the rival's claim is valid again while the player's fight is still under way. The player
  // comes too late, and that must cost him nothing: no lives are recorded and his angel stays at
  // 100.
  rival.state<WarMember>().set_until(server_->now() + 60);
  EXPECT_TRUE(ask<GuildMineOutRes>(GuildMineOutReq()).too_late());
  EXPECT_EQ(player().state<WarMember>().lives_size(), 0);
  EXPECT_EQ(server::tiredOf(*server_, player(), UnitKind::Angel, team.units(0)).activity(), 100);
}

// While somebody fights for a mine its owner may leave it, another guild may take the camp, it may come to its end, and
// others may be done with it or have robbed it as often as it can be: who wins gets what he was promised, and not from
// its owner.
TEST_F(WarRulesTest, WhoeverWinsGetsWhatHeWasPromised) {
  enter(War::Second, "max");
  auto& member = player().state<SpardaMember>();
  server::Player& other = *server_->players().findByName("mid");
  // Looks for a mine afresh in each round, because the round before may have removed its own. With
  // none left to rob, at() throws and the test fails there.
  auto dig = [&]() -> Dig& {
    return *server::digsOf(*server_, [&](auto& dig) { return server::canBeRobbed(*server_, dig, player()); }).at(0);
  };
  // Each event befalls the mine after the robbery has begun and before the fight: it is closed and
  // ends now, its guild's mines are closed, its end has passed, or it has been robbed three times.
  const std::function<void(Dig&)> kEvents[] = {
      [&](Dig& mine) {
        mine.set_closed(true);
        mine.set_end(server_->now());
      },
      [&](Dig& mine) { server::closeDigs(*server_, [&](auto& one) { return one.guild() == mine.guild(); }); },
      [&](Dig& mine) { mine.set_end(server_->now() - 1); },
      [&](Dig& mine) { mine.set_robbed(3); },
  };
  for (auto& event : kEvents) {
    Dig& mine = dig();
    // The number is kept because tendDigs() may remove the mine; from here on it is looked up by
    // number and not through the reference.
    int id = mine.id();
    WarRobReq rob;
    rob.set_mine(id);
    ask<WarRobRes>(rob);
    // Gives the other player the same robbery, so that two are at the mine. Clearing his state
    // after the event leaves the player as the one for whom the mine must be kept when tendDigs()
    // runs.
    other.state<SpardaMember>() = member;
    while (member.defence_size() > 1) member.mutable_defence()->erase(member.defence().begin()->first);
    auto& [army, team] = *member.mutable_defence()->begin();
    // One defending team with a single hero remains, and army must be the key of just that entry.
    // The best team can then win in one fight.
    member.set_army(army);
    while (team.heroes_size() > 1) team.mutable_heroes()->RemoveLast();
    event(mine);
    other.state<SpardaMember>().Clear();
    server::tendDigs(*server_);
    WarMineInfoReq2 look;
    look.set_mine(id);
    EXPECT_GT(ask<WarMineInfoRes2>(look).mine_rob(), 0);

    WarRobFightReq fight;
    fight.set_mine(id);
    fight.set_auto_(true);
    Team best = server::bestTeam(player());
    fight.mutable_team()->add_units(best.angel());
    for (int hero : best.heroes()) fight.mutable_team()->add_units(hero);
    ask<WarFightRes>(fight);
    ASSERT_EQ(refusal, 0);
    // The time runs out between the victory and the question for the prizes, so tending the mines
    // here must not take the prizes away.
    member.set_until(server_->now() - 1);  // a fight that began in time
    server::tendDigs(*server_);
    EXPECT_GT(ask<SpardaMineOutRes>(SpardaMineOutReq()).prizes_size(), 0);
    server::tendDigs(*server_);
    const Dig* left = server::findDig(*server_, id);
    // With the prizes handed out nothing holds the mine any longer. The first three events have
    // ended it, so it must be gone; in the last one it was merely robbed three times and goes on.
    // Its owner has lost nothing by this fight.
    EXPECT_EQ(left != nullptr, &event == std::end(kEvents) - 1);
    if (left) EXPECT_EQ(left->lost(), 0);
  }
}

TEST_F(WarRulesTest, WhoLeavesAMineThatIsFoughtForGetsWhatTheFightLeavesHim) {
  enter(War::First, "max");
  server::Player& holder = *server_->players().findByName("mid");
  // Adds up what the holder was sent as the yield of mines, counting the first attachment of each
  // such letter. The tests compare differences, so letters of earlier rounds don't matter.
  auto letters = [&] {
    int64_t amount = 0;
    for (auto& mail : holder.state<MailsRes>().mails())
      if (mail.subject() == "矿点产出") amount += mail.attachments(0).amount();
    return amount;
  };
  // The attacker wins; leaves the fight; isn't back before his time is over, or the day.
  enum Rival { Wins, Loses, TooLate, Gone };
  // The order of the names matters: rival >= TooLate below means both TooLate and Gone.
  for (Rival rival : {Wins, Loses, TooLate, Gone}) {
    player().state<WarMember>().Clear();
    // Without this the heroes would enter the next round tired from the last one.
    player().state<WarVisits>().clear_tired();
    HeldMine& mine = *server::findMine(*server_, 10201);
    mine.clear_winner();
    mine.set_owner(holder.id());
    // Four hours of holding the mine, so that there is a yield to share.
    mine.set_since(server_->now() - 14400);
    mine.clear_protected_until();
    *mine.mutable_team() = server::bestTeam(holder);
    // One defending hero is left, which lets the attacker win.
    if (rival == Wins) mine.mutable_team()->mutable_heroes()->Truncate(1);
    // The yield and the loot are noted before the fight, since the owner's leaving changes the
    // mine.
    int64_t all = server::gathered(*server_, mine, server_->now()), before = letters();
    server::Drops promised = server::lootOf(*server_, mine);
    WarMineFightReq request;
    request.set_mine_id(mine.id());
    Team best = server::bestTeam(player());
    request.mutable_team()->add_units(best.angel());
    for (int hero : best.heroes()) request.mutable_team()->add_units(hero);
    ask<WarFightRes>(request);
    begin(request.team());
    ASSERT_EQ(refusal, 0);
    if (rival == TooLate) player().state<WarMember>().set_until(server_->now() - 1);
    server::leave(*server_, mine);
    if (rival == Gone) server_->beginDay(player());
    // In these two cases the owner has his whole yield as soon as he leaves or the attacker's day
    // begins anew. The tolerance of 2 allows for rounding.
    if (rival >= TooLate) EXPECT_NEAR(double(letters() - before), double(all), 2) << "nobody waits for him";
    if (rival == Wins) {
      auto result = ask<GuildMineOutRes>(GuildMineOutReq());
      ASSERT_TRUE(result.rob_success());
      EXPECT_EQ(result.prizes(0).amount(), promised[0].amount());
    } else {
      ask<WarStateRes>(WarStateReq());  // whoever asks this has left the fight
      EXPECT_EQ(player().state<WarMember>().mine(), rival == TooLate ? 0 : mine.id()) << "his attack goes on";
    }
    // If the attacker wins, half goes to the owner: of 1000 gathered he gets 500. In the other
    // cases he gets it whole, and after TooLate and Gone it must not be paid a second time.
    EXPECT_NEAR(double(letters() - before), double(rival == Wins ? all / 2 : all), 2) << rival;
  }
}

TEST_F(WarRulesTest, NothingBeginsAfterTheSeasonButWhatHasBegunIsFought) {
  constexpr int kNight = 7 * 3600, kStep = 600;
  login("max");
  // Seconds until the last seven hours of the season begin, in which no new attack is accepted.
  auto left = [&] { return server::seasonEnd(*server_) - server_->now() - kNight; };
  // The client is closed while time runs in steps of ten minutes. The loop stops at 660 seconds or
  // less, and as its last step began above that, more than 60 remain to enter and start the first
  // robbery.
  game_->app = nullptr;
  while (left() > kStep + 60) engine_->frame(kStep, false);
  enter(War::Second, "max");
  EXPECT_EQ(bossTime(War::Second).second, server::seasonEnd(*server_) - kNight);
  // Both mines are chosen while robbing is still allowed: the first is attacked in time, the
  // second is asked for too late.
  auto mines = server::digsOf(*server_, [&](auto& dig) { return server::canBeRobbed(*server_, dig, player()); });
  WarRobReq first, second;
  first.set_mine(mines.at(0)->id());
  second.set_mine(mines.at(1)->id());
  ask<WarRobRes>(first);
  EXPECT_EQ(refusal, 0);
  while (left() > 0) play(60);

  // The purchase below must be refused without taking diamonds.
  int64_t diamonds = player().amount(COST_CASH_TYPE);
  ask<WarRobRes>(second);
  EXPECT_EQ(refusal, status::kSeasonOver);
  ask<WarBuyRobRes>(WarBuyRobReq());
  EXPECT_EQ(refusal, status::kSeasonOver);
  EXPECT_EQ(player().amount(COST_CASH_TYPE), diamonds);
  // The map still opens for someone with an attack under way. Once that is fought to its end,
  // entering shows that the season is over.
  enter(War::Second, "max");
  step("tap btn_ok");
  step("wait btn_giveup");
  robTeamAfterTeam();
  EXPECT_EQ(player().state<SpardaMember>().mine(), 0);
  g_warEntry->enter(War::Second);
  step("wait 赛季已结束");

  // The wharf leads to the second war only. Who has to go on in the first one sails there.
  ASSERT_TRUE(server::joinFirstWar(*server_, player()));
  player().state<WarMember>().set_mine(10201);
  player().state<WarMember>().set_until(server_->now() + 600);
  enter(War::Second, "max");
  step("tap btn_other_war");
  step("wait 你有一场未完成的进攻");
}

TEST_F(WarRulesTest, WhoTurnsToAnotherMineSeesWhoHasFallenAtTheFirst) {
  enter(War::First);
  auto free = server::minesOf(*server_, [](auto& mine) { return !mine.owner(); });
  auto& member = player().state<WarMember>();
  member.set_mine(free.at(0)->id());
  member.set_until(server_->now() + 60);
  // Only the full life is set and nothing of what remains, so this hero counts as fallen in the
  // attack on the first mine.
  TrialUnit& fallen = *member.add_lives();
  fallen.set_type(int(UnitKind::Hero));
  fallen.set_refer(player().record().heroes(0).entry());
  fallen.set_max_hp(100);
  server::tiredOf(*server_, player(), UnitKind::Hero, fallen.refer()).set_activity(80);
  WarMineLineReq request;
  request.set_mine_id(free.at(0)->id());
  EXPECT_EQ(ask<WarLineRes>(request).attacker_lives_size(), 1);
  request.set_mine_id(free.at(1)->id());
  auto line = ask<WarLineRes>(request);
  // The lives belong to the first mine and are not sent for the second. The hero must still be
  // marked as unavailable there, which the list of activities does.
  EXPECT_EQ(line.attacker_lives_size(), 0);
  ASSERT_EQ(line.activity_size(), 1);
  EXPECT_TRUE(line.activity(0).if_cd());
}

TEST_F(WarRulesTest, AnAttackIsRefusedWhenItsTermsHaveBecomeWorse) {
  enter(War::First);
  HeldMine& mine = *server::warWorld(*server_).mutable_mines(0);
  mine.clear_owner();
  mine.clear_protected_until();
  // Writes down the mine's terms as they are at the moment of the call, like a window that was
  // opened then. Each request is therefore made before the mine changes.
  auto attack = [&] {
    WarMineLineReq request;
    request.set_mine_id(mine.id());
    *request.mutable_terms() = server::termsOf(*server_, mine);
    return request;
  };
  WarMineLineReq free = attack();
  mine.set_owner(server::warWorld(*server_).merits(0).player());
  ask<WarLineRes>(free);
  EXPECT_EQ(refusal, status::kChanged);
  WarMineLineReq open = attack();
  mine.set_protected_until(server_->now() + 60);
  ask<WarLineRes>(open);
  EXPECT_EQ(refusal, status::kChanged);
  WarMineLineReq guarded = attack();
  // Here the terms have become better, from protected to open, and the old request is accepted.
  mine.clear_protected_until();
  ask<WarLineRes>(guarded);
  EXPECT_EQ(refusal, 0);
}

TEST_F(WarRulesTest, NobodyDefendsTwoMines) {
  enter(War::First);
  auto& mines = *server::warWorld(*server_).mutable_mines();
  // Mines that he may hold already are freed first, so that he owns exactly the two set below.
  for (auto& mine : mines)
    if (mine.owner() == player().id()) mine.set_owner(0);
  Team best = server::bestTeam(player());
  WarSetDefencesReq request;
  for (int i = 0; i < 2; ++i) {
    mines[i].set_owner(player().id());
    mines[i].clear_team();
    WarDefence& defence = *request.add_defences();
    defence.set_mine_id(mines[i].id());
    defence.add_units(best.angel());
    for (int hero : best.heroes()) defence.add_units(hero);
  }
  ask<WarSetDefencesRes>(request);
  // Both defences name the same angel and heroes, which is refused as a whole. With the second one
  // removed the same team is accepted.
  EXPECT_EQ(refusal, status::kInvalidTeam);
  request.mutable_defences()->RemoveLast();
  ask<WarSetDefencesRes>(request);
  EXPECT_EQ(refusal, 0);
}

TEST_F(WarRulesTest, ACampsGuildIsThatOfItsDistrict) {
  enter(War::Second);
  WarCampReq camp;
  *camp.mutable_guild_id() = g_war->guildList[2].member;
  EXPECT_EQ(ask<WarCampRes>(camp).guild().guild_name(), g_war->guildList[2].name);
  // Only h32 differs from a guild that exists, so a match in the rest of the number must not be
  // enough.
  camp.mutable_guild_id()->set_h32(camp.guild_id().h32() + 1);
  ask<WarCampRes>(camp);
  EXPECT_EQ(refusal, status::kNotFound);
}

TEST_F(WarRulesTest, WhoHasNoGuildTakesNoCamp) {
  login("mid");
  // The guild is taken away on the server alone, after the login. The maps are asked for directly,
  // because enter() would insist on an open map.
  server_->perform([&] { player().info().set_guild_id(0); });
  ask<WarMapRes>(WarMapReq());
  EXPECT_EQ(refusal, status::kNoGuild);
  ask<WarMapRes2>(WarMapReq2());
  EXPECT_EQ(refusal, status::kNoGuild);
}

}  // namespace
}  // namespace zaro
