// How fast the simulation is.
#include <chrono>
#include <cstdio>
#include <random>

#include "programs/arguments.h"
#include "sim/battle_engine.h"
#include "tables/sql_manager.h"

using namespace zaro;

constexpr char kHelp[] = R"(bench-battle
Whole battles a second on one core: six heroes and an angel a side, drawn from the game's own tables, without a display.
Prints one figure a line: name value unit.
)";

// A battle that can't be set up ends the program with 1, so no figure is printed from a broken
// run.
int main(int argc, char** argv) {
  Arguments(argc, argv, kHelp).end();
  SqlManager tables;
  if (!tables.openDB("res/data/split")) return 1;
  BattlePrototype prototype(tables);
  BattleEngine engine(prototype);
  RowList heroes, angels;
  tables.getRecords("npc_info", "class", std::to_string(ROLE_TYPE_HERO), heroes);
  tables.getTable("angel_info", angels);

  // The fixed seed makes a run draw the same battles in the same order; a faster machine just gets
  // further along the sequence.
  std::minstd_rand random(1);
  // Captures the generator by reference, so both sides draw on from one sequence and get different
  // fighters.
  auto team = [&](int side) {
    Ref<BattleTeam> team = new BattleTeam;
    for (int place = 0; place < TEAM_MAX_UNIT_SIZE; ++place) {
      auto& rows = place == ANGEL_PLACE ? angels : heroes;
      ServerFightUnit fighter;
      fighter.type = place == ANGEL_PLACE ? FIGHTER_NPC_ANGEL : FIGHTER_NPC_HERO;
      fighter.refer = int(rows[random() % rows.size()].integer("entry"));
      fighter.position = place;
      // When no unit can be made the place stays empty and the side fights with fewer.
      if (auto unit = engine.newUnit(fighter, side)) team->add(unit);
    }
    return team;
  };

  using Clock = std::chrono::steady_clock;
  double battles = 0, ticks = 0, seconds = 0;
  // The time is read after a battle, so at least one is fought and neither division below meets a
  // zero. Drawing the teams is timed too.
  for (auto start = Clock::now(); seconds < 2; ++battles) {
    BattleOptions options;
    for (int i = 0; i < BattleAlthm::MAX_URANDOM_SIZE; ++i) options.urandom.push_back(uint32_t(random() % 10000));
    auto attackers = team(SideAttacker), defenders = team(SideDefender);
    if (std::string why = engine.fight(attackers, defenders, options); !why.empty()) {
      fprintf(stderr, "%s\n", why.c_str());
      return 1;
    }
    ticks += engine.run().ticks;
    seconds = std::chrono::duration<double>(Clock::now() - start).count();
  }
  printf("battles_per_second %.0f 1/s\n", battles / seconds);
  printf("ticks_per_battle %.0f ticks\n", ticks / battles);
}
