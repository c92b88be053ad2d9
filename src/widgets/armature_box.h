// An animated figure or effect that stands in the scene at once and shows itself as soon as its data have come.
//
//   auto glow = createEffect("upstar_btn_effect");   // docs/engine.md tells where they lie
//   glow->playAnimation("effect", true);
#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/armature.h"

namespace zaro {

class MMArmatureBox : public Armature {
 public:
  void ctor(const std::string& path = "");

  void playAnimation(const std::string& action, bool loop = false);
  void playAnimationAtEnd(const std::string& action);  // more than three times as fast; then it rests at the end
  // Called each time the action has run through. One handler an action.
  void registerMovementEvent(const std::string& action, std::function<void()> handler);
  void pauseAnimation() { stop(); }
  void resumeAnimation() { resume(); }

  // Walks there, facing the way, and stands idle then.
  void moveTo(Vec2 to, float seconds, std::function<void()> arrived = {});

 private:
  std::map<std::string, std::function<void()>> handlers_;
};

Ref<MMArmatureBox> createArmature(const std::string& path);  // below assets/: "avt/hero1/100000"
Ref<MMArmatureBox> createEffect(const std::string& name);
// Plays it once; then it removes itself.
Ref<MMArmatureBox> playEffect(Node& parent, const std::string& name, const std::string& action, Vec2 position,
                              int z = 0);

}  // namespace zaro
