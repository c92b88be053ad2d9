/*
 * Finds screens and scenes by name among the registered factories, and carries a scene's callback
 * from the start of its loading to the end. An unknown name is logged and gives null, which
 * callers must expect.
 */
#include "shell/basic_scene.h"
#include "shell/feature_registry.h"
#include "shell/system_event_manager.h"

#include "base/log.h"
#include "shell/base_ui.h"

namespace zaro {

SystemEventManager* g_systemEventManager = nullptr;
FeatureRegistry* g_features = nullptr;

void SystemEventManager::closeUI(BaseUI* screen) const { openUI("", screen ? OpenArgs(screen) : OpenArgs()); }

void BasicScene::initByData(const OpenArgs& data, std::function<void()> onComplete) {
  // Stored before init, which may finish within the call.
  complete_ = std::move(onComplete);
  init(data);
}

void BasicScene::onInitComplete() {
  // Emptied before it is called, so a second onInitComplete does nothing.
  if (auto complete = std::exchange(complete_, {})) complete();
}

Ref<BaseUI> FeatureRegistry::makeScreen(const std::string& name, const OpenArgs& data) const {
  auto found = screens_.find(name);
  if (found != screens_.end()) return found->second(data);
  logError("no screen %s", name.c_str());
  return nullptr;
}

Ref<BasicScene> FeatureRegistry::makeScene(const std::string& name) const {
  auto found = scenes_.find(name);
  if (found != scenes_.end()) return found->second();
  logError("no scene %s", name.c_str());
  return nullptr;
}

std::vector<std::string> FeatureRegistry::screenNames() const {
  std::vector<std::string> names;
  for (auto& [name, factory] : screens_) names.push_back(name);
  return names;
}

void FeatureRegistry::logout() const {
  for (auto& clear : logout_) clear();
}

}  // namespace zaro
