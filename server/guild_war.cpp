#include "server/guild_war.h"

#include <algorithm>

#include "fights/strength.h"
#include "server/fights.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;
using K = UnitKey;

constexpr int kDistrict = 1, kLeastLevel = 20;
constexpr int kEvents = 7, kEventPause = 600;

Guid guidOf(int64_t id) {
  Guid guid;
  guid.set_h32(kDistrict);
  guid.set_l32(id);
  return guid;
}

std::vector<Player*> warriorsOf(GameServer& server, int64_t guild) {
  std::vector<Player*> members;
  for (int64_t id : server.players().all())
    if (Player* player = server.players().find(id); player && player->info().guild_id() == guild && player->info().level() >= kLeastLevel)
      members.push_back(player);
  return members;
}

void addMerit(google::protobuf::RepeatedPtrField<Merit>& merits, Player& player, int64_t exploit) {
  auto known = std::find_if(merits.begin(), merits.end(), [&](auto& merit) { return merit.player() == player.id(); });
  Merit& merit = known == merits.end() ? *merits.Add() : *known;
  merit.set_player(player.id());
  merit.set_guild(player.info().guild_id());
  merit.set_today(merit.today() + exploit);
  merit.set_season(merit.season() + exploit);
  merit.set_best(std::max(merit.best(), merit.today()));
}

// --- fights

static const TrialUnit* lifeOf(const Lives& lives, bool angel, int refer) {
  for (auto& life : lives)
    if (life.type() == (angel ? 2 : 1) && life.refer() == refer) return &life;
  return nullptr;
}

// Monsters are known by their places, since two may be alike.
static void keepLives(const BattleTeam::Units& units, Lives& lives, bool monsters) {
  for (auto& unit : units) {
    if (!unit || unit->isTemp) continue;
    bool angel = unit->isAngel();
    int refer = monsters ? unit->place() : int(unit->getValue(angel ? K::base_entry : K::refer));
    auto known = std::find_if(lives.begin(), lives.end(), [&](auto& life) { return life.type() == (angel ? 2 : 1) && life.refer() == refer; });
    TrialUnit& life = known == lives.end() ? *lives.Add() : *known;
    life.set_type(angel ? 2 : 1);
    life.set_refer(refer);
    life.set_hp(int(std::max<int64_t>(0, unit->getIntValue(K::hp))));
    life.set_max_hp(int(unit->getIntValue(K::max_hp)));
    life.set_energy(int(unit->getIntValue(K::energy)));
    life.set_max_energy(int(unit->getIntValue(K::max_energy)));
  }
}

static StartDeltas deltasOf(const TrialUnit& life, int position) {
  constexpr int kHp = 1, kEnergy = 2;
  StartDeltas deltas;
  deltas.set_position(position);
  auto set = [&](int attribute, int value) {
    StartDelta& delta = *deltas.add_deltas();
    delta.set_attr(attribute), delta.set_scale(-1), delta.set_value(value);
  };
  if (life.type() == 1) set(kHp, life.hp());
  set(kEnergy, life.energy());
  return deltas;
}

WarDefenders teamDefenders(const ServerTeamBase& team, const Lives& lives) {
  WarDefenders defenders;
  Fighters fighters;
  *defenders.reply.mutable_defender() = team;
  for (auto& unit : team.units()) {
    fighters.push_back(toFighter(unit));
    bool angel = unit.type() % 2 == 0;
    if (auto* life = lifeOf(lives, angel, unit.refer())) *defenders.reply.add_defender_delta() = deltasOf(*life, angel ? 0 : unit.position());
  }
  defenders.wave.fighters = fighters;
  defenders.wave.deltas = toDeltas(defenders.reply.defender_delta());
  return defenders;
}

WarDefenders monsterDefenders(GameServer& server, int stage, int level, const Lives& lives) {
  constexpr int kMonsters = 4;
  WarDefenders defenders;
  defenders.level = level;
  defenders.reply.set_defender_type(kMonsters);
  defenders.reply.set_level(stage);
  defenders.reply.set_defender_npc_level(level);
  auto waves = stageWaves(server.tables(), server.row("stage_info", "entry", stage));
  for (auto& monster : waves.empty() ? Fighters() : waves.front()) {
    auto* life = lifeOf(lives, monster.type % 2 == 0, monster.position);
    if (life && life->type() == 1 && life->hp() <= 0) continue;
    defenders.wave.fighters.push_back(monster);
    defenders.reply.add_defender_npc_lives(monster.type % 2 ? monster.position : 7);
    if (life) *defenders.reply.add_defender_delta() = deltasOf(*life, monster.position);
  }
  defenders.wave.deltas = toDeltas(defenders.reply.defender_delta());
  return defenders;
}

WarFightEnd runWarFight(GameServer& server, Player& player, const google::protobuf::RepeatedPtrField<WaveOps>& ops, Lives& attackers,
                        const WarDefenders& defenders, Lives& defenderLives) {
  WaveFight fight = fightOf(player.state<FightTicket>().units(), ops);
  for (auto& fighter : fight.attackers)
    if (auto* life = lifeOf(attackers, fighter.type % 2 == 0, fighter.refer)) {
      if (fighter.type % 2) fighter.hp = life->hp();
      fighter.energy = life->energy();
    }
  fight.options.attacker_save_hp = true;
  fight.waves = {defenders.wave};
  if (defenders.level) fight.strengthen = [level = defenders.level](BattleTeam& enemies) { growForGuildWar(enemies, level, 1); };
  FightRun run(server.battles(), std::move(fight));
  if (!run.begin().empty()) return {};
  BattleResult end = run.engine.run();
  keepLives(run.fullAttackers(), attackers, false);
  keepLives(run.fullDefenders(), defenderLives, defenders.level > 0);
  bool win = end.attackerWin && end.error.empty();
  return {win, win ? end.score : 0};
}

// --- the map

void refreshEvents(GameServer& server, WarMember& member) {
  constexpr int kKinds[] = {1, 2, 3, 1, 2, 1, 2};
  if (server.now() < member.next_event()) return;
  member.set_next_event(server.now() + kEventPause);
  while (member.events_size() < kEvents) {
    WarEvent& event = *member.add_events();
    event.set_id(member.last_event() + 1);
    member.set_last_event(event.id());
    event.set_entry(kKinds[event.id() % kEvents]);
    if (event.entry() != 2) continue;
    int level = 1 + int(server.random()() % 3);
    event.set_level(3200000 + level);
    event.set_defender_npc_level(20 + 10 * level);
  }
}

}  // namespace zaro::server
