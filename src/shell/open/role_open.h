// The hero screen.
#pragma once
#include "model/client_hero.h"

namespace zaro {

struct RoleOpen {
  Ref<ClientHero> hero{};  // none: the player's first; another player's (`cannot`) is only shown
  int tab = 1;             // 1 equipment, 2 skills, 3 attributes
};

}  // namespace zaro
