/*
 * Plays the tower through its screens against a test server, from the first challenge to cards,
 * chest, reset and sweep. The server's record of a player is prepared before the login, so that
 * the client learns of it with everything else. Steps then tap and wait for what is shown, and
 * results are read from the client's role data or, inside perform, from the server. Delayed
 * answers and played time bring about the orders of events that a quick run would miss.
 */
#include "engine/find.h"
#include "engine/touch.h"
#include "features/tower/tower_line.h"
#include "features/tower/tower_place.h"
#include "features/tower/tower_state.h"
#include "model/role_data.h"
#include "proto/trials_state.pb.h"
#include "server/game_server.h"
#include "services/data_manager.h"
#include "shell/function_type.h"
#include "shell/open/tower_open.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "support/fight_test.h"
#include "support/tell.h"

namespace zaro {
namespace {

class TowerTest : public FightTest {
 protected:
  // Chapters have ten floors: 801030 is the third of the first, with one group and a chest, 802050 has three groups.
  void loginAt(int floor, int fightStatus = 0) {
    // The floor and the beaten groups, one bit for each, have to be stored before the login that
    // brings them to the client. An ASSERT in this helper ends the helper, not the test that
    // called it.
    server_->perform([&] {
      auto& info = server_->players().findByName("mid")->info();
      info.set_last_god_level(floor);
      info.set_fight_status(fightStatus);
    });
    login("mid");
    ASSERT_TRUE(g_functionType->openUIById(FunctionType::NPC_TOWER));
    step("wait btn_challenge");
  }

