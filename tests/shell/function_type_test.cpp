/*
 * Checks when a feature may be opened: from its level on, not while the server's list disables it,
 * and for one merchant by VIP level alone. The fixture logs in, puts a counter in place of one
 * feature's opener and reads that feature's row of the functions table. The tests take their
 * limits from the tables, so changed values there don't break them.
 */
#include "shell/function_type.h"

#include "engine/find.h"
#include "model/role_data.h"
#include "proto/login.pb.h"
#include "services/data_manager.h"
#include "shell/feature_registry.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class FunctionTypeTest : public GameTest {
 protected:
  FunctionTypeTest() {
    login("mid");
    auto open = [this](const OpenArgs&) { ++opened_; };
    // The counter takes the place of the real opener, so opened_ grows only when a call gets past
    // every check.
    g_features->route(FunctionType::NPC_TOWER, open, FeatureRegistry::StandIn);
    row_ = g_dataManager->getRow("functions", int(FunctionType::NPC_TOWER), "entry");
  }
  int opened_ = 0;
  Row row_;
};

TEST_F(FunctionTypeTest, AFeatureOpensFromItsLevelOnUnlessTheServerSwitchedItOff) {
  ASSERT_GT(row_.integer("unlock_level"), 1);
  g_roleData->player.level = row_.integer("unlock_level") - 1;
  EXPECT_FALSE(g_functionType->openUIById(FunctionType::NPC_TOWER));
  play(0.1f);
  EXPECT_TRUE(isShown(row_.text("name") + row_.text("unlock_level"))) << "the player is told from which level on";
  g_roleData->player.level += 1;
  EXPECT_TRUE(g_functionType->openUIById(FunctionType::NPC_TOWER));
  proto::ClosedFunction closed;
  closed.set_entry(FunctionType::NPC_TOWER);
  closed.set_disabled(1);
  g_roleData->setFunctionBlackList(std::vector{closed});
  EXPECT_FALSE(g_functionType->openUIById(FunctionType::NPC_TOWER));
  EXPECT_EQ(opened_, 1);
}

TEST_F(FunctionTypeTest, TheMysteryMerchantComesToHighVipLevelsAtAnyLevel) {
  int64_t vip = g_dataManager->getRow("store_info", 2, "entry").integer("vip_buy_level");
  // Level 1 keeps the player's level from opening the shop, so VIP decides alone: one below the
  // limit is refused, the limit itself is enough.
  g_roleData->player.level = 1;
  g_roleData->player.vip = vip - 1;
  EXPECT_FALSE(g_functionType->checkIsOpend(FunctionType::MYSTERYSTORE_TYPE, false));
  g_roleData->player.vip = vip;
  EXPECT_TRUE(g_functionType->checkIsOpend(FunctionType::MYSTERYSTORE_TYPE, false));
}

}  // namespace
}  // namespace zaro
