#pragma once

namespace zaro {

struct BattleTestOpen {
  bool isLoopFight = false;  // shows one record after the other
};

}  // namespace zaro
