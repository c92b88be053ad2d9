// The base of the game's display objects: a node whose listeners end when it leaves the display.
#pragma once
#include "engine/node.h"
#include "qx/event_manager.h"

namespace zaro {

class MMNode : public Node, public EventTarget {
 public:
  void ctor() { Node::ctor(); }

  template <class Payload>
  void dispatchEvent(const Event<Payload>& event, const std::type_identity_t<Payload>& data = {}) {
    if (qx_eventManager) qx_eventManager->dispatchEvent(event, data);
  }
  template <class Payload, class Target, class Base>
  void addEventListener(const Event<Payload>& event, Target* self, void (Base::*function)(const Payload&)) {
    qx_eventManager->addEventListener(event, self, function);
  }
  template <class Target, class Base>
  void addEventListener(const Event<NoData>& event, Target* self, void (Base::*function)()) {
    qx_eventManager->addEventListener(event, self, function);
  }
  template <class Payload>
  void removeListener(const Event<Payload>& event) {
    if (qx_eventManager) qx_eventManager->removeListenerWithEvent(this, event);
  }
  // Event-bus and server-message listeners alike.
  void removeAllListener() { releaseListeners(); }

  // A red outline of the content size, for the development of screens.
  void showRect();

 protected:
  // A class that redefines this calls the base version last.
  void onExit() override { removeAllListener(); }
};

// The names that screens are declared against.
using MMEventNode = MMNode;
using MMWidget = MMNode;

}  // namespace zaro
