// What the whole game hears of its way in and out.
#pragma once
#include <string>

#include "qx/event_manager.h"

namespace zaro {

// The player is in: after the login, and after every silent one over a new link.
inline constexpr Event<> GAME_LOGIN_COMPLETE_GET_IN_MAIN_SCENE_EVENT{"GAME_LOGIN_COMPLETE_GET_IN_MAIN_SCENE_EVENT"};
// Back to the updater: there is a newer version. True throws the installed patches away before.
inline constexpr Event<bool> out_game_event{"out_game_event"};

// Something here is so wrong that the player has to log in again.
inline constexpr Event<> CLIENT_ERROR{"CLIENT_ERROR"};

// A callback failed, and the frame went on without it.
inline constexpr Event<std::string> SCRIPT_ERROR_EVENT_ON_FIGHT{"SCRIPT_ERROR_EVENT_ON_FIGHT"};

}  // namespace zaro
