/*
 * Climbs the trial tower with the client while setting its floors, stars and wounded heroes
 * directly at the server. state() is the server's record and g_angelTrain the client's copy, so a
 * test can check both ends of a purchase or a fight. What the client should find is usually set
 * before openAt() logs in; later changes have to be announced or met by a tap. The last tests
 * leave the client out and ask the server's trial for ranks and opponents.
 */
#include "server/angel_trial.h"

#include "engine/find.h"
#include "features/angeltrial/owned_buffs.h"
#include "features/angeltrial/trial_data.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/mail.pb.h"
#include "proto/unit_kind.h"
#include "server/game_server.h"
#include "server/player_store.h"
#include "shell/function_type.h"
#include "support/fingers.h"
#include "support/game_test.h"
#include "tables/row_kinds.h"

namespace zaro {
namespace {

class AngelTrialTest : public GameTest {
 protected:
  server::Player& player() { return *server_->players().findByName("mid"); }
  proto::AngelTrialState& state() { return player().state<proto::AngelTrialState>(); }
  // Today's trial stands on a floor: 1 and 2 fights, 3 a treasure, 5 a shop.
  void openAt(int floor, int stars = 0) {
    state().set_opened(true);
    state().set_level(floor);
    state().set_stars(stars);
    state().set_crash_level(0);
    login("mid");
    ASSERT_TRUE(g_functionType->openUIById(FunctionType::ANGEL_TRAIN_TYPE_1));
    step("wait trial_floor_" + toText(floor));
  }
  void tapFloor(int floor) {
    step("tap trial_floor_" + toText(floor));
    play(4);
  }
  // Gives a hero an entry among the units, with 1000 as the most of both values, so 500 is half.
  // The reference stays good when more units are added, since protobuf keeps its messages in
  // place.
  proto::TrialUnit& wound(int hero, int hp, int energy) {
    proto::TrialUnit& unit = *state().add_units();
    unit.set_type(int(UnitKind::Hero));
    unit.set_refer(hero);
    unit.set_hp(hp);
    unit.set_max_hp(1000);
    unit.set_energy(energy);
    unit.set_max_energy(1000);
    return unit;
  }
};

TEST_F(AngelTrialTest, BlessingsAreBoughtForAllAndForOne) {
  // A hero with no life left, for whom the second blessing is meant.
  int hero = player().record().heroes(0).entry();
  proto::TrialUnit& unit = wound(hero, 0, 0);
  auto& event = *state().mutable_event();
  // The same floor as in openAt(), so the shop that is set here is the one he finds.
  event.set_level(5);
  event.set_event(FloorEvent::Shop);
  for (int buff : {5, 12, 8}) {
    event.mutable_buffshopevent()->add_angeltrialsbuffs(buff);
    // `sold` runs beside the list of blessings and needs one entry for each.
    event.mutable_buffshopevent()->add_sold(false);
  }
  openAt(5, 12);
  tapFloor(5);
  play(1);
  step("tap trial_buff_card_0");
  play(1);
  // 12 - 3: the first blessing is for all and is bought without a choice.
  EXPECT_EQ(g_angelTrain->state->stars(), 9);
  step("tap trial_buff_card_1");
  step("wait trial_pick_" + toText(hero));
  play(1);
  step("tap trial_pick_" + toText(hero));
  play(2.5f);
  // Half of 1000. The blessing cost 8, which leaves 9 - 8 = 1 star.
  EXPECT_EQ(unit.hp(), 500);
  EXPECT_EQ(state().stars(), 1);
  step("tap btn_trial_leave");  // nothing more can be bought
  play(6.2f);
  EXPECT_EQ(g_angelTrain->level(), 6);
  EXPECT_TRUE(isShown("trial_buff_2"));
  step("wait trial_floor_6");
}

TEST_F(AngelTrialTest, WhoHasNotFoughtYetCanBeRoused) {
  auto& heroes = player().record().heroes();
  // Who has not fought has no entry among the units, and the first hero is left without one on
  // purpose.
  for (int i = 1; i < heroes.size(); ++i) wound(heroes[i].entry(), 1000, 1000);  // only the first one needs energy
  auto& event = *state().mutable_event();
  event.set_level(5);
  event.set_event(FloorEvent::Shop);
  event.mutable_buffshopevent()->add_angeltrialsbuffs(3);
  event.mutable_buffshopevent()->add_sold(false);
  openAt(5, 12);
  tapFloor(5);
  play(1);
  step("tap trial_buff_card_0");
  std::string hero = "trial_pick_" + toText(heroes[0].entry());
  step("wait " + hero);
  play(1);
  step("tap " + hero);
  play(2);
  // The purchase has added the missing entry.
  ASSERT_EQ(state().units_size(), heroes.size());
  // The new entry comes last. It has full life, since he has lost none, and some energy from the
  // blessing.
  const proto::TrialUnit& roused = *state().units().rbegin();
  EXPECT_GT(roused.energy(), 0);
  EXPECT_EQ(roused.hp(), roused.max_hp());
}

TEST_F(AngelTrialTest, AFightIsChosenWonAndCarriedOn) {
  openAt(21);
  tapFloor(21);
  // The first opponent is the weakest of the three and brings one star.
  step("tap btn_trial_fight_0");
  step("wait btn_one");
  play(1);
  step("tap btn_one");
  play(1);
  step("tap btn_fight");
  step("wait returnBtn 300");
  play(4);
  step("tap returnBtn");
  step("wait trial_floor_22 20");
  EXPECT_EQ(g_angelTrain->level(), 22);
  EXPECT_EQ(g_angelTrain->state->stars(), 1);
  EXPECT_GT(g_angelTrain->state->points(), 0);
  play(8);  // up the ladder; the next line-up begins with what is left
  tapFloor(22);
  step("tap btn_trial_fight_0");
  step("wait btn_one");
  // The client's list for the next line-up, not the server's record.
  auto& units = g_angelTrain->myHeroLeftUnits->units();
  EXPECT_GE(units.size(), 5);
  EXPECT_TRUE(std::ranges::any_of(units, [](auto& unit) { return unit.hp() < unit.max_hp(); }))
      << "nobody fights without a scratch";
}

TEST_F(AngelTrialTest, WhoPassesManyFloorsIsSoonAbove) {
  login("max");
  g_functionType->openUIById(FunctionType::ANGEL_TRAIN_TYPE_1);
  step("wait trial_floor_1");
  play(1);
  step("tap trial_floor_1");
  step("wait 快速通过");
  play(0.5f);
  step("tap 快速通过");
  step("wait returnBtn");
  step("tap returnBtn");
  // One quick pass leads from floor 1 to above 20, and the ladder must show the new floor soon,
  // not climb each one.
  ASSERT_GT(g_angelTrain->level(), 20);
  step("wait trial_floor_" + toText(g_angelTrain->level()) + " 12");
}

TEST_F(AngelTrialTest, ChestsGetDearerAndTheFloorIsLeft) {
  openAt(3);
  int64_t diamonds = g_roleData->player.diamond;
  tapFloor(3);
  step("wait 确定");  // what lay there for free
  play(1);
  step("tap 确定");
  for (int i = 0; i < 2; ++i) {
    play(1);
    // Two fingers press both buttons at once. The chest is bought, and leaving has to wait until
    // its prizes were seen.
    tapTogether(*engine_, "btn_treasure_draw", "btn_treasure_leave");  // what comes out is seen first
    play(5);
    step("tap 确定");
  }
  play(1);
  // The second chest costs 20 more than the first.
  EXPECT_EQ(g_roleData->player.diamond, diamonds - 40 - 60);
  step("wait 80");  // the third one's price
  step("tap btn_treasure_leave");
  step("wait trial_floor_4");
}

// The window of prizes has its button nearly where the next chest is bought.
TEST_F(AngelTrialTest, WhoGoesOnTappingReadsWhatTheNextChestCosts) {
  openAt(3);
  int64_t diamonds = g_roleData->player.diamond;
  tapFloor(3);
  step("wait 确定");
  play(1);
  step("tap 确定");
  play(1);
  // Taps one spot four times a second, like a player who doesn't look.
  auto tapOn = [this] {
    step("tap 720 95");
    play(0.25f);
  };
  tapOn();
  // The first tap has bought a chest for 40. The others run through its prizes until the next
  // offer shows, at most 40 of them or 10 s.
  for (int i = 0; i < 40 && !isShown("btn_treasure_draw"); ++i) tapOn();
  ASSERT_TRUE(isShown("btn_treasure_draw"));
  // This one falls while the new price has only just come and must not buy: 40 are gone, not 40 +
  // 60.
  tapOn();
  play(1);
  EXPECT_EQ(g_roleData->player.diamond, diamonds - 40);
}

TEST_F(AngelTrialTest, AChestThatSellsNothingMoreIsLeftAtOnce) {
  auto& event = *state().mutable_event();
  event.set_level(3);
  event.set_event(FloorEvent::Treasure);
  // After ten chests nothing is left to buy, so the floor is passed without a tap on the leave
  // button.
  event.mutable_treasureevent()->set_buycount(10);
  openAt(3);
  tapFloor(3);
  step("wait trial_floor_4");
  EXPECT_EQ(g_angelTrain->level(), 4);
}

TEST_F(AngelTrialTest, FreePrizesAreShownOnceAlthoughTheLinkBroke) {
  openAt(3);
  // The server has handed out the prizes, but its answer is lost. They must be shown all the same.
  loseAnswer([this] { step("tap trial_floor_3"); });
  step("wait reward_btn_ok");
  play(1);
  step("tap reward_btn_ok");
  step("wait btn_treasure_leave");
  play(1);
  step("back");  // out of the tower: the chest waits for him
  step("gone btn_treasure_leave 1");
  g_functionType->openUIById(FunctionType::ANGEL_TRAIN_TYPE_1);
  step("wait trial_floor_3");
  play(1);
  tapFloor(3);
  step("wait btn_treasure_leave");
  // The second visit finds the same chest, and its free prizes aren't shown again.
  EXPECT_FALSE(isShown("reward_btn_ok"));
}

TEST_F(AngelTrialTest, NobodyIsLockedIntoAFloor) {
  openAt(3);
  for (auto [floor, button] : {std::pair{3, "btn_treasure_leave"}, {5, "btn_trial_leave"}}) {
    SCOPED_TRACE(floor);
    state().set_level(floor);
    // The floor was changed at the server behind the client's back; this makes the client ask for
    // the record.
    qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);  // the climber follows
    play(8);
    tapFloor(floor);
    // A treasure floor first shows what is free, and its button has to go before one can leave.
    if (floor == 3) step("tap reward_btn_ok");
    std::string leave = button;
    step("wait " + leave);
    play(1);
    // The server lets him leave, and the client doesn't hear of it. It has to find out and climb
    // by itself.
    loseAnswer([&] { step("tap " + leave); });
    step("gone " + leave + " 20");
    play(6);
    EXPECT_EQ(g_angelTrain->shownLevel, floor + 1);
  }
  // Ends the trial while the client still shows floor 6, the one after the shop.
  server_->beginDay(player());  // at five in the morning
  qx_eventManager->dispatchEvent(RECORD_IN_DOUBT);
  step("wait 试炼已重置");
  step("tap btn_ok");
  step("gone trial_floor_6");
}

TEST_F(AngelTrialTest, FloorsOfYesterdayArePassedAtOnce) {
  // Set without openAt(), which would begin the trial and set this to 0.
  state().set_crash_level(4);
  login("mid");
  g_functionType->openUIById(FunctionType::ANGEL_TRAIN_TYPE_1);  // begins today's trial
  step("wait trial_floor_1");
  play(1);
  tapFloor(1);
  step("tap btn_trial_fast");
  step("wait returnBtn");
  play(1);
  step("tap returnBtn");
  step("wait trial_floor_5");
  // Floors 1 to 4 are passed in one go, and he stands on the next.
  EXPECT_EQ(g_angelTrain->level(), 5);
  EXPECT_EQ(g_angelTrain->state->stars(), 9);
}

TEST_F(AngelTrialTest, ANewDayEndsTheTrial) {
  openAt(1);
  // Closed at the server while the client still shows the tower, so the tap is what brings the
  // news.
  state().set_opened(false);
  tapFloor(1);
  step("wait 试炼已重置");
  step("tap 确定");
  play(1);
  g_functionType->openUIById(FunctionType::ANGEL_TRAIN_TYPE_1);
  step("wait trial_floor_1");
}

TEST_F(AngelTrialTest, TheDaysRankIsRewardedByLetter) {
  openAt(20);
  state().set_points(1000000);
  // Old letters would spoil the count below.
  player().state<proto::MailsRes>().clear_mails();
  server_->beginDay(player());
  auto& mails = player().state<proto::MailsRes>().mails();
  ASSERT_EQ(mails.size(), 1);
  EXPECT_EQ(mails[0].subject(), "天使试炼排名奖励");
  EXPECT_EQ(mails[0].attachments(0).amount(), 400) << "diamonds of the first rank";
  EXPECT_FALSE(state().opened());
  // Floor 20 today lets him pass 12 floors at once in the next trial.
  EXPECT_EQ(state().crash_level(), 12);
}

TEST_F(AngelTrialTest, WhoComesLaterGetsTheRankOfHisOwnDay) {
  server::Player& max = *server_->players().findByName("max");
  auto& other = max.state<proto::AngelTrialState>();
  openAt(20);
  // Ahead of the other one's 1000000, so the ranks of this day are 1 and 2.
  state().set_points(2000000);
  other.set_opened(true);
  other.set_points(1000000);
  for (auto* each : {&player(), &max}) each->state<proto::MailsRes>().clear_mails();
  server_->beginDay(player());
  server::AngelTrial(*server_, player()).begin();
  // His new trial has fewer points than the other one's old one. A ranking by what stands there
  // now would put the other first.
  state().set_points(10);
  server_->beginDay(max);
  EXPECT_EQ(state().rank(), 0);
  // Ranked by the day that both have played, although his turn came after the new trial had begun.
  EXPECT_EQ(other.rank(), 2);
  EXPECT_EQ(max.state<proto::MailsRes>().mails_size(), 1);
}

TEST_F(AngelTrialTest, HarderIsStronger) {
  for (auto& [name, floor] : {std::pair{"mid", 1}, {"mid", 41}, {"max", 1}, {"max", 31}, {"max", 59}}) {
    SCOPED_TRACE(std::string(name) + " " + std::to_string(floor));
    server::AngelTrial trial(*server_, *server_->players().findByName(name));
    trial.begin();
    // After begin(), which starts a trial of its own; arrive() then makes the opponents for this
    // floor.
    trial.state.set_level(floor);
    auto& enemies = trial.arrive().enemies();
    ASSERT_EQ(enemies.size(), 3);
    // Compares neighbours, so the three must rise from the first to the last.
    for (int i = 0; i < 2; ++i) EXPECT_GT(enemies[i + 1].team().fightability(), enemies[i].team().fightability());
  }
}

TEST_F(AngelTrialTest, WhoHasGrownComesHigher) {
  // The strength of the middle opponent on floor 21, as a double so that the quotient below isn't
  // cut to a whole number.
  auto strength = [&](const char* name) {
    server::AngelTrial trial(*server_, *server_->players().findByName(name));
    trial.begin();
    trial.state.set_level(21);
    return double(trial.arrive().enemies(1).team().fightability());
  };
  // The stronger account meets nearly the same opponents, at most a tenth apart, and so gets
  // further up.
  EXPECT_NEAR(strength("max") / strength("mid"), 1, 0.1);
}

TEST_F(AngelTrialTest, BlessingsAddUpByWhatTheyStrengthen) {
  login("mid");
  auto groups = groupBuffs({5, 8, 6, 99999, 7});
  ASSERT_EQ(groups.size(), 2u);
  EXPECT_EQ(groups[0].percent(), "+30%");
  EXPECT_EQ(groups[1].percent(), "+8%");
  // In binary 0.29 * 100 falls just short of 29; cutting it off would show 28.
  EXPECT_EQ((BuffGroup{{}, 0.29}).percent(), "+29%");
  // Exactly 12.5, which must not become 13.
  EXPECT_EQ((BuffGroup{{}, 0.125}).percent(), "+12%");
}

}  // namespace
}  // namespace zaro
