// A whole fight without a display: wave after wave, the attackers with what they have left. The battle kinds of the
// client show the same; the server runs it again to see whether a result can be right.
#pragma once
#include "fights/fighters.h"
#include "sim/battle_engine.h"

namespace zaro {

struct WaveFight {
  Fighters attackers;
  std::vector<Fighters> waves;
  BattleOptions options;                     // of every wave: numbers, buffs, limits
  std::vector<std::vector<uint32_t>> commands;  // what the player did in each wave; none: they fight by themselves
};

struct WaveFightResult {
  bool win = false;
  int star = 0;  // of the last wave; no wave gives more than the one before
  int wave = 0;  // where it ended, from 1
  int ticks = 0, rounds = 0;  // of all waves
  std::string error;
};

WaveFightResult runFight(BattlePrototype& prototype, const WaveFight& fight);

}  // namespace zaro
