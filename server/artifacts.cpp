/*
 * Keeps a player's artifacts and works out what they give. An Artifacts object holds no list of
 * its own but works on the ArtifactState of the player, so changes made through it stay after it
 * is gone. Levels and entries are stored, while attributes, set effects and power are computed
 * anew from the tables at each call. A summary is built from the attributes of single artifacts
 * and from the set effects of those that are worn. The collection is brought up to date just
 * before it is told.
 */
#include "server/artifacts.h"

#include <algorithm>
#include <set>

#include "tables/growth.h"
#include "tables/row_kinds.h"

namespace zaro::server {

using namespace proto;

Artifacts::Artifacts(GameServer& server, Player& player)
    : server_(server), player_(player), state_(player.state<ArtifactState>()) {}

std::vector<const Artifact*> Artifacts::worn() const {
  std::vector<const Artifact*> result;
  // The results point into the player's list and must not be kept over a removal.
  for (auto& artifact : all())
    if (artifact.equiped()) result.push_back(&artifact);
  return result;
}

Artifact* Artifacts::find(int64_t id) {
  for (auto& artifact : *state_.mutable_artifacts())
    if (artifact.id() == id) return &artifact;
  return nullptr;
}

Artifact& Artifacts::add(int entry) {
  Artifact& artifact = *state_.add_artifacts();
  // Ids come from a counter and not from the size of the list, so the id of a removed artifact is
  // not given out again.
  state_.set_last_id(state_.last_id() + 1);
  artifact.set_id(state_.last_id());
  artifact.set_entry(entry);
  artifact.set_level(1);
  return artifact;
}

void Artifacts::remove(int64_t id) {
  auto* list = state_.mutable_artifacts();
  list->erase(std::remove_if(list->begin(), list->end(), [&](auto& one) { return one.id() == id; }), list->end());
}

void Artifacts::wear(Artifact& artifact) {
  // Each position holds one artifact. Those worn there are taken off first, which may include this
  // very one, so the flag must be set after the loop.
  int64_t place = row(artifact.entry()).integer("position");
  for (auto& other : *state_.mutable_artifacts())
    if (other.equiped() && row(other.entry()).integer("position") == place) other.set_equiped(false);
  artifact.set_equiped(true);
}

// --- what they give

int64_t Artifacts::need(int level, int quality) const {
  // The quality chooses the column: for quality 3 the cost is read from upgrade_exp3 in the row of
  // the level.
  return server_.row("artifact_level_info", "entry", level).integer("upgrade_exp" + toText(quality));
}

int64_t Artifacts::totalExp(const Artifact& artifact) const {
  int grade = quality(artifact.entry());
  return fedExp(artifact.level(), artifact.exp(), [&](int level) { return need(level, grade); });
}

Artifacts::Attributes Artifacts::attributes(const Artifact& artifact) const {
  Attributes result;
  Row info = row(artifact.entry());
  for (int slot = 0; slot < 8; ++slot) {
    // A basic value of 0 marks an unused slot. Slots of the same type add up, so 50 and 30 of one
    // type give 80.
    if (info.integer("basic_value" + toText(slot)))
      result[int(info.integer("attribute_type" + toText(slot)))] += artifactAttribute(info, slot, artifact.level());
  }
  return result;
}

// The effects that the worn sets have now; a set counts with its lowest advance.
std::vector<ArtifactTier> Artifacts::tiers() const {
  struct Worn {
    int number = 0, advance = 1000;
  };
  std::map<std::pair<int64_t, int64_t>, Worn> sets;
  for (auto* artifact : worn()) {
    Row info = row(artifact->entry());
    // Pieces count together only if both set and quality are the same. Three pieces with advances
    // 2, 4 and 3 make a set of three with advance 2; the 1000 is just a high start for the
    // minimum.
    Worn& set = sets[{info.integer("set_entry"), quality(artifact->entry())}];
    ++set.number;
    set.advance = std::min(set.advance, int(info.integer("advance")));
  }
  std::vector<ArtifactTier> result;
  for (auto& tier : server_.table("artifact_set")) {
    auto set = sets.find({tier.integer("set_entry"), tier.integer("quality")});
    // Each tier is tested on its own, so four pieces bring the tier for two as well as the tier
    // for four.
    if (set == sets.end() || set->second.number < tier.integer("set_number")) continue;
    // What is stored as the set entry is the entry of the row in artifact_set, not the number of
    // the set. To get the set, the row must be looked up again, as summary does below.
    result.emplace_back().set_set_entry(int(tier.integer("entry")));
    result.back().set_advance(set->second.advance);
  }
  return result;
}

static void fill(ArtifactSummary& summary, const std::map<int, int64_t>& attributes) {
  double power = 0;
  for (auto& [type, value] : attributes) {
    auto& attribute = *summary.add_base_attrs();
    attribute.set_attr_type(type);
    attribute.set_attr_value(int(value));
    power += double(value) * attributeWeight(type);
  }
  // The weighted sum is kept as a double and its fraction is cut off once at the end.
  summary.set_ability(int(power));
}

ArtifactSummary Artifacts::summary() const {
  ArtifactSummary result;
  Attributes sum;
  // The attributes are added up over all worn artifacts first, so each type appears once in the
  // summary.
  for (auto* artifact : worn())
    for (auto& [type, value] : attributes(*artifact)) sum[type] += value;
  fill(result, sum);
  for (auto& tier : tiers()) *result.add_set_attrs() = tier;
  return result;
}

ArtifactSummary Artifacts::summary(const Artifact& artifact) const {
  ArtifactSummary result;
  *result.mutable_base_info() = artifact;
  fill(result, attributes(artifact));
  int64_t set = row(artifact.entry()).integer("set_entry");
  // An artifact that is not worn shows no set effects. A worn one shows those of its own set,
  // which depend on the other worn pieces too.
  if (artifact.equiped()) {
    for (auto& tier : tiers()) {
      if (server_.row("artifact_set", "entry", tier.set_entry()).integer("set_entry") == set)
        *result.add_set_attrs() = tier;
    }
  }
  return result;
}

ArtifactSummary Artifacts::nextAdvance(Artifact artifact) const {
  // The artifact is a copy, so the player's own does not change. It keeps its level, and only the
  // entry moves on; a next entry of 0 means there is no further advance, and the summary is empty.
  int next = int(row(artifact.entry()).integer("next_entry"));
  artifact.set_entry(next);
  return next ? summary(artifact) : ArtifactSummary();
}

// --- the collection

void Artifacts::collect() {
  // The old collection is the start, so a kind once collected stays even when the artifact is
  // gone.
  std::set<int> kinds(state_.collection().begin(), state_.collection().end());
  // All advances of an artifact count as one kind. This needs entries numbered in a row from
  // advance 0: entry 1003 with advance 3 is filed as 1000.
  auto add = [&](int entry) { kinds.insert(entry - int(row(entry).integer("advance"))); };
  for (auto& artifact : all()) add(artifact.entry());
  for (auto& stock : player_.record().inventory())
    if (server_.row("item_info", "entry", stock.entry()).integer("class") == ItemClass::Artifact) add(stock.entry());
  state_.mutable_collection()->Assign(kinds.begin(), kinds.end());
}

void Artifacts::tell(ArtifactCollection& collection) {
  collect();
  *collection.mutable_entries() = state_.collection();
}

// --- for made-up players

void giveArtifacts(GameServer& server, Player& player, int set, int worn, int advance, int level) {
  Artifacts own(server, player);
  for (auto& info : server.table("artifact_info")) {
    // Only the unadvanced rows are used, and the wanted advance is added to the entry, which
    // relies on the same numbering as collect.
    if (info.integer("advance") != 0) continue;
    int entry = int(info.integer("entry")), place = int(info.integer("position"));
    if (info.integer("set_entry") == set && place <= worn) {
      Artifact& artifact = own.add(entry + advance);
      artifact.set_level(level);
      own.wear(artifact);
    } else if (info.integer("set_entry") == set - 1 && place % 2) {
      // Spare pieces from the set before, at odd positions only, are owned but not worn. With
      // advance 5 and level 20 they get advance 2 and level 6; the level does not fall below 1.
      own.add(entry + advance / 2).set_level(std::max(1, level / 3));
    } else if (info.integer("set_entry") <= set) {
      // What remains of the sets up to this one goes to the inventory as plain items, 1 to 3 of
      // each: position 4 gives 2.
      player.give(ITEM_TYPE, 1 + place % 3, entry);
    }
  }
}

}  // namespace zaro::server
