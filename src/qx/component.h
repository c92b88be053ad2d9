// Behaviour that can be put on any node without a class for the node itself:
//
//   class Blinking : public ComponentBase { void onComponentUpdate(float seconds) override { ... } };
//   node->addChild(make<Blinking>("blinking"));
#pragma once
#include "engine/node.h"

namespace zaro {

class ComponentBase : public Node {
 public:
  void ctor(const std::string& name) { setName(name); }
  // Until this is called, and again after its node has left the display, the component hears nothing.
  void init() {
    listens_ = true;
    scheduleUpdate();
  }

 protected:
  virtual void onComponentEnter() {}
  virtual void onComponentExit() {}
  virtual void onComponentUpdate(float /*seconds*/) {}

 private:
  void onEnter() final {
    if (listens_) onComponentEnter();
  }
  void onExit() final {
    if (std::exchange(listens_, false)) onComponentExit();
  }
  void update(float seconds) final {
    if (listens_) onComponentUpdate(seconds);
  }

  bool listens_ = false;
};

}  // namespace zaro
