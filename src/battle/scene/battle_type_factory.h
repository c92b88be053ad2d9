// The kind of battle that a fight's type stands for.
#pragma once
#include <memory>

#include "model/fight_data.h"

namespace zaro {

class BattleFactoryBase;

// Null for a type that no battle has.
std::unique_ptr<BattleFactoryBase> createFactoryByType(const FightInput& fight);

}  // namespace zaro
