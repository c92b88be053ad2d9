// What a feature offers to the rest of the game. src/features/<room>/ fills it in one function, found by the build:
//
//   void registerArena(FeatureRegistry& it) {     // src/features/arena/feature.cpp
//     it.screen<ArenaUI>(UI_ARENA_UI);
//     it.scene<...>(...);
//     it.onLogout([] { ... });
//   }
#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/ref.h"
#include "shell/base_ui.h"
#include "shell/basic_scene.h"

namespace zaro {

class FeatureRegistry {
 public:
  template <class Screen>
  void screen(const std::string& name) {
    screens_[name] = [](const OpenArgs& data) -> Ref<BaseUI> { return make<Screen>(data); };
  }
  template <class SceneClass>
  void scene(const std::string& name) {
    scenes_[name] = []() -> Ref<BasicScene> { return make<SceneClass>(); };
  }
  void onLogout(std::function<void()> clear) { logout_.push_back(std::move(clear)); }

  Ref<BaseUI> makeScreen(const std::string& name, const OpenArgs& data) const;  // null for an unknown name
  Ref<BasicScene> makeScene(const std::string& name) const;
  std::vector<std::string> screenNames() const;
  void logout() const;

 private:
  std::map<std::string, std::function<Ref<BaseUI>(const OpenArgs&)>> screens_;
  std::map<std::string, std::function<Ref<BasicScene>()>> scenes_;
  std::vector<std::function<void()>> logout_;
};

extern FeatureRegistry* g_features;

// Calls the registering function of every room in src/features/ (written by the build).
void registerFeatures(FeatureRegistry& it);

}  // namespace zaro
