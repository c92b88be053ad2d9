// Lets observers follow layers and scenes as they enter and leave the display: those over layout files, and whatever
// else reports itself here. Only a development build has one.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/node.h"
#include "qx/event_target.h"

namespace zaro {

class CCSUIHooker {
 public:
  CCSUIHooker();
  ~CCSUIHooker();

  using Hooker = std::function<void(const std::string& name, bool enters, Node& node)>;
  void hookerSceneWithName(const std::string& name, EventTarget* target, Hooker hooker);
  void hookerLayerWithName(const std::string& name, EventTarget* target, Hooker hooker);
  void hookerScene(EventTarget* target, Hooker hooker) { hookerSceneWithName("", target, std::move(hooker)); }  // every
  void hookerLayer(EventTarget* target, Hooker hooker) { hookerLayerWithName("", target, std::move(hooker)); }
  void unHookerWithSceneName(const std::string& name);
  void unHookerWithLayerName(const std::string& name);
  void unHookerWithTarget(EventTarget* target);  // happens by itself when the target lets its listeners go

  void hitSceneHooker(const std::string& name, bool enters, Node& scene) { hit(scenes_, name, enters, scene); }
  void hitLayerHooker(const std::string& name, bool enters, Node& layer) { hit(layers_, name, enters, layer); }

 private:
  struct Entry {
    std::string name;  // "" for all
    EventTarget* target;
    Hooker call;
    uint64_t number;
  };
  using Entries = std::vector<Entry>;
  void add(Entries& entries, const std::string& name, EventTarget* target, Hooker hooker);
  void hit(const Entries& entries, const std::string& name, bool enters, Node& node);

  Entries scenes_, layers_;
  uint64_t last_ = 0;
};

extern CCSUIHooker* QXCCSUIHooker;

}  // namespace zaro
