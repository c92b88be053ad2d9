// What players decided in a battle, as 32-bit words: sent with a fight's result, and played again from its record.
#pragma once
#include <cstdint>
#include <vector>

#include "sim/battle_define.h"

namespace zaro {

class BattleUnit;
struct BattleSpellInfo;

// Bit 31: 0 a spell, 1 a change of the local mode. Bits 24 to 26: spell slot - 1. Bits 16 to 23: the unit's guid, or
// the new mode. Bits 0 to 15: the tick.
struct BattleOp {
  static constexpr int kHighestGuid = 255;
  uint32_t code = 0;

  int Flag() const { return int(code >> 31); }
  int Spell() const { return int(code >> 24 & 7) + 1; }
  int GUID() const { return int(code >> 16 & 255); }
  int LocalMode() const { return GUID(); }
  int Tick() const { return int(code & 65535); }
};

class BattleReporter {
 public:
  void AddActionOfLocalMode(int mode, int tick);
  void AddAction(int tick, const BattleSpellInfo& spell, const BattleUnit& unit);
  const std::vector<uint32_t>& Commands() const { return commands_; }

  // For tools that run many fights: nothing is written down, or only spells paid with energy.
  void SetEnabled(bool enabled) { enabled_ = enabled; }
  void SetInitiative(bool initiative) { initiative_ = initiative; }
  void MMDump() const;  // what was decided, in the program's log

 private:
  void add(uint32_t flag, int slot, int guid, int tick);

  std::vector<uint32_t> commands_;
  bool enabled_ = true, initiative_ = false;
};

// Reads a record, one operation after the other.
class BattleCommander {
 public:
  BattleCommander(std::vector<uint32_t> commands = {}) : commands_(std::move(commands)) {}
  const BattleOp* Peek() {
    if (index_ >= commands_.size()) return nullptr;
    op_.code = commands_[index_];
    return &op_;
  }
  void Shift() { ++index_; }

 private:
  std::vector<uint32_t> commands_;
  size_t index_ = 0;
  BattleOp op_;
};

}  // namespace zaro
