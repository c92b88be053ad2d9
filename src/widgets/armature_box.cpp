/*
 * Plays a figure's or an effect's animations by name and calls a handler when one completes. The
 * handlers are kept by action name and looked up by a single completion callback; walking and
 * one-off effects build on this.
 */
#include "widgets/armature_box.h"

#include "engine/action.h"
#include "services/kinds.h"
#include "widgets/gui_creator.h"

namespace zaro {

// Marks the walk among the node's actions, so that a new walk ends the old one and leaves the
// others running.
static constexpr ActionTag kWalk;

void MMArmatureBox::ctor(const std::string& path) {
  setTouchRect({-35, 0, 70, 150});  // a figure standing on its feet
  onComplete([this](const std::string& action) {
    auto found = handlers_.find(action);
    if (found == handlers_.end()) return;
    // Copied before the call, since a handler may replace its own entry or remove this node, and
    // the map with it.
    auto handler = found->second;
    handler();
  });
  if (!path.empty()) load(path);
}

void MMArmatureBox::playAnimation(const std::string& action, bool loop) {
  play(action, loop ? Loop::AsStored : Loop::Once);
}

// Rushes to the last frame and stays there: at 10/3 of the speed, one second takes 0.3. This takes
// over the action's handler.
void MMArmatureBox::playAnimationAtEnd(const std::string& action) {
  registerMovementEvent(action, [this] {
    stop();
    setTimeScale(1);
  });
  setTimeScale(10 / 3.f);
  playAnimation(action);
}

void MMArmatureBox::registerMovementEvent(const std::string& action, std::function<void()> handler) {
  handlers_[action] = std::move(handler);
}

void MMArmatureBox::moveTo(Vec2 to, float seconds, std::function<void()> arrived) {
  stopActionByTag(kWalk);
  playAnimation(ActionType::MOVE, true);
  // Only the sign changes, so the size stays; a purely vertical walk keeps the facing.
  if (to.x != x()) setScaleX(to.x < x() ? -std::abs(scaleX()) : std::abs(scaleX()));
  auto end = [this, arrived = std::move(arrived)] {
    playAnimation(ActionType::IDLE, true);
    if (arrived) arrived();
  };
  runAction(act::sequence({act::moveTo(seconds, to), act::call(end)}))->setTag(kWalk);
}

Ref<MMArmatureBox> createArmature(const std::string& path) { return make<MMArmatureBox>(g_load_assets + path); }
Ref<MMArmatureBox> createEffect(const std::string& name) { return createArmature("effect/" + name); }

Ref<MMArmatureBox> playEffect(Node& parent, const std::string& name, const std::string& action, Vec2 position, int z) {
  auto effect = createEffect(name);
  effect->setPosition(position);
  // A plain pointer, as the node holds this handler and a Ref would keep it alive.
  effect->registerMovementEvent(action, [node = effect.get()] { node->removeFromParent(); });
  effect->playAnimation(action);
  parent.addChild(effect, z);
  return effect;
}

}  // namespace zaro
