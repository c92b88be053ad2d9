/*
 * Answers fixed questions about attributes, grid places and tick lengths. Keys come from an array
 * built at compile time out of kAttributes, while names are searched in that list itself, so it is
 * the one place here that pairs an id with its key and its name.
 */
#include "sim/battle_define.h"

namespace zaro {

namespace {

struct Attribute {
  int id;
  UnitKey key;
  const char* name;
};
using K = UnitKey;
constexpr Attribute kAttributes[] = {
    {UNIT_ATTR_MAX_HP, K::max_hp, "c00198"},
    {UNIT_ATTR_POWER, K::power, "c00199"},
    {UNIT_ATTR_DEFENCE, K::defence, "c00200"},
    {UNIT_ATTR_MAGIC, K::magic, "c00201"},
    {UNIT_ATTR_MAGIC_DEFENCE, K::magic_defence, "c00202"},
    {UNIT_ATTR_AGILITY, K::agility, "c00203"},
    {UNIT_ATTR_DEFENCEALL, K::Count, "c00204"},
    {UNIT_ATTR_POWERMAGIC, K::Count, "c00205"},
    {UNIT_ATTR_HIT_BASE, K::hit_base, "c00206"},
    {UNIT_ATTR_DUCK_BASE, K::duck_base, "c00207"},
    {UNIT_ATTR_CRIT_BASE, K::crit_base, "c00208"},
    {UNIT_ATTR_CRIT_DAMAGE_BASE, K::crit_damage_base, "c00209"},
    {UNIT_ATTR_BLOCK_BASE, K::block_base, "c00210"},
    {UNIT_ATTR_BLOCK_FACTOR_BASE, K::block_factor_base, "c00211"},
    {UNIT_ATTR_TENACITY_BASE, K::tenacity_base, "c00212"},
    {UNIT_ATTR_HIT_RATE, K::hit_rate, "c00213"},
    {UNIT_ATTR_DUCK_RATE, K::duck_rate, "c00214"},
    {UNIT_ATTR_CRIT_RATE, K::crit_rate, "c00215"},
    {UNIT_ATTR_CRIT_DAMAGE_RATE, K::crit_damage_rate, "c00209"},
    {UNIT_ATTR_BLOCK_RATE, K::block_rate, "c00216"},
    {UNIT_ATTR_TENACITY_RATE, K::tenacity_rate, "c00217"},
    {UNIT_ATTR_HP, K::hp, ""},
    {UNIT_ATTR_MAX_ENERGY, K::max_energy, "c00218"},
    {UNIT_ATTR_ENERGY, K::energy, ""},
    {UNIT_ATTR_HP_LIMIT, K::hp_limit, "c00198"},
};

// Every rule of the battle looks attributes up, so the ids have a table of their own.
struct AttributeKeys {
  UnitKey keys[UNIT_ATTR_HP_LIMIT + 1];
  constexpr AttributeKeys() : keys{} {
    // Value-initialised entries would read as UnitKey::guid, so gaps are filled with Count first.
    // An id above UNIT_ATTR_HP_LIMIT in the list would index past the array and stop the
    // compilation.
    for (auto& key : keys) key = K::Count;
    for (auto& it : kAttributes) keys[it.id] = it.key;
  }
};
constexpr AttributeKeys kKeys;

}  // namespace

UnitKey typeToKey(int attribute) {
  return attribute >= 0 && attribute <= UNIT_ATTR_HP_LIMIT ? kKeys.keys[attribute] : K::Count;
}

const char* getAttrName(int attribute) {
  for (auto& it : kAttributes)
    if (it.id == attribute) return it.name;
  return "";
}

GridPoint homeSlot(int side, int place) {
  int row = place == ANGEL_PLACE ? 2 : (place - 1) / 3;
  int line = place == ANGEL_PLACE ? 1 : (place - 1) % 3;
  double x = 1500 + 1000 * row;
  return {side == SideAttacker ? -x : x, 1000.0 - 1000 * line};
}

// 30 ticks make 1000 milliseconds, so this factor has to change along with FRAME_RATE.
double delayToTime(double ticks) { return ticks * 33.333333333333336; }

}  // namespace zaro
