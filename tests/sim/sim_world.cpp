/*
 * Builds throwaway battle worlds on disk and runs fights in them. The first world of a process
 * creates a shared folder of empty table files; each world links to these from a numbered folder
 * of its own, and a link turns into a private copy at the table's first row. The calls for spells,
 * effects, buffs and npcs lay the caller's columns over defaults and end in row(). The first use
 * of the engine or prototype opens the folder and keeps what it built, so rows must be written
 * before. The free functions turn round numbers into units, teams and a started battle.
 */
#include "sim/sim_world.h"

#include <gtest/gtest.h>
#include <sqlite3.h>
#include <unistd.h>

#include <fstream>

#include "base/text.h"
#include "tables/table_names.h"

namespace zaro {

namespace fs = std::filesystem;

namespace {

void execute(const fs::path& file, const std::string& sql) {
  sqlite3* db = nullptr;
  sqlite3_open(file.c_str(), &db);
  char* error = nullptr;
  EXPECT_EQ(
      sqlite3_exec(db, ("pragma synchronous=off; pragma journal_mode=off;" + sql).c_str(), nullptr, nullptr, &error),
      SQLITE_OK)
      << sql << ": " << (error ? error : "");
  sqlite3_free(error);
  sqlite3_close(db);
}

// Every table of the game, empty, with the columns it has there.
struct EmptyTables {
  // The process id keeps test programs that run side by side out of each other's folders. What an
  // earlier process with the same id left behind is cleared first.
  fs::path folder = fs::temp_directory_path() / ("zaro-sim-" + std::to_string(getpid()));
  EmptyTables() {
    fs::remove_all(folder);
    fs::create_directories(folder);
    std::map<std::string, std::string> columns;
    std::ifstream schema("data/schema.tsv");
    for (std::string line; std::getline(schema, line);) {
      auto fields = split(line, "\t");
      // Each column is added with a comma in front: the fields t, a, INT and t, b, TEXT give ",`a`
      // INT,`b` TEXT" for t. The first comma is cut off when the table is created. Lines with
      // fewer than three fields are skipped.
      if (fields.size() >= 3) columns[fields[0]] += ",`" + fields[1] + "` " + fields[2];
    }
    for (const char* table : kTableNames) {
      // SQLite can't create a table without columns, so one that the schema doesn't list gets a
      // lone column "entry".
      execute(folder / (std::string(table) + ".db"), "create table `" + std::string(table) + "` (" +
                                                         (columns[table].empty() ? "entry" : columns[table].substr(1)) +
                                                         ")");
    }
  }
  ~EmptyTables() { fs::remove_all(folder); }
};

}  // namespace

SimWorld::Cell::Cell(double number) : text(toText(number)) {}

SimWorld::SimWorld() {
  // Made once, by the first world, and removed when the process ends. The worlds' own folders lie
  // inside it, and the count keeps them apart.
  static const EmptyTables empty;
  static int count = 0;
  folder_ = empty.folder / std::to_string(++count);
  fs::create_directories(folder_);
  for (const char* table : kTableNames) {
    std::string file = std::string(table) + ".db";
    fs::create_symlink(empty.folder / file, folder_ / file);
  }
  for (const char* key :
       {"HERO_ANGER_NORMAL_ATTACK", "HERO_ANGER_NORMAL_ATTACKED", "HERO_ANGER_NORMALSKILL_ATTACK",
        "HERO_ANGER_KILL_ENEMY", "HERO_ANGER_HURT", "ANGEL_ANGER_ADD_PERROUND", "ANGEL_ANGER_KILL_ENEMY",
        "ANGEL_ANGER_HERO_NORMAL_ATTACK", "ANGEL_ANGER_HERO_CAST_SPELL", "ANGEL_ANGER_NORMALSKILL_ATTACK"})
    variable(key, "0");
  variable("ATT_PARA", "1");
  variable("DEF_PARA", "1");
  variable("BLOCK_DAMAGE_REDUCE", "0.5");
  variable("CRIT_DAMAGE", "0.5");
  variable("FINAL_DAMAGE_LIMIT", "1,1");
  // The defaults in npc() name spell 100 as the normal attack, so other npcs rely on this row too.
  spell(100, SPELL_TYPE_STRIKE, SPELL_TRIGGER_INITIATIVE, {{"bar", 2}}, {{"delay", 1}});
  npc(1, {});
}

SimWorld::~SimWorld() { fs::remove_all(folder_); }

void SimWorld::row(const char* table, const Columns& columns) {
  fs::path file = folder_ / (std::string(table) + ".db");
  // Writing through the link would put the row into the file that all worlds share. The link's
  // goal has to be read before the link is removed. From the second row on, the file is an
  // ordinary one and is written directly.
  if (fs::is_symlink(file)) {
    fs::path original = fs::read_symlink(file);
    fs::remove(file);
    fs::copy_file(original, file);
  }
  // A later value for a column replaces an earlier one, so callers can override defaults.
  std::map<std::string, std::string> cells;
  for (auto& [column, cell] : columns) cells[column] = cell.text;
  std::string names, values;
  for (auto& [column, text] : cells) {
    // Both lists come from the same sorted map, so names and values stay in step. Numbers are
    // quoted as well; SQLite turns '1' into 1 where the column's type asks for it.
    names += (names.empty() ? "`" : ",`") + column + "`";
    values += (values.empty() ? "'" : ",'") + text + "'";
  }
  execute(file, "insert into `" + std::string(table) + "` (" + names + ") values (" + values + ")");
}

// The given columns go last because row() lets the later value win: a default chance of 1 followed
// by a given 0.5 is stored as 0.5.
static SimWorld::Columns with(SimWorld::Columns defaults, const SimWorld::Columns& given) {
  defaults.insert(defaults.end(), given.begin(), given.end());
  return defaults;
}

void SimWorld::spell(int entry, int type, int trigger, const Columns& spell, const Columns& effect) {
  row("spell_info", with({{"entry", entry},
                          {"node", entry},
                          {"level", 1},
                          {"type", type},
                          {"trigger", trigger},
                          {"chance", 1},
                          {"name", "spell"}},
                         spell));
  // The effect's entry is ten times the spell's: spell 100 gets effect 1000, so a further effect
  // needs another number, such as 1001. The parameter named effect hides the method, hence
  // "this->".
  this->effect(entry * 10, entry, effect, type == SPELL_TYPE_PASSIVE);
}

// The flag chooses the table and isn't checked against the spell's type. Whoever adds another
// effect to a passive spell must pass true.
void SimWorld::effect(int entry, int spell, const Columns& columns, bool passive) {
  row(passive ? "spell_passive_effect" : "spell_initiative_effect", with({{"entry", entry},
                                                                          {"spell", spell},
                                                                          {"effect_type", EFFECT_DAMAGE},
                                                                          {"target", 105},
                                                                          {"chance", 1},
                                                                          {"arg0", 1},
                                                                          {"spell_damage_add_scale", 1}},
                                                                         columns));
}

void SimWorld::buff(int entry, int type, const Columns& columns) {
  row("buff_info",
      with({{"entry", entry}, {"node", entry}, {"level", 1}, {"max_stack", 1}, {"duration", 99}, {"effect_type", type}},
           columns));
}

void SimWorld::npc(int entry, const Columns& columns) {
  row("npc_info", with({{"entry", entry},
                        {"name", "npc"},
                        {"class", 11},
                        {"attack_type", 1},
                        {"max_energy", 100},
                        {"normal_attack_skill", 100},
                        {"max_hp", 100},
                        {"power", 30},
                        {"agility", 10},
                        {"level", 1}},
                       columns));
}

BattlePrototype& SimWorld::prototype() {
  if (!prototype_) {
    EXPECT_TRUE(tables_.openDB(folder_));
    prototype_ = std::make_unique<BattlePrototype>(tables_);
  }
  return *prototype_;
}

BattleEngine& SimWorld::engine() {
  if (!engine_) engine_ = std::make_unique<BattleEngine>(prototype());
  return *engine_;
}

ServerFightUnit fighter(const Fighter& it) {
  ServerFightUnit unit;
  unit.type = FIGHTER_NPC_HERO;
  unit.refer = it.npc;
  unit.position = it.place;
  unit.level = it.level;
  unit.spells = it.spells;
  unit.unit =
      UnitAttributes{.max_hp = it.hp, .power = it.power, .defence = it.defence, .agility = it.agility, .hit_rate = 1};
  // Runs last, on the filled attributes, so a test can also override the values set above, such as
  // the hit rate of 1.
  if (it.more) it.more(*unit.unit);
  return unit;
}

ServerFightUnit angel(int entry, std::vector<int> spells, int level) {
  ServerFightUnit unit;
  unit.type = FIGHTER_NPC_ANGEL;
  unit.refer = entry;
  unit.level = level;
  unit.spells = std::move(spells);
  unit.unit = UnitAttributes{};
  return unit;
}

// Round brackets ask for that many copies; braces would ask for a list of just these two numbers.
std::vector<uint32_t> always(uint32_t number) { return std::vector<uint32_t>(BattleAlthm::MAX_URANDOM_SIZE, number); }

Ref<BattleTeam> team(BattleEngine& engine, int side, const std::vector<ServerFightUnit>& fighters) {
  Ref<BattleTeam> made = new BattleTeam(side == SideAttacker ? "attackers" : "defenders", 1);
  for (auto& it : fighters) {
    auto unit = engine.newUnit(it, side);
    EXPECT_TRUE(unit) << "fighter " << it.refer;
    // A unit that the engine doesn't make fails the test but is left out, so the others still form
    // the team.
    if (unit) made->add(unit);
  }
  return made;
}

Battle& fight(BattleEngine& engine, const std::vector<ServerFightUnit>& attackers,
              const std::vector<ServerFightUnit>& defenders, BattleOptions options, BattleBridge* bridge) {
  // Without numbers from the caller, nothing happens by luck.
  if (options.urandom.empty()) options.urandom = always(9999);
  EXPECT_EQ(engine.fight(team(engine, SideAttacker, attackers), team(engine, SideDefender, defenders),
                         std::move(options), bridge),
            "");
  return *engine.battle();
}

}  // namespace zaro
