#pragma once

namespace zaro {

inline constexpr char BATTLE_TEST_UI[] = "BattleTestUI";

struct BattleTestOpen {
  bool isLoopFight = false;  // shows one record after the other
};

}  // namespace zaro
