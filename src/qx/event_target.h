// Whoever listens to something: its registrations end with it, and can be dropped all at once.
#pragma once
#include <functional>

namespace zaro {

class EventTarget {
 public:
  // Drops everything registered with this object, wherever it was registered.
  void releaseListeners();

  // For those who keep registrations: called when a target that registered something lets go.
  static void addReleaseHook(std::function<void(EventTarget*)> hook);
  void markListening() { listening_ = true; }

 protected:
  EventTarget() = default;
  EventTarget(const EventTarget&) = delete;
  ~EventTarget() { releaseListeners(); }

 private:
  bool listening_ = false;
};

}  // namespace zaro
