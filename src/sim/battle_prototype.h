// What the tables say about spells, buffs, fighters and the battle's constants, read once and kept.
// Make one for each scene, or one for a server: everything made with it points into it, so it must outlive them.
#pragma once
#include <array>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "sim/battle_define.h"

namespace zaro {

class Row;
class SqlManager;
struct BattleSpellInfo;

// One effect of a spell: a row of spell_initiative_effect or spell_passive_effect. docs/battle-tables.md tells the
// types.
struct BattleSpellInitiativeEffect {
  int entry = 0;
  int Type = 0;
  int target = 0;     // target code
  double chance = 0;  // to reach each target
  std::array<double, MAX_SPELL_INITIATIVE_EFFECT_ARGS_SIZE> args{};
  int speed = 0, delay = 0;  // grid units a tick; ticks to land when it has no speed
  int interrupt = 0;
  double hit_rate_add = 0, crit_rate_add = 0;
  double spell_damage_add_scale = 0, spell_damage_add_value = 0;
  double caster_level_add_scale = 0;
  double damage_limit = 0;
  bool live_by_giver = false;
  int flags = 0;  // EffectFlag...
  int animation_type = 0, fly_effect_id = 0, hit_effect_id = 0, hit_voice_id = 0;
  int index = 0;  // within its spell, from 0
  const BattleSpellInfo* si = nullptr;

  bool hasFlag(int bit) const { return flags & bit; }
  void Truncate();  // its numbers to 4 decimals
};

// One spell at one level.
struct BattleSpellInfo {
  int entry = 0;
  int node = 0;  // the family that all its levels share
  int Type = 0, trigger = 0, level = 0, next = 0;
  double energy = 0;
  int wait = 0, bar = 0, aar = 0;  // ticks: before it starts, winding up, after the release
  int cast_style = 0;              // where the caster runs to
  double speed = 0;                // its run, in grid units a tick
  double frequency = 0, offset = 0, chance = 0;
  std::string name, icon, play_sound, hit_sound, description1, description2, description3;
  std::vector<BattleSpellInitiativeEffect> effects;  // by entry

  const BattleSpellInitiativeEffect* getSieByEntry(int entry) const;
  void Truncate();
};

// A kind of buff: a row of buff_info, or one that a fight brings with it.
struct BattleBuffInfo {
  // What it does (docs/battle-tables.md tells more). Some names are Chinese: SHUXING an attribute, LIUXUE bleeding,
  // ZHUOSHAO fire, NUQI energy, FUHUO revival, WUDI no damage, MIANYI no control, HUDUN a shield, FANJI strikes back,
  // HUNLUAN confusion, XUANYUN stunned, BIANYANG a sheep, CHENMO silence.
  static constexpr int EFF_SHUXING = 1, EFF_DAMAGE = 2, EFF_LIUXUE = 3, EFF_ZHUOSHAO = 4, EFF_NUQI = 5;
  static constexpr int EFF_CHANGE_SPELL_TARGET = 8, EFF_FUHUO = 11, EFF_WUDI = 12, EFF_MIANYI = 13, EFF_HUDUN = 14;
  static constexpr int EFF_FANJI = 15, EFF_SPELL_SP_ADD = 16, EFF_BIG = 17, EFF_HUNLUAN = 21, EFF_XUANYUN = 22;
  static constexpr int EFF_BIANYANG = 23, EFF_CHENMO = 24;
  static constexpr int EFF_WEAK_UNDER = 6, EFF_STRONG_UNDER = 7;  // while one of its attributes lies under a bound
  static constexpr int EFF_HEAL = 18, EFF_IMMUNE = 19, EFF_NO_ENERGY = 25, EFF_EXPLODE = 26, EFF_HP_ONCE = 27;
  static constexpr int EFF_HEALED_BY = 41, EFF_CHANGE_SPELL = 100;

  int64_t entry = 0;
  int64_t node = 0;  // its class: buffs of one class replace each other or stack
  int level = 0, initial_stack = 0, per_stack = 0, max_stack = 0, duration = 0;
  bool debuff = false, control = false, can_cleanup = false, live_by_giver = false, hit_correct = false;
  int Type = 0;
  std::array<double, 6> args{};
  double damage_limit = 0;
  int displayid = 0;
  std::string name, description;
  int quality = 0;

