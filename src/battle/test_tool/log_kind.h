// A recorded fight as it is computed here, whatever its record says. Disagreements are noted.
#pragma once
#include "battle/scene/team_kinds.h"

namespace zaro {

class BattleFactoryLog : public BattleFactoryArena {
 public:
  using BattleFactoryArena::BattleFactoryArena;
  std::pair<bool, int> fixResult(bool win, int score) override;
};

}  // namespace zaro
