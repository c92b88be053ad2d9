// Whether heroes and angels are worth the same.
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
#include "tables/sql_manager.h"

using namespace zaro;

constexpr char kHelp[] = R"(bench-heroes [FIGHTS [LEVEL [QUALITY]]]
Lets random teams of equal level, stars and quality fight each other, and prints how often each hero and each angel stood
on the winning side: name value unit. Half of the time is fair. Without a level there are three: 20, 40 and 75.
)";

// Runs one whole measurement and returns 0, or 1 when the tables do not open or the engine refuses
// a fight. Tables, rules, engine and random numbers are all locals, because main may run three of
// these calls at once on threads of their own.
static int measure(int fights, int level, int quality) {
  SqlManager tables;
  if (!tables.openDB("res/data/split")) return 1;
  server::UnitRules rules(tables);
  BattlePrototype prototype(tables);
  BattleEngine engine(prototype);
  // The fixed seed picks the same teams and the same numbers for the fights on each run, so
  // figures from before and after a change of rules can be compared.
  std::minstd_rand random(11);
  RowList heroes, angels;
  tables.getTable("hero_info", heroes);
  tables.getSqlRecords("angel_info", "select * from angel_info where star = 1", angels);
  std::map<std::string, std::pair<int, int>> wins;  // by name: won, fought
  // Quality 0 means: look it up. The first hero's steps stand for everyone's, and the last step in
  // row order whose item0 may be worn at this level wins. It is read before the shuffling below
  // changes who comes first.
  if (!quality) {
    RowList steps, worn;
    tables.getRecords("hero_quality", "hero", heroes.front().text("entry"), steps);
    for (auto& step : steps) {
      worn.clear();
      tables.getRecords("item_info", "entry", step.text("item0"), worn);
      if (worn.at(0).integer("required_level") <= level) quality = int(step.integer("quality"));
    }
  }
  int ticks = 0, attackers = 0;
  for (int fight = 0; fight < fights; ++fight) {
    Ref<BattleTeam> teams[2];
    std::vector<std::string> members[2];
    for (int side : {0, 1}) {
      teams[side] = new BattleTeam("team", level);
      // Warriors stand in front, two or three of them.
      std::shuffle(heroes.begin(), heroes.end(), random);
      // Both are the next free place. With wanted = 2, warriors take places 1 and 2 and the others
      // 4, 5 and 6; with 3 they take 1 to 3 and 4 to 5. Either way it makes five heroes.
      int front = 1, back = 4, wanted = 2 + int(random() % 2);
      for (auto& row : heroes) {
        bool warrior = row.integer("entry") < 200000;
        int& place = warrior ? front : back;
        if (warrior ? front > wanted : back > 8 - wanted) continue;
        auto hero = rules.makeHero(int(row.integer("entry")), level, 3, quality);
        // Zeros stay zero; other numbers move up by 13 at level 20, 27 at 40 and 51 at 75, as the
        // division drops the rest. This has to happen before rules.update sees the hero.
        for (int32_t& spell : *hero.mutable_spells())
          if (spell) spell += level * 7 / 10 - 1;
        rules.update(hero);
        teams[side]->add(engine.newUnit(toFighter(rules.fighter(hero, place++)), side + 1));
        members[side].push_back("hero-" + row.text("name"));
      }
      auto& angel = angels[random() % angels.size()];
      auto unit = rules.makeAngel(int(angel.integer("angel_entry")), 3, level);
      for (auto* spells : {unit.mutable_spells(), unit.mutable_auras()}) {
        for (int32_t& spell : *spells)
          if (spell) spell += level * 7 / 10 - 1;
      }
      teams[side]->add(engine.newUnit(toFighter(rules.fighter(unit)), side + 1));
      members[side].push_back("angel-" + angel.text("name"));
    }
    BattleOptions options;
    for (int i = 0; i < 64; ++i) options.urandom.push_back(random() % 10000);
    if (std::string error = engine.fight(teams[0], teams[1], options); !error.empty()) {
      std::fprintf(stderr, "%s\n", error.c_str());
      return 1;
    }
    BattleResult result = engine.run();
    ticks += result.ticks;
    attackers += result.attackerWin;
    for (int side : {0, 1}) {
      for (auto& name : members[side]) {
        // Side 0 is the attacker. A name that stands on both sides gets one win for two fights,
        // which pulls it towards 50 %.
        wins[name].first += result.attackerWin == (side == 0);
        ++wins[name].second;
      }
    }
  }
  for (auto& [name, it] : wins) std::printf("%s-%d %.0f %%\n", name.c_str(), level, 100.0 * it.first / it.second);
  // Thirty ticks count as a second, so an average of 900 ticks prints as 30 s.
  std::printf("attackers-%d %.0f %%\nfight-time-%d %.0f s\n", level, 100.0 * attackers / fights, level,
              ticks / 30.0 / fights);
  return 0;
}

int main(int argc, char** argv) {
  Arguments arguments(argc, argv, kHelp);
  int fights = arguments.takeNumber("FIGHTS", 6000), only = arguments.takeNumber("LEVEL", 0);
  int quality = arguments.takeNumber("QUALITY", 0);
  arguments.end();
  if (only) return measure(fights, only, quality);
  std::vector<std::future<int>> levels;
  for (int level : {20, 40, 75}) levels.push_back(std::async(std::launch::async, measure, fights, level, 0));
  int failed = 0;
  // Each get() waits for its thread, and |= keeps a failure of one level without skipping the
  // others.
  for (auto& each : levels) failed |= each.get();
  return failed;
}
