/*
 * Keeps a stack of scenes of which the last is entered and drawn, with the top node above it. Each
 * change goes through leave() for the old scene and show() for the new one. Nodes taken off are
 * held in a list until endFrame(), so code still running inside them doesn't lose them halfway.
 */
#include "engine/director.h"

#include "engine/engine.h"
#include "engine/renderer.h"
#include "engine/touch.h"

namespace zaro {

static std::vector<Ref<Node>>& leaving() {
  static std::vector<Ref<Node>> nodes;
  return nodes;
}

void keepUntilFrameEnd(const Ref<Node>& node) { leaving().push_back(node); }

void Scene::ctor() { setContentSize(engine().designSize()); }

Director::Director() : top_(make<Node>()) { top_->enter(); }
Director::~Director() { clear(); }

void Director::clear() {
  while (!scenes_.empty()) popScene();
  top_->removeAllChildren();
  surroundings_ = nullptr;
  endFrame();
}

void Director::leave(const Ref<Scene>& scene, bool cleanup) {
  keepUntilFrameEnd(scene);
  // A scene that waits beneath another has already exited, so it must not exit twice.
  if (scene->isRunning()) {
    scene->onExitTransitionStart();
    scene->exit();
  }
  if (cleanup) scene->cleanup();
}

void Director::show(const Ref<Scene>& scene) {
  scene->enter();
  scene->onEnterTransitionFinish();
}

void Director::replaceScene(const Ref<Scene>& scene) {
  if (!scene || scene.get() == runningScene()) return;
  if (!scenes_.empty()) {
    // This reference keeps the scene alive once it is off the stack.
    Ref<Scene> old = scenes_.back();
    scenes_.pop_back();
    leave(old, true);
  }
  scenes_.push_back(scene);
  show(scene);
}

void Director::pushScene(const Ref<Scene>& scene) {
  if (!scene) return;
  if (!scenes_.empty()) leave(scenes_.back(), false);
  scenes_.push_back(scene);
  show(scene);
}

void Director::popScene() {
  if (scenes_.empty()) return;
  Ref<Scene> old = scenes_.back();
  scenes_.pop_back();
  leave(old, true);
  if (!scenes_.empty()) show(scenes_.back());
}

void Director::popToLevel(size_t level) {
  // Scenes under the running one are removed without being shown. With four scenes and level 1,
  // the third and second go first, then popScene() uncovers the lowest. Level 0 counts as 1.
  while (scenes_.size() > std::max<size_t>(level, 1) + 1) {
    Ref<Scene> below = scenes_[scenes_.size() - 2];
    scenes_.erase(scenes_.end() - 2);
    leave(below, true);
  }
  if (scenes_.size() > std::max<size_t>(level, 1)) popScene();
}

void Director::pressBackKey() {
  if (backKey_) backKey_();
}

void Director::pressMenuKey() {
  if (menuKey_) menuKey_();
}

void Director::draw(Renderer& renderer) {
  DrawState state;
  if (Scene* scene = runningScene()) scene->visit(renderer, state);
  top_->visit(renderer, state);
  Size window = engine().windowSize(), design = engine().designSize();
  // A window less than one unit larger than the design has nothing beside it worth drawing.
  if (!surroundings_ || (window.width < design.width + 1 && window.height < design.height + 1)) return;
  float scale = engine().pixelScale();
  renderer.lookAt(window, {0, 0, window.width * scale, window.height * scale});
  surroundings_->visit(renderer, state);
}

// The list is swapped for an empty one before its nodes are let go, so nodes added meanwhile land
// in the new list and get a round of their own.
void Director::endFrame() {
  engine().touches().tellGone();
  // Letting go may take further nodes off the display.
  while (!leaving().empty()) std::exchange(leaving(), {}).clear();
}

}  // namespace zaro
