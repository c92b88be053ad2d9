// A stage's story brings figures on: some only play, some stay and fight.
#include "battle/scene/battle_scene.h"
#include "battle/scene/story_script.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "model/fight_data.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "support/game_test.h"

namespace zaro {
namespace {

// Writes a story of its own for a stage, opens that stage with five of the six own places taken,
// and looks the figures up by their story ids as time passes. One friend gets the last free place
// and the next finds none. After two and a half seconds the story is skipped, which must bring on
// whoever was still to come. Once the fight begins, the mere player is gone and the friend is a
// real fighter.
TEST_F(GameTest, AStoryBringsFriendsWhoStay) {
  login("mid");
  errorsExpected_ = true;  // "tooMany" finds no free place
  int stage = 0, story = 0;
  for (auto& row : g_dataManager->getWholeTable("stage_info")) {
    // The first stage that has a story, other than stage 1000.
    if (!stage && row.integer("story_id") && row.integer("entry") != 1000) {
      stage = int(row.integer("entry"));
      story = int(row.integer("story_id"));
    }
  }
  auto& files = engine().files();
  // The story goes to the writable folder, so that folder has to be among those searched.
  files.addSearchPath(files.writableFolder());
  files.write(files.writableFolder() + "assets/story/Story_" + toText(story) + ".json", R"({"fight_1_s": [
      {"type": "defNpc", "id": "ghost", "url": 1991001, "side": 2, "x": 300, "y": 200, "delay": 0},
      {"type": "creatNpc", "id": "friend", "url": 1991002, "side": 1, "pos": 6, "delay": 0},
      {"type": "creatNpc", "id": "tooMany", "url": 1991003, "side": 1, "pos": 2, "delay": 0},
      {"type": "showNpc", "id": "friend", "delay": 0.1},
      {"type": "standBy", "side": 1, "delay": 0.1},
      {"type": "allDelay", "delay": 1},
      {"type": "creatNpc", "id": "late", "url": 1991002, "side": 2, "pos": 6, "delay": 2},
      {"type": "empty", "delay": 2}]})");

  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::MAIN_LINE_COPY;
  fight->levelEntry = stage;
  // Raised before it is used, so heroes stand at 2 to 6 and place 1 stays free.
  int place = 1;
  for (auto& hero : g_roleData->sortHeroes())
    if (place < 6) fight->attacker.push_back({.info = hero, .pos = ++place});
  g_functionType->openFight(fight);
  play(1.5f);
  auto& scene = dynamic_cast<BattleScene&>(*g_RPGGame->scene());
  BattleRole *ghost = scene.getRoleByStoryId("ghost"), *joined = scene.getRoleByStoryId("friend");
  ASSERT_TRUE(ghost && joined);
  EXPECT_EQ(joined, scene.getRoleBySideAndPos(SideAttacker, 1)) << "the only free place";
  EXPECT_EQ(joined, scene.getRoleByStoryId("npc1"));
  EXPECT_TRUE(joined->isVisible());
  EXPECT_EQ(ghost->x(), 300) << "it has no place to go to";
  EXPECT_FALSE(scene.getRoleByStoryId("tooMany"));
  play(1);
  EXPECT_TRUE(scene.getRoleByStoryId("ghost")) << "the story lasts three seconds";
  // Its entry comes after one second for all and two of its own, and only 2.5 have been played.
  EXPECT_FALSE(scene.getRoleByStoryId("late"));
  qx_eventManager->dispatchEvent(PASS_STORY);
  EXPECT_TRUE(scene.getRoleByStoryId("late")) << "who skips the story misses nobody";
  // Waits up to twenty seconds for the fight to begin.
  for (int i = 0; i < 40 && !scene.isFighting(); ++i) play(0.5f);
  EXPECT_FALSE(scene.getRoleByStoryId("ghost"));
  ASSERT_TRUE(scene.isFighting());
  // The battle itself knows the friend, not just the stage.
  EXPECT_EQ(scene.battle()->team(SideAttacker).at(1), joined->data());
  scene.typeFactory().quitFight();
  play(1);
}

}  // namespace
}  // namespace zaro
