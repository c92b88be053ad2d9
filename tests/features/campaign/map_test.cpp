/*
 * Drives the campaign map in a logged-in test game: drags, taps and passing time go in, and the
 * scroll position, the stages that stand and the selected mode are checked. The fixture opens the
 * map through the function types and then reads the live scene and the global level manager, so a
 * test logs in before it asks for either. A drag ends with the release and lets no time pass after
 * it, which is why tests can look at the map both at that moment and after it has settled.
 */
#include "engine/clock.h"
#include "engine/find.h"
#include "engine/touch.h"
#include "features/campaign/level_scene.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "services/game_manager.h"
#include "shell/function_type.h"
#include "shell/guide/guide.h"
#include "shell/open/level_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"
#include "widgets/armature_box.h"

namespace zaro {
namespace {

class CampaignMapTest : public GameTest {
 protected:
  void openMap(const OpenArgs& data = {}) {
    g_functionType->openUIById(FunctionType::COPY_TYPE, data);
    play(3);
  }
  // Looks the scene up anew at each call; the map has to be on screen, or at(0) finds nothing.
  static LevelScene& map() { return *dynamic_cast<LevelScene*>(findShown("level_map").at(0)); }
  static bool stands(int stage) { return isShown("stage_" + std::to_string(stage)); }
  // Follows the mode selected at the moment of the call, so after a change of tab it yields a
  // stage of the other mode.
  static Stage& nextStage() { return *g_levelManager->getLevelByID(g_levelManager->getMaxLevel(g_levelManager->mode)); }
  // Moves a finger sideways so fast; by default too slowly for a fling.
  void drag(float way, float seconds = 0.5f) {
    TouchDispatcher& touch = engine().touches();
    // The whole way is covered by one move after the wait, so its length and the seconds set the
    // speed: 300 in 0.1 seconds is 3000 a second, in the default time only 600.
    Vec2 start{640, 60};
    touch.handle(0, TouchPhase::Began, start);
    play(seconds);
    touch.handle(0, TouchPhase::Moved, start + Vec2{way, 0});
    touch.handle(0, TouchPhase::Ended, start + Vec2{way, 0});
  }
};

TEST_F(CampaignMapTest, OnlyTheBaseOfOneStageStandsBehindTheNext) {
  login("mid");
  openMap();
  // Two links are followed, so the account needs at least two stages behind the one it has
  // reached.
  int next = nextStage().entry, after = nextStage().nextLevel->entry, later = nextStage().nextLevel->nextLevel->entry;
  EXPECT_TRUE(stands(next));
  EXPECT_TRUE(stands(after));
  EXPECT_FALSE(stands(later));
  EXPECT_FALSE(isShown("touch_" + std::to_string(after)));  // nothing to tap yet
}

TEST_F(CampaignMapTest, TheLeftEndIsHardAndTheRightEndSpringsBack) {
  login("mid");
  openMap();
  float end = map().focus(), half = g_gameManager->winSize.width / 2;
  EXPECT_EQ(end, nextStage().position.x);
  drag(-200);
  EXPECT_GT(map().focus(), end + 100);
  play(0.4f);
  EXPECT_FLOAT_EQ(map().focus(), end);
  // Dragging right lowers the focus. It must stop at half the window's width, and the check
  // follows the last release without a pause, so even a short overshoot would show.
  for (int i = 0; i < 20; ++i) drag(1200);
  EXPECT_FLOAT_EQ(map().focus(), half);
  play(1);
  EXPECT_FLOAT_EQ(map().focus(), half);
}

TEST_F(CampaignMapTest, AFlickFliesOnAndATouchWithoutTimeDoesNot) {
  login("mid");
  openMap();
  drag(300, 0.1f);
  float released = map().focus();
  play(1);
  EXPECT_LT(map().focus(), released - 500);
  // The finger's way is taken off beforehand: without any time between touch and move there is no
  // speed, and the map must stop exactly 300 further on.
  released = map().focus() - 300;
  drag(300, 0);
  play(1);
  EXPECT_FLOAT_EQ(map().focus(), released);
}

TEST_F(CampaignMapTest, EachModeKeepsItsPlaceAndCloudsThatGetStuckStillOpen) {
  login("mid");
  openMap();
  drag(500);
  float place = map().focus();
  step("tap level_tab_elite");
  play(0.1f);
  // The paused clouds can't finish by themselves, so the change of mode has to complete without
  // their animation.
  map().parent()->childByName<MMArmatureBox>("level_cloud_effect")->pauseAnimation();
  step("tap level_map");  // nothing takes touches now
  play(3.5f);
  EXPECT_EQ(g_levelManager->mode, LevelManager::Mode_Elite);
  EXPECT_TRUE(stands(nextStage().entry));
  EXPECT_EQ(findShown("baseUIBackBtn").at(0)->opacity(), 255);
  step("tap level_tab_common");
  play(4);
  EXPECT_FLOAT_EQ(map().focus(), place);
}

TEST_F(CampaignMapTest, TheGuideOpensTheStageThatItPointsAt) {
  login("new");
  g_systemEventManager->openScene(SCENE_MAIN);
  g_roleData->player.guide_id = 10101;  // back from the tavern
  g_guide->resume();
  for (int i = 0; i < 2; ++i) {  // to the map, and there to the first stage
    play(4);
    step("tap GuideHand");
  }
  play(1);
  ASSERT_NE(g_RPGGame->getFirstUI(), nullptr);
  EXPECT_EQ(g_RPGGame->getFirstUI()->modelName, UI_LEVEL_DES);
}

TEST_F(CampaignMapTest, ItOpensAtAnEliteStageWithTheEliteLookAndLeadsBackToTheCity) {
  login("mid");
  int elite = g_levelManager->getMaxLevel(LevelManager::Mode_Elite);
  // No tab is tapped here: the mode has to follow from the stage asked for.
  openMap(LevelSelectOpen{.dstLevel = elite});
  EXPECT_EQ(g_levelManager->mode, LevelManager::Mode_Elite);
  EXPECT_TRUE(stands(elite));
  EXPECT_TRUE(isShown("level_ele_cover"));
  play(10);  // the legends merchant has said at the login what he has to say
  step("tap baseUIBackBtn");
  step("wait 传奇之魂 2");  // and says it again to who comes back
  EXPECT_EQ(g_RPGGame->getFirstUI(), nullptr);
}

}  // namespace
}  // namespace zaro
