/*
 * Makes the main city's scene and the interface over it known to the feature registry.
 */
#include "features/city/game_ui.h"
#include "features/city/main_scene.h"
#include "shell/feature_registry.h"
#include "shell/scene_names.h"

namespace zaro {

void registerCity(FeatureRegistry& it) {
  it.scene<MainScene>(SCENE_MAIN);
  it.mainScreen<GameUI>();
}

}  // namespace zaro
