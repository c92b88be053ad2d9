#include "model/client_hero.h"

#include <google/protobuf/descriptor.h>

#include <algorithm>

#include "services/data_manager.h"

namespace zaro {

static int attributeIndex(std::string_view name) {
  auto at = std::find(std::begin(BASE_UNIT), std::end(BASE_UNIT), name);
  return at == std::end(BASE_UNIT) ? -1 : int(at - std::begin(BASE_UNIT));
}

ClientHeroUnit::ClientHeroUnit(const proto::UnitAttributes& record, int attackType, int heroEntry)
    : attack_type(attackType), heroEntry(heroEntry) {
  refresh(record);
}

void ClientHeroUnit::refresh(const proto::UnitAttributes& record) {
  auto* type = record.GetDescriptor();
  for (size_t i = 0; i < values_.size(); ++i)  // the fields stand in the order of BASE_UNIT
    values_[i] = record.GetReflection()->GetDouble(record, type->field(int(i)));
}

double ClientHeroUnit::get(std::string_view attribute) const {
  int at = attributeIndex(attribute);
  return at < 0 ? 0 : values_[size_t(at)];
}

void ClientHeroUnit::set(std::string_view attribute, double value) {
  int at = attributeIndex(attribute);
  if (at >= 0) values_[size_t(at)] = value;
}

std::vector<std::string_view> ClientHeroUnit::showAttrAry() const {
  return {"max_hp", attack_type == 1 ? "power" : "magic", "defence", "magic_defence", "agility", "hit_base", "duck_base",
          "crit_base", "crit_damage_base", "tenacity_base", "block_base", "hp_recovery", "rage_recovery",
          "spell_damage_add_scale", "treat_damage_add_scale"};
}

void ClientHero::updateData(const proto::ServerHero& record) {
  isMyOwn = true;
  id = record.id();
  entry = record.entry(), prototype = record.prototype();
  quality = record.quality(), star = record.star(), xp = record.xp(), level = record.level(), ability = record.ability();
  for (int i = 0; i < 6; ++i) items[size_t(i)] = i < record.items_size() ? record.items(i) : 0;
  for (int i = 0; i < 4; ++i) spells[size_t(i)] = i < record.spells_size() ? record.spells(i) : 0;
  Row npc = getNpcVo();
  unit = ClientHeroUnit(record.unit(), npc ? int(npc.integer("attack_type")) : 1, entry);
  base_unit = ClientHeroUnit(record.base_unit(), unit.attack_type, entry);
  runes.clear();
  for (auto& rune : record.runes()) runes[rune.idx()] = rune;
}

void ClientHero::updateBaseData(const proto::ServerFightUnit& record) {
  entry = prototype = record.refer();
  quality = record.quality(), star = record.star(), level = record.level(), xp = 0;
  Row npc = getNpcVo();
  unit = base_unit = ClientHeroUnit(record.unit(), npc ? int(npc.integer("attack_type")) : 1, entry);
}

void ClientHero::refreshFightData(const proto::ServerFightUnit& record) {
  ability = record.ability(), level = record.level(), quality = record.quality(), refer = record.refer();
  star = record.star();
  for (int i = 0; i < 4; ++i) spells[size_t(i)] = i < record.spells_size() ? record.spells(i) : 0;
  unit.refresh(record.unit());
}

std::vector<std::pair<std::string_view, double>> ClientHero::updateByFields(const FieldChanges& changes) {
  std::vector<std::pair<std::string_view, double>> grown;
  auto shown = unit.showAttrAry();
  for (auto& [field, value] : changes.values) {
    constexpr std::pair<std::string_view, int ClientHero::*> plain[] = {
        {"prototype", &ClientHero::prototype}, {"quality", &ClientHero::quality}, {"star", &ClientHero::star},
        {"xp", &ClientHero::xp},               {"level", &ClientHero::level},     {"points", &ClientHero::points},
        {"ability", &ClientHero::ability}};
    for (auto& [name, member] : plain)
      if (name == field) this->*member = int(value);
    if (field.starts_with("item")) items[size_t(field[4] - '0')] = int(value);
    if (field.starts_with("spell") && field.size() == 6) spells[size_t(field[5] - '0')] = int(value);
    double more = double(value) - unit.get(field);
    if (more > 0 && std::find(shown.begin(), shown.end(), field) != shown.end()) grown.emplace_back(field, more);
    unit.set(field, double(value));
  }
  return grown;
}

void ClientHero::updateRune(int index, int newLevel, int value) {
  proto::HeroRune& rune = runes[index];
  rune.set_idx(index);
  rune.set_level(newLevel);
  rune.set_rune_val(value);
}

Row ClientHero::getQualityRow() const {
  return g_dataManager->getTableByConTwo("hero_quality", "hero", entry, "quality", quality);
}

Row ClientHero::getNpcVo() const {
  Row row = getQualityRow();
  return row ? g_dataManager->getRow("npc_info", row.text("prototype"), "entry") : Row();
}

}  // namespace zaro
