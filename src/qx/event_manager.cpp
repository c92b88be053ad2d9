/*
 * Keeps listeners by event name and calls them in the order they registered, at once for a
 * dispatched event or from update() for a queued one. A second index holds the names that each
 * target registered under, so that dropping a target needn't search the whole table. add() marks
 * the target as listening, and only a marked target runs the release hooks when it lets go.
 */
#include "qx/event_manager.h"

#include <algorithm>
#include <exception>

#include "base/log.h"
#include "engine/engine.h"
#include "qx/release_hook.h"

namespace zaro {

EventManager* qx_eventManager = nullptr;

static std::vector<std::function<void(EventTarget*)>>& releaseHooks() {
  static std::vector<std::function<void(EventTarget*)>> hooks;
  return hooks;
}

void EventTarget::addReleaseHook(std::function<void(EventTarget*)> hook) { releaseHooks().push_back(std::move(hook)); }

void EventTarget::releaseListeners() {
  if (!listening_) return;
  // Cleared before the hooks run, so that a second call, such as the destructor's, does nothing
  // unless the target has registered again.
  listening_ = false;
  for (auto& hook : releaseHooks()) hook(this);
}

EventManager::EventManager() { dropWithTarget<qx_eventManager, &EventManager::removeListenerWithTarget>(); }

EventManager::~EventManager() {
  if (qx_eventManager == this) qx_eventManager = nullptr;
}

void EventManager::add(const char* name, EventTarget* target, std::string identity,
                       std::function<void(const void*)> call) {
  if (!target) return logError("target can't be nil when register event listener!");
  auto& list = listeners_[name];
  // Function objects come with an empty identity and skip this check: added twice, they are called
  // twice.
  bool known = !identity.empty() && std::any_of(list.begin(), list.end(), [&](const Listener& listener) {
    return listener.target == target && listener.identity == identity;
  });
  if (known) return;
  list.push_back({target, std::move(identity), std::move(call), ++last_});
  namesOf_[target].push_back(name);
  target->markListening();
}

void EventManager::deliver(const char* name, const void* data) {
  auto found = listeners_.find(name);
  if (found == listeners_.end() || found->second.empty()) return;
  const char* before = std::exchange(current_, name);
  // The loop runs over a copy, and the number tells whether a registration still stands. If 1
  // drops 2 and adds 4, 3 is still called and 4 waits for the next delivery.
  auto listeners = found->second;
  for (auto& listener : listeners) {
    auto& now = listeners_[name];
    bool there = std::any_of(now.begin(), now.end(), [&](auto& other) { return other.number == listener.number; });
    if (!there) continue;
    try {
      listener.call(data);
    } catch (const std::exception& error) {  // one failing listener costs the others nothing
      if (Engine::exists() && engine().onError) engine().onError(error);  // it may ask for currentEvent()
      else logError("a listener of %s failed: %s", name, error.what());
    }
  }
  current_ = before;
}

bool EventManager::removeOne(EventTarget* target, const char* name) {
  auto found = listeners_.find(name);
  if (found == listeners_.end()) return true;
  auto& list = found->second;
  auto at = std::find_if(list.begin(), list.end(), [&](auto& listener) { return listener.target == target; });
  if (at == list.end()) return false;
  list.erase(at);
  return true;
}

bool EventManager::removeListenerWithTarget(EventTarget* target) {
  auto names = namesOf_.extract(target);
  if (names.empty()) return target != nullptr;
  // There is a name for each registration, and removeOne takes out one listener: two function
  // objects under A give A, A and so two removals.
  for (auto& name : names.mapped()) removeOne(target, name.c_str());
  return true;
}

void EventManager::clearAll() {
  namesOf_.clear();
  for (auto& [name, list] : listeners_) list.clear();
}

void EventManager::update() {
  // The queue is emptied first: what a listener queues here waits for the next update().
  for (auto& event : std::exchange(queue_, {})) event();
}

size_t EventManager::listenerCount() const {
  size_t count = 0;
  for (auto& [name, list] : listeners_) count += list.size();
  return count;
}

}  // namespace zaro
