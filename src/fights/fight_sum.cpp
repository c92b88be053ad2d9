#include "fights/fight_sum.h"

namespace zaro {

std::string sumUp(FightRun& run, proto::StageTestReq& sum) {
  do {
    if (std::string why = run.begin(); !why.empty()) return why;
    BattleResult end = run.engine.run();
    if (!end.error.empty()) return end.error;
    sum.add_ops()->mutable_op()->Add(end.commands.begin(), end.commands.end());
    sum.set_fight_result(end.attackerWin);
    sum.set_score(end.attackerWin ? end.score : 0);
    sum.set_ticks(sum.ticks() + end.ticks);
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
