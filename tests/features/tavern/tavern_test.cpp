/*
 * Draws heroes in the tavern by tapping its cards and checks what each draw costs and brings. Most
 * of the tests turn a card first, since the draw buttons are on its back, and wait for the cards
 * or heroes to be shown before they count tickets or diamonds. ARefusedDrawTakesNothing also
 * changes the player on the server, to see how the client copes with an outdated picture.
 */
#include "engine/find.h"
#include "model/role_data.h"
#include "proto/tavern_state.pb.h"
#include "server/game_server.h"
#include "server/player_store.h"
#include "services/colors.h"
#include "shell/function_type.h"
#include "support/fingers.h"
#include "support/game_test.h"

namespace zaro {
namespace {

using TavernTest = GameTest;

TEST_F(TavernTest, TheFirstDrawBringsANewHeroAndAnotherOneFollows) {
  login("mid");
  int64_t tickets = g_roleData->getItemNum(1001);
  int heroes = g_roleData->getHeroNum();
  ASSERT_TRUE(g_functionType->openUIById(FunctionType::GET_HERO_CARD_TYPE));
  step("wait tavern_card_1");
  step("tap tavern_card_1");
  play(0.5f);
  step("tap btn_draw_1200000");
  step("wait btn_hero_ok");
  step("tap btn_hero_ok");
  step("wait btn_draw_again");
  EXPECT_EQ(g_roleData->getHeroNum(), heroes + 1);
  step("tap btn_draw_again");
  step("gone btn_draw_again");
  step("wait btn_stage_back");
  // One ticket for the first draw and one for drawing again.
  EXPECT_EQ(g_roleData->getItemNum(1001), tickets - 2);
  step("tap btn_stage_back");
  step("wait btn_draw_1300000");
}

TEST_F(TavernTest, TenCardsTurnAtOnceAndHeroesHoldThemUp) {
  login("max");
  g_functionType->openUIById(FunctionType::GET_HERO_CARD_TYPE);
  step("wait tavern_card_2");
  step("tap tavern_card_2");
  play(0.5f);
  step("tap btn_draw_2500000");
  step("wait btn_turn_all");
  step("tap btn_turn_all");
  step("wait 你已拥有该英雄");  // the ten promise one, and this player has them all
  EXPECT_FALSE(isShown("btn_stage_back"));
  // Each new hero is held up in turn before the way back opens, hence the long wait.
  step("wait btn_stage_back 60");
}

TEST_F(TavernTest, AHastySecondTapLeavesTheCardsBackToBeRead) {
  login("mid");
  g_functionType->openUIById(FunctionType::GET_HERO_CARD_TYPE);
  step("wait tavern_card_2");
  for (int i = 0; i < 2; ++i) {
    // The same spot twice: the first tap turns the card, and the second, a quarter of a second
    // later, must neither turn it back nor draw.
    game_->driver->tap({873, 560});  // beside what its back has to tap
    play(0.25f);
  }
  play(1);
  EXPECT_TRUE(isShown("btn_draw_2500000"));
}

TEST_F(TavernTest, TwoFingersDrawOnce) {
  login("mid");
  int64_t diamonds = g_roleData->player.diamond;
  g_functionType->openUIById(FunctionType::GET_HERO_CARD_TYPE);
  step("wait tavern_card_2");
  step("tap tavern_card_2");
  play(0.5f);
  // Both buttons go down together, the free draw and the one for ten cards. Had the second counted
  // too, diamonds would have been taken.
  tapTogether(*engine_, "btn_draw_2400000", "btn_draw_2500000");
  step("wait btn_hero_ok");
  EXPECT_EQ(g_roleData->player.diamond, diamonds) << "the first one was free";
}

TEST_F(TavernTest, ARefusedDrawTakesNothing) {
  login("mid");
  g_functionType->openUIById(FunctionType::GET_HERO_CARD_TYPE);
  step("wait tavern_card_2");
  step("tap tavern_card_2");
  play(0.5f);
  server::Player& player = *server_->players().findByName("mid");
  server_->perform([&] {
    // Money and the free draw go on the server only, so the client still offers the draw as free
    // and sends it. The refusal has to correct the card: no free draw, and a price in another
    // colour than white.
    player.info().set_diamond(0);
    player.state<proto::TavernState>().set_free_at(server_->now() + 3600);  // another device has drawn meanwhile
  });
  step("tap btn_draw_2400000");
  play(1);
  EXPECT_FALSE(isShown("本次免费")) << "after a refusal the card tells what the server knows";
  EXPECT_NE(findShown("280").at(0)->color(), C3_WHITE);  // too dear for him
  server_->perform([&] { player.info().set_diamond(1000); });
  play(31);  // the next heartbeat tells it
  EXPECT_EQ(findShown("280").at(0)->color(), C3_WHITE);
  step("tap btn_draw_2400000");
  step("wait btn_hero_ok");
  // The price of 280 is taken once: 1000 - 280 = 720. The refused draw before it cost nothing.
  EXPECT_EQ(player.info().diamond(), 720);
}

}  // namespace
}  // namespace zaro
