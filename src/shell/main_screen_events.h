// What features tell the main screen about themselves.
#pragma once
#include "qx/event_manager.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"

namespace zaro {

// Gold has come in, and the screen that is open now wants it noticed: its figure in the resource bar pulses.
inline constexpr Event<> GOLD_NOTICED{"GOLD_NOTICED"};

// There may be news: the server is asked for its red points at once, not only with the next minute.
inline constexpr Event<> MAIN_BTN_ALERT_SERVER_REFRESH_EVENT{"MAIN_BTN_ALERT_SERVER_REFRESH_EVENT"};

// An activity is over for this player: its button goes.
inline constexpr Event<int> SUVO_ACTIVITY_BTN_HIDE_EVENT{"SUVO_ACTIVITY_BTN_HIDE_EVENT"};
// The chat room has closed (true) or opened.
inline constexpr Event<bool> SUVO_GAME_CLOSE_CHAT_EVENT{"SUVO_GAME_CLOSE_CHAT_EVENT"};
// The player's own mines slide over the chat strip (true), or away.
inline constexpr Event<bool> sociaty_battle_myisland_show_change{"sociaty_battle_myisland_show_change"};
// The player has gone back from the campaign's map to the city.
inline constexpr Event<> level_selector_onBackHandler_event{"level_selector_onBackHandler_event"};
// The campaign line-up screen was left, for a fight or back.
struct LineUpExit {
  bool startsFight;
};
inline constexpr Event<LineUpExit> SUVO_CHANGE_LEVEL_LINE_EXIT{"SUVO_CHANGE_LEVEL_LINE_EXIT"};

// The guild's scenes have bars of their own.
inline bool isGuildScene() {
  const std::string scene = g_RPGGame ? g_RPGGame->sceneName() : std::string();
  return scene == SCENE_CONSORTIA || scene == SCENE_CONSORTIA_BATTLE || scene == SCENE_GUILD_BATTLE;
}

// The player stands in the city, and no screen covers it.
inline bool isCityOpen() { return g_RPGGame && g_RPGGame->sceneName() == SCENE_MAIN && !g_RPGGame->getFirstUI(); }

}  // namespace zaro
