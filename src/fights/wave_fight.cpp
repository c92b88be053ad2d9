#include "fights/wave_fight.h"

namespace zaro {

static Ref<BattleTeam> makeTeam(BattleEngine& engine, const Fighters& fighters, int side) {
  Ref<BattleTeam> team = new BattleTeam();
  for (auto& fighter : fighters)
    if (auto unit = engine.newUnit(fighter, side)) team->add(unit);
  return team;
}

WaveFightResult runFight(BattlePrototype& prototype, const WaveFight& fight) {
  BattleEngine engine(prototype);
  Ref<BattleTeam> attackers = makeTeam(engine, fight.attackers, SideAttacker);
  BattleOptions options = fight.options;
  WaveFightResult result;
  for (auto& wave : fight.waves) {
    size_t index = size_t(result.wave++);
    options.hideRecover = index + 1 == fight.waves.size();
    options.with_reporter = index < fight.commands.size();
    if (options.with_reporter) options.mode = MODE_GLOBAL_MANUAL, options.commands = fight.commands[index];
    result.error = engine.fight(attackers, makeTeam(engine, wave, SideDefender), options);
    if (!result.error.empty()) return result;
    BattleResult end = engine.run();
    result.win = end.attackerWin && end.error.empty();
    result.star = result.win ? end.score : 0;
    result.error = end.error;
    result.ticks += end.ticks, result.rounds += end.round;
    if (!result.win) break;
    options.attacker_save_hp = true;
    options.max_score = end.score;
  }
  return result;
}

}  // namespace zaro
