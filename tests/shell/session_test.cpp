/*
 * Logs a player in and out and checks that a session gives back what it took: event listeners,
 * socket listeners and nodes in the scene. The counts are taken after the first logout and
 * compared after two more sessions, in each of which the upgrade panel and a reward are shown.
 */
#include "engine/director.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "services/kinds.h"
#include "services/layer_manager.h"
#include "shell/player_upgrade_panel.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"
#include "widgets/reward_panel.h"

namespace zaro {
namespace {

using SessionTest = GameTest;

int nodes(const Node& node) {
  int count = 1;
  for (auto& child : node.children()) count += nodes(*child);
  return count;
}

TEST_F(SessionTest, LogoutLeavesNothingOfThePlayerBehind) {
  login("mid");
  EXPECT_EQ(g_roleData->player.username, "mid");
  g_systemEventManager->endGame();
  play(1);
  EXPECT_EQ(g_RPGGame, nullptr);
  // Measured only after one full session, so that what a first login leaves for good isn't counted
  // as growth.
  int listeners = int(qx_eventManager->listenerCount()), messages = int(g_socketListener->listenerCount());
  int shown = nodes(engine_->director().topNode());
  for (int i = 0; i < 2; ++i) {
    g_systemEventManager->startGame();
    play(1);
    MMPlayerUpgradePanel::show({});
    showRewards({DropRecord{COST_COIN_TYPE, 0, 500}});
    play(1);
    g_systemEventManager->endGame();
    play(1);
  }
  EXPECT_EQ(qx_eventManager->listenerCount(), listeners);
  EXPECT_EQ(g_socketListener->listenerCount(), messages);
  EXPECT_EQ(nodes(engine_->director().topNode()), shown);
}

}  // namespace
}  // namespace zaro
