// The player model with small tables of its own, and no server.
#pragma once
#include <sqlite3.h>

#include "engine/clock.h"
#include "model/drag_manager.h"
#include "model/line_up.h"
#include "proto/record.pb.h"
#include "support/services_test.h"
#include "tables/table_names.h"

namespace zaro {

// Lets tests ask the player model without a server, on SQLite files written from the short texts
// below. The files are made on first use and shared by all tests of the process, so a test must
// only read them. A test takes record(), changes it, adds to the bag with addItem and hands the
// result to the role. The global drag manager points to this object's own one while the test
// lives.
class ModelTest : public ServicesTest {
 protected:
  // The columns stand without types, divided by commas, and each row must give as many values in
  // the same order.
  struct TableText {
    const char* name;
    const char* columns;
    std::vector<const char*> rows;  // values as SQL
  };

  // Made once for all tests.
  static const std::string& tableFolder() {
    // A local static: the first call builds the folder, later ones get the same path, and the
    // destructor clears it away at a normal exit.
    static const struct Folder {
      std::string path;
      ~Folder() { std::filesystem::remove_all(path); }
    } made{[] {
      std::string folder = std::filesystem::temp_directory_path() / ("zaro-model-" + std::to_string(getpid()));
      std::filesystem::remove_all(folder);  // of a process that had this number and was stopped
      std::filesystem::create_directories(folder);
      // A name without a text below still gets its file, with an empty table of the one column id,
      // so that a query finds a table there.
      for (const char* name : kTableNames) {
        std::string columns = "id", rows;
        for (auto& table : tables()) {
          if (std::string_view(name) == table.name) {
            columns = table.columns;
            for (auto* row : table.rows) rows += std::string("insert into ") + name + " values (" + row + ");";
          }
        }
        // Turns "key, value" into "key integer, value integer". SQLite keeps words as text even in
        // an integer column, so one type does for all. Syncing and the journal are off for speed,
        // as the next run makes the files anew.
        std::string sql = std::string("pragma synchronous = off; pragma journal_mode = off; create table ") + name +
                          " (" + replaceAll(columns, ",", " integer,") + " integer);" + rows;
        sqlite3* db = nullptr;
        sqlite3_open((folder + "/" + name + ".db").c_str(), &db);
        // EXPECT, not ASSERT: the latter returns without a value, which this lambda can't do. The
        // message must be read before the database is closed.
        EXPECT_EQ(sqlite3_exec(db, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK)
            << name << ": " << sqlite3_errmsg(db);
        sqlite3_close(db);
      }
      return folder;
    }()};
    return made.path;
  }

  // The base class needs the folder before this object's members exist, which is why tableFolder
  // is static.
  ModelTest() : ServicesTest(tableFolder()) { g_dragManager = &drag_; }
  // Runs before drag_ is destroyed, so the global doesn't outlive what it points to.
  ~ModelTest() override { g_dragManager = nullptr; }

  // The rows name each other and the tests count on their numbers: hero 1 at quality 10 lists
  // items 201 to 206, and of these 202 asks for level 20.
  static std::vector<TableText> tables() {
    return {
        {"hero_info", "entry, name, star, item", {"1, '甲', 1, 501", "2, '乙', 2, 502", "3, '丙', 1, 503"}},
        {"hero_quality",
         "hero, quality, prototype, item0, item1, item2, item3, item4, item5, next",
         {"1, 10, 1, 201, 202, 203, 204, 205, 206, 20", "1, 44, 1, 201, 202, 203, 204, 205, 206, 0",
          "2, 10, 2, 201, 202, 203, 204, 205, 206, 20"}},
        {"npc_info", "entry, name, attack_type, vocation_id", {"1, '甲', 1, 1", "2, '乙', 2, 3"}},
        {"hero_growth", "hero, star, star_up_cost", {"1, 1, 10", "1, 2, 20", "2, 1, 10", "2, 2, 20", "2, 3, 30"}},
        {"item_info",
         "entry, class, quality, required_level",
         {"201, 5, 1, 1", "202, 5, 2, 20", "203, 5, 3, 1", "204, 5, 1, 1", "205, 5, 1, 1", "206, 5, 1, 1",
          "301, 6, 1, 1", "501, 30, 1, 1"}},
        // 203 takes two 301; 204 needs itself.
        {"item_composite",
         "item_id, cost, item0, amount0, item1, amount1, item2, amount2, item3, amount3",
         {"203, 50, 301, 2, 0, 0, 0, 0, 0, 0", "204, 50, 204, 1, 0, 0, 0, 0, 0, 0"}},
        {"angel_info",
         "entry, angel_entry, star, max_star, quality, name, icon, activation_item, activation_item_num, spell0, "
         "spell1, "
         "vision_type, backcolor, card_offX",
         {"9001, 9001, 1, 5, 2, 'a', 1, 601, 10, 0, 0, 1, 1, 0", "9002, 9001, 2, 5, 3, 'a', 1, 601, 20, 0, 0, 1, 1, 0",
          "9011, 9011, 1, 5, 10, 'b', 1, 602, 10, 0, 0, 1, 1, 0", "9021, 9021, 1, 5, 9, 'c', 1, 603, 10, 0, 0, 1, 1, 0",
          "9031, 9031, 1, 5, 9, 'd', 1, 604, 0, 0, 0, 1, 1, 0"}},
        {"chapter_info",
         "entry, type, idx, name, star_req0",
         {"1, 1, 1, 'c1', 3", "2, 1, 2, 'c2', 3", "3, 2, 1, 'e1', 1", "4, 8, 1, 't', 0"}},
        {"stage_info",
         "entry, chapter, idx, catalog, posx, posy, maxcount, once, unlock_level, relation_level, group0, group1, "
         "group2",
         {"10000, 1, 1, 1, 0, 0, 0, 1, 1, 0, 0, 0, 0", "10001, 1, 2, 2, 0, 0, 0, 0, 1, 0, 0, 0, 0",
          "10002, 2, 1, 2, 0, 0, 0, 0, 9, 0, 0, 0, 0", "110000, 3, 1, 3, 0, 0, 3, 0, 1, 10001, 0, 0, 0",
          "80001, 4, 1, 1, 0, 0, 0, 0, 1, 0, 1, 1, 0", "80002, 4, 2, 1, 0, 0, 0, 0, 1, 0, 1, 1, 1"}},
        {"event_info", "entry, catalog, arg1, arg2, arg3", {"10590, 1, 18, 2, 30", "7, 1, 0, 0, 0", "8, 0, 0, 0, 0"}},
        {"variables", "key, value", {}},
        {"gold_trails_prize_info", "damage, gold", {"1000, 1", "100, 1", "500, 1"}},
    };
  }

  // A player with hero 1, who wears nothing yet.
  static proto::PlayerRes record() {
    proto::PlayerRes record;
    record.mutable_player()->set_id(77);
    record.mutable_player()->set_level(12);
    auto* hero = record.add_heroes();
    hero->set_id(1001);
    hero->set_entry(1);
    hero->set_prototype(1);
    hero->set_quality(10);
    hero->set_star(1);
    hero->set_level(5);
    hero->mutable_unit()->set_power(100);
    hero->mutable_unit()->set_defence(50);
    return record;
  }
  static void addItem(proto::PlayerRes& record, int entry, int amount) {
    auto* stock = record.add_inventory();
    stock->set_entry(entry);
    stock->set_amount(amount);
  }

  DragManager drag_;
};

// Keeps what an event brought.
template <class Payload>
struct Heard : EventTarget {
  // Copies in the order of arrival, so they can be read once the event is over.
  std::vector<Payload> all;
  explicit Heard(const Event<Payload>& event) { qx_eventManager->addEventListener(event, this, &Heard::hear); }
  void hear(const Payload& payload) { all.push_back(payload); }
};

}  // namespace zaro
