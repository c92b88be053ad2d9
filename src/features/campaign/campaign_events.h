// What the parts of the campaign's map tell each other.
#pragma once
#include "engine/geometry.h"
#include "qx/event_manager.h"

namespace zaro {

// Clouds hide the map while it changes between the common and the elite stages: what lies over it fades out, and back
// in.
inline constexpr Event<> LEVEL_SWITCH_MODE_BEGIN{"LEVEL_SWITCH_MODE_BEGIN"};
inline constexpr Event<> LEVEL_SWITCH_MODE_END{"LEVEL_SWITCH_MODE_END"};

// The map is to show this stage now.
inline constexpr Event<int> level_map_goes_event{"level_map_goes_event"};

// All buildings of the map are to be made anew.
inline constexpr Event<> level_select_refresh_scene{"level_select_refresh_scene"};

// A finger comes down on a building, there: the map must stop below it.
inline constexpr Event<Vec2> Level_Build_Touch{"Level_Build_Touch"};

// The player opens a stage from the map.
inline constexpr Event<> level_build_click_event{"level_build_click_event"};

}  // namespace zaro
