// What a won fight of the angel trial is worth.
#pragma once
#include <string>

#include "tables/row.h"

namespace zaro {

// Points before stars and the player's level count, and stars. Difficulties: 0 easy, 1 normal, 2 hard.
struct TrialWorth {
  TrialWorth(const Row& floor, int difficulty) {
    constexpr const char* names[] = {"easy", "normal", "hard"};
    std::string name = names[difficulty < 0 || difficulty > 2 ? 0 : difficulty];
    points = int(floor.integer(name + "_battle_point"));
    stars = int(floor.integer(name + "_battle_star"));
  }
  static double levelRate(int playerLevel) { return 1 + playerLevel / 80.0; }

  int points, stars;
};

}  // namespace zaro
