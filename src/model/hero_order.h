// The order in which lists show the heroes, and the hero screen steps through them.
#pragma once
#include <vector>

#include "model/role_data.h"

namespace zaro {

std::vector<Ref<ClientHero>> heroesInOrder();  // the player's own, the highest level first

struct MissingHero {
  Row info, npc;                  // its hero_info row, and its looks
  int64_t owned = 0, needed = 0;  // soul stones
  bool callable() const { return owned >= needed; }
};
MissingHero missingHero(int entry);
std::vector<MissingHero> missingHeroes();  // the nearest to being summoned first

}  // namespace zaro
