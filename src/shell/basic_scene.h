// The base of the game's scenes. The shell makes one by name, shows it, and then calls initByData.
#pragma once
#include <functional>

#include "engine/director.h"
#include "qx/event_manager.h"
#include "shell/open_args.h"

namespace zaro {

class BasicScene : public Scene, public EventTarget {
 public:
  void ctor() { Scene::ctor(); }
  void initByData(const OpenArgs& data, std::function<void()> onComplete);

  virtual bool showsMainScreen() const { return true; }  // the main screen's bars lie over this scene
  virtual void onLogOut() { releaseListeners(); }
  virtual void onClearRoleAll() {}

 protected:
  // Builds the scene. Calls onInitComplete when all is there.
  virtual void init(const OpenArgs& /*data*/) { onInitComplete(); }
  void onInitComplete();
  void onExit() override { releaseListeners(); }

 private:
  std::function<void()> complete_;
};

}  // namespace zaro
