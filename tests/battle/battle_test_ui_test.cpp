#include "battle/test_tool/battle_test_ui.h"

#include "base/text.h"
#include "model/role_data.h"
#include "shell/open/battle_test_open.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {

TEST_F(GameTest, ClientAndServerFightAlike) {
  login("mid");
  g_systemEventManager->openUI(BATTLE_TEST_UI);
  play(0.5f);
  auto& tool = dynamic_cast<BattleTestUI&>(*g_systemEventManager->getFirstUI());
  step("tap start_test");
  play(1.5f);
  int duels = tool.totalTestNum();
  EXPECT_GT(duels, 10);
  step("tap mainline");
  play(1);
  step("tap stop_test");
  play(0.5f);
  EXPECT_GT(tool.totalTestNum(), duels + 10);
  EXPECT_EQ(tool.notMatchNum(), 0);
  auto& hero = *g_roleData->heroes[0];
  std::string numbers = "5000";
  for (int i = 1; i < 64; ++i) numbers += ",5000";
  auto result = tool.reportLevel("10000|2," + toText(hero.entry) + "|" + numbers + "|");
  EXPECT_EQ(result.fight_result(), proto::FIGHT_WON) << "a fight's own line of its log is enough to fight it again";
}

}  // namespace zaro
