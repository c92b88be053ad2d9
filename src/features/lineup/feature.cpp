/*
 * Registers the campaign line-up screen to be opened under UI_LEVEL_LINE.
 */
#include "features/lineup/level_line.h"
#include "shell/feature_registry.h"
#include "shell/open/level_line_open.h"

namespace zaro {

void registerLineup(FeatureRegistry& it) { it.screen<LevelLine>(UI_LEVEL_LINE); }

}  // namespace zaro
