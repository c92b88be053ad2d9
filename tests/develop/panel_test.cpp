// The developer's panel over the running game, and that a player's client has nothing of it.
#include "base/log.h"
#include "develop/actor_scene.h"
#include "develop/debug_helper.h"
#include "develop/developer_panel.h"
#include "develop/display_watch.h"
#include "develop/game_monitor.h"
#include "develop/scene_monitor.h"
#include "develop/test_screens.h"
#include "develop/ui_hooker.h"
#include "engine/find.h"
#include "qx/scene_manager.h"
#include "shell/feature_registry.h"
#include "shell/open/bag_open.h"
#include "shell/open/develop_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {
namespace {

// Runs the whole game with the developer's tools, and once as a player has it, and looks at the
// result from outside: through steps such as "tap btnTex", through what is shown, and through the
// tools' globals. Tests that need the tools call develop() first, which waits until the game
// stands. The last test needs no game and asks its object directly.
class DevelopTest : public GameTest {
 protected:
  void develop() {
    game_->start({.develop = true, .player = "mid"});
    // Gives the game at most 900 frames to appear and goes on as soon as it does. The function
    // returns void because ASSERT_TRUE demands it.
    for (int i = 0; i < 900 && !g_RPGGame; ++i) frame();
    ASSERT_TRUE(g_RPGGame);
    play(1);
  }
  // The key is the name, an @ and more, so the @ keeps Bag from matching a BagUI. The result
  // points into the list that was passed and is valid only as long as that list.
  static const GameMonitor::Living* living(const std::vector<GameMonitor::Living>& list, const std::string& name) {
    for (auto& one : list)
      if (one.key.starts_with(name + "@")) return &one;
    return nullptr;
  }
};

TEST_F(DevelopTest, ThePanelFollowsTheRunningGame) {
  develop();
  step("menu");
  play(0.2f);
  EXPECT_TRUE(isShown("happyLandingLayer"));
  EXPECT_FALSE(isShown(UI_BAG));
  g_systemEventManager->openUI(UI_BAG);
  play(1);
  EXPECT_TRUE(isShown(UI_BAG));
  EXPECT_EQ(QXCCSSceneMonitor->layers().at(UI_BAG), 1);

  step("tap btnObj");
  play(0.2f);
  EXPECT_TRUE(isShown("BagUI@"));
  // Kept in a variable because the pointer into it is read below. Where the answer is only tested
  // for null, a temporary list is enough.
  auto list = g_GameMonitor->living();
  ASSERT_TRUE(living(list, UI_BAG));
  EXPECT_GT(living(list, UI_BAG)->seconds, 1);
  Ref<BaseUI> kept = g_RPGGame->uiAry().back();  // somebody forgets to let it go
  g_systemEventManager->closeUI();
  play(1);
  // The two monitors differ here: the closed screen has left the scene, but it lives on as long as
  // kept holds it, and only the list of living objects shows that.
  EXPECT_TRUE(living(g_GameMonitor->living(), UI_BAG));
  EXPECT_FALSE(QXCCSSceneMonitor->layers().contains(UI_BAG));
  kept = nullptr;
  play(0.1f);
  EXPECT_FALSE(living(g_GameMonitor->living(), UI_BAG));

  step("tap btnTex");
  play(0.5f);
  EXPECT_TRUE(isShown("textures held"));
  step("tap btnHide");
  EXPECT_FALSE(isShown("textures held"));
  // btnHide put the page away without forgetting which one it was, and btnDebug brings the same
  // page back.
  step("tap btnDebug");
  EXPECT_TRUE(isShown("textures held"));
  step("menu");
  play(0.1f);
  EXPECT_FALSE(isShown("btnDebug"));
  EXPECT_FALSE(isShown("strip"));
}

TEST_F(DevelopTest, LogLinesAreChosenByTheirTags) {
  develop();
  trace("[sea] a wave");
  trace("plain");
  auto has = [](const std::string& text) {
    for (auto& line : g_debugHelper->lines())
      if (line.text == text) return true;
    return false;
  };
  // A line without a tag belongs to default, which is shown from the start; the tag sea has to be
  // chosen.
  EXPECT_TRUE(has("plain"));
  EXPECT_FALSE(has("[sea] a wave"));
  // Tags choose among lines that are kept, so the wave shows up although it was logged before its
  // tag was chosen.
  g_debugHelper->setDefaultTag({"sea"});
  EXPECT_TRUE(has("[sea] a wave"));
  g_debugHelper->showTag("default", false);
  EXPECT_FALSE(has("plain"));
}

TEST_F(DevelopTest, APlayersClientHasNothingOfIt) {
  login("mid");
  step("menu");
  play(0.2f);
  EXPECT_FALSE(isShown("strip"));
  // False only if all five are null, so a single tool that was created fails the test.
  EXPECT_FALSE(g_GameMonitor || g_debugHelper || QXCCSUIHooker || qx_sceneManager || g_displayWatch);
  auto screens = g_features->screenNames();
  EXPECT_EQ(std::count(screens.begin(), screens.end(), UI_TEST2), 0);
}

TEST_F(DevelopTest, EveryScreenOfItsOwnOpens) {
  develop();
  for (const char* name : {UI_TEST, UI_TEST2, "guildBattle.GuildBattleBossEntryUI", "guildBattle.GuildBattleSituation",
                           "NewYearPackUI", "DetentionPanel", "BlackListView", "UserHeadDialog", "GuildHeroBox"}) {
    g_systemEventManager->openUI(name);
    play(1);
    // A screen may open as a popup or as an ordinary one, so the popup is asked for first. The
    // pointer isn't used after closeUI().
    BaseUI* shown = g_RPGGame->popui() ? g_RPGGame->popui() : g_RPGGame->getFirstUI();
    ASSERT_TRUE(shown) << name;
    EXPECT_EQ(shown->modelName, name);
    g_systemEventManager->closeUI();
    play(0.5f);
  }
  g_systemEventManager->openUI(UI_TEST2);
  play(0.5f);
  step("back");
  play(2);
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_BATTLE);
}

