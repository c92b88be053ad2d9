// All players of the development server, in one SQLite file.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "server/player.h"

struct sqlite3;
namespace zaro::proto {
class FightRecordRes;
}

namespace zaro::server {

class PlayerStore {
 public:
  PlayerStore(GameServer& server, const std::string& file);
  ~PlayerStore();

  Player* findByName(const std::string& username);
  Player* findByNickname(const std::string& nickname);  // the one who had it first
  Player* find(int64_t id);                             // null for an id that nobody has
  Player& create(const std::string& username);
  const std::vector<int64_t>& all() const { return ids_; }  // ascending

  // Writes what has changed, of everybody: all of it or nothing, whenever the server ends. Runs after every answer.
  void save() {
    together([] {});
  }
  void together(const std::function<void()>& changes);  // saves, with these changes in the same transaction

  // Whether everybody's strength was worked out by older rules until now.
  bool followRules(int rules) const;

  // Fights that can be watched again: the latest 2000, until the rules change. No number is given twice.
  int64_t keepFight(proto::FightRecordRes fight);
  std::optional<proto::FightRecordRes> fight(int64_t id) const;

  // Records that belong to no single player: guilds, rankings, chat.
  Player& world() { return load(0); }

 private:
  void run(const char* sql) const;
  Player& load(int64_t id);
  void write(Player& player) const;

  GameServer& server_;
  sqlite3* db_ = nullptr;
  std::vector<int64_t> ids_;
  std::map<int64_t, std::unique_ptr<Player>> players_;
};

}  // namespace zaro::server
