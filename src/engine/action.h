// Actions change a node over time: node->runAction(act::sequence({act::moveTo(0.3f, {10, 20}), act::call(done)})).
// An action object runs once, on one node; make a new one for the next run.
#pragma once
#include <functional>
#include <initializer_list>
#include <vector>

#include "base/ref.h"
#include "engine/geometry.h"

namespace zaro {

class Node;

// Marks an action, to find or stop it on its node. Tags are told apart by their address, so each stands outside
// functions:
//   constexpr ActionTag kGlide;
struct ActionTag {};

class Action : public RefCounted {
 public:
  Ref<Action> setTag(const ActionTag& tag) {
    tag_ = &tag;
    return this;
  }
  bool isDone() const { return done_; }

  // Called once before the first advance; again when a repetition starts over.
  virtual void start(Node& node) = 0;
  // Moves on by so many seconds. Gives the time it didn't need, or a negative number while it still runs.
  virtual float advance(Node& node, float seconds) = 0;

 private:
  friend class Node;
  const ActionTag* tag_ = nullptr;
  bool started_ = false;
  bool done_ = false;
};

enum class Ease {
  SineIn,
  SineOut,
  SineInOut,
  QuadIn,
  QuadOut,
  ExpoIn,
  ExpoOut,
  ExpoInOut,
  BackIn,
  BackOut,
  BackInOut,
  ElasticOut,
  BounceOut,
};

namespace act {

using ActionList = std::vector<Ref<Action>>;

Ref<Action> moveTo(float seconds, Vec2 to);
Ref<Action> moveBy(float seconds, Vec2 by);
Ref<Action> jumpBy(float seconds, Vec2 by, float height, int jumps);
Ref<Action> bezierTo(float seconds, Vec2 control1, Vec2 control2, Vec2 end);
Ref<Action> scaleTo(float seconds, float scale);
Ref<Action> scaleTo(float seconds, float x, float y);
Ref<Action> rotateTo(float seconds, float degrees);
Ref<Action> rotateBy(float seconds, float degrees);
Ref<Action> fadeTo(float seconds, float opacity);
Ref<Action> fadeIn(float seconds);
Ref<Action> fadeOut(float seconds);
Ref<Action> tintTo(float seconds, Color color);
Ref<Action> blink(float seconds, int times);
// Anything else that follows a value: called with 0 to 1.
Ref<Action> follow(float seconds, std::function<void(float part)> update);

Ref<Action> delay(float seconds);
Ref<Action> call(std::function<void()> function);
Ref<Action> place(Vec2 position);
Ref<Action> show();
Ref<Action> hide();
Ref<Action> removeSelf();

Ref<Action> sequence(ActionList actions);
Ref<Action> spawn(ActionList actions);  // side by side
Ref<Action> repeat(int times, Ref<Action> action);
Ref<Action> repeatForever(Ref<Action> action);
Ref<Action> ease(Ease ease, Ref<Action> action);
Ref<Action> easeIn(float rate, Ref<Action> action);
Ref<Action> easeOut(float rate, Ref<Action> action);
Ref<Action> easeInOut(float rate, Ref<Action> action);

}  // namespace act

float eased(Ease ease, float part);

}  // namespace zaro
