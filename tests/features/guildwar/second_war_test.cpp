/*
 * Plays the second guild war, in which players rob mines team after team and gather at mines of
 * their own. The attack under way is kept on the server as the member's mine, and several tests
 * leave it, give it up or ask for another and then check that it is still the right one. For
 * gathering, the tests move the end of digs to the present or near future and let the game run, so
 * that the server finishes them. Two tests send raw touches or taps at fixed places to check the
 * sea itself.
 */
#include "engine/touch.h"
#include "features/guildwar/war_test.h"
#include "proto/mail.pb.h"
#include "server/war_digs.h"
#include "shell/scene_names.h"

namespace zaro {
namespace {

using SecondWarTest = WarTest;

TEST_F(SecondWarTest, AMineIsRobbedTeamAfterTeam) {
  enter(War::Second, "max");
  int robs = secondWar()->rob_times;
  openIslandOfOthers();
  // Beginning the attack uses up one robbery; the teams fought after it use none of their own
  // here.
  EXPECT_EQ(secondWar()->rob_times, robs - 1);
  robTeamAfterTeam();
  EXPECT_FALSE(isShown("btn_giveup"));
}

TEST_F(SecondWarTest, AnAttackThatWasLeftGoesOnAtItsMineAndEndsForAnotherOnlyWhenAsked) {
  enter(War::Second, "max");
  openIslandOfOthers();
  int mine = player().state<proto::SpardaMember>().mine();
  g_systemEventManager->openScene(SCENE_MAIN);
  play(2);
  openMap(War::Second);
  // The map reminds the player of the attack he left. It is closed by going back, so that he can
  // look at another mine first.
  step("wait 你有一场未完成的进攻");
  step("back");
  play(1);
  openIslandOf(false);
  step("wait mine_2");
  step("tap mine_2");
  step("wait btn_attack");
  step("tap btn_attack");
  step("wait 另一处矿点");
  step("tap 取消");
  // Refusing the question must leave the old attack in place, which is why its mine then opens
  // straight at btn_giveup.
  EXPECT_EQ(player().state<proto::SpardaMember>().mine(), mine);
  step("tap baseUIBackBtn");
  play(1);
  openMine2(mine);
  step("wait btn_giveup");
}

TEST_F(SecondWarTest, WhoGivesAnAttackUpMayBeginAnewAtOnce) {
  enter(War::Second, "max");
  openIslandOfOthers();
  play(1);
  // The answer to giving up takes longer than the second played after btn_ok, so the new attack is
  // asked for while the old one is still being ended.
  step("server delay 2");
  step("tap btn_giveup");
  play(1);
  step("tap btn_ok");
  play(1);
  step("tap btn_attack");
  step("wait btn_giveup");
  EXPECT_FALSE(isShown("btn_ok")) << "no question about another attack";
}

TEST_F(SecondWarTest, AnIslandsNameLeadsToItAlsoBeforeAnother) {
  enter(War::Second);
  step("tap 450 285");
  play(1);
  EXPECT_EQ(findShown("赤帆珍珠湾").size(), 2u) << "on the sea and above the window";
}

TEST_F(SecondWarTest, TwoFingersOnTheSeaOpenNothing) {
  enter(War::Second);
  Vec2 island = findShown("赤帆珍珠湾").at(0)->worldRect().center(), sea{900, 500};
  TouchDispatcher& touches = engine_->touches();
  touches.handle(0, TouchPhase::Began, island);
  touches.handle(1, TouchPhase::Began, sea);
  play(0.2f);
  // The fingers move 60 apart in opposite directions. The first began on an island, and lifting it
  // must not count as a tap there.
  touches.handle(0, TouchPhase::Moved, island - Vec2{60, 0});
  touches.handle(1, TouchPhase::Moved, sea + Vec2{60, 0});
  touches.handle(0, TouchPhase::Ended, island - Vec2{60, 0});
  touches.handle(1, TouchPhase::Ended, sea + Vec2{60, 0});
  play(1);
  EXPECT_FALSE(g_systemEventManager->getFirstUI());
}

TEST_F(SecondWarTest, TheCardsOfTheDefenceAnswerWhereTheyAre) {
  enter(War::Second, "max");
  step("tap btn_war_defence");
  step("wait 总战力");
  step("tap 640 420");
  step("wait btn_one");
}

TEST_F(SecondWarTest, OneWarsSeaLeadsToTheOthers) {
  enter(War::Second, "max");
  step("tap btn_other_war");
  step("wait btn_war_buffs");
  EXPECT_EQ(g_war->war, War::First);
}

TEST_F(SecondWarTest, MembersGatherOnTheirGuildsIslands) {
  enter(War::Second, "max");
  gather();
  step("gone btn_gather_1");
  play(1);
  EXPECT_TRUE(isShown("btn_giveup"));  // the own mine
  // What was gathered comes by letter, wherever he is, and counts for the ranking.
  g_systemEventManager->openScene(SCENE_MAIN);
  int letters = player().state<proto::MailsRes>().mails_size();
  int64_t merits = seasonMerits(War::Second);
  int attacks = player().state<proto::SpardaMember>().records_size();
  // A raid is overdue and the digs end at this same moment. The server has to deal with the raid
  // first, or there would be no mine left to rob and no new record.
  server::visitOf(player(), server::kSecondWar).set_next_raid(server_->now() - 60);
  for (auto& dig : *server::spardaWorld(*server_).mutable_digs()) dig.set_end(server_->now());
  play(2);
  EXPECT_EQ(player().state<proto::SpardaMember>().records_size(), attacks + 1)
      << "who came to rob it before it was done";
  EXPECT_GT(player().state<proto::MailsRes>().mails_size(), letters);
  EXPECT_GT(seasonMerits(War::Second), merits);
}

TEST_F(SecondWarTest, WhoGathersNextGoesWhereFewestAre) {
  enter(War::Second);
  int64_t other = server::spardaWorld(*server_).guilds(1);
  auto digs = [&] { return server::digsOf(*server_, [&](auto& dig) { return dig.guild() == other; }); };
  // The number is fixed at the start, since new digs take the place of finished ones while the
  // loop runs. The pause after each lets the server send the next member before another mine ends,
  // so he can choose by the current numbers.
  for (size_t left = digs().size(); left > 0; --left) {  // one after the other
    digs().front()->set_end(server_->now());
    play(2);
  }
  std::map<int, int> islands;
  for (auto* dig : digs()) ++islands[dig->island()];
  // Just the number of different islands counts: the digs must be spread over three.
  EXPECT_EQ(islands.size(), 3u);
}

TEST_F(SecondWarTest, AQuestionAboutAMineOutlivesNewsOfOthers) {
  enter(War::Second, "max");
  gather();
  step("wait btn_giveup");
  auto own = [&] { return server::digsOf(*server_, player()).size(); };
  size_t before = own();
  step("tap btn_giveup");
  play(0.5f);
  // The map is renewed while the question is open. Its button must still belong to the mine it was
  // asked about.
  g_warEntry->second.renew(true);
  play(1);
  step("tap btn_ok");
  play(1);
  EXPECT_EQ(own(), before - 1);
}

TEST_F(SecondWarTest, AMineThatIsDoneMakesRoomOnItsIsland) {
  enter(War::Second, "max");
  // The mine has ten seconds left, enough to open the list and count the free places while it is
  // still busy. The 15 seconds played later go past its end.
  for (auto& dig : *server::spardaWorld(*server_).mutable_digs())
    if (dig.owner() == player().id()) dig.set_end(server_->now() + 10);
  openMap(War::Second);
  step("tap btn_my_islands");
  play(1);
  auto free = [] { return findShown("点这里前往").size(); };
  size_t before = free();
  play(15);
  EXPECT_EQ(free(), before + 1);
}

}  // namespace
}  // namespace zaro
