// The fights of the guild wars, each from its map to its end and back.
#include "engine/clock.h"
#include "features/guildwar/auto_result.h"
#include "features/guildwar/war_test.h"
#include "proto/unit_kind.h"
#include "server/teams.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "support/fight_test.h"

namespace zaro {
namespace {

// Joins the steps of the war map with those of a fight, so a test can start on the map, fight and
// look at the map again.
class WarFightsTest : public OnWarMap<FightTest> {
 protected:
  // Hides the base's enter() so that the tests here start with "max" without naming it.
  void enter(War war) { OnWarMap::enter(war, "max"); }
};

TEST_F(WarFightsTest, AMonsterOnTheMapIsBeatenAndGone) {
  enter(War::First);
  auto& visit = server::visitOf(player(), server::kFirstWar);
  auto isMonster = [](auto& event) { return event.entry() == 2; };
  auto monster = std::ranges::find_if(visit.events(), isMonster);
  ASSERT_NE(monster, visit.events().end());
  // The id is kept instead of the iterator, which may be invalid once the beaten monster is
  // removed from the list.
  int id = monster->id();
  int64_t merits = seasonMerits(War::First);
  openEventAttack(id);
  fightOn();
  step("wait btn_war_help 60");
  EXPECT_GT(seasonMerits(War::First), merits);
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_CONSORTIA_BATTLE);
  EXPECT_TRUE(std::ranges::none_of(visit.events(), [id](auto& event) { return event.id() == id; }));
}

TEST_F(WarFightsTest, ATiredHerosRestCostsWhatTheQuestionSays) {
  enter(War::First);
  // All heroes are tired alike, so it doesn't matter which of them stands at the place that is
  // tapped.
  for (auto& hero : player().record().heroes())
    server::tiredOf(*server_, player(), UnitKind::Hero, hero.entry()).set_activity(2);
  auto& events = server::visitOf(player(), server::kFirstWar).events();
  openEventAttack(std::ranges::find(events, 2, &proto::WarEvent::entry)->id());
  step("wait left_hero_coin_2");
  play(1);
  engine_->clock().advance(330);  // five points come back meanwhile
  // The balance is read after the wait. With the five points the heroes are at 7 instead of 2, and
  // both the question and the payment must use that state.
  int64_t diamonds = player().info().diamond();
  step("tap left_hero_coin_2");
  step("wait 花费139钻石");
  step("tap btn_ok");
  play(1);
  EXPECT_EQ(player().info().diamond(), diamonds - 139);
}

// A defence that has lost somebody and held is attacked again, by heroes who have been wounded there.
TEST_F(WarFightsTest, AnAttackGoesOnWithWhoIsLeftOnBothSides) {
  enter(War::First);
  auto& mines = *server::warWorld(*server_).mutable_mines();
  auto mine = std::ranges::find_if(mines, [&](auto& mine) {
    // The mine needs an owner from another guild, since his heroes and their wounds are used
    // below.
    return mine.owner() && server::guildHolding(*server_, mine) != player().info().guild_id();
  });
  ASSERT_NE(mine, mines.end());
  mine->clear_protected_until();
  // Writes down how much health a hero has left, with the maximum from his owner's record; 0 means
  // that he has fallen. The hero must belong to `who`, as he is looked up without a check.
  auto wound = [](server::Lives& lives, server::Player& who, int hero, int hp) {
    auto& life = *lives.Add();
    life.set_type(int(UnitKind::Hero));
    life.set_refer(hero);
    life.set_hp(hp);
    life.set_max_hp(int(who.hero(hero)->unit().max_hp()));
  };
  server::Player& owner = *server::ownerOf(*server_, *mine);
  wound(*mine->mutable_lives(), owner, mine->team().heroes(0), 0);
  auto& member = player().state<proto::WarMember>();
  // Mine and time together make this the attack under way, with ten minutes left, so the wounds
  // below count for the next fight.
  member.set_mine(mine->id());
  member.set_until(server_->now() + 600);
  proto::Team best = server::bestTeam(player());
  wound(*member.mutable_lives(), player(), best.heroes(0), 0);
  // The attackers miss their best hero and have the second at 100 health, the defenders miss their
  // first. The fight must accept these line-ups and still be won.
  wound(*member.mutable_lives(), player(), best.heroes(1), 100);
  openMineAttack({mine->island(), mine->id(), mine->idx()}, true);
  fightOn();
  step("wait btn_save 60");
  EXPECT_EQ(mine->owner(), 0);
}

// The attack's time runs out in the line-up: whoever was wounded in it fights as if it had never been.
TEST_F(WarFightsTest, AFightAfterTheAttacksTimeIsANewOne) {
  constexpr int kLeft = 5;
  enter(War::First);
  auto& mines = *server::warWorld(*server_).mutable_mines();
  auto mine = std::ranges::find_if(mines, [](auto& mine) { return !mine.owner(); });
  auto& member = player().state<proto::WarMember>();
  member.set_mine(mine->id());
  member.set_until(server_->now() + kLeft);
  // Each hero is left with 1 health, so the fight at the end could hardly be won if these wounds
  // still counted.
  for (auto& hero : player().record().heroes()) {
    auto& life = *member.add_lives();
    life.set_type(int(UnitKind::Hero));
    life.set_refer(hero.entry());
    life.set_hp(1);
    life.set_max_hp(int(hero.unit().max_hp()));
  }
  openMineAttack({mine->island(), mine->id(), mine->idx()}, true);
  step("wait 继续进攻剩余时间");
  step("tap btn_one");
  // Two seconds more than the attack has left, spent in the line-up with a hero already chosen.
  play(kLeft + 2);
  fightOn();
  step("wait btn_save 60");
}

TEST_F(WarFightsTest, AMineOfTheSecondWarIsFoughtByHandAndWatched) {
  enter(War::Second);
  openIslandOfOthers();
  auto& member = player().state<proto::SpardaMember>();
  // No health is set, so it is 0: this defender of the current team has fallen and must be missing
  // from the fight.
  auto& fallen = *member.add_defenders();  // in an earlier fight
  fallen.set_type(int(UnitKind::Hero));
  fallen.set_refer(member.defence().at(member.army()).heroes(0));
  fallen.set_max_hp(1);
  attackTeam();
  fightOn();
  step("wait btn_giveup 60");  // the next team waits
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_GUILD_BATTLE);
  // The second team is fought automatically, and its replay must also lead back to the map.
  attackTeamWithTheBest();
  step("tap btn_quick");
  step("wait btn_replay");
  step("tap btn_replay");
  step("wait returnBtn 300");
  step("tap returnBtn");
  step("wait btn_war_help 60");
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_GUILD_BATTLE);
}

