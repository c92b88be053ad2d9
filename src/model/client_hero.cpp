/*
 * Holds a hero's state as the server sent it and answers what can be improved. updateData copies a
 * whole record and rebuilds both attribute sets, which getAttrValue later turns into text for
 * grownSince. The checks for equipment, quality and stars compare this state with table rows and
 * with the player's bag, and checkIsHadTake joins them into one answer.
 */
#include "model/client_hero.h"

#include <google/protobuf/descriptor.h>

#include <algorithm>

#include "model/attr_manager.h"
#include "model/role_data.h"
#include "proto/units.pb.h"
#include "services/data_manager.h"
#include "tables/row_kinds.h"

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
  // Values are read by position, so a field added or moved in the message without the same change
  // in BASE_UNIT would shift them. Each of these fields must be a double, or GetDouble aborts.
  for (size_t i = 0; i < values_.size(); ++i)  // the fields stand in the order of BASE_UNIT
    values_[i] = record.GetReflection()->GetDouble(record, type->field(int(i)));
}

double ClientHeroUnit::get(std::string_view attribute) const {
  int at = attributeIndex(attribute);
  // An unknown name reads as 0, the same as an attribute without a value.
  return at < 0 ? 0 : values_[size_t(at)];
}

std::vector<std::string_view> ClientHeroUnit::showAttrAry() const {
  return {"max_hp",
          attack_type == DAMAGE_TYPE_POWER ? "power" : "magic",
          "defence",
          "magic_defence",
          "agility",
          "hit_base",
          "duck_base",
          "crit_base",
          "crit_damage_base",
          "tenacity_base",
          "block_base",
          "hp_recovery",
          "rage_recovery",
          "spell_damage_add_scale",
          "treat_damage_add_scale"};
}

std::vector<std::string> ClientHeroUnit::grownSince(const ClientHeroUnit& before) const {
  std::vector<std::string> grown;
  auto shown = showAttrAry();
  // The result follows the order of BASE_UNIT; showAttrAry only selects.
  for (auto attribute : BASE_UNIT) {
    if (std::find(shown.begin(), shown.end(), attribute) == shown.end()) continue;
    // getAttrValue returns nothing for 0 or less, so losses and unchanged values drop out: max_hp
    // from 100 to 130 is listed with 30, from 130 to 100 not at all.
    std::string more = g_attrManager->getAttrValue(attribute, get(attribute) - before.get(attribute));
    if (!more.empty()) grown.push_back(g_attrManager->getAttrName(attribute) + "+" + more);
  }
  return grown;
}

void ClientHero::updateData(const proto::ServerHero& record) {
  id = record.id();
  entry = record.entry();
  prototype = record.prototype();
  quality = record.quality();
  star = record.star();
  xp = record.xp();
  level = record.level();
  ability = record.ability();
  // Slots that the record leaves out become 0, which counts as empty, so nothing stays from an
  // earlier record.
  for (int i = 0; i < 6; ++i) items[size_t(i)] = i < record.items_size() ? record.items(i) : 0;
  for (int i = 0; i < 4; ++i) spells[size_t(i)] = i < record.spells_size() ? record.spells(i) : 0;
  // Needs entry and quality from the new record, because the row is found through them.
  Row npc = getNpcVo();
  unit = ClientHeroUnit(record.unit(), npc ? int(npc.integer("attack_type")) : DAMAGE_TYPE_POWER, entry);
  base_unit = ClientHeroUnit(record.base_unit(), unit.attack_type, entry);
  runes.clear();
  for (auto& rune : record.runes()) updateRune(rune.idx(), rune.level(), rune.rune_val());
}

void ClientHero::updateRune(int index, int level, int value) { runes[index] = {level, value}; }

Row ClientHero::getQualityRow() const {
  return g_dataManager->getTableByConTwo("hero_quality", "hero", entry, "quality", quality);
}

Row ClientHero::getNpcVo() const {
  Row row = getQualityRow();
  // The key is the prototype named in the quality row, not the hero's own prototype field.
  return row ? g_dataManager->getRow("npc_info", row.text("prototype"), "entry") : Row();
}

bool ClientHero::checkIsCouldUpStar() const {
  Row next = g_dataManager->getTableByConTwo("hero_growth", "hero", entry, "star", star + 1);
  Row hero = g_dataManager->getRow("hero_info", entry, "entry");
  // Without a row for the next star the answer is no. A hero at star 2 needs the star_up_cost of
  // the row for star 3.
  return next && hero && g_roleData->getItemNum(int(hero.integer("item"))) >= next.integer("star_up_cost");
}

bool ClientHero::checkIsCouldProgress() const {
  return std::all_of(items.begin(), items.end(), [](int item) { return item > 0; });
}

// Slots count from 1 but are stored from 0: slot 3 is items[2] and column "item2". Callers that
// check several slots pass the row to save looking it up each time.
EquipState ClientHero::checkEquipItemState(int slot, const Row& qualityRow) const {
  Row row = qualityRow ? qualityRow : getQualityRow();
  if (slot < 1 || slot > 6 || !row) return EquipState::None;
  if (items[size_t(slot - 1)] != 0) return EquipState::Worn;
  int item = int(row.integer("item" + std::to_string(slot - 1)));
  Row info = g_dataManager->getItemData(item);
  if (!info) return EquipState::None;
  bool early = level < info.integer("required_level");
  // An owned item comes before one that could be combined, and a hero below the required level
  // gets the Early state of either.
  if (g_roleData->getItemNum(item) > 0) return early ? EquipState::InBagEarly : EquipState::InBag;
  if (g_roleData->checkCombine(item)) return early ? EquipState::CombinableEarly : EquipState::Combinable;
  return EquipState::None;
}

bool ClientHero::canDress(int slots) const {
  Row row = getQualityRow();
  for (int slot = 1; slot <= slots; ++slot)
    if (checkEquipItemState(slot, row) == EquipState::InBag) return true;
  return false;
}

bool ClientHero::checkIsHadTake() const {
  if (level <= 1 && g_roleData->player.level > 20) return false;  // a hero that the player leaves aside
  Row row = getQualityRow();
  if (!row) return false;
  for (int slot = 1; slot <= 6; ++slot) {
    EquipState state = checkEquipItemState(slot, row);
    if (state == EquipState::InBag || state == EquipState::Combinable) return true;
  }
  // Six filled slots matter only below the highest quality, since checkIsCouldProgress doesn't
  // test that itself. A star can still be due at the highest quality.
  return (checkIsCouldProgress() && quality < g_maxQuality) || checkIsCouldUpStar();
}

}  // namespace zaro
