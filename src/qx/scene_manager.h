// Changes scenes, and tells those who ask for it which scenes there are after every change, whoever made it.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/director.h"
#include "engine/scheduler.h"
#include "qx/event_target.h"

namespace zaro {

class SceneManager {
 public:
  SceneManager();
  ~SceneManager();

  // A new scene may fade in.
  void replaceScene(const Ref<Scene>& scene, float fadeSeconds = 0);
  void pushScene(const Ref<Scene>& scene, float fadeSeconds = 0);
  void popScene();
  void popToSceneStackLevel(int level);  // keeps so many scenes, one at least
  void popToRootScene() { popToSceneStackLevel(1); }
  void popToRootAndReplaceScene(const Ref<Scene>& scene);
  Scene* getCurScene() const;

  // Told with the next frame, and then a frame after each change: the names of all scenes from the bottom up. One
  // handler each.
  using Handler = std::function<void(const std::vector<std::string>& scenes)>;
  void hookerSceneChange(EventTarget* who, Handler handler);
  void unhookerSceneChange(EventTarget* who);

 private:
  void look();

  struct Hooker {
    EventTarget* who;
    Handler handler;
  };
  std::vector<Hooker> handlers_;
  std::vector<Weak<Scene>> known_;
  Timer look_;  // only while somebody listens
};

extern SceneManager* qx_sceneManager;

}  // namespace zaro