TEST_F(WarFightsTest, AnAutomaticFightIsToldThoughItsOrderWasNotAnswered) {
  enter(War::Second);
  openIslandOfOthers();
  attackTeamWithTheBest();
  // The order reaches the server but its answer does not reach the client, which must show the
  // result all the same.
  loseAnswer([&] { step("tap btn_quick"); });
  step("wait btn_go_on");
}

TEST_F(WarFightsTest, WhoDoesNotWaitForAnAutomaticFightIsInTheCity) {
  enter(War::Second);
  openIslandOfOthers();
  attackTeamWithTheBest();
  step("server delay 3");
  step("tap btn_quick");
  play(2);
  // About four seconds pass in all, more than the first delay of 3, so the order is answered
  // before the long delay holds the result back.
  step("server delay 60");  // it has begun; the result takes too long
  play(2);
  step("server stop");
  step("wait 返回主城 90");
  step("server delay 2");
  step("server start");
  auto waitFor = [&](LinkState state) {
    // Gives up after 600 frames without failing; the steps and checks that follow would then fail.
    for (int i = 0; i < 600 && g_socketManager->state() != state; ++i) frame();
  };
  // The button is tapped during the login, when the client can't send anything yet. Its report
  // must be stored on the device, survive until the player is in, and be removed after it has been
  // sent.
  waitFor(LinkState::LoggingIn);
  step("tap 返回主城");
  play(1);
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);
  EXPECT_FALSE(isShown("btn_quick"));
  auto reports = [&] { return engine_->store().getString(toText(player().id()) + "_1_fight_reports"); };
  waitFor(LinkState::Playing);
  EXPECT_NE(reports(), "") << "who isn't in can't tell the server";
  play(10);
  EXPECT_EQ(reports(), "");
}

