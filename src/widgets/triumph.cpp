/*
 * Adds two additively blended wheels of rays and a particle system to the parent, all at the same
 * depth, the wide wheel first.
 */
#include "widgets/triumph.h"

#include "engine/action.h"
#include "engine/particles.h"
#include "services/game_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

void addTriumph(Node& parent, Vec2 at, int z) {
  for (bool wide : {true, false}) {
    auto rays = createSprite(g_load_ui + "battle_win_sunshine.png", at.x, at.y);
    rays->setAdditive(true);
    rays->setScale(wide ? 2.4f : 1);
    if (wide) rays->setColor({150, 96, 44});
    rays->runAction(act::repeatForever(wide ? act::rotateBy(40, -360) : act::rotateBy(12, 360)));
    parent.addChild(rays, z);
  }
  auto embers = make<ParticleSystem>("assets/particles/triumph.json");
  // The embers ignore the given point and start from the screen's centre.
  embers->setPosition(g_gameManager->screenCenter());
  parent.addChild(embers, z);
}

}  // namespace zaro
