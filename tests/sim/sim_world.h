// A small world for battles: tables with just the rows a test names, and fighters made of round numbers.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "sim/battle_engine.h"
#include "sim/rule_names.h"
#include "tables/sql_manager.h"

namespace zaro {

class SimWorld {
 public:
  struct Cell {
    Cell(int number) : text(std::to_string(number)) {}
    Cell(double number);
    Cell(const char* text) : text(text) {}
    std::string text;
  };
  using Columns = std::vector<std::pair<const char*, Cell>>;

  // Starts with the battle's constants (damage = attack - defence, no energy for anything) and one plain fighter:
  // npc 1, whose strike, spell 100, hits its opposite once, 1 tick after a wind-up of 2.
  SimWorld();
  ~SimWorld();

  void row(const char* table, const Columns& columns);
  void variable(const char* key, const char* value) { row("variables", {{"key", key}, {"value", value}}); }
  // A spell with its first effect; both take defaults: chance 1, level 1, node = entry, target 105, type 1 in one
  // repetition.
  void spell(int entry, int type, int trigger, const Columns& spell, const Columns& effect);
  void effect(int entry, int spell, const Columns& columns, bool passive = false);
  void buff(int entry, int type, const Columns& columns);
  void npc(int entry, const Columns& columns);

  // Reads the tables; rows come before.
  BattleEngine& engine();
  BattlePrototype& prototype();

 private:
  std::filesystem::path folder_;
  SqlManager tables_;
  std::unique_ptr<BattlePrototype> prototype_;
  std::unique_ptr<BattleEngine> engine_;
};

struct Fighter {
  int place = 1;
  double hp = 100, power = 30, agility = 10;
  std::vector<int> spells;
  int npc = 1;
  double defence = 0;
  int level = 1;
  std::function<void(UnitAttributes&)> more;
};
ServerFightUnit fighter(const Fighter& it);
ServerFightUnit angel(int entry, std::vector<int> spells, int level = 1);

// 64 times the same number, so that every roll goes one way: 0 lets everything happen, 9999 nothing but what is
// certain.
std::vector<uint32_t> always(uint32_t number);

Ref<BattleTeam> team(BattleEngine& engine, int side, const std::vector<ServerFightUnit>& fighters);

// A fight that must start.
Battle& fight(BattleEngine& engine, const std::vector<ServerFightUnit>& attackers,
              const std::vector<ServerFightUnit>& defenders, BattleOptions options = {},
              BattleBridge* bridge = nullptr);

}  // namespace zaro