  // The cast throws std::bad_cast unless the line-up is the first screen, so wait for btn_one
  // before calling this.
  static NpcTowerLine& line() { return dynamic_cast<NpcTowerLine&>(*g_RPGGame->getFirstUI()); }
};

TEST_F(TowerTest, AClearedFloorGivesCardsAndAChestAndLeadsToTheNext) {
  loginAt(801030);
  step("tap btn_challenge");
  step("wait btn_fight_1");
  fight("btn_fight_1");
  auto& player = g_roleData->player;
  EXPECT_EQ(player.last_god_level, 801040);
  // A set bit is a card that can still be drawn: cards 1 and 3 clear bits 0 and 2, which leaves
  // 0b010 below.
  EXPECT_EQ(player.is_draw, 0b111);
  step("tap btn_leave");
  step("wait 请先领取免费卡牌");
  step("tap btn_card_1");
  play(1);
  // The first card is free and the next costs 20 diamonds, so the balance is taken between the
  // two.
  int64_t diamonds = player.diamond;
  step("tap btn_card_3");
  step("tap 确定");
  play(1);
  EXPECT_EQ(player.diamond, diamonds - 20);
  EXPECT_EQ(player.is_draw, 0b010);
  step("tap btn_leave");
  step("wait btn_chest");
  play(1);
  step("tap btn_challenge");
  step("wait 请先打开宝箱");
  step("tap btn_chest");
  step("wait 确定");
  play(2);
  step("tap 确定");
  step("wait tower_next");
  step("tap btn_challenge");
  play(4);
  step("gone tower_next");
  EXPECT_EQ(towerPlace().cleared, nullptr);
  step("tap btn_challenge");
  step("wait btn_fight_1");
}

// The player didn't wait for the first answer, and drew another card.
TEST_F(TowerTest, ALateAnswerTurnsNoOtherCard) {
  loginAt(801030);
  step("tap btn_challenge");
  step("wait btn_fight_1");
  fight("btn_fight_1");
  step("server delay 9");
  step("tap btn_card_1");
  step("wait 网络异常 12");
  step("tap btn_ok");
  play(0.3f);
  step("tap btn_card_2");
  step("tap btn_ok");
  play(1.5f);
  step("server delay 0");
  play(3);
  int won = 0;
  // The server knows what was drawn. Its name must be on the screen once, below the node that also
  // holds btn_leave, and not in some other message.
  server_->perform([&] { won = server_->players().findByName("mid")->info().silver_drops(0).refer(); });
  Node* cards = findShown("btn_leave").at(0)->parent();
  auto names = findShown(g_dataManager->getItemData(won).text("name"));
  ASSERT_EQ(names.size(), 1u) << "what was heard isn't told once more";
  EXPECT_TRUE(isWithin(names[0], cards));
}

TEST_F(TowerTest, WhoHasFoughtRestsUntilAReset) {
  loginAt(802050);
  step("tap btn_challenge");
  step("wait btn_fight_3");
  fight("btn_fight_1");
  step("wait btn_fight_2");
  EXPECT_FALSE(isShown("btn_fight_1"));
  step("tap btn_fight_2");
  step("wait btn_one");
  // Five heroes went up against the first group, so five fewer are left for the second.
  EXPECT_EQ(line().getLeftAliveHeroNum(), g_roleData->getHeroNum() - 5);
  step("tap baseUIBackBtn");
  play(1);
  step("tap btn_reset");
  step("tap 确定");
  step("wait btn_fight_1");
  EXPECT_EQ(g_roleData->player.fight_status, 0);
  step("tap btn_fight_1");
  step("wait btn_one");
  EXPECT_EQ(line().heroNum(), 5);  // the same go up again
}

TEST_F(TowerTest, WhoIsBeatenLiesThereBeforeTheTowerAnswers) {
  loginAt(802050, 1);
  g_systemEventManager->closeAllUI();
  g_tower->floor.forget();  // as after a fight
  step("server delay 3");
  g_systemEventManager->openUI(UI_NPC_TOWER, TowerOpen{.teamIndex = 1});
  // A single frame passes while the answer takes three seconds, so the beaten group can be hidden
  // only by what the client knows already.
  frame();
  EXPECT_FALSE(isShown("btn_fight_1"));
  EXPECT_TRUE(isShown("btn_fight_2"));
}

TEST_F(TowerTest, WhoHasOnlyLostCanWakeHisTeam) {
  loginAt(802050);
  auto& state = server_->players().findByName("mid")->state<proto::TowerState>();
  // A fallen hero is entered although no group is beaten, so a reset has something to do while
  // fight_status is 0.
  server_->perform([&] { state.add_heroes(g_roleData->heroes.front()->entry); });
  step("tap btn_challenge");
  step("wait 剩余重置：1/1");
  step("tap btn_reset");
  step("tap 确定");
  step("wait 剩余重置：0/1");
  EXPECT_EQ(state.heroes_size(), 0);
  play(1);
  step("tap btn_reset");  // one more is bought, and has nothing to do yet
  step("tap 确定");
  step("wait 剩余重置：1/2");
  play(1);
  // Nobody has fought since the last reset, so no question appears and the bought reset is kept.
  step("tap btn_reset");
  play(1);
  EXPECT_FALSE(isShown("确定"));
}

TEST_F(TowerTest, AfterADefeatTheTowerIsClosedForAMoment) {
  loginAt(802050);
  server_->perform(
      [&] { server_->players().findByName("mid")->state<proto::TowerState>().set_rests_until(server_->now() + 20); });
  step("tap btn_challenge");
  step("wait 冷却中");
  step("tap btn_fight_1");
  play(1);
  EXPECT_FALSE(isShown("btn_one"));
  // With the second played above, this passes the twenty seconds of rest.
  play(20);
  step("tap btn_fight_1");
  step("wait btn_one");
}

TEST_F(TowerTest, ChaptersBelowAreSwept) {
  // This is the first floor of the second chapter: the first chapter is complete and can be swept,
  // the second can't.
  loginAt(802010);
  step("tap btn_sweep");
  step("wait btn_sweep_1");
  EXPECT_FALSE(isShown("btn_sweep_2"));
  step("tap btn_sweep_1");
  step("wait 2/2");
  step("tap btn_less");
  step("tap btn_card_2");
  // Both balances are noted before the question, since the price must be that of the choice made
  // here, one sweep with the second card, even when the choice is reset before the answer.
  int64_t energy = g_roleData->player.energy, diamonds = g_roleData->player.diamond;
  step("tap btn_start_sweep");
  tell(g_tower->sweeps, proto::TowerSweepInfoRes(*g_tower->sweeps));  // resets the choice behind the question
  step("tap 确定");
  step("wait SweepAlert");
  EXPECT_EQ(g_roleData->player.energy, energy - 60);
  EXPECT_EQ(g_roleData->player.diamond, diamonds - 100);
  step("wait btn_dialog_close 60");
  play(1);
  step("tap btn_dialog_close");
  step("wait 1/1");
}

}  // namespace
}  // namespace zaro
