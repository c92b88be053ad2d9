/*
 * Turns attribute keys and raw numbers into the text that players read. One table gives each key
 * its text id and its way of being shown, and both the name and the value are looked up there.
 * getItemAttributes runs a fixed list of keys through them and drops those whose value comes back
 * empty.
 */
#include "model/attr_manager.h"

#include <cmath>

#include "services/language_manager.h"
#include "tables/row.h"

namespace zaro {
namespace {

enum class Shown { Whole, Decimal, Percent, Never };

struct Attribute {
  std::string_view key;
  const char* name;
  Shown shown;
};
constexpr Attribute kAttributes[] = {
    {"max_hp", "d00001", Shown::Whole},
    {"power", "d00002", Shown::Whole},
    {"defence", "d00003", Shown::Whole},
    {"magic", "d00004", Shown::Whole},
    {"magic_defence", "d00005", Shown::Whole},
    {"agility", "d00006", Shown::Whole},
    {"hit_base", "d00007", Shown::Decimal},
    {"duck_base", "d00008", Shown::Decimal},
    {"crit_base", "d00009", Shown::Decimal},
    {"crit_damage_base", "d00010", Shown::Decimal},
    {"block_base", "d00011", Shown::Decimal},
    {"tenacity_base", "d00013", Shown::Decimal},
    {"spell_damage_add_scale", "d00014", Shown::Percent},
    {"treat_damage_add_scale", "d00015", Shown::Percent},
    {"hit_rate", "d00016", Shown::Never},
    {"duck_rate", "d00017", Shown::Never},
    {"crit_rate", "d00018", Shown::Never},
    {"crit_damage_rate", "d00019", Shown::Never},
    {"block_rate", "d00020", Shown::Never},
    {"tenacity_rate", "d00021", Shown::Never},
    {"hp_recovery", "d00022", Shown::Whole},
    {"rage_recovery", "d00023", Shown::Whole},
    {"normal_attack_skill", "d00024", Shown::Never},
};

const Attribute* find(std::string_view key) {
  for (auto& attribute : kAttributes)
    if (attribute.key == key) return &attribute;
  return nullptr;
}

// Halves go up: 2.5 becomes 3.
double nearest(double value) { return std::floor(value + 0.5); }

}  // namespace

std::string GameAttrManager::getAttrName(std::string_view key) const {
  const Attribute* attribute = find(key);
  return attribute ? getTxt(attribute->name) : "none:";
}

std::string GameAttrManager::getAttrValue(std::string_view key, double value) const {
  const Attribute* attribute = find(key);
  if (!attribute || attribute->shown == Shown::Never) return {};
  // The number of steps in one unit sets the rounding: 0.256 becomes 0.3 as Decimal (2.56, rounded
  // to 3, divided by 10) and 26% as Percent.
  double steps = attribute->shown == Shown::Whole ? 1 : attribute->shown == Shown::Decimal ? 10 : 100;
  double shown = nearest(value * steps);
  // Tested after rounding, so a small positive value can vanish too: 0.04 as Decimal is 0.4 steps
  // and rounds to 0.
  if (shown <= 0) return {};
  if (attribute->shown == Shown::Percent) return toText(shown) + "%";
  return toText(shown / steps);
}

std::vector<AttrLine> GameAttrManager::getItemAttributes(const Row& item) const {
  std::vector<AttrLine> lines;
  // This list sets the order of the lines, which differs from that of kAttributes. A new attribute
  // has to be added in both places to appear on an item.
  for (const char* key : {"max_hp", "power", "magic", "defence", "magic_defence", "agility", "hit_base", "duck_base",
                          "crit_base", "crit_damage_base", "tenacity_base", "block_base", "hp_recovery",
                          "rage_recovery", "spell_damage_add_scale", "treat_damage_add_scale"}) {
    std::string value = getAttrValue(key, item.number(key));
    if (!value.empty()) lines.push_back({getAttrName(key), value});
  }
  return lines;
}

}  // namespace zaro
