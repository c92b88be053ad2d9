/*
 * Saves line-ups to the device's key-value store and reads them back, sums up their power, and
 * edits the line-up on a screen. A saved line-up holds bare entries, while LineData holds shared
 * LineUnit objects, so the same object can stand in the offered list and on a place. The two
 * functions at the end turn the player's own records into such units.
 */
#include "model/line_up.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "model/role_data.h"
#include "proto/units.pb.h"
#include "services/kinds.h"

namespace zaro {

static std::string layKey(const std::string& lineType) {
  // Player 7 in district 2 gets "7", the line type, then "2", so players and districts on one
  // device don't overwrite each other's line-ups.
  return toText(g_roleData->player.id) + lineType + toText(g_roleData->player.district);
}

void saveLayInfo(const std::string& lineType, const LineUp& lineUp) {
  std::string key = layKey(lineType);
  auto& store = engine().store();
  // Suffix 0 is the angel and 1 to 6 are the hero places; readLayInfoFromFront relies on the same
  // numbering.
  store.setString(key + "0", toText(lineUp.angel));
  for (int i = 0; i < 6; ++i) store.setString(key + toText(i + 1), toText(lineUp.heroes[size_t(i)]));
  store.flush();
}

LineUp readLayInfoFromFront(const std::string& lineType) {
  std::string key = layKey(lineType);
  auto& store = engine().store();
  LineUp lineUp;
  lineUp.angel = int(toInt(store.getString(key + "0")));
  for (int i = 0; i < 6; ++i) lineUp.heroes[size_t(i)] = int(toInt(store.getString(key + toText(i + 1))));
  return lineUp;
}

LineUp readLayInfo_line(const std::string& lineType) {
  auto& store = engine().store();
  std::string first = toText(g_roleData->player.id) + "First_Enter_Line";
  // The mark is set by the first campaign read, so this happens once per player id on a device.
  // Other line types neither check nor set it.
  if (lineType == LineType::STORE_TYPE_LEVEL && store.getString(first) != "1") {
    store.setString(first, "1");
    store.flush();
    return {};
  }
  return readLayInfoFromFront(lineType);
}

int getLayFightAbility(const LineUp& lineUp) {
  int ability = 0;
  ClientAngel* angel = g_roleData->angelManager.getAngelByID(lineUp.angel);
  // An angel without server data adds nothing, nor does a hero entry that the player doesn't own.
  if (angel && angel->serverInfo) ability += angel->serverInfo->ability();
  for (int entry : lineUp.heroes)
    if (ClientHero* hero = entry ? g_roleData->getHeroByEntry(entry) : nullptr) ability += hero->ability;
  return ability;
}

// --- the line-up on screen

void LineData::initLeftData(std::vector<Ref<LineUnit>> heroes, std::vector<Ref<LineUnit>> angels) {
  leftHeroes = std::move(heroes);
  leftAngels = std::move(angels);
  // Mercenaries remembered from before are dropped, then the current one is entered again so that
  // getHeroByEntry still finds it.
  hired_.clear();
  saveHireHero(hired);
}

void LineData::lineupHero(int place, const Ref<LineUnit>& hero) {
  // Index 0 of rightHeroes is unused; places outside 1 to 6 are ignored.
  if (place >= 1 && place <= 6) rightHeroes[size_t(place)] = hero;
}

void LineData::swapRightPoses(int a, int b) {
  // Checking the smaller against 1 and the larger against 6 covers both places.
  if (std::min(a, b) >= 1 && std::max(a, b) <= 6) std::swap(rightHeroes[size_t(a)], rightHeroes[size_t(b)]);
}

int LineData::isHeroUp(const LineUnit* hero) const {
  // Compares objects, not entries, so a mercenary and an own hero with the same entry are told
  // apart.
  for (int place = 1; place <= 6; ++place)
    if (hero && rightHeroes[size_t(place)] == hero) return place;
  return 0;
}

void LineData::saveHireHero(const Ref<LineUnit>& hero) {
  // Null and own heroes are ignored; a second mercenary with the same entry replaces the first.
  if (hero && hero->hire) hired_[hero->entry] = hero;
}

LineUnit* LineData::getHeroByEntry(int entry) const {
  if (auto hired = hired_.find(entry); hired != hired_.end()) return hired->second.get();
  for (auto& hero : leftHeroes)
    if (hero->entry == entry) return hero.get();
  return nullptr;
}

std::vector<Ref<LineUnit>> LineData::offeredHeroes() const {
  std::vector<Ref<LineUnit>> heroes = leftHeroes;
  // Only the mercenary leaves the list once placed; own heroes stay in it.
  if (hired && !isHeroUp(hired.get())) heroes.insert(heroes.begin(), hired);
  return heroes;
}

LineUnit* LineData::getAngelByAngelEntry(int entry) const {
  for (auto& angel : leftAngels)
    if (angel->entry == entry) return angel.get();
  return nullptr;
}

Ref<LineUnit> createBaseHeroInfo(const ClientHero& hero) {
  auto unit = make<LineUnit>();
  unit->entry = hero.entry;
  unit->quality = hero.quality;
  unit->star = hero.star;
  unit->level = hero.level;
  unit->ability = hero.ability;
  return unit;
}

Ref<LineUnit> createBaseAngelInfo(const ClientAngel& angel) {
  auto unit = make<LineUnit>();
  // An angel not yet called takes level and ability from an empty message, so serverInfo isn't
  // dereferenced.
  proto::ServerAngel own = angel.called() ? *angel.serverInfo : proto::ServerAngel();
  unit->entry = angel.angel_entry;
  unit->quality = angel.quality;
  unit->star = angel.star;
  unit->level = own.level();
  unit->ability = own.ability();
  return unit;
}

}  // namespace zaro
