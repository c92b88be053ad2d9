// Many small pictures that fly and fade: snow, sparks, dust. Read from a JSON file (see docs/engine.md).
#pragma once
#include <memory>
#include <random>

#include "engine/node.h"
#include "engine/texture.h"

namespace zaro {

class ParticleSystem : public Node {
 public:
  void ctor(const std::string& file);
  bool isGood() const { return config_ != nullptr; }

 protected:
  void onEnter() override { scheduleUpdate(); }
  void update(float seconds) override;
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  struct Config;
  struct Particle {
    Vec2 position, speed;
    float age, life, size, turn, spin;
  };
  void emit();

  std::shared_ptr<const Config> config_;
  Ref<Texture> texture_;
  std::vector<Particle> particles_;
  static inline std::minstd_rand random_;  // of all, so that no two are alike
  float elapsed_ = 0, owed_ = 0;
  bool emitting_ = true;
};

}  // namespace zaro
