/*
 * Hands scene changes to the engine's director and reports the resulting stack to those who hooked
 * in. The reports don't come from the change methods: while there is a handler, a timer compares
 * the director's stack with the one last seen and passes on the class names when they differ. That
 * is why changes made directly on the director are noticed too. A target that lets its listeners
 * go is unhooked through the release hook set up in the constructor.
 */
#include "qx/scene_manager.h"

#include <algorithm>

#include "base/log.h"
#include "engine/action.h"
#include "engine/engine.h"
#include "engine/find.h"
#include "qx/release_hook.h"

namespace zaro {

SceneManager* qx_sceneManager = nullptr;

SceneManager::SceneManager() { dropWithTarget<qx_sceneManager, &SceneManager::unhookerSceneChange>(); }
SceneManager::~SceneManager() = default;

static bool isGood(const Ref<Scene>& scene, const char* where) {
  if (!scene) logError("wrong |scene| param in function SceneManager:%s", where);
  return bool(scene);
}

// Runs before the director gets the scene, so that it doesn't show at full opacity first.
static void fade(Scene& scene, float seconds) {
  if (seconds <= 0) return;
  scene.setOpacity(0);
  scene.runAction(act::fadeIn(seconds));
}

void SceneManager::replaceScene(const Ref<Scene>& scene, float fadeSeconds) {
  if (!isGood(scene, "replaceScene")) return;
  fade(*scene, fadeSeconds);
  engine().director().replaceScene(scene);
}

void SceneManager::pushScene(const Ref<Scene>& scene, float fadeSeconds) {
  if (!isGood(scene, "pushScene")) return;
  fade(*scene, fadeSeconds);
  engine().director().pushScene(scene);
}

void SceneManager::popScene() { engine().director().popScene(); }

void SceneManager::popToSceneStackLevel(int level) {
  if (level < 1) return logError("Error in popToSceneStackLevel, wrong level!");
  engine().director().popToLevel(size_t(level));
}

void SceneManager::popToRootAndReplaceScene(const Ref<Scene>& scene) {
  // Checked before the pop, or the stack would already be down to its root when replaceScene
  // refused.
  if (!scene) return;
  popToRootScene();
  replaceScene(scene);
}

Scene* SceneManager::getCurScene() const { return engine().director().runningScene(); }

void SceneManager::hookerSceneChange(EventTarget* who, Handler handler) {
  // A second handler for the same target is dropped and the first stays; to change it, unhook
  // first.
  if (!handler || std::any_of(handlers_.begin(), handlers_.end(), [&](auto& entry) { return entry.who == who; }))
    return;
  who->markListening();
  handlers_.push_back({who, std::move(handler)});
  if (!look_.isActive()) {
    // An emptied list differs from any stack with a scene in it, so the first look reports the
    // present scenes.
    known_.clear();
    look_ = engine().scheduler().every(0, [this] { look(); });
  }
}

void SceneManager::unhookerSceneChange(EventTarget* who) {
  std::erase_if(handlers_, [&](auto& entry) { return entry.who == who; });
  if (handlers_.empty()) look_.cancel();
}

void SceneManager::look() {
  auto& now = engine().director().scenes();
  if (std::equal(now.begin(), now.end(), known_.begin(), known_.end(),
                 [](auto& scene, auto& known) { return scene == known.get(); }))
    return;
  // The references are weak, so watching doesn't keep a removed scene alive.
  known_.assign(now.begin(), now.end());
  std::vector<std::string> names;
  for (auto& scene : now) names.push_back(className(*scene));
  // Goes through a copy, since a handler may hook or unhook others and so change handlers_ during
  // the loop.
  for (auto& hooker : std::vector(handlers_)) {
    bool still = std::any_of(handlers_.begin(), handlers_.end(), [&](auto& entry) { return entry.who == hooker.who; });
    if (still) hooker.handler(names);  // an earlier one may have sent it away
  }
}

}  // namespace zaro
