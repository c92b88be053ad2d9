/*
 * Stores what features register, in maps keyed by name or id, and turns it into screens, scenes,
 * routes and session objects on demand. Lookups share one helper that gives null for an unknown
 * key. Registration doesn't stop at a conflict: it is logged, and the later entry replaces the
 * earlier one.
 */
#include "shell/feature_registry.h"

#include "base/log.h"
#include "services/language_manager.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "widgets/alert_manager.h"

namespace zaro {

FeatureRegistry* g_features = nullptr;

// Gives a pointer into the map, not a copy, so what routeOf and returnOf return is valid only
// while that entry stays registered.
template <class Map, class Key>
static auto find(const Map& map, const Key& key) {
  auto found = map.find(key);
  return found == map.end() ? nullptr : &found->second;
}

void FeatureRegistry::check(Owner owner, bool isTaken, const std::string& what) {
  if (isTaken != (owner == StandIn)) logError(isTaken ? "two rooms register %s" : "no room registers %s", what.c_str());
}

void FeatureRegistry::route(int function, const std::string& screen) {
  // The name is captured by copy, since the route is called long after the registration has
  // returned.
  route(function, [screen](const OpenArgs& data) { openScreen(screen, data); });
}

void FeatureRegistry::openScreen(const std::string& name, const OpenArgs& data) {
  g_systemEventManager->openUI(name, data);
}

EventTarget* FeatureRegistry::asker() { return g_RPGGame; }

Ref<BaseUI> FeatureRegistry::makeScreen(const std::string& name, const OpenArgs& data) const {
  if (auto* screen = find(screens_, name)) return screen->make(data);
  trace("no screen %s", name.c_str());
  g_alertManager->popupMsg(getTxt("all10101"));
  return nullptr;
}

bool FeatureRegistry::isPopup(const std::string& name) const {
  auto* screen = find(screens_, name);
  return screen && screen->popup;
}

Ref<BasicScene> FeatureRegistry::makeScene(const std::string& name) const {
  if (auto* scene = find(scenes_, name)) return (*scene)();
  logError("no scene %s", name.c_str());
  return nullptr;
}

const FeatureRegistry::Route* FeatureRegistry::routeOf(int function) const { return find(routes_, function); }
const FeatureRegistry::Return* FeatureRegistry::returnOf(int fightType) const { return find(returns_, fightType); }

std::vector<std::shared_ptr<void>> FeatureRegistry::makeSession() const {
  std::vector<std::shared_ptr<void>> objects;
  // The order matters: an object may use the globals of those registered before it. Each pointer's
  // deleter also resets its global to null, so the caller's hold on this list decides how long the
  // session's objects live.
  for (auto& make : sessions_) objects.push_back(make());
  return objects;
}

std::vector<std::string> FeatureRegistry::screenNames() const {
  std::vector<std::string> names;
  for (auto& [name, screen] : screens_) names.push_back(name);
  return names;
}

std::vector<int> FeatureRegistry::functions() const {
  std::vector<int> ids;
  for (auto& [id, route] : routes_) ids.push_back(id);
  return ids;
}

}  // namespace zaro
