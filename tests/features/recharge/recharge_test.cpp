/*
 * Buys from the recharge screen and compares diamonds, VIP points, card days and rewards before
 * and after. A purchase goes from the card to the store, and the credit comes back from the game
 * server, so each test lets time pass before it reads the player data. The last test needs no
 * screen: it puts a store of its own in place of the global one and asks for product names.
 */
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/find.h"
#include "features/recharge/products.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "services/data_manager.h"
#include "shell/function_type.h"
#include "shell/open/recharge_open.h"
#include "support/fingers.h"
#include "support/game_test.h"

namespace zaro {
namespace {

using RechargeTest = GameTest;

// The store takes the money, the game server credits it and tells: the screen follows.
TEST_F(RechargeTest, APurchaseBringsDiamondsAndTheNextVipLevelAndCountsOnce) {
  login("mid");
  auto& player = g_roleData->player;
  int64_t diamonds = player.diamond, vip = player.vip, xp = player.vip_xp;
  step("wait mainBtnChongZhi");
  play(1);
  step("tap mainBtnChongZhi");
  play(0.3f);
  step("tap 1091 274");  // while the window grows a card lies where its arrow will be
  play(0.2f);
  step("tap scroll_right");
  play(1);
  Row pack = g_dataManager->getRow("mall", 101200, "entry");
  EXPECT_EQ(getRebate(pack), 980);
  // The taps are 0.35 seconds apart, quicker than an order is done with. A second order would
  // spoil the exact sum checked below.
  for (int i = 0; i < 3; ++i) {  // only the first tap orders
    step("tap vip_card_4");
    play(0.35f);
  }
  step("wait 额外赠送250");  // what another order would bring
  // The first purchase brings 980 and the same again as a gift. VIP points count the 980 alone.
  EXPECT_EQ(player.diamond, diamonds + 980 + 980);
  EXPECT_EQ(player.vip_xp, xp + 980);
  EXPECT_EQ(player.vip, vip);
  play(1);
  step("tap vip_card_4");
  step("wait 额外赠送120");
  // The second purchase brings 980 and the 250 promised on the card, 1230 together, on top of the
  // 1960 from the first.
  EXPECT_EQ(player.diamond, diamonds + 1960 + 1230);
  EXPECT_GT(player.vip, vip);
}

TEST_F(RechargeTest, WhoHasSeenWhatCameInOrdersTheNextCardAtOnce) {
  login("mid");
  int64_t diamonds = g_roleData->player.diamond;
  g_functionType->openUIById(FunctionType::CHARGE_TYPE);
  play(1);
  step("tap vip_card_2");
  play(0.5f);
  EXPECT_EQ(g_roleData->player.diamond, diamonds + 60 + 60);
  step("tap vip_card_3");
  play(0.5f);
  // Only the increase matters here: it shows that the second order went out although the first had
  // just come in.
  EXPECT_GT(g_roleData->player.diamond, diamonds + 60 + 60);
}

TEST_F(RechargeTest, TwoThumbsOrderOneCard) {
  login("mid");
  int64_t diamonds = g_roleData->player.diamond;
  g_functionType->openUIById(FunctionType::CHARGE_TYPE);
  play(1);
  tapTogether(*engine_, "vip_card_2", "vip_card_3");
  play(3);
  // 60 and its gift of 60 belong to vip_card_2; anything from vip_card_3 would push the sum
  // higher.
  EXPECT_EQ(g_roleData->player.diamond, diamonds + 60 + 60);
}

TEST_F(RechargeTest, WhatIsPaidWhileTheLinkIsDownIsCredited) {
  login("mid");
  int64_t diamonds = g_roleData->player.diamond;
  g_functionType->openUIById(FunctionType::CHARGE_TYPE);
  step("wait vip_card_2");
  play(1);
  // The link is cut before the tap, so the payment happens while the game server cannot tell the
  // client about it.
  g_socketManager->removeConnect(MMNetManager::SERVER_GAME);
  step("tap vip_card_2");
  play(40);  // the next heartbeat logs in again
  EXPECT_GT(g_roleData->player.diamond, diamonds);
}

TEST_F(RechargeTest, TheMonthCardIsRenewedOnlyInItsLastDays) {
  login("mid");
  g_functionType->openUIById(FunctionType::CHARGE_TYPE);
  step("wait vip_card_1");
  play(1);
  step("tap vip_card_1");
  step("wait 月卡（剩余30天）");
  int64_t diamonds = g_roleData->player.diamond;
  play(1);
  step("tap vip_card_1");
  step("wait 剩余五天以内可再次购买");
  // The refusal must come before any order, so the diamonds stay as they were.
  EXPECT_EQ(g_roleData->player.diamond, diamonds);
  engine_->clock().advance(26 * 86400);  // four days are left
  play(40);
  step("tap vip_card_1");
  // Renewal adds to what is left: 30 days less 26 leaves 4, and 30 more make 34.
  step("wait 月卡（剩余34天）");
}

TEST_F(RechargeTest, TheFirstPaymentsRewardIsTakenOnce) {
  login("mid");
  // The rest makes sense only if this player has paid and not yet collected, hence an assert that
  // stops the test.
  ASSERT_EQ(g_roleData->getFirstRewardStatus(), RoleData::FirstReward::Waiting);
  g_functionType->openUIById(FunctionType::First_Recharge_Reward);
  play(1);
  int64_t gold = g_roleData->player.gold;
  step("tap first_recharge_btn_adopt");
  step("tap 确定");
  play(1);
  EXPECT_EQ(g_roleData->player.gold, gold + 50000);
  EXPECT_EQ(g_roleData->getFirstRewardStatus(), RoleData::FirstReward::Got);
  // The other button proves that the bar is on screen, so the missing one is really gone and not
  // just hidden with it.
  EXPECT_TRUE(isShown("activityBtn/actBtn_10360"));
  EXPECT_FALSE(isShown("activityBtn/actBtn_10100")) << "nothing more is to be had";
}

TEST_F(RechargeTest, StoresNameTheProductsTheirWay) {
  login("mid");
  // Only the opid setting is answered, from id, which the loop changes between rounds. Every other
  // key gets the caller's default, and the remaining calls do nothing.
  struct Store : SdkManager {
    std::string id;
    void onInitLogin() override {}
    void showLogin() override {}
    void logout() override {}
    void getGameServers() override {}
    void pay(const StorePurchase&) override {}
    void setGameData(GameDatum, const std::string&) override {}
    void onGameEvent(const std::string&) override {}
    std::string getConfigParam(const std::string& key, const std::string& otherwise) const override {
      return key == "opid" ? id : otherwise;
    }
  } store;
  // The store lives on this function's stack, so the former manager is kept and put back before
  // the test returns.
  SdkManager* own = std::exchange(g_sdkManager, &store);
  Row pack = g_dataManager->getRow("mall", 101100, "entry");
  // One pack, four stores: the same row becomes a store name, a short number, its own entry or one
  // common product. The last store also lists 4 products where the others list 7.
  for (auto& [id, product, count] :
       {std::tuple{"1", "zaro_gem_300", 7u}, {"9001", "3", 7u}, {"9002", "101100", 7u}, {"9003", "zaro_any", 4u}}) {
    store.id = id;
    EXPECT_EQ(purchaseOf(pack).productId, product);
    EXPECT_EQ(listedProducts().size(), count) << "only what costs less than the store allows";
  }
  g_sdkManager = own;
}

}  // namespace
}  // namespace zaro
