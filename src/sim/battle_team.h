// One side of a fight: up to seven units by their place, 0 the angel and 1 to 6 the heroes.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "sim/battle_unit.h"

namespace zaro {

class BattleBridge;
class BattleLog;

// Changes that a unit starts with: hp or energy becomes its maximum x (1 + scale) + value.
struct BattleDta {
  int attr = 0;  // DELTA_ATTR_...
  double scale = 0, value = 0;
};
struct BattleDeltas {
  int position = 0;
  std::vector<BattleDta> deltas;
};

class BattleTeam final : public RefCounted {
 public:
  using Units = std::array<Ref<BattleUnit>, TEAM_MAX_UNIT_SIZE>;

  BattleTeam(std::string name = "", int level = 0) : name(std::move(name)), level(level) {}

  std::string name;
  int level = 0;
  Units units;

  void add(Ref<BattleUnit> unit) { units[unit->place()] = unit; }
  BattleUnit* at(int place) const { return place >= 0 && place < TEAM_MAX_UNIT_SIZE ? units[place].get() : nullptr; }
  void SetInitialHpEnergyByDelta(const std::vector<BattleDeltas>& deltas);
  static std::pair<std::vector<BattleUnit*>, std::vector<BattleUnit*>> toHeroAndAngelList(const Units& units);

  BattleUnit* getAngel() const { return at(ANGEL_PLACE); }
  BattleUnit* getUnitByEntry(int entry) const;
  int Count() const;
  std::vector<BattleUnit*> RowLiveUnits(int row) const;  // 0 in front, 1 behind
  void FromSaveDetail(int place, const std::string& detail);

  // The text by which two runs of a fight are compared, and a shorter one without buffs.
  std::string String() const;
  std::string reporterInfo() const;
  std::string dump(BattleLog& log) const;  // writes it down as well

  // --- for the battle
  void Reset();
  std::string validate() const;
  void Truncate();
  int GetIdlePlaceForCaller(int callType, const BattleUnit& caller) const;
  void RecoverHpEnergy(BattleBridge& bridge, bool hide);
  int DeadCount() const;
  int leaveDeadUnit();
  std::string StatsString() const;
};

}  // namespace zaro
