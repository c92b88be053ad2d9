/*
 * Lets light move around a button, either as one looping effect scaled to its width or as
 * particles that follow a path. Each shape hands begin() a function from a part of the way to a
 * place around the node's origin, and play() has the follow action ask it again and again.
 */
#include "widgets/button_glow.h"

#include <cmath>

#include "engine/action.h"
#include "engine/particles.h"
#include "widgets/armature_box.h"

namespace zaro {

Ref<Node> addGlow(Node& button) {
  constexpr float kFits = 68;  // the width of a button that the effect surrounds as it is
  auto glow = createEffect("upstar_btn_effect");
  glow->setPosition(button.width() / 2, button.height() / 2);
  // Only the width counts: a button 136 wide gets the effect at scale 2, however high it is.
  glow->setScale(button.width() / kFits);
  glow->playAnimation("effect", true);
  button.addChild(glow);
  return glow;
}

void RunningSparks::begin(const std::string& particles, float cycleTime, std::function<Vec2(float)> path) {
  path_ = std::move(path);
  cycleTime_ = cycleTime;
  sparks_ = make<ParticleSystem>(particles);
  addChild(sparks_);
  play();
}

void RunningSparks::play() {
  setVisible(true);
  // Without this a second play() would leave two rounds running, both moving the same sparks.
  stopAllActions();
  runAction(act::repeatForever(act::follow(cycleTime_, [this](float part) { sparks_->setPosition(path_(part)); })));
}

void RunningSparks::stop() {
  stopAllActions();
  setVisible(false);
}

static Vec2 onCircle(float radius, float turns) {
  float angle = turns * 2 * float(M_PI);
  return {radius * std::cos(angle), radius * std::sin(angle)};
}

void EffectCircle::ctor(const std::string& particles, float radius, float cycleTime) {
  begin(particles, cycleTime, [radius](float part) { return onCircle(radius, part); });
}

void EffectRect::ctor(const std::string& particles, Size button, float cycleTime) {
  float radius = button.height / 2, straight = button.width - button.height, end = float(M_PI) * radius;
  begin(particles, cycleTime, [=](float part) {
    // The outline is two equal halves, the lower one with both signs turned. For a button of 200 x
    // 100, straight is 100 and end about 157; part 0.5 starts the second half with way 0, at (50,
    // -50).
    float way = part * 2 * (straight + end), side = way < straight + end ? 1 : -1;
    if (side < 0) way -= straight + end;
    // Along the top to the right and round that end, then the same below.
    if (way < straight) return Vec2{side * (way - straight / 2), side * radius};
    // The angle falls by half a turn along each end, so the sparks run clockwise: from 0.25, the
    // top, to -0.25 on the right, and from 0.75, the bottom, to 0.25 on the left.
    return Vec2{side * straight / 2, 0} + onCircle(radius, (side > 0 ? 0.25f : 0.75f) - (way - straight) / end / 2);
  });
}

}  // namespace zaro
