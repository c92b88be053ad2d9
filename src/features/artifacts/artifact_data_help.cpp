/*
 * Answers what screens ask about artifacts by joining table rows with the player's inventory and
 * level and with records from the server. An artifact's entry leads to its artifact_info row, and
 * that row's next_entry leads to the following advance, so walking this chain shows what opens
 * later. Sets are put together from the tiers in artifact_set, recipes from the combine table. The
 * functions keep no state between calls and look their rows up anew, while sortAttr and sortTable
 * reorder the caller's list in place.
 */
#include "features/artifacts/artifact_data_help.h"

#include <algorithm>
#include <map>

#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "sim/battle_define.h"
#include "tables/growth.h"

namespace zaro {

// An unknown entry shows as a row that tests false; the loops below rely on that to stop.
static Row artifactRow(int entry) { return g_dataManager->getRow("artifact_info", entry, "entry"); }
// Builds the name of a numbered column: "item" and 2 give "item2".
static std::string numbered(const char* column, int64_t number) { return column + toText(number); }

// Id stays 0 and level 1, so isArtifact() is false until a record fills them in.
ArtifactInfo::ArtifactInfo(int entry)
    : entry(entry), amount(0), itemVo(g_dataManager->getItemData(entry)), artifactVo(artifactRow(entry)) {}

// The delegated constructor loads the rows and sets amount to 0; the record's values then
// overwrite the defaults. A record stands for one artifact, hence amount 1.
ArtifactInfo::ArtifactInfo(const proto::Artifact& record) : ArtifactInfo(record.entry()) {
  id = record.id();
  level = record.level();
  exp = record.exp();
  amount = 1;
  equiped = record.equiped();
}

ArtifactInfo::ArtifactInfo(const ClientStock& stock) : ArtifactInfo(stock.entry) { amount = stock.amount; }

proto::Artifact ArtifactInfo::seen() const {
  proto::Artifact seen;
  seen.set_entry(entry);
  seen.set_level(level);
  seen.set_exp(int(exp));
  return seen;
}

std::string ArtifactAttr::name() const { return getTxt(getAttrName(attr_type)); }

// --- attributes

static int typeOf(const Row& row, int slot) { return int(row.integer(numbered("attribute_type", slot))); }
// A slot may name its type and still be closed: what counts is a basic_value other than 0.
static bool isOpen(const Row& row, int slot) { return row.integer(numbered("basic_value", slot)) != 0; }

// The first open slot of the type decides, and further slots of the same type aren't added up. An
// unknown entry skips the loop and gives 0.
int64_t ArtifactDataHelp::getAttribute(int entry, int attrType, int level) {
  Row row = artifactRow(entry);
  for (int slot = 0; row && slot < kArtifactSlots; ++slot)
    if (typeOf(row, slot) == attrType && isOpen(row, slot)) return artifactAttribute(row, slot, level);
  return 0;
}

std::vector<ArtifactAttr> ArtifactDataHelp::getActiveAttribut(int entry, int level) {
  std::vector<ArtifactAttr> result;
  Row row = artifactRow(entry);
  for (int slot = 0; row && slot < kArtifactSlots; ++slot)
    if (isOpen(row, slot)) result.push_back({typeOf(row, slot), artifactAttribute(row, slot, level)});
  return result;
}

std::vector<ArtifactAttr> ArtifactDataHelp::getArtifactBaseInfo(int entry) {
  constexpr int kAhead = 10;  // advances that are looked through
  std::vector<Row> rows;
  // Collects the row of the entry itself and up to 10 advances after it, so 11 rows at most. The
  // limit also ends the walk if the entries ever formed a ring.
  for (int next = entry; rows.size() <= kAhead; next = getNextEntry(next)) {
    Row row = artifactRow(next);
    if (!row) break;
    rows.push_back(row);
  }
  std::vector<ArtifactAttr> result;
  for (int slot = 0; slot < kArtifactSlots; ++slot) {
    auto opens = std::find_if(rows.begin(), rows.end(), [&](auto& row) { return isOpen(row, slot); });
    // A slot found in the first row is open already, and one that isn't found stays closed as far
    // as we look; both are left out. A slot closed in rows 0 and 1 and open in row 2 is listed
    // with the advance of row 2 and the value 0.
    if (opens != rows.begin() && opens != rows.end())
      result.push_back({typeOf(*opens, slot), 0, int(opens->integer("advance"))});
  }
  return result;
}

void ArtifactDataHelp::sortAttr(std::vector<ArtifactAttr>& attributes) {
  static constexpr int kOrder[] = {1, 6, 2, 4, 3, 5, 10, 11, 12, 13, 14, 16, 9, 8};
  // The rank is a position in kOrder: type 6 comes before type 2. A type that isn't listed gets
  // the end position, so it goes last, and the stable sort keeps such types in their given order.
  auto rank = [](const ArtifactAttr& attribute) {
    return std::find(std::begin(kOrder), std::end(kOrder), attribute.attr_type);
  };
  std::stable_sort(attributes.begin(), attributes.end(), [&](auto& a, auto& b) { return rank(a) < rank(b); });
}

// --- advancing

int ArtifactDataHelp::getNextEntry(int entry) { return int(artifactRow(entry).integer("next_entry")); }

// Returns one attribute at most, the first that opens exactly with the next advance. Its value is
// read from the next entry, as the slot is still closed in the present one.
std::vector<ArtifactAttr> ArtifactDataHelp::getNextActiveInfo(int entry, int level) {
  int next = getNextEntry(entry);
  int64_t advance = artifactRow(next).integer("advance");
  for (auto& later : getArtifactBaseInfo(entry))
    if (later.active == advance) return {{later.attr_type, getAttribute(next, later.attr_type, level)}};
  return {};
}

bool ArtifactDataHelp::Recipe::Part::enough() const { return g_roleData->getItemNum(entry) >= amount; }

ArtifactDataHelp::Recipe ArtifactDataHelp::getCompositeByEntry(int target, int level) {
  Recipe recipe;
  Row row = g_dataManager->getCombineItemData(target);
  // Without a recipe the result stays at its defaults: no parts, and isCanAdv false.
  if (!row) return recipe;
  recipe.cost = row.integer("cost");
  recipe.needLevel = int(artifactRow(target).integer("needlevel"));
  // Starts with the level alone; a single part that is short turns it off below. The cost isn't
  // weighed here, so a caller has to compare it with the player's coins.
  recipe.isCanAdv = level >= recipe.needLevel;
  for (int i = 1; i < 4; ++i) {  // the first is the artifact itself
    int entry = int(row.integer(numbered("item", i)));
    if (!entry) continue;
    recipe.need.push_back({entry, row.integer(numbered("amount", i))});
    if (!recipe.need.back().enough()) recipe.isCanAdv = false;
  }
  return recipe;
}

// --- sets

static ArtifactSet setOf(const Row& like, int advance, bool equiped) {
  ArtifactSet set{like.text("name"), int(like.integer("quality")), advance, equiped, {}};
  // Fetches all tiers that share the set and quality of the given row, which may be any one of
  // them. The text depends on the advance: 2 reads "description2". Tiers start inactive, and the
  // caller marks them.
  for (auto& tier : g_dataManager->getTableByTwo("artifact_set", "set_entry", like.text("set_entry"), "quality",
                                                 like.text("quality")))
    set.des.push_back({int(tier.integer("entry")), tier.text(numbered("description", advance)), false});
  return set;
}

// The server names single tiers, and those of one set are gathered here. The first tier met builds
// the set with all its tiers and fixes its advance; later ones only mark themselves as active.
std::vector<ArtifactSet> ArtifactDataHelp::suitServerInfo(
    const google::protobuf::RepeatedPtrField<proto::ArtifactTier>& active) {
  std::vector<ArtifactSet> sets;
  for (auto& tier : active) {
    Row row = g_dataManager->getRow("artifact_set", tier.set_entry(), "entry");
    if (!row) continue;
    // ArtifactSet doesn't carry set_entry, so name and quality together identify a set.
    auto same = [&](auto& set) { return set.name == row.text("name") && set.quality == row.integer("quality"); };
    auto known = std::find_if(sets.begin(), sets.end(), same);
    ArtifactSet& set = known == sets.end() ? sets.emplace_back(setOf(row, tier.advance(), true)) : *known;
    // The "or" keeps the marks that earlier tiers of the same set have made.
    for (auto& each : set.des) each.active |= each.entry == tier.set_entry();
  }
  return sets;
}

// Shows the set with no tier active, since one artifact alone doesn't tell which tiers the player
// has reached.
std::vector<ArtifactSet> ArtifactDataHelp::getSetInfoEntry(const ArtifactInfo& artifact) {
  Row row = g_dataManager->getTableByConTwo("artifact_set", "set_entry", artifact.artifactVo.integer("set_entry"),
                                            "quality", artifact.quality());
  if (!row) return {};
  return {setOf(row, artifact.advance(), artifact.equiped)};
}

// Reads steps of the form "advance|number", divided by commas. With "2|10,4|20" and advance 3,
// curNum is 10, nextAdv 4 and nextNum 20. The steps have to ascend, because the search ends at the
// first one not reached.
ArtifactDataHelp::Percent ArtifactDataHelp::getPrecentByAdvance(int advance) {
  Percent result;
  for (auto& step : split(g_dataManager->getVariables("ARTIFACT_SET_ADVANCE_DESCRIPTION"), ",")) {
    auto pair = split(step, "|");
    if (pair.size() != 2) continue;
    if (advance >= toInt(pair[0])) {
      result.curNum = toInt(pair[1]);
      continue;
    }
    result.nextAdv = toInt(pair[0]);
    result.nextNum = toInt(pair[1]);
    break;
  }
  return result;
}

std::vector<ArtifactDataHelp::Illustrated> ArtifactDataHelp::getIllustratedInfo() {
  std::map<int64_t, std::map<int64_t, Row>> groups;  // the first artifact of each family
  // The maps order groups by show_set_entry and families by node. emplace() ignores a node that is
  // already there, so the first row in the table wins.
  for (auto& row : g_dataManager->getWholeTable("artifact_info"))
    groups[row.integer("show_set_entry")].emplace(row.integer("node"), row);
  std::vector<Illustrated> result;
  for (auto& [number, families] : groups) {
    Illustrated group;
    for (auto& [node, row] : families) {
      ArtifactInfo artifact(int(row.integer("entry")));
      auto set = getSetInfoEntry(artifact);
      // Artifacts without a set are left out, and a group that has no others is dropped below.
      if (set.empty()) continue;
      group.setName = set[0].name;
      group.quality = set[0].quality;
      group.items.push_back(artifact.entry);
    }
    if (!group.items.empty()) result.push_back(std::move(group));
  }
  return result;
}

// --- experience

static int64_t needOf(int level, int quality) {
  // The level picks the row and the quality the column: quality 3 reads "upgrade_exp3".
  return g_dataManager->getRow("artifact_level_info", level, "entry").integer(numbered("upgrade_exp", quality));
}

int64_t ArtifactDataHelp::getMaxExp(int level, int quality) {
  return level >= g_roleData->player.level ? 0 : needOf(level, quality);
}

// Counts rows, so it equals the highest level only while the table has one row for each level from
// 1 on.
int ArtifactDataHelp::getTopLevel() { return int(g_dataManager->getWholeTable("artifact_level_info").size()); }

int64_t ArtifactDataHelp::getExpTotal(const ArtifactInfo& artifact) {
  if (!artifact.isArtifact()) return 0;
  // Uses needOf() rather than getMaxExp(), which answers 0 from the player's level on and would
  // falsify a sum.
  return fedExp(artifact.level, artifact.exp, [&](int level) { return needOf(level, artifact.quality()); });
}

// --- lists

void ArtifactDataHelp::sortTable(ArtifactList& list) {
  // Compared from left to right and in descending order: worn ones first, then by quality,
  // advance, level and entry.
  auto key = [](auto& one) { return std::tuple(one.equiped, one.quality(), one.advance(), one.level, one.entry); };
  std::stable_sort(list.begin(), list.end(), [&](auto& a, auto& b) { return key(a) > key(b); });
}

static void addStocks(ArtifactList& list, int itemClass) {
  for (auto& stock : g_roleData->inventory)
    if (stock.itemClass == itemClass) list.emplace_back(stock);
}

ArtifactList ArtifactDataHelp::getArtifactTable(const Records& records) {
  ArtifactList list(records.begin(), records.end());
  // Sorted before the stacks are added, so that these stay behind the records in the order of the
  // inventory.
  sortTable(list);
  addStocks(list, ItemClass::Artifact);
  return list;
}

ArtifactList ArtifactDataHelp::getAtifactPatchTable(int first) {
  ArtifactList list;
  addStocks(list, ItemClass::ArtifactPiece);
  std::stable_partition(list.begin(), list.end(), [&](auto& piece) { return piece.entry == first; });
  return list;
}

ArtifactList ArtifactDataHelp::getInforsByPosition(int position, const Records& records) {
  ArtifactList list(records.begin(), records.end());
  addStocks(list, ItemClass::Artifact);
  // Worn artifacts and those for other places go before sorting; here stacks and records are
  // sorted together.
  std::erase_if(list, [&](auto& one) { return one.equiped || one.position() != position; });
  sortTable(list);
  return list;
}

std::vector<Food> ArtifactDataHelp::getCanSwallowData() {
  std::vector<const ClientStock*> stocks;
  for (auto& stock : g_roleData->inventory)
    if (stock.itemVo.integer("exp_score") > 0) stocks.push_back(&stock);
  auto key = [](const ClientStock* stock) {
    // False sorts before true, so ArtifactFood leads. The negated class puts higher class numbers
    // first, and within a class low quality and low exp_score come first.
    return std::tuple(stock->itemClass != ItemClass::ArtifactFood, -stock->itemClass, stock->quality,
                      stock->itemVo.integer("exp_score"), stock->entry);
  };
  std::sort(stocks.begin(), stocks.end(), [&](auto* a, auto* b) { return key(a) < key(b); });
  std::vector<Food> foods;
  for (auto* stock : stocks) foods.push_back(ArtifactInfo(*stock).food());
  return foods;
}

// The piece's arg0 names the item it helps to make. Unlike getCompositeByEntry(), the search
// includes item0; if the recipe doesn't list the piece, amount stays 0.
ArtifactDataHelp::ComposeInfo ArtifactDataHelp::getComposeInfo(const ArtifactInfo& piece) {
  ComposeInfo info{int(piece.itemVo.integer("arg0"))};
  Row recipe = g_dataManager->getCombineItemData(info.itemEntry);
  info.cost = recipe.integer("cost");
  for (int i = 0; recipe && i < 4; ++i)
    if (recipe.integer(numbered("item", i)) == piece.entry) info.amount = recipe.integer(numbered("amount", i));
  return info;
}

}  // namespace zaro
