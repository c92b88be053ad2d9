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
  using Progress = std::function<void(float percent, const std::string& text)>;
  void initByData(const OpenArgs& data, std::function<void()> onComplete, Progress onProgress = {});

  virtual bool showsMainScreen() const { return true; }   // the main screen's bars lie over this scene
  virtual bool opensWithClouds() const { return false; }  // instead of coming out of the dusk
  // The middle of the strip that announcements run through, and its size.
  struct AnnouncementPlace {
    Vec2 middle;
    float scale = 1;
  };
  virtual AnnouncementPlace announcementPlace() const;
  virtual void onLogOut() { releaseListeners(); }
  virtual void onClearRoleAll() {}

 protected:
  // Builds the scene. Calls onInitComplete when all is there.
  virtual void init(const OpenArgs& /*data*/) { onInitComplete(); }
  void onInitComplete();
  // For one that loads in steps: the player sees how far it is.
  void onInitProgress(float percent, const std::string& text = "");
  void onExit() override { releaseListeners(); }

 private:
  std::function<void()> complete_;
  Progress progress_;
};

}  // namespace zaro
