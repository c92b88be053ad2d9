// Counts the scenes and layers on the display by their names, as the hooker tells of them, and knows the scene stack.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/node.h"
#include "qx/event_target.h"

namespace zaro {

class SceneMonitor : public EventTarget {
 public:
  SceneMonitor();  // needs QXCCSUIHooker and qx_sceneManager

  const std::map<std::string, int>& scenes() const { return sceneStack_; }
  const std::map<std::string, int>& layers() const { return layerStack_; }
  // The layers of this name that keep touches from what lies below.
  int swallowing(const std::string& layer) const;
  const std::vector<std::string>& stack() const { return stack_; }  // the bottom scene first

 private:
  std::map<std::string, int> sceneStack_, layerStack_, layerSwallow_;
  std::vector<std::string> stack_;
};

extern SceneMonitor* QXCCSSceneMonitor;

}  // namespace zaro