  bool isControlDebuff() const { return debuff && control; }
};

// The attributes that a fighter brings into the battle.
struct UnitAttributes {
  double max_hp = 0, power = 0, defence = 0, magic = 0, magic_defence = 0, agility = 0;
  double hit_base = 0, duck_base = 0, crit_base = 0, crit_damage_base = 0, block_base = 0, tenacity_base = 0;
  double spell_damage_add_scale = 0, treat_damage_add_scale = 0;
  double hit_rate = 0, duck_rate = 0, crit_rate = 0, crit_damage_rate = 0, block_rate = 0, tenacity_rate = 0;
  double hp_recovery = 0, rage_recovery = 0;
};
// Each of them by the name that tables and records use, and the unit's value that it becomes.
struct UnitAttributeField {
  const char* name;
  UnitKey key;
  double UnitAttributes::*field;
};
inline constexpr UnitAttributeField kUnitAttributes[] = {
    {"max_hp", UnitKey::max_hp, &UnitAttributes::max_hp},
    {"power", UnitKey::power, &UnitAttributes::power},
    {"defence", UnitKey::defence, &UnitAttributes::defence},
    {"magic", UnitKey::magic, &UnitAttributes::magic},
    {"magic_defence", UnitKey::magic_defence, &UnitAttributes::magic_defence},
    {"agility", UnitKey::agility, &UnitAttributes::agility},
    {"hit_base", UnitKey::hit_base, &UnitAttributes::hit_base},
    {"duck_base", UnitKey::duck_base, &UnitAttributes::duck_base},
    {"crit_base", UnitKey::crit_base, &UnitAttributes::crit_base},
    {"crit_damage_base", UnitKey::crit_damage_base, &UnitAttributes::crit_damage_base},
    {"block_base", UnitKey::block_base, &UnitAttributes::block_base},
    {"tenacity_base", UnitKey::tenacity_base, &UnitAttributes::tenacity_base},
    {"spell_damage_add_scale", UnitKey::spell_damage_add_scale, &UnitAttributes::spell_damage_add_scale},
    {"treat_damage_add_scale", UnitKey::treat_damage_add_scale, &UnitAttributes::treat_damage_add_scale},
    {"hit_rate", UnitKey::hit_rate, &UnitAttributes::hit_rate},
    {"duck_rate", UnitKey::duck_rate, &UnitAttributes::duck_rate},
    {"crit_rate", UnitKey::crit_rate, &UnitAttributes::crit_rate},
    {"crit_damage_rate", UnitKey::crit_damage_rate, &UnitAttributes::crit_damage_rate},
    {"block_rate", UnitKey::block_rate, &UnitAttributes::block_rate},
    {"tenacity_rate", UnitKey::tenacity_rate, &UnitAttributes::tenacity_rate},
    {"hp_recovery", UnitKey::hp_recovery, &UnitAttributes::hp_recovery},
    {"rage_recovery", UnitKey::rage_recovery, &UnitAttributes::rage_recovery},
};

// A row of npc_info: a hero at one quality, or a monster.
struct BattleNpcInfo {
  int entry = 0, attack_type = 0, head_icon_id = 0, initial_energy = 0, max_energy = 0, vocation_id = 0, gender = 0;
  int roleType = 0, quality = 0, star = 0, level = 0;
  std::string name, image_id;
  double image_zoom_rate = 1;
  std::vector<int> skill_order;  // slots in the order of their turns; empty: the spells' own rounds decide
  std::array<int, HERO_MAX_SPELL_SIZE> skills{};
  int normal_attack_skill = 0;
  UnitAttributes attributes;
};

// A row of angel_info.
struct BattleAngelInfo {
  int entry = 0, angel_entry = 0, star = 0, attack_type = 0, icon = 0, initial_energy = 0, max_energy = 0, quality = 0;
  int min_level = 0;
  std::string name, image_id;
  double image_zoom_rate = 1;
  std::array<int, UNIT_MAX_SPELL_SIZE> spells{};  // two spells, then six auras
};

// The battle's constants: rows of the table variables.
struct BattleVariables {
  double att_para = 0, def_para = 0;  // attack and defence in the base damage
  double block_damage_reduce = 0, crit_damage = 0;
  double final_damage_min = 1, final_damage_max = 1;  // a hero's last factor lies between them
  double hero_anger_normal_attack = 0, hero_anger_normal_attacked = 0, hero_anger_normalskill_attack = 0;
  double hero_anger_kill_enemy = 0, hero_anger_hurt = 0;
  double angel_anger_add_perround = 0, angel_anger_kill_enemy = 0, angel_anger_hero_normal_attack = 0;
  double angel_anger_hero_cast_spell = 0, angel_anger_normalskill_attack = 0;
};

class BattlePrototype {
 public:
  explicit BattlePrototype(const SqlManager& tables);
  BattlePrototype(const BattlePrototype&) = delete;

  // All of these give nothing for an entry without a row.
  const BattleSpellInfo* GetSpellInfo(int entry);
  const BattleSpellInfo* GetSpellInfoByClassLevel(int node, int level);
  const BattleBuffInfo* GetBuffInfo(int64_t entry);
  const BattleNpcInfo* GetNpcInfo(int64_t entry);
  const BattleNpcInfo* getHeroNpc(int hero, int quality);
  const BattleAngelInfo* getAngel(int entry);
  const BattleAngelInfo* getAngel(int angel_entry, int star);
  int getHeroOfNpc(int npc);  // the npc itself when no hero has that prototype
  const BattleVariables& GetVariables() const { return variables_; }

 private:
  template <class T>
  using Cache = std::unordered_map<int64_t, T>;
  Row find(const char* table, std::initializer_list<std::pair<const char*, int64_t>> conditions) const;
  void readSpell(const Row& row, BattleSpellInfo& spell) const;

  const SqlManager& tables_;
  BattleVariables variables_;
  Cache<BattleSpellInfo> spells_;
  Cache<BattleBuffInfo> buffs_;
  Cache<BattleNpcInfo> npcs_;
  Cache<BattleAngelInfo> angels_, angelsByStar_;
  Cache<int> spellsByLevel_, heroNpcs_, heroesOfNpcs_;
};

// The order of turns that a text like "2,3,1" gives: slots 2 to 4 stand for themselves, anything else for the strike.
std::vector<int> ParseSkillOrder(const std::string& text);

}  // namespace zaro
