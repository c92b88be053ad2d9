// Whose turn it is: the order in which units act, and the choice of the next one in each tick.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "sim/battle_op.h"
#include "sim/battle_unit.h"

namespace zaro {

// The units in the order they act: angels before heroes, heroes by agility, angels by level and star; on equal terms
// who came first.
class BattleGroup {
 public:
  std::vector<BattleUnit*> list;

  bool join(BattleUnit& unit);
  bool leave(BattleUnit& unit);
  bool arrange(BattleUnit& unit);  // after its agility changed
};

class BattleRound {
 public:
  struct Turn {
    BattleUnit* unit = nullptr;
    const BattleSpellInfo* spell = nullptr;
  };

  explicit BattleRound(Battle& battle) : battle_(battle) {}

  int round = 1;
  Turn Current();  // no unit: the round is over
  int currentLocalMode();
  bool available(const BattleSpellInfo& spell, BattleUnit& unit) const;

  void setCommands(std::vector<uint32_t> commands) { commander_ = BattleCommander(std::move(commands)); }
  void manualSi(const BattleUnit& unit, const BattleSpellInfo& spell);
  bool hasManualSi(const BattleUnit& unit) const;
  void changeAuto(bool isAuto) { isAuto_ = isAuto; }
  void endReplay(std::string reason);

 private:
  Turn nextInOrder() const;
  bool byHand(const BattleUnit& unit, const BattleSpellInfo& spell) const;
  Turn currentOfPreOp(const BattleOp& op);
  const BattleOp* due(int flag);
  Turn takeManual();

  Battle& battle_;
  BattleCommander commander_;
  struct Wish {
    const BattleUnit* unit;
    const BattleSpellInfo* spell;
  };
  std::vector<Wish> clientList_;  // casts that the player asked for, oldest first
  std::optional<bool> isAuto_;    // the player's switch, until the next tick takes it
};

}  // namespace zaro
