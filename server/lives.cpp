/*
 * Copies health and energy of the fighters into saved records, one for each type and refer. A
 * known record is overwritten and a missing one added, while records of units that weren't in this
 * fight stay untouched.
 */
#include "server/lives.h"

#include <algorithm>

#include "proto/unit_kind.h"

namespace zaro::server {

void keepLives(const BattleTeam::Units& units, Lives& lives, bool monsters) {
  using K = UnitKey;
  for (auto& unit : units) {
    if (!unit || unit->isTemp) continue;
    UnitKind kind = unit->isAngel() ? UnitKind::Angel : UnitKind::Hero;
    // The place replaces the refer for monsters, so callers must pass the same flag whenever they
    // use the same records.
    int refer = monsters ? unit->place() : int(unit->getValue(unit->isAngel() ? K::base_entry : K::refer));
    auto known = std::find_if(lives.begin(), lives.end(),
                              [&](auto& life) { return life.type() == kind && life.refer() == refer; });
    proto::TrialUnit& life = known == lives.end() ? *lives.Add() : *known;
    life.set_type(int(kind));
    life.set_refer(refer);
    // Health below zero is kept as 0.
    life.set_hp(int(std::max<int64_t>(0, unit->getIntValue(K::hp))));
    life.set_max_hp(int(unit->getIntValue(K::max_hp)));
    life.set_energy(int(unit->getIntValue(K::energy)));
    life.set_max_energy(int(unit->getIntValue(K::max_energy)));
  }
}

}  // namespace zaro::server
