// The local event bus. An event is a name and a payload type that the compiler checks:
//
//   inline constexpr Event<FightEnd> FIGHT_END{"FIGHT_END"};
//   qx_eventManager->addEventListener(FIGHT_END, this, &BattlePanel::onFightEnd);
//   qx_eventManager->dispatchEvent(FIGHT_END, {result, score});   // listeners run before this returns
//   qx_eventManager->queueEvent(FIGHT_END, {result, score});      // listeners run with the next frame
//
// Declare an event beside the class that raises it. Listeners run in the order they came; one that registers or drops
// listeners while events are delivered disturbs nobody: a dropped one isn't called any more, a new one with the next.
#pragma once
#include <cstring>
#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "qx/event_target.h"

namespace zaro {

struct NoData {};

template <class Payload = NoData>
struct Event {
  const char* name;
};

class EventManager {
 public:
  EventManager();
  ~EventManager();

  // The same function of the same target is registered once only.
  template <class Payload, class Target, class Base>
  void addEventListener(const Event<Payload>& event, Target* target, void (Base::*function)(const Payload&)) {
    add(event.name, target, identity(function),
        [target, function](const void* data) { (target->*function)(*static_cast<const Payload*>(data)); });
  }
  template <class Target, class Base>
  void addEventListener(const Event<NoData>& event, Target* target, void (Base::*function)()) {
    add(event.name, target, identity(function), [target, function](const void*) { (target->*function)(); });
  }
  // A function object has no identity: each registration counts.
  template <class Payload>
  void addEventListener(const Event<Payload>& event, EventTarget* target,
                        std::function<void(const Payload&)> function) {
    add(event.name, target, {},
        [function = std::move(function)](const void* data) { function(*static_cast<const Payload*>(data)); });
  }

  template <class Payload>
  void dispatchEvent(const Event<Payload>& event, const std::type_identity_t<Payload>& data = {}) {
    deliver(event.name, &data);
  }
  template <class Payload>
  void queueEvent(const Event<Payload>& event, std::type_identity_t<Payload> data = {}) {
    queue_.push_back([this, name = event.name, data = std::move(data)] { deliver(name, &data); });
  }

  template <class Payload>
  bool removeListenerWithEvent(EventTarget* target, const Event<Payload>& event) {
    return removeOne(target, event.name);
  }
  bool removeListenerWithTarget(EventTarget* target);
  template <class Payload>
  bool isHeard(const Event<Payload>& event) const {
    auto at = listeners_.find(event.name);
    return at != listeners_.end() && !at->second.empty();
  }
  void clearAll();

  // Delivers what was queued before this frame. The framework calls it once a frame.
  void update();

  // The event being delivered, for error reports; "" outside.
  const char* currentEvent() const { return current_; }
  size_t listenerCount() const;

 private:
  struct Listener {
    EventTarget* target;
    std::string identity;
    std::function<void(const void*)> call;
    uint64_t number;
  };
  template <class Function>
  static std::string identity(Function function) {
    return {reinterpret_cast<const char*>(&function), sizeof function};
  }
  void add(const char* name, EventTarget* target, std::string identity, std::function<void(const void*)> call);
  void deliver(const char* name, const void* data);
  bool removeOne(EventTarget* target, const char* name);

  std::unordered_map<std::string, std::vector<Listener>> listeners_;
  std::unordered_map<EventTarget*, std::vector<std::string>> namesOf_;
  std::vector<std::function<void()>> queue_;
  const char* current_ = "";
  uint64_t last_ = 0;
};

extern EventManager* qx_eventManager;

}  // namespace zaro
