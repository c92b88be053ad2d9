// The game's own screens and scenes don't report themselves, so they are looked for in every frame: the hooker hears of
// them, and the object monitor sees whether they go when they are closed.
#pragma once
#include <string>
#include <vector>

#include "engine/node.h"
#include "engine/scheduler.h"
#include "qx/event_target.h"

namespace zaro {

class DisplayWatch {
 public:
  DisplayWatch();  // needs QXCCSUIHooker and g_GameMonitor

 private:
  struct Shown {
    std::string name;
    Ref<Node> node;
    bool isScene;
  };
  static std::vector<Shown> shownNow();
  void look();

  std::vector<Shown> shown_;
  Timer look_;
};

extern DisplayWatch* g_displayWatch;

// The progress points that features report: each feature that opens is one. They are read in the log under "check";
// nothing is kept, and nothing is sent.
class SystemCheckPointManager : public EventTarget {
 public:
  SystemCheckPointManager();
  void addCheckPoint(const int& refer);
};

extern SystemCheckPointManager* g_sysCheckPointManager;

}  // namespace zaro
