// Whom a stage's story brings into the fight. Client and server read it here, since the fight is another one without
// them.
#pragma once
#include <nlohmann/json_fwd.hpp>

#include "fights/wave_fight.h"

namespace zaro {

// Whom one command names: an angel, or anybody else. Only angels and heroes can join the fight.
FightGuest guestOf(const nlohmann::json& command);
bool canJoin(const nlohmann::json& command);
// Of a whole section, in the order in which they come.
std::vector<FightGuest> guestsOf(const nlohmann::json& commands);

}  // namespace zaro
