// The vocabulary of the battle: codes that messages and records use (those of tables stand in row_kinds.h), the keys of
// units and casts, the grid.
#pragma once
#include <cstdint>

#include "tables/row_kinds.h"

namespace zaro {

// --- kinds, sides, results
inline constexpr int FIGHT_UNIT_TYPE_HERO = 1, FIGHT_UNIT_TYPE_ANGEL = 2;
// Of a fighter as messages tell him: a player's own, or a row of a table.
inline constexpr int FIGHTER_HERO = 1, FIGHTER_ANGEL = 2, FIGHTER_NPC_HERO = 3, FIGHTER_NPC_ANGEL = 4;
constexpr bool isAngelFighter(int type) { return type == FIGHTER_ANGEL || type == FIGHTER_NPC_ANGEL; }
inline constexpr int SideAttacker = 1, SideDefender = 2;
constexpr int reverseSide(int side) { return side == SideAttacker ? SideDefender : SideAttacker; }
inline constexpr int ResultDefenderWin = 0, ResultAttackerWin = 1;

// --- limits
inline constexpr int FRAME_RATE = 30;           // ticks a second
inline constexpr int MAX_TICK_SIZE = 4500;      // a battle's ticks, unless its options say otherwise
inline constexpr int MAX_OVER_TICK_SIZE = 900;  // beyond them, for casts still under way
inline constexpr int MAX_SCORE = 3;
inline constexpr int LOWEST_HP = 1, LOWEST_DAMAGE = 1;
inline constexpr double LOWEST_DAMAGE_FACTOR = 0.1;
inline constexpr int TEAM_MAX_UNIT_SIZE = 7;  // places 0 to 6
inline constexpr int ANGEL_PLACE = 0;
inline constexpr int UNIT_MAX_SPELL_SIZE = 8, HERO_MAX_SPELL_SIZE = 4, UNIT_SPELL_STRIKE_ENTRY = 5;
inline constexpr int MAX_SPELL_INITIATIVE_EFFECT_ARGS_SIZE = 13;
inline constexpr int MAX_DURATION = 9999;    // of a summon whose spell gives none
inline constexpr int TARGET_INHERIT = 9999;  // target code: whom the effect before this one chose

// --- modes, recorded operations, flags of the options, starting changes
inline constexpr int MODE_LOCAL_AUTO = 0, MODE_LOCAL_MANUAL = 1;
inline constexpr int MODE_GLOBAL_AUTO = 0, MODE_GLOBAL_MANUAL = 1;
inline constexpr int OP_FLAG_SPELL = 0, OP_FLAG_LOCAL_MODE = 1;
inline constexpr int FIGHT_FLAG_ATTACKER_WIN_WHEN_ALL_DIED = 1;
inline constexpr int DELTA_ATTR_HP = 1, DELTA_ATTR_ENERGY = 2;

// --- flags of an effect
// No tenacity and no defence are one bit: either word in a spell's options does both.
inline constexpr int EffectFlagNoDefence = 1, EffectFlagNoTenacity = 1;
inline constexpr int EffectFlagNoMiss = 2, EffectFlagNoCrit = 4, EffectFlagNoBlock = 8;

// --- states of a unit (0, 6, 7) and of a cast (0 to 5), interrupts
inline constexpr int UnitStateIdle = 0, UnitStateSprint = 1, UnitStateBAR = 2, UnitStateCast = 3, UnitStateAAR = 4;
inline constexpr int UnitStateReset = 5;
inline constexpr int UnitStateZombie = 6;  // dead, but waits for its revival
inline constexpr int UnitStateDeath = 7;
inline constexpr int INTERRUPT_STATE_NONE = 0;
inline constexpr int INTERRUPT_STATE_NORMAL = 1;           // a hit: a cast not yet released walks home
inline constexpr int INTERRUPT_STATE_FORCE_AND_RESET = 2;  // a control buff: the cast walks home
inline constexpr int INTERRUPT_STATE_FORCE = 3;            // death, another form, another cast: it ends where it is

// --- buffs and summons
inline constexpr int BUFF_ADD = 1, BUFF_REMOVE = -1;
inline constexpr int BUFF_TYPE_DELEGATE = 101;
inline constexpr int UNIT_CALL_NONE = 0, UNIT_CALL_TYPE_MORPH = 1, UNIT_CALL_TYPE_CALL = 2;

// --- fields of a spell that modifiers address; argument i of an effect is SIE_ARGS + i
inline constexpr int SI_CHANCE = 10, SIE_TARGET = 20, SIE_CHANCE = 21, SIE_SPELL_DAMAGE_ADD_SCALE = 22;
inline constexpr int SIE_SPELL_DAMAGE_ADD_VALUE = 23, SIE_HIT_RATE_ADD = 24, SIE_CRIT_RATE_ADD = 25;
inline constexpr int SIE_ARGS = 100, SIE_ARGS12 = 112;

// --- attributes by id, as buffs, spell effects and messages name them
inline constexpr int UNIT_ATTR_MAX_HP = 1, UNIT_ATTR_POWER = 2, UNIT_ATTR_DEFENCE = 3, UNIT_ATTR_MAGIC = 4;
inline constexpr int UNIT_ATTR_MAGIC_DEFENCE = 5, UNIT_ATTR_AGILITY = 6;
inline constexpr int UNIT_ATTR_DEFENCEALL = 8, UNIT_ATTR_POWERMAGIC = 9;  // both defences; the unit's own attack
inline constexpr int UNIT_ATTR_HIT_BASE = 10, UNIT_ATTR_DUCK_BASE = 11, UNIT_ATTR_CRIT_BASE = 12;
inline constexpr int UNIT_ATTR_CRIT_DAMAGE_BASE = 13, UNIT_ATTR_BLOCK_BASE = 14, UNIT_ATTR_BLOCK_FACTOR_BASE = 15;
inline constexpr int UNIT_ATTR_TENACITY_BASE = 16, UNIT_ATTR_HIT_RATE = 20, UNIT_ATTR_DUCK_RATE = 21;
inline constexpr int UNIT_ATTR_CRIT_RATE = 22, UNIT_ATTR_CRIT_DAMAGE_RATE = 23, UNIT_ATTR_BLOCK_RATE = 24;
inline constexpr int UNIT_ATTR_TENACITY_RATE = 26, UNIT_ATTR_HP = 90, UNIT_ATTR_MAX_ENERGY = 91;
inline constexpr int UNIT_ATTR_ENERGY = 92, UNIT_ATTR_HP_LIMIT = 93;

// What a unit's record holds. Views watch hp, max_hp, energy, max_energy, state, buffKey, pauseState and scale.
enum class UnitKey : uint8_t {
  // identity and looks
  guid,  // within one battle
  rid,   // of its view, for as long as the engine lives
  Type,
  roleType,
  serverType,
  prototype,
  entry,
  base_entry,
  refer,
  level,
  star,
  quality,
  ability,
  exp,
  hire,
  renter_id,
  gender,
  vocation_id,
  head_icon_id,
  scale,
  // place and motion on the grid
  side,
  place,
  px,
  py,
  px0,
  py0,
  // attributes
  hp,
  hp_limit,
  max_hp,
  energy,
  max_energy,
  initial_energy,
  power,
  defence,
  magic,
  magic_defence,
  agility,
  hit_base,
  duck_base,
  crit_base,
  crit_damage_base,
  block_base,
  block_factor_base,
  tenacity_base,
  hit_rate,
  duck_rate,
  crit_rate,
  crit_damage_rate,
  block_rate,
  tenacity_rate,
  spell_damage_add_scale,
  treat_damage_add_scale,
  final_damage_add_scale,
  hp_recovery,
  rage_recovery,
  lowest_damage,
  damage_type,
  // the state of the fight
  state,
  round,   // in which it last took its turn
  manual,  // its initiative spell waits for the player
  strike_count,
  cur_casting,  // guid of its cast, 0 = none
  out_damage,
  out_heal,
  pauseState,  // waits while a spell cast by hand has the stage
  buffKey,     // class of the buff just added, or minus the class of the one just removed
  Count
};

// The key that an attribute id stands for; UnitKey::Count for 8, 9 and ids that no attribute has.
UnitKey typeToKey(int attribute);
// The language key of its name for the player; "" for one without.
const char* getAttrName(int attribute);

enum class CastKey : uint8_t {
  state,        // UnitStateIdle to UnitStateReset
  progress,     // ticks spent in that state
  pause,        // held back in this tick
  cancelFx,     // announced when an interrupt cancels a hit: BattleCasting::cancelFx
  remove_flag,  // 1 once the cast has left the battle
  Count
};

// --- the grid: the attackers stand at negative x. Places 1 to 3 are the front row, 4 to 6 the back row.
struct GridPoint {
  double x, y;
};
GridPoint homeSlot(int side, int place);

double delayToTime(double ticks);  // milliseconds

}  // namespace zaro
