// For services that keep registrations of event targets.
#pragma once
#include "qx/event_target.h"

namespace zaro {

// From now on `drop` is called on the service, while there is one, for each target that lets its listeners go.
template <auto& service, auto drop>
void dropWithTarget() {
  static const bool hooked = [] {
    EventTarget::addReleaseHook([](EventTarget* target) {
      if (service) (service->*drop)(target);
    });
    return true;
  }();
  (void)hooked;
}

}  // namespace zaro
