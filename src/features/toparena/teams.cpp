/*
 * Converts the three teams between their forms: bare entries for editing and sending, full teams
 * for showing, packed slots from a finished fight, and a JSON file on the device. Entries are the
 * common ground: ownTeams fills in stars, levels and power from the player's present heroes and
 * angels, and linesOf takes the entries back out. The position of a hero in its list is its place
 * in the line-up, so empty places are kept as entry 0.
 */
#include "features/toparena/teams.h"

#include <google/protobuf/util/json_util.h>

#include "base/text.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "model/role_data.h"
#include "proto/units.pb.h"
#include "services/data_manager.h"
#include "services/game_data.h"

namespace zaro {

using google::protobuf::util::JsonParseOptions;
using google::protobuf::util::JsonPrintOptions;

ThreeLines linesOf(const TopTeams& teams) {
  ThreeLines lines;
  // Teams beyond the third and heroes beyond the sixth are dropped; missing ones leave their
  // places as they were made.
  for (int t = 0; t < std::min(kTopTeams, teams.size()); ++t) {
    LineUp& line = lines[size_t(t)];
    line.angel = teams[t].angel().entry();
    for (int i = 0; i < std::min(6, teams[t].heros_size()); ++i) line.heroes[size_t(i)] = teams[t].heros(i).entry();
  }
  return lines;
}

bool sameLines(const ThreeLines& a, const ThreeLines& b) {
  // Places count: the same heroes in another order are a different line-up.
  return std::equal(a.begin(), a.end(), b.begin(),
                    [](const LineUp& a, const LineUp& b) { return a.angel == b.angel && a.heroes == b.heroes; });
}

TopTeams ownTeams(const ThreeLines& lines) {
  TopTeams teams;
  for (auto& line : lines) {
    proto::TopArenaTeam& team = *teams.Add();
    int ability = 0;
    // An angel that isn't owned or not yet called stays unset and adds no power.
    if (ClientAngel* own = g_roleData->getAngelByEntry(line.angel); own && own->called()) {
      proto::ArenaAngel& angel = *team.mutable_angel();
      angel.set_entry(line.angel);
      angel.set_star(own->serverInfo->star());
      angel.set_level(own->serverInfo->level());
      angel.set_ability(own->serverInfo->ability());
      ability += angel.ability();
    }
    for (int entry : line.heroes) {
      // Added before the lookup, so that a missing hero still fills its place. With {11, 0, 13}
      // the third hero stays third; skipping the empty one would move 13 forward.
      proto::ArenaHero& hero = *team.add_heros();
      ClientHero* own = entry ? g_roleData->getHeroByEntry(entry) : nullptr;
      if (!own) continue;
      hero.set_entry(entry);
      hero.set_level(own->level);
      hero.set_star(own->star);
      hero.set_quality(own->quality);
      hero.set_ability(own->ability);
      ability += own->ability;
    }
    team.set_ability(ability);
  }
  return teams;
}

void fillLines(const ThreeLines& lines, google::protobuf::RepeatedPtrField<proto::TopArenaLine>& out) {
  for (auto& line : lines) {
    proto::TopArenaLine& team = *out.Add();
    team.set_angel(line.angel);
    team.mutable_heros()->Add(line.heroes.begin(), line.heroes.end());
  }
}

std::array<FoughtTeam, kTopTeams> foughtTeams(const google::protobuf::RepeatedPtrField<proto::TopArenaSlot>& slots) {
  constexpr int kSlots = 7;  // the angel, then the heroes
  std::array<FoughtTeam, kTopTeams> teams;
  // Each team takes 7 slots, so slots 0, 7 and 14 are angels. Slot 9 belongs to team 9 / 7 = 1
  // and, with 9 % 7 = 2, is its hero at index 1. A short list leaves the remaining teams empty.
  for (int i = 0; i < std::min(slots.size(), kSlots * kTopTeams); ++i) {
    TopArenaUnit unit = getTopArenaBattlechangeTable(slots[i].h32(), slots[i].l32());
    FoughtTeam& fought = teams[size_t(i / kSlots)];
    if (i % kSlots == 0) {
      proto::ArenaAngel& angel = *fought.team.mutable_angel();
      angel.set_entry(int(unit.entry));
      angel.set_level(unit.level);
      angel.set_star(unit.star);
    } else {
      proto::ArenaHero& hero = *fought.team.add_heros();
      hero.set_entry(int(unit.entry));
      hero.set_level(unit.level);
      hero.set_star(unit.star);
      hero.set_quality(unit.quality);
      fought.fallen[size_t(i % kSlots - 1)] = unit.entry && !unit.died;  // the mark is 0 for who has fallen
    }
  }
  return teams;
}

// --- on the device

static std::string teamsFile() {
  const ClientPlayer& player = g_roleData->player;
  return engine().files().writableFolder() + toText(player.id) + toText(player.district) + "topArenaOwnLine.n";
}

// Whose teams they are stands in the file as well: 88 of district 3 and 8 of district 83 share its name.
static std::string ownerMark() {
  // The closing brace is part of the mark: without it, district 3 would also be found in a file of
  // district 35.
  const ClientPlayer& player = g_roleData->player;
  return "\"player_id\":" + toText(player.id) + ",\"district\":" + toText(player.district) + "}";
}

void saveAttackTeams(const TopTeams& teams) {
  JsonPrintOptions options;
  // Zeros are printed too, so even an empty team has fields. A bare {} would become {, below and
  // couldn't be parsed.
  options.always_print_primitive_fields = options.preserve_proto_field_names = true;
  std::string text;
  for (auto& team : teams) {
    std::string one;
    (void)google::protobuf::util::MessageToJsonString(team, &one, options);
    // The object's closing brace makes way for a comma, and ownerMark brings the brace back:
    // {"ability":5} becomes {"ability":5,"player_id":8,"district":3}.
    one.back() = ',';
    text += (text.empty() ? "[" : ",") + one + ownerMark();
  }
  engine().files().write(teamsFile(), text + "]");
}

std::optional<ThreeLines> readAttackTeams() {
  auto text = engine().files().read(teamsFile());
  proto::TopArenaEnemy saved;
  JsonParseOptions options;
  // Lets the parser pass over the owner's fields that saveAttackTeams appended to each team.
  options.ignore_unknown_fields = true;
  // A file that names another owner is refused; one that names no owner at all is still read.
  if (text && text->find("\"player_id\":") != std::string::npos && text->find(ownerMark()) == std::string::npos)
    return {};
  // The file holds a bare array, which is wrapped so that it parses as the lineup of a
  // TopArenaEnemy. Anything but exactly three teams counts as nothing saved.
  if (!text || !google::protobuf::util::JsonStringToMessage("{\"lineup\":" + *text + "}", &saved, options).ok() ||
      saved.lineup_size() != kTopTeams)
    return {};
  return linesOf(saved.lineup());
}

std::vector<int> getHideNum(int64_t rank) {
  int64_t above = -1;
  // Each segment is a rank bound and the teams hidden up to it; bounds have to rise. The first
  // matches its own rank only, later ones reach from above the previous bound. With "1:1|2,10:3",
  // rank 1 hides teams 1 and 2, ranks 2 to 10 hide team 3, and rank 11 hides none.
  for (auto& segment : split(g_dataManager->getVariables("TOP_ARENA_TEAM_HIDE_RULE"), ",")) {
    auto parts = split(segment, ":");
    if (parts.size() < 2) continue;
    int64_t bound = toInt(parts[0]);
    if (above < 0 ? rank == bound : above < rank && rank <= bound) {
      std::vector<int> teams;
      for (auto& team : split(parts[1], "|")) teams.push_back(int(toInt(team)));
      return teams;
    }
    above = bound;
  }
  return {};
}

}  // namespace zaro
