// One of the player's heroes in a list: portrait, name, vocation, level, power, and how far it is equipped. It lies
// over the list's own ground, 445 x 178.
#pragma once
#include "widgets/portrait.h"

namespace zaro {

class HeroCell : public MMNode {
 public:
  static constexpr Size kSize{445, 178};
  void ctor(const ClientHero& hero);

 private:
  void addMark(EquipState state, int item, Vec2 at);
};

// The left half of such a cell, for heroes that the player lacks as well: grey ones are out of reach.
void addHeroFace(Node& cell, const HeroFace& face, const Row& npc, bool own, bool grey = false);

}  // namespace zaro
