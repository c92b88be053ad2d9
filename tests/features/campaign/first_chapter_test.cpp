// The way of a new player: from the login to the end of the first chapter, by taps alone.
#include "engine/find.h"
#include "model/level_manager.h"
#include "support/game_test.h"

namespace zaro {
namespace {

using FirstChapterTest = GameTest;

TEST_F(FirstChapterTest, IsWonByTapsAloneAndStaysWon) {
  login("new");
  step("tap mainBtnFuBen");
  play(3);
  auto shown = [](const char* name) { return !findShown(name).empty(); };
  std::vector<Stage*> stages = g_levelManager->getChapterInfo(LevelManager::Mode_Common, 1)->stages;
  for (Stage* stage : stages) {
    step("tap stage_" + std::to_string(stage->entry));
    step("wait btn_enter");
    play(1);
    step("tap btn_enter");
    step("wait btn_one");
    play(1);
    step("tap btn_one");
    play(1);
    step("tap btn_fight");
    for (int i = 0; i < 100 && !shown("returnBtn"); ++i) {
      play(2);
      // The heroes' and the angel's skills, the words of a story, the way to the next wave.
      for (const char* tap : {"tap 424 100", "tap 552 100", "tap 680 100", "tap 808 100", "tap 936 100", "tap 95 110",
                              "tap 640 600", "tap 1143 360"})
        step(tap);
    }
    play(3);
    step("tap returnBtn");
    play(8);
    if (shown("等级提升") || shown("确定")) step("tap 确定");
    play(2);
    ASSERT_GT(g_levelManager->getLevelByID(stage->entry)->star, 0) << stage->entry;
  }
  login("new");
  for (Stage* stage : g_levelManager->getChapterInfo(LevelManager::Mode_Common, 1)->stages) EXPECT_GT(stage->star, 0) << stage->entry;
}

}  // namespace
}  // namespace zaro
