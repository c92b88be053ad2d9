// Christmas's snow, which falls through the whole window.
#pragma once
#include "engine/particles.h"
#include "services/game_manager.h"

namespace zaro {

inline Ref<ParticleSystem> createSnow(const std::string& kind) {
  auto snow = make<ParticleSystem>("assets/particles/" + kind + ".json");
  snow->setPosition(g_gameManager->winSize.width / 2, g_gameManager->winSize.height);
  return snow;
}

}  // namespace zaro
