#include "battle/hud/battle_result.h"
#include "battle/hud/battle_ui.h"
#include "battle/scene/battle_scene.h"
#include "battle/test_tool/battle_test_ui.h"
#include "shell/feature_registry.h"
#include "shell/open/battle_test_open.h"
#include "shell/scene_names.h"

namespace zaro {

void registerBattle(FeatureRegistry& it) {
  it.scene<BattleScene>(SCENE_BATTLE);
  it.scene<TestScene>(SCENE_TEST);
  it.screen<BattleTestUI>(BATTLE_TEST_UI);
  g_battleScreens = {
      .hud = [](BattleScene& scene) { return make<BattleUI>(scene); },
      .result = [](BattleScene& scene,
                   const BattleEndData& end) { return make<BattleEndLayer>(battleResultShow(scene, end)); },
      .nextArrow = [] { return make<BattleNextArrow>(); }};
}

}  // namespace zaro
