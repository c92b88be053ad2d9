/*
 * Finds out which scenes, screens and popup have come or gone by comparing two lists, the current
 * one and that of the look before. The hooker hears of departures first, then of arrivals, and
 * arrivals also go to the object monitor. shown_ holds Refs, so a closed screen lives on at least
 * until the next look.
 */
#include "develop/display_watch.h"

#include <algorithm>

#include "base/log.h"
#include "develop/game_monitor.h"
#include "develop/ui_hooker.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "engine/find.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"

namespace zaro {

DisplayWatch* g_displayWatch = nullptr;
SystemCheckPointManager* g_sysCheckPointManager = nullptr;

DisplayWatch::DisplayWatch() {
  look_ = engine().scheduler().every(0, [this] { look(); });
}

std::vector<DisplayWatch::Shown> DisplayWatch::shownNow() {
  std::vector<Shown> now;
  for (auto& scene : engine().director().scenes()) now.push_back({className(*scene), scene, true});
  // Before the game object exists there are just scenes to report.
  if (!g_RPGGame) return now;
  for (auto& screen : g_RPGGame->uiAry()) now.push_back({screen->modelName, screen, false});
  if (auto* popup = g_RPGGame->popui()) now.push_back({popup->modelName, Ref<Node>(popup), false});
  return now;
}

void DisplayWatch::look() {
  // Compared by node and not by name, so two open screens of the same name count as two.
  auto holds = [](const std::vector<Shown>& list, const Shown& one) {
    return std::any_of(list.begin(), list.end(), [&](auto& it) { return it.node == one.node; });
  };
  auto tell = [](const Shown& one, bool enters) {
    if (one.isScene) QXCCSUIHooker->hitSceneHooker(one.name, enters, *one.node);
    else QXCCSUIHooker->hitLayerHooker(one.name, enters, *one.node);
  };
  // `before` keeps the departed nodes alive to the end of this call, so the hooks below can still
  // be handed a valid node.
  auto now = shownNow(), before = std::exchange(shown_, now);
  for (auto& one : before)
    if (!holds(now, one)) tell(one, false);
  for (auto& one : now) {
    if (holds(before, one)) continue;
    tell(one, true);
    g_GameMonitor->addTblToUnderMemLeakMonitor(one.name, *one.node);
  }
}

SystemCheckPointManager::SystemCheckPointManager() {
  qx_eventManager->addEventListener(SUVO_OPEN_NEW_PLAY_EVENT, this, &SystemCheckPointManager::addCheckPoint);
}

// DebugHelper reads "[check]" as the tag "check", which gives these lines a switch of their own in
// the panel.
void SystemCheckPointManager::addCheckPoint(const int& refer) { trace("[check] %d", refer); }

}  // namespace zaro
