/*
 * Enters the battle's scenes and its test screen in the registry and passes app events on to a
 * running fight.
 */
#include "battle/scene/battle_scene.h"
#include "battle/test_tool/battle_test_ui.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "shell/feature_registry.h"
#include "shell/open/battle_test_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"

namespace zaro {

void registerBattle(FeatureRegistry& it) {
  it.scene<BattleScene>(SCENE_BATTLE);
  it.scene<TestScene>(SCENE_TEST);
  it.screen<BattleTestUI>(BATTLE_TEST_UI);
  // A fight holds still while the app is in the background.
  engine().platform().listen([](AppEvent event) {
    // Looked up at each event, since the current scene may be of another kind or absent; every
    // event but Background passes false.
    if (auto* scene = dynamic_cast<BattleScene*>(g_RPGGame ? g_RPGGame->scene() : nullptr))
      scene->holdInBackground(event == AppEvent::Background);
  });
}

}  // namespace zaro