TEST_F(DevelopTest, ThePanelShowsSingleWidgets) {
  develop();
  step("menu");
  step("tap btnUI");
  play(0.5f);
  step("drag page 0 3000");  // to the end of the list
  play(1);
  step("tap testDrag");
  play(1);
  // Carries the source 320 points to the right, onto the place that answers with received.
  step("drag test_source 320 0");
  play(0.2f);
  EXPECT_TRUE(isShown("received"));
  g_systemEventManager->closeAllUI();
  for (auto& exercise : TestUI2::exercises()) {
    // Opened anew for each exercise. start is a pointer to a member function, and the cast to a
    // reference throws if another screen is in front.
    g_systemEventManager->openUI(UI_TEST2);
    (dynamic_cast<TestUI2&>(*g_RPGGame->getFirstUI()).*exercise.start)();
    play(3);
  }
}

TEST_F(DevelopTest, ActorsFaceWhereTheyGoAndStopThere) {
  develop();
  auto actor = make<FightRole>();
  actor->initByInfo(7, "avt/hero1/100000");
  g_RPGGame->scene()->addChild(actor);
  actor->setPosition(400, 300);
  // Seen from (400, 300), with y growing upwards: (500, 200) is 100 to the right and 100 down,
  // hence SouthEast, and (300, 400) is the opposite, NorthWest.
  struct {
    Vec2 to;
    Facing facing;
  } cases[] = {{{500, 300}, Facing::East}, {{500, 200}, Facing::SouthEast}, {{400, 100}, Facing::South},
               {{300, 300}, Facing::West}, {{300, 400}, Facing::NorthWest}, {{400, 500}, Facing::North}};
  for (auto& c : cases) {
    actor->faceAt(c.to);
    EXPECT_EQ(int(actor->facing()), int(c.facing));
  }
  // From x 400 to 650 is one second's way. After 0.5 seconds the actor is still walking, after 1.2
  // it stands exactly on the target and not beyond it.
  actor->moveTo({650, 300});  // 250 points a second
  play(0.5f);
  EXPECT_TRUE(actor->isMoving());
  play(0.7f);
  EXPECT_FALSE(actor->isMoving());
  EXPECT_EQ(actor->position(), (Vec2{650, 300}));
  actor->setX(-400);
  play(0.3f);
  EXPECT_FALSE(actor->isVisible());
}

TEST(TutenManager, GivesTheMiddlePlaceFirst) {
  TutenManager places;
  EXPECT_EQ(places.getEmptyTutenIndex(0), 2);
  EXPECT_EQ(places.getEmptyTutenIndex(0), 1);
  EXPECT_EQ(places.getEmptyTutenIndex(0), 3);
  EXPECT_EQ(places.getEmptyTutenIndex(0), 0);
  // Each argument has places of its own, so 1 begins with place 2 again although 0 has given it
  // out. A place that is returned is handed out anew.
  EXPECT_EQ(places.getEmptyTutenIndex(1), 2);
  places.delTutenIndex(1);
  EXPECT_EQ(places.getEmptyTutenIndex(0), 1);
}

}  // namespace
}  // namespace zaro
