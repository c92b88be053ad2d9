/*
 * Builds the gallery of angels from the star 1 rows of angel_info and lays the server's records
 * over the ones that the player owns. parseAngel fills godTable and sortAngel derives godMap from
 * it, and the lookups by place read godMap while those by entry read godTable. Each entry in
 * godMap is therefore a key of godTable, and a change to the table needs a new sort before places
 * are used again. Whether serverInfo is set decides if an angel counts as owned, and the lists,
 * prices and red dot follow from that and from the item counts in g_roleData.
 */
#include "model/angel_manager.h"

#include <algorithm>
#include <tuple>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "model/line_up.h"
#include "model/role_data.h"
#include "proto/units.pb.h"
#include "services/colors.h"
#include "services/data_manager.h"
#include "services/game_data.h"
#include "services/kinds.h"

namespace zaro {

// --- one angel

void ClientAngel::setInfo(const Row& row) {
  info = row;
  angel_entry = int(row.integer("angel_entry"));
  star = int(row.integer("star"));
  max_star = int(row.integer("max_star"));
  quality = int(row.integer("quality"));
  activation_item = int(row.integer("activation_item"));
  activation_item_num = int(row.integer("activation_item_num"));
}

bool ClientAngel::callable() const {
  return !called() && g_roleData->getItemNum(activation_item) >= activation_item_num;
}

bool ClientAngel::starable() const {
  return star < max_star && g_roleData->getItemNum(activation_item) >= upstarDiamondNum();
}

// The price stands in the row of the star to be reached: an angel at star 2 reads the row of star
// 3.
int ClientAngel::upstarDiamondNum() const {
  Row next = fgetnpcvo(angel_entry, star + 1);
  return next ? int(next.integer("activation_item_num")) : 0;
}

Color ClientAngel::getQualityColor() const { return zaro::getQualityColor(quality); }

void ClientAngel::updateData(const proto::ServerAngel& record) {
  serverInfo = std::make_shared<proto::ServerAngel>(record);
  // Without a usable row for that star the former info and its copied fields stay, while
  // serverInfo already holds the new record. Code that needs the held star exactly reads it from
  // serverInfo.
  if (Row row = AngelManager::getAngelInfoByStar(record.angel_entry(), record.star())) setInfo(row);
}

// --- all of them

void AngelManager::parseAngel(const google::protobuf::RepeatedPtrField<proto::ServerAngel>& owned) {
  // The old table is kept until the end of the method, so that an angel found again is the same
  // object and pointers to it remain valid.
  auto former = std::exchange(godTable, {});
  int first = 0;
  for (auto& row : g_dataManager->getTableData("angel_info", 1, "star")) {
    if (row.integer("activation_item_num") == 0) continue;
    int entry = int(row.integer("angel_entry"));
    auto known = former.find(entry);
    Ref<ClientAngel> angel = known != former.end() ? known->second : make<ClientAngel>(row);
    angel->ctor(row);
    // Ownership is dropped here and given back by the loop over the owned records, so an angel
    // that the server no longer lists ends up as not owned.
    angel->serverInfo.reset();
    godTable[entry] = angel;
    if (!first) first = entry;
  }
  for (auto& record : owned)
    if (auto at = godTable.find(record.angel_entry()); at != godTable.end()) at->second->updateData(record);
  // The angel on show stays if it still exists; otherwise the first one in table order takes its
  // place, or 0 when the table gave none.
  if (!godTable.contains(curAngel)) curAngel = first;
  // Comes last because the order depends on ownership and on the values that updateData has set.
  sortAngel();
}

void AngelManager::sortAngel() {
  int onLine = readLayInfoFromFront(LineType::STORE_TYPE_LEVEL).angel;
  // Compared as a whole: the first part that differs decides, and greater comes first.
  using Key = std::tuple<bool, bool, bool, int, int, int, int, int>;
  std::vector<std::pair<Key, int>> order;
  for (auto& [entry, angel] : godTable) {
    bool callable = angel->callable();
    // Angels that aren't owned share the values of an empty record, so among them quality and then
    // entry decide.
    proto::ServerAngel own = angel->called() ? *angel->serverInfo : proto::ServerAngel();
    // The line-up counts only for angels that can't be summoned, so it doesn't reorder the
    // summonable ones. Among the owned, quality 4 with star 2 comes before quality 3 with star 5,
    // because quality is compared first. The entry at the end makes each key unique, and the
    // higher entry wins a tie.
    order.push_back({{callable, !callable && entry == onLine, angel->called(), angel->quality, own.star(), own.level(),
                      own.exp(), entry},
                     entry});
  }
  // Sorting through reverse iterators puts the greatest key at the front.
  std::sort(order.rbegin(), order.rend());
  godMap.clear();
  for (auto& [key, entry] : order) godMap.push_back(entry);
}

ClientAngel* AngelManager::getAngelByID(int entry) const {
  auto at = godTable.find(entry);
  return at == godTable.end() ? nullptr : at->second.get();
}

// The key is taken only from owned angels, so it may read serverInfo without a test.
template <class Key>
static std::vector<Ref<ClientAngel>> ownedBy(const std::map<int, Ref<ClientAngel>>& all, Key key) {
  std::vector<Ref<ClientAngel>> owned;
  for (auto& [entry, angel] : all)
    if (angel->called()) owned.push_back(angel);
  std::sort(owned.begin(), owned.end(), [&](auto& a, auto& b) { return key(*a) > key(*b); });
  return owned;
}

std::vector<Ref<ClientAngel>> AngelManager::getCalledAngelTable() const {
  return ownedBy(godTable, [](const ClientAngel& a) {
    auto& own = *a.serverInfo;
    // Level leads here, unlike in neighbour, where quality does. The negated entry puts the lower
    // entry first in a tie.
    return std::tuple(own.level(), a.quality, own.star(), own.ability(), own.exp(), -a.angel_entry);
  });
}

ClientAngel* AngelManager::neighbour(int entry, int step) const {
  auto owned = ownedBy(godTable, [](const ClientAngel& a) {
    auto& own = *a.serverInfo;
    return std::tuple(a.quality, own.star(), own.level(), own.exp(), a.angel_entry);
  });
  if (owned.empty()) return nullptr;
  auto at = std::find_if(owned.begin(), owned.end(), [&](auto& angel) { return angel->angel_entry == entry; });
  // An angel that isn't owned has no place in the circle, so both directions lead to the first
  // one.
  if (at == owned.end()) return owned.front().get();
  size_t count = owned.size();
  // Adding count keeps a step back from the start in range: index 0 of 3 with step -1 gives (0 + 3
  // - 1) % 3 = 2. With a single owned angel the result is that angel itself. The pointer outlives
  // the local list because godTable holds the object too.
  return owned[(size_t(at - owned.begin()) + count + size_t(step)) % count].get();
}

int AngelManager::getFirstCalledAngel() const {
  for (int entry : godMap)
    if (getAngelByID(entry)->called()) return entry;
  return 0;
}

ClientAngel* AngelManager::getAngelByIdx(int place) const {
  return place >= 1 && place <= int(godMap.size()) ? getAngelByID(godMap[size_t(place - 1)]) : nullptr;
}

int AngelManager::getAngelIdx(int entry) const {
  auto at = std::find(godMap.begin(), godMap.end(), entry);
  return at == godMap.end() ? 0 : int(at - godMap.begin()) + 1;
}

int AngelManager::getCalledAngelNum() const {
  return int(std::count_if(godTable.begin(), godTable.end(), [](auto& angel) { return angel.second->called(); }));
}

Row AngelManager::getAngelInfoByStar(int entry, int star) {
  Row row = fgetnpcvo(entry, star);
  // The same test as in parseAngel: a row without a summoning price counts as no angel, and an
  // empty row is returned.
  return row && row.integer("activation_item_num") != 0 ? row : Row();
}

std::string AngelManager::getRomeNum(int number) {
  constexpr const char* numbers[] = {"I", "II", "III", "IV", "V", "VI"};
  // Numbers outside 1 to 6 give "I"; 4 reads index 3, "IV".
  return numbers[number >= 1 && number <= 6 ? number - 1 : 0];
}

int64_t AngelManager::getAngelFullXP(int level) {
  Row row = g_dataManager->getRow("xp_for_level", level, "lvl");
  return row ? row.integer("angel_xp_for_next_level") : 0;
}

int AngelManager::getAngelType(int entry) const {
  ClientAngel* angel = getAngelByID(entry);
  return angel ? int(angel->info.integer("vision_type")) : 1;
}

std::optional<AngelCardInfo> AngelManager::getAngelCardInfo(int entry) const {
  ClientAngel* angel = getAngelByID(entry);
  if (!angel) return {};
  AngelCardInfo card;
  card.bigImgPath = "assets/img/angel/bigcard/" + angel->info.text("icon") + ".jpg";
  card.cardRoleNamePath = "assets/img/angel/name/" + toText(entry) + ".png";
  card.name = angel->info.text("name");
  card.quality = angel->quality;
  card.star = angel->star;
  card.cardOffsetX = float(angel->info.number("card_offX"));
  card.skillArray = {int(angel->info.integer("spell0")), int(angel->info.integer("spell1"))};
  // Ownership is tested first because serverInfo is null otherwise. A spell from the server
  // replaces the table's one only when it isn't 0, and further spells are ignored since the card
  // has two.
  for (int i = 0; angel->called() && i < std::min(2, angel->serverInfo->spells_size()); ++i)
    if (int own = angel->serverInfo->spells(i)) card.skillArray[size_t(i)] = own;
  return card;
}

std::string AngelManager::getAngelBgPath(int entry) const {
  ClientAngel* angel = getAngelByID(entry);
  return "assets/ui/tavern_get_hero_bg_" + toText(angel ? angel->info.integer("backcolor") : 1) + ".jpg";
}

int AngelManager::upstarDiamondNum(int soulStone) const {
  // The first match by ascending entry answers. A result of 0 means either no such angel or no row
  // for its next star.
  for (auto& [entry, angel] : godTable)
    if (angel->activation_item == soulStone) return angel->upstarDiamondNum();
  return 0;
}

static std::string getNewIOKey(int entry) {
  // The player's id is part of the key, so players who share a device keep separate marks: player
  // 7 and entry 12 give "7_12_Angel_Is_New".
  return toText(g_roleData->player.id) + "_" + toText(entry) + "_Angel_Is_New";
}

bool AngelManager::getAngelNew(int entry) const {
  std::string value = engine().store().getString(getNewIOKey(entry));
  return !value.empty() && value != "0";
}

void AngelManager::setAngelNew(int entry, bool isNew) {
  engine().store().setString(getNewIOKey(entry), isNew ? "1" : "0");
}

bool AngelManager::showRedDot() const {
  return std::any_of(godTable.begin(), godTable.end(), [](auto& angel) {
    return angel.second->called() ? angel.second->starable() : angel.second->callable();
  });
}

}  // namespace zaro
