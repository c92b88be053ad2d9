#include "battle/scene/battle_scene.h"
#include "shell/feature_registry.h"
#include "shell/screen_names.h"

namespace zaro {

void registerBattle(FeatureRegistry& it) { it.scene<BattleScene>(SCENE_BATTLE); }

}  // namespace zaro
