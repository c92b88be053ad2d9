// The input of one battle: built by line-up screens, replay buttons, the guide and the router; read by the battle
// kinds.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "model/client_hero.h"
#include "proto/drop.pb.h"
#include "proto/fight.pb.h"
#include "proto/units.pb.h"
#include "tables/row.h"

namespace zaro {

inline constexpr int kAngelSlot = 8;  // of a line-up; inside a battle the angel stands on place 0

// A hired hero is known by its entry only, until the server gives its unit.
struct HiredHero {
  int entry;
};
struct OwnAngel {
  int angel_entry;
};
struct NpcHero {
  Row npc_info;
};
struct NpcAngel {
  Row angel_info;
};

// One fighter of a line-up or of a wave.
struct FightUnitEntry {
  std::variant<Ref<ClientHero>, HiredHero, OwnAngel, proto::ServerFightUnit, proto::ServerHero, proto::ServerAngel,
               NpcHero, NpcAngel>
      info;
  int pos = 0;  // hero slots 1 to 6 (1 to 3 in front), kAngelSlot for the angel
  int64_t renter_id = 0;
  std::optional<double> hp, energy, max_hp, max_energy;  // absent: full hit points, no energy
  bool isHired() const { return std::holds_alternative<HiredHero>(info); }
};

// A team as the server describes it.
struct LineTeam {
  int avatar = 0, avatar_type = 0, district = 0, fightAbility = 0, level = 0;
  int64_t id = 0;
  std::string name, origin;
  std::vector<proto::ServerFightUnit> units;
  std::vector<proto::SideBuffs> buffs;
  std::vector<proto::StartDeltas> deltas;

  LineTeam() = default;
  explicit LineTeam(const proto::ServerTeamBase& team);
  explicit LineTeam(const proto::FightTeam& team);
};

// What single kinds of fight need beside: a struct of the kind, or a feature's own on top of it.
struct FightExtra {
  virtual ~FightExtra() = default;
};

struct FightData {
  int fightType = 0;
  int levelEntry = 0;  // stage_info entry; 0 for arena fights
  std::vector<proto::Drop> drops;
  std::vector<FightUnitEntry> attacker;
  std::vector<std::vector<FightUnitEntry>> defenders;  // one list a wave; the stage kinds read theirs from the tables
  bool played = false;                                 // won before: its story isn't played again
  bool isReporter = false;                             // a replay
  int64_t recordId = 0;

  // From the server's view of the attacking team.
  int attackerTeamRefer = 0;
  std::optional<LineTeam> attackerLineTeam;
  std::vector<proto::SideBuffs> attackerBaseBuffs;
  std::vector<uint32_t> randoms;  // 64 values that seed the battle
  void initSelfTeam(const proto::FightUnitsRes& reply);

  // From a battle record.
  std::vector<uint32_t> ops;
  int fightMode = 0, fight_result = 0, fight_score = 0, max_score = 0, max_tick = 0, ticks = 0, flag = 0;
  std::vector<LineTeam> defenderLineTeams;
  void initByReporterData(const proto::FightRecordRes& record);
  void initByRecord(const proto::FightRecordRes& record);  // only who attacked, and what was decided

  // Who hears of its end: the server, nobody, or the test tool, which compares records and may go on with the next.
  enum class Run { Real, Unheard, Log, LogLoop } run = Run::Real;
  bool isLog() const { return run == Run::Log || run == Run::LogLoop; }

  bool valid() const { return fightType >= 0 && levelEntry > 0 && attacker.size() > 1; }  // a fight at a stage

  std::shared_ptr<FightExtra> extra;
  template <class Extra>
  Extra* extraAs() const {
    return dynamic_cast<Extra*>(extra.get());
  }
};

using FightInput = std::shared_ptr<FightData>;  // what openFight is given

struct UnitState {
  int position;
  double hp, energy;
};
// The fight of a server's record, as another kind of fight. Fighters may begin with the state that is given for their
// places. Null when the record lacks a side.
FightInput getFightRecordTable(const proto::FightRecordRes& record, int fightType,
                               const std::vector<UnitState>& attackers = {},
                               const std::vector<UnitState>& defenders = {});

}  // namespace zaro
