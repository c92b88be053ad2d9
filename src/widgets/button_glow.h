// The light around a button that has something to give.
#pragma once
#include <functional>
#include <string>

#include "engine/node.h"

namespace zaro {

Ref<Node> addGlow(Node& button);  // as large as the button; the result can be hidden

// Sparks that run round and round, from the start on. They are particles of a file (engine/particles.h).
class RunningSparks : public Node {
 public:
  void play();
  void stop();

 protected:
  // `path`: the place after a part of the way, 0 to 1.
  void begin(const std::string& particles, float cycleTime, std::function<Vec2(float part)> path);

 private:
  std::function<Vec2(float)> path_;
  Ref<Node> sparks_;
  float cycleTime_ = 1;
};

class EffectCircle : public RunningSparks {
 public:
  void ctor(const std::string& particles, float radius, float cycleTime = 1);
};

// Round a button, whose ends are half circles.
class EffectRect : public RunningSparks {
 public:
  void ctor(const std::string& particles, Size button, float cycleTime = 1);
};

}  // namespace zaro
