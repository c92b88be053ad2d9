#include "features/lineup/level_line.h"
#include "shell/feature_registry.h"
#include "shell/screen_names.h"

namespace zaro {

void registerLineup(FeatureRegistry& it) { it.screen<LevelLine>(UI_LEVEL_LINE); }

}  // namespace zaro
