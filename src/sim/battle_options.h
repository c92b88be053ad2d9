// The switches of one battle, and the buffs that a fight brings along.
#pragma once
#include <functional>
#include <vector>

#include "sim/battle_define.h"

namespace zaro {

class BattleUnit;

// A buff as a server describes it in full.
struct BattleClientBuff {
  int duration = 0;  // turns of its owner
  bool debuff = false, control = false, can_cleanup = false, live_by_giver = false, hit_correct = false;
  int type = 0;
  std::vector<double> args;  // up to six
  int displayid = 0;
};

// The buffs that the unit at one place starts with.
struct BattleOutBuff {
  int position = 0;
  std::vector<BattleClientBuff> buffs;
  std::vector<int> static_buffs;  // entries of buff_info
};

struct BattleOptions {
  std::vector<uint32_t> urandom;  // 64 numbers from 0 to 9999; none: drawn here, and kept in the result

  int mode = MODE_GLOBAL_AUTO;  // MODE_GLOBAL_MANUAL: the attackers' initiative spells may wait for the player
  bool with_reporter = false;   // replay `commands`
  std::vector<uint32_t> commands;

  // Units keep the hp and energy they bring; else they start full, with their initial energy.
  bool attacker_save_hp = false, defender_save_hp = false;
  bool hideRecover = false;  // what units regain after the fight isn't shown
  bool lastRecover = false;  // what they regain after the last wave is shown, too
  int max_tick = 0;          // 0: MAX_TICK_SIZE
  int max_score = 0;         // 0: MAX_SCORE
  int flag = 0;              // FIGHT_FLAG_...
  bool startTexts = false;   // keep both teams' texts at the start, for a report when servers disagree

  std::vector<BattleOutBuff> attackerBaseBuffs, attackerBuffs, defenderBaseBuffs, defenderBuffs;

  // The angel trial: elements 3 to 5 raise the attackers' attack, defence and magic defence, and the defenders' by that
  // times the rate.
  std::vector<double> angelTrayBuffs;
  double angelTrayBuffEnemyRate = 0;

  // The hero trial: attackers of this vocation are raised.
  int vocationFilter = 0;
  struct {
    double hp_rate = 0, atk_rate = 0, def_rate = 0;
  } heroTryInfo;

  // The energy that a kill gives, where a kind of battle has its own rule. Asked with and without a display, since it
  // decides the fight.
  std::function<double(const BattleUnit& killer, double energy)> killEnergy;
};

}  // namespace zaro
