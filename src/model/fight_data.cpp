/*
 * Turns the server's team and record messages into the FightData that a battle starts from.
 * getFightRecordTable builds on initByReporterData, which in turn uses initByRecord. Lists are
 * copied out of the messages, so the result doesn't depend on their lifetime.
 */
#include "model/fight_data.h"

#include "base/log.h"
#include "sim/battle_define.h"

namespace zaro {

LineTeam::LineTeam(const proto::ServerTeamBase& team)
    : avatar(team.avatar()),
      avatar_type(team.avatar_type()),
      district(team.district()),
      fightAbility(team.fightability()),
      level(team.level()),
      id(team.id()),
      name(team.name()),
      origin(team.origin()),
      units(team.units().begin(), team.units().end()) {}

LineTeam::LineTeam(const proto::FightTeam& team) : LineTeam(team.team()) {
  buffs.assign(team.buffs().begin(), team.buffs().end());
  deltas.assign(team.deltas().begin(), team.deltas().end());
}

void FightData::initSelfTeam(const proto::FightUnitsRes& reply) {
  attackerTeamRefer = reply.refer();
  attackerLineTeam = LineTeam(reply.team_base());
  attackerBaseBuffs.assign(reply.buffs().begin(), reply.buffs().end());
  randoms.assign(reply.urandom().begin(), reply.urandom().end());
  // A short list is logged but kept, and the fight isn't stopped here.
  if (randoms.size() < 64) logError("a fight came with %zu random values", randoms.size());
}

void FightData::initByRecord(const proto::FightRecordRes& record) {
  ops.assign(record.op().begin(), record.op().end());
  // Cleared first so that a record without teams doesn't leave an earlier attacker behind.
  attackerLineTeam.reset();
  if (record.teams_size()) attackerLineTeam = LineTeam(record.teams(0));
}

void FightData::initByReporterData(const proto::FightRecordRes& record) {
  initByRecord(record);
  randoms.assign(record.urandom().begin(), record.urandom().end());
  recordId = record.reporter_id();
  fightType = record.fight_type();
  fightMode = record.fight_mode();
  fight_result = record.fight_result();
  fight_score = record.fight_score();
  max_score = record.max_score();
  max_tick = record.max_tick();
  ticks = record.ticks();
  flag = record.flag();
  defenderLineTeams.clear();
  attackerBaseBuffs.clear();
  // Team 0 is the attacker, so a record of three teams gives two defending teams.
  for (int i = 1; i < record.teams_size(); ++i) defenderLineTeams.emplace_back(record.teams(i));
}

FightInput getFightRecordTable(const proto::FightRecordRes& record, int fightType,
                               const std::vector<UnitState>& attackers, const std::vector<UnitState>& defenders) {
  if (record.teams_size() < 2) return nullptr;
  auto fight = std::make_shared<FightData>();
  fight->initByReporterData(record);
  // Set after the record has been read, which would otherwise put its own type back.
  fight->fightType = fightType;
  for (int i = 0; i < record.teams_size(); ++i) {
    auto& units = record.teams(i).team().units();
    // One team without units voids the whole fight, even when the others have some.
    if (units.empty()) return nullptr;
    auto& team = i ? fight->defenders.emplace_back() : fight->attacker;
    for (auto& unit : units) {
      // An angel gets slot 8 whatever position the record gives, so a state meant for it must name
      // position 8 too.
      FightUnitEntry entry{.info = unit, .pos = isAngelFighter(unit.type()) ? kAngelSlot : unit.position()};
      // The defenders' states apply to every wave alike. A fighter without a matching state keeps
      // hp and energy absent; if two states name the same position, the later one wins.
      for (auto& state : i ? defenders : attackers) {
        if (state.position == entry.pos) {
          entry.hp = state.hp;
          entry.energy = state.energy;
        }
      }
      team.push_back(std::move(entry));
    }
  }
  return fight;
}

}  // namespace zaro
