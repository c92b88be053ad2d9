#include "server/fights.h"

#include "base/log.h"
#include "fights/wave_fight.h"
#include "server/game_server.h"

namespace zaro::server {

using namespace proto;

void drawRandoms(GameServer& server, google::protobuf::RepeatedField<uint32_t>* urandom) {
  urandom->Clear();
  for (int i = 0; i < 64; ++i) urandom->Add(server.random()() % 10000);
}

int stageStars(GameServer& server, const FightUnitsRes& team, const Row& stage,
               const google::protobuf::RepeatedPtrField<WaveOps>& ops) {
  WaveFight fight;
  for (auto& unit : team.team_base().units()) fight.attackers.push_back(toFighter(unit));
  fight.waves = stageWaves(server.tables(), stage);
  fight.options.urandom.assign(team.urandom().begin(), team.urandom().end());
  fight.options.attackerBaseBuffs = toBuffs(team.buffs());
  for (auto& wave : ops) fight.commands.emplace_back(wave.op().begin(), wave.op().end());
  WaveFightResult result = runFight(server.battles(), fight);
  if (!result.error.empty()) logError("a fight can't be run again: %s", result.error.c_str());
  return result.star;
}

static UnitProgress progress(int refer, int xp, int level) {
  UnitProgress progress;
  progress.set_refer(refer), progress.set_xp(xp), progress.set_level(level);
  return progress;
}
UnitProgress progressOf(const ServerHero& hero) { return progress(hero.entry(), hero.xp(), hero.level()); }
UnitProgress progressOf(const ServerAngel& angel) { return progress(angel.angel_entry(), angel.exp(), angel.level()); }
UnitProgress progressOf(const ServerPlayer& player) { return progress(0, player.xp(), player.level()); }

}  // namespace zaro::server
