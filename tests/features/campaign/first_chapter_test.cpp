// The way of a new player: from the first fight over the tavern to the end of the first chapter, by taps alone.
#include "engine/find.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "shell/open/level_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class FirstChapterTest : public GameTest {
 protected:
  // The heroes' and the angel's skills, the words of a story, the way to the next wave.
  void playBattle() {
    for (const char* tap : {"tap 424 100", "tap 552 100", "tap 680 100", "tap 808 100", "tap 936 100", "tap 95 110",
                            "tap 640 600", "tap 1143 360"})
      step(tap);
  }

  // Taps where the hand points, until it has been away for a while.
  void followGuide() {
    int taps = 0;
    for (int quiet = 0; quiet < 6 && taps < 400; ++taps) {
      play(1);
      int before = std::exchange(quiet, 0);
      if (!isShown("btn_hero_ok") && isShown("确定")) step("tap 确定");
      else if (isShown("GuideHand")) step("tap GuideHand");
      else if (isShown("StoryPanel")) step("tap 640 600");
      else if (isShown("btn_hero_ok")) step("tap btn_hero_ok");
      else if (g_RPGGame->sceneName() == SCENE_BATTLE && !isShown("returnBtn")) playBattle();
      else {
        step("tap 500 16");  // nothing is there but the painting of somebody new
        quiet = before + 1;
      }
    }
  }
};

TEST_F(FirstChapterTest, IsWonByTapsAloneAndStaysWon) {
  login("new");
  followGuide();
  EXPECT_GE(g_roleData->getHeroNum(), 4);  // two from the tavern
  EXPECT_TRUE(g_roleData->getAngelByEntry(500000)->called());
  auto& stages = g_levelManager->getChapterInfo(LevelManager::Mode_Common, 1)->stages;
  EXPECT_GT(stages[2]->star, 0);
  // More heroes wait in the bag, as soul stones.
  step("tap mainBtnYinXiong");
  play(1);
  for (int hero = 1; hero <= 3; ++hero) {
    step("tap ROLE_LIST_RENDER_CLICK_NAME" + std::to_string(hero));
    play(0.5f);
    if (!isShown("确定")) {  // on other days luck may bring fewer stones
      step("back");
      break;
    }
    step("tap 确定");
    play(2);
    step("tap 640 360");
    step("wait btn_hero_ok");
    step("tap btn_hero_ok");
    play(1);
  }
  step("tap baseUICloseBtn");
  play(2);
  for (size_t i = 3; i < stages.size(); ++i) {
    followGuide();  // a new level may have opened something
    if (g_RPGGame->uiAry().empty() || g_RPGGame->getFirstUI()->modelName != UI_LEVEL_SELECT) {
      g_systemEventManager->closeAllUI();
      play(1);
      step("tap mainBtnFuBen");
      play(3);
    }
    step("tap stage_" + std::to_string(stages[i]->entry));
    step("wait btn_enter");
    play(1);
    step("tap btn_enter");
    step("wait btn_one");
    play(1);
    step("tap btn_one");
    play(1);
    step("tap btn_fight");
    for (int i = 0; i < 100 && !isShown("returnBtn"); ++i) {
      play(2);
      playBattle();
    }
    play(3);
    step("tap returnBtn");
    play(8);
    ASSERT_GT(stages[i]->star, 0) << stages[i]->entry;
  }
  login("new");
  for (Stage* stage : g_levelManager->getChapterInfo(LevelManager::Mode_Common, 1)->stages)
    EXPECT_GT(stage->star, 0) << stage->entry;
}

}  // namespace
}  // namespace zaro