TEST_F(WarFightsTest, TheSecondWarHasItsOwnBoss) {
  enter(War::Second);
  step("open 57004");
  step("wait btn_boss_1");
  // The loop ends at the first boss that can be challenged, so no later tap changes the choice.
  for (int boss = 1; boss <= 3 && !isShown("btn_challenge"); ++boss) {  // only one is for the guild's rank
    step("tap btn_boss_" + toText(boss));
    play(1);
  }
  fight("btn_challenge");
  step("wait btn_war_help 60");
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_GUILD_BATTLE);
  EXPECT_GT(server::visitOf(player(), server::kSecondWar).boss().damage(), 0);
  // Both wars keep a boss of their own in the player's visits, and damage to one must not show up
  // in the other.
  EXPECT_EQ(server::visitOf(player(), server::kFirstWar).boss().damage(), 0);
}

// Who leaves a fight has lost it: his team is as it would have come out, and the fight counts.
TEST_F(WarFightsTest, AFightIsNotUndoneByLeavingIt) {
  enter(War::Second);
  // Starts the fight from the line-up, lets it run for two seconds so that something has happened,
  // and leaves it through the pause menu back to the map.
  auto leave = [this] {
    step("wait btn_one");
    play(1);
    step("tap btn_one");
    step("tap btn_fight");
    step("wait stopBtn 30");
    play(2);
    step("tap stopBtn");
    play(1);
    step("tap btn_ok");
    step("wait btn_war_help 60");
    play(2);
  };
  auto& member = player().state<proto::SpardaMember>();
  openIslandOfOthers();
  attackTeam();
  // Read after the line-up is open, because opening it costs nothing; the fight is counted when it
  // is left.
  int fights = member.fights();
  leave();
  step("wait btn_giveup");  // the attack goes on
  EXPECT_EQ(member.fights(), fights - 1);
  EXPECT_EQ(member.died_angels_size(), 1);
  EXPECT_GT(member.lives_size(), 0);
  // The enemy's first team was not beaten, so it is still the one to fight.
  EXPECT_EQ(member.army(), 0);

  // The attack is ended before the boss is tried, to show that the same rule holds in a fight
  // outside of it.
  step("tap btn_giveup");
  step("tap btn_ok");
  play(1);
  step("open 57004");
  step("wait btn_boss_1");
  for (int boss = 1; boss <= 3 && !isShown("btn_challenge"); ++boss) {
    step("tap btn_boss_" + toText(boss));
    play(1);
  }
  step("tap btn_challenge");
  leave();
  auto& boss = server::visitOf(player(), server::kSecondWar).boss();
  EXPECT_EQ(boss.times(), 1);
  EXPECT_GT(boss.heroes_size(), 0);
  EXPECT_GT(boss.damage(), 0);
}

// The answer that began an attack, or that told how a fight ended, may get lost: nothing is paid or fought twice.
TEST_F(WarFightsTest, AnAttackGoesOnAfterLostAnswers) {
  enter(War::Second);
  auto& member = player().state<proto::SpardaMember>();
  openIslandOfOthers(false);
  // The delay is long enough for the client to stop waiting and offer another try, although the
  // server has taken the order. The second try must find that attack and not pay for a new one, so
  // robs() stays at 1.
  step("server delay 8");
  step("tap btn_attack");
  step("wait btn_ok");
  step("server delay 0");
  step("tap btn_ok");
  step("wait btn_giveup 30");
  EXPECT_EQ(member.robs(), 1);

  // When the attack is over, the player is told, and going on begins no other.
  member.set_until(server_->now() - 1);
  qx_eventManager->dispatchEvent(GUILD_BATTLE_ATTACK_GOES_ON, member.mine());
  step("wait 时间到");
  step("tap btn_ok");
  play(1);
  EXPECT_EQ(member.robs(), 1);
  EXPECT_EQ(member.mine(), 0);
}

}  // namespace
}  // namespace zaro
