/*
 * Runs a player's fight again on the server and returns the one figure that matters for it. Each
 * kind takes the same path: openFight takes the team from the player's ticket, addWaves adds the
 * enemies from the tables, then limits and the enemies' growth are set, and counted runs the
 * fight. All settings must be made before counted, since the fight is run there.
 */
#include "server/trial_fights.h"

#include <algorithm>

#include "fights/strength.h"
#include "fights/wave_fight.h"
#include "server/fights.h"
#include "server/game_server.h"

namespace zaro::server {

// The ticket must be for the same type of fight and hold at least one unit. Otherwise there is
// nothing to run.
static std::optional<WaveFight> openFight(Player& player, int fightType, const WaveCommands& ops) {
  auto& ticket = player.state<proto::FightTicket>();
  if (ticket.fight_type() != fightType || ticket.units().team_base().units().empty()) return {};
  return fightOf(ticket.units(), ops);
}

// What counts of a fight that was run again. A record of another fight counts nothing.
template <class T>
static std::optional<T> counted(GameServer& server, const WaveFight& fight, T WaveFightResult::*what) {
  // `what` names the member of the result to return, such as damage or star.
  WaveFightResult result = runFight(server.battles(), fight);
  return result.wrongRecord ? std::optional<T>() : result.*what;
}

// Takes up to `count` waves from index `first`, and none if `first` lies behind the last.
static void addWaves(GameServer& server, WaveFight& fight, const Row& stage, size_t first = 0, size_t count = 3) {
  auto waves = stageWaves(server.tables(), stage);
  for (size_t i = first; i < std::min(waves.size(), first + count); ++i) fight.waves.emplace_back(waves[i]);
}

std::optional<int64_t> goldTrialDamage(GameServer& server, Player& player, const Row& stage, const WaveCommands& ops) {
  auto fight = openFight(player, kGoldTrial, ops);
  if (!fight) return {};
  addWaves(server, *fight, stage, 0, 1);
  fight->options.max_tick = kGoldTrialTicks;
  fight->strengthen = [level = player.info().level()](BattleTeam& enemies) { growForGoldTrial(enemies, level); };
  return counted(server, *fight, &WaveFightResult::damage);
}

std::optional<int> heroTrialStars(GameServer& server, Player& player, const Row& trial, const WaveCommands& ops) {
  auto fight = openFight(player, kHeroTrial, ops);
  if (!fight) return {};
  addWaves(server, *fight, server.row("stage_info", "entry", trial.integer("level_stage")));
  fight->options.vocationFilter = int(trial.integer("vocation"));
  fight->options.heroTryInfo = {trial.number("hp_rate"), trial.number("atk_rate"), trial.number("def_rate")};
  fight->options.max_tick = int(server.variable("HERO_TRAILS_FIGHT_TICK"));
  double step = toNumber(server.text("HERO_TRIALS_NPC_LEVELBUFFRATE"));
  // The row, the step and the level are copied into the function, so it doesn't depend on the
  // locals here.
  fight->strengthen = [=, level = player.info().level()](BattleTeam& enemies) {
    growForHeroTrial(enemies, level, int(trial.integer("level")), step);
  };
  return counted(server, *fight, &WaveFightResult::star);
}

std::optional<bool> towerWon(GameServer& server, Player& player, const Row& floor, int group, const WaveCommands& ops) {
  auto fight = openFight(player, kTowerFight, ops);
  if (!fight) return {};
  // `group` is an index from 0: group 2 fights only the third wave of the floor.
  addWaves(server, *fight, floor, size_t(group), 1);
  return counted(server, *fight, &WaveFightResult::win);
}

std::optional<int64_t> bossDamage(GameServer& server, Player& player, int fightType, const Row& boss,
                                  const WaveCommands& ops, int leftAt) {
  auto fight = openFight(player, fightType, ops);
  if (!fight) return {};
  addWaves(server, *fight, server.row("stage_info", "entry", boss.integer("level_stage")));
  int ticks = int(server.variable("BOSS_COMING_FIGHT_TICK"));
  // Leaving can only shorten the fight: with a limit of 1000 ticks, 300 gives 300 and 2000 gives
  // 1000. 0 means that the player stayed.
  fight->options.max_tick = leftAt > 0 ? std::min(leftAt, ticks) : ticks;
  fight->strengthen = [level = player.info().level()](BattleTeam& enemies) { growBoss(enemies, level); };
  return counted(server, *fight, &WaveFightResult::damage);
}

}  // namespace zaro::server
