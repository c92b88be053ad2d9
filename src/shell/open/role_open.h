// The hero screen.
#pragma once
#include <vector>

#include "model/client_hero.h"

namespace zaro {

inline constexpr int HERO_SKILL_TYPE = 10050;
inline constexpr int Hero_Big_Card = 20030;

inline constexpr char ROLE_LIST[] = "RoleListUI";
inline constexpr char UI_ROLE[] = "RoleUI";

struct RoleOpen {
  Ref<ClientHero> hero{};    // none: the player's first; another player's (`cannot`) is only shown
  int tab = 1;               // 1 equipment, 2 skills, 3 attributes
  std::vector<int> order{};  // of the heroes that the arrows lead to; none: the strongest first
};

}  // namespace zaro
