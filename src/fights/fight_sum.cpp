/*
 * Plays a FightRun wave by wave and gathers all waves in one message. Commands get one entry per
 * wave, and ticks, hp and energy add up, while result and score are overwritten and so belong to
 * the last wave. After an error the message keeps what earlier waves wrote.
 */
#include "fights/fight_sum.h"

namespace zaro {

std::string sumUp(FightRun& run, proto::StageTestReq& sum, const std::function<void(Battle&)>& onTick) {
  do {
    if (std::string why = run.begin(); !why.empty()) return why;
    while (run.engine.fightProgress())
      if (onTick) onTick(*run.engine.battle());
    BattleResult end = run.engine.result();
    if (!end.error.empty()) return end.error;
    sum.add_ops()->mutable_op()->Add(end.commands.begin(), end.commands.end());
    sum.set_fight_result(end.attackerWin);
    sum.set_score(end.attackerWin ? end.score : 0);
    sum.set_ticks(sum.ticks() + end.ticks);
    // Attackers count again after each wave: 80 hp left after the first and 50 after the second
    // make 130.
    for (auto* unit : run.engine.battle()->units()) {
      double hp = unit->getValue(UnitKey::hp), energy = unit->getValue(UnitKey::energy);
      if (unit->side() == SideAttacker) {
        sum.set_attacker_hp(sum.attacker_hp() + hp);
        sum.set_attacker_energy(sum.attacker_energy() + energy);
      } else {
        sum.set_defender_hp(sum.defender_hp() + hp);
        sum.set_defender_energy(sum.defender_energy() + energy);
      }
    }
  } while (run.next());
  return "";
}

}  // namespace zaro
