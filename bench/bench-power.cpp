// Whether equal power is an even fight, as src/tables/power.h promises.
#include <cmath>
#include <cstdio>
#include <future>
#include <map>
#include <random>

#include "fights/fighters.h"
#include "programs/arguments.h"
#include "proto/fight.pb.h"
#include "proto/units.pb.h"
#include "server/rules/unit_rules.h"
#include "sim/battle_engine.h"
#include "tables/npc_group.h"
#include "tables/sql_manager.h"

using namespace zaro;

constexpr char kHelp[] = R"(bench-power [FIGHTS]
Lets whole teams of heroes fight groups of monsters, and prints for each ten levels at which share of the group's power a
team wins half of its fights: 1 means that equal power is an even fight.
)";

// One fought battle: ratio is the team's summed ability divided by the group's, so above 1 the
// heroes were the stronger side.
struct Fight {
  double ratio;
  bool won;
};
using Fights = std::map<int, std::vector<Fight>>;  // by tens of levels

// Goes through the hero's steps in the order the table gives them and keeps the quality of the
// last one whose item0 can be worn at this level. It does not look for the highest number, so the
// result depends on that order. A step whose item isn't found changes nothing, and without any
// fitting step the answer is 10.
static int bestQuality(const SqlManager& tables, const std::string& hero, int level) {
  RowList steps, worn;
  int quality = 10;
  tables.getRecords("hero_quality", "hero", hero, steps);
  for (auto& step : steps) {
    worn.clear();
    tables.getRecords("item_info", "entry", step.text("item0"), worn);
    if (!worn.empty() && worn[0].integer("required_level") <= level) quality = int(step.integer("quality"));
  }
  return quality;
}

// Runs in a thread of its own, so tables, rules and engine are all local and nothing is shared
// with the other parts. Rounds are attempts: one without a group or with a failed fight is
// skipped, so fewer fights than rounds can come back. If the tables can't be opened, the result is
// empty.
static Fights measure(unsigned seed, int rounds) {
  SqlManager tables;
  Fights fights;
  if (!tables.openDB("res/data/split")) return fights;
  server::UnitRules rules(tables);
  BattlePrototype prototype(tables);
  BattleEngine engine(prototype);
  std::minstd_rand random(seed);
  RowList heroes, angels, floors, found;
  tables.getTable("hero_info", heroes);
  tables.getSqlRecords("angel_info", "select * from angel_info where star = 1", angels);
  tables.getSqlRecords("stage_info", "select * from stage_info where group0 > 0", floors);
  for (int round = 0; round < rounds; ++round) {
    const Row& floor = floors[random() % floors.size()];
    int64_t entry = floor.integer("group" + std::to_string(random() % 3));
    // The query only makes sure of group0; group1 and group2 may hold no group.
    if (entry <= 0) continue;
    found.clear();
    tables.getRecords("npc_group_info", "entry", std::to_string(entry), found);
    // A copy, because count() below empties and refills found.
    Row group = found.at(0);
    int64_t theirs = 0;
    int level = 0;
    // Adds one unit's ability to theirs and raises level to the highest seen, which later sets the
    // heroes' level and the row of the result.
    auto count = [&](const char* table, int64_t unit) {
      found.clear();
      tables.getRecords(table, "entry", std::to_string(unit), found);
      if (found.empty()) return;
      theirs += found[0].integer("ability");
      level = std::max(level, int(found[0].integer("level")));
    };
    for (int unit : unitsOf(group))
      if (unit > 0) count("npc_info", unit);
    if (group.integer("angel") > 0) count("angel_info", group.integer("angel"));

    Ref<BattleTeam> team = new BattleTeam("team", level), enemies = new BattleTeam("monsters", level);
    int64_t ours = 0;
    std::shuffle(heroes.begin(), heroes.end(), random);
    // Weaker and stronger ones than usual at that level.
    int own = std::max(1, int(level * (0.3 + double(random() % 100) / 100)));
    // Places 1 to 3 are the front and 4 to 6 the back, so front + back - 5 is the number already
    // placed: front 3 and back 5 mean three heroes. The first hero after the shuffle sets the
    // quality for the whole team.
    int size = 5, front = 1, back = 4, quality = bestQuality(tables, heroes[0].text("entry"), own);
    for (auto& row : heroes) {
      int& place = row.integer("entry") < 200000 ? front : back;
      if ((&place == &front && front > 3) || back > 6 || front + back - 5 >= size) continue;
      auto hero = rules.makeHero(int(row.integer("entry")), own, 3, quality);
      // Empty spells stay 0. At level 50 the others rise by 50 * 7 / 10 - 1 = 34, at level 1 by
      // nothing.
      for (int32_t& spell : *hero.mutable_spells())
        if (spell) spell += std::max(0, own * 7 / 10 - 1);
      rules.update(hero);
      ours += hero.ability();
      team->add(engine.newUnit(toFighter(rules.fighter(hero, place++)), 1));
    }
    auto angel = rules.makeAngel(int(angels[random() % angels.size()].integer("angel_entry")), 3, own);
    ours += angel.ability();
    team->add(engine.newUnit(toFighter(rules.fighter(angel)), 1));
    for (auto& monster : groupFighters(tables, entry)) enemies->add(engine.newUnit(monster, 2));
    BattleOptions options;
    // The chance in the fight comes from the seeded generator too, not from the engine.
    for (int i = 0; i < 64; ++i) options.urandom.push_back(random() % 10000);
    if (std::string error = engine.fight(team, enemies, options); !error.empty()) {
      std::fprintf(stderr, "%s\n", error.c_str());
      continue;
    }
    // Grouped by the monsters' highest level, not the heroes' own: 57 goes to 50.
    fights[level / 10 * 10].push_back({double(ours) / double(theirs), engine.run().attackerWin});
  }
  return fights;
}

int main(int argc, char** argv) {
  Arguments arguments(argc, argv, kHelp);
  int rounds = arguments.takeNumber("FIGHTS", 3000);
  arguments.end();
  std::vector<std::future<Fights>> parts;
  // Each part has its own fixed seed, so the four draw different fights. The division drops a
  // remainder: 10 fights become 4 times 2.
  for (unsigned seed = 1; seed <= 4; ++seed) parts.push_back(std::async(std::launch::async, measure, seed, rounds / 4));
  Fights all;
  for (auto& part : parts)
    for (auto& [level, fights] : part.get()) all[level].insert(all[level].end(), fights.begin(), fights.end());
  for (auto& [level, fights] : all) {
    // The share that divides lost from won fights best.
    double best = 0;
    // One more than can be wrong, so the first share tried is always taken.
    size_t least = fights.size() + 1;
    for (double share = 0.1; share < 3; share *= 1.03) {
      size_t wrong = 0;
      // Wrong are fights won at or below the share and fights lost above it. With a loss at 0.80
      // and a win at 1.20, the first share past 0.80, about 0.82, has none wrong, and later equals
      // don't replace it.
      for (auto& fight : fights) wrong += fight.won != (fight.ratio > share);
      if (wrong < least) {
        least = wrong;
        best = share;
      }
    }
    std::printf("even-%d %.2f of %zu fights\n", level, best, fights.size());
  }
}
