/*
 * Keeps players, their records and the latest fights in an SQLite database. load() makes each
 * Player once, with its records still as bytes, and holds it as long as the store lives, so
 * changes gather in memory until together() writes the touched ones in one transaction. Id 0
 * stands for no single player: load() takes it, but ids_ leaves it out, so find() doesn't give it.
 */
#include "server/player_store.h"

#include <sqlite3.h>

#include <algorithm>
#include <stdexcept>

#include "proto/fight.pb.h"
#include "tables/fight_rules.h"

namespace zaro::server {

namespace {

[[noreturn]] void fail(sqlite3* db) {
  // An extended code has its primary one in the low byte: 267 becomes 11, which is SQLITE_CORRUPT.
  int reason = sqlite3_errcode(db) & 0xff;
  if (reason != SQLITE_CORRUPT && reason != SQLITE_NOTADB) throw std::runtime_error(sqlite3_errmsg(db));
  throw std::runtime_error(std::string(sqlite3_db_filename(db, "main")) +
                           " is damaged. Delete it, and all players begin anew");
}

class Statement {
 public:
  Statement(sqlite3* db, const char* sql) {
    if (sqlite3_prepare_v2(db, sql, -1, &statement_, nullptr) != SQLITE_OK) fail(db);
  }
  ~Statement() { sqlite3_finalize(statement_); }
  Statement& bind(int at, int64_t value) {
    sqlite3_bind_int64(statement_, at, value);
    return *this;
  }
  Statement& bind(int at, const std::string& value) {
    // SQLite takes a copy, so the string may be gone before step().
    sqlite3_bind_blob(statement_, at, value.data(), int(value.size()), SQLITE_TRANSIENT);
    return *this;
  }
  // Whether there is a row. A full disk ends the server: nobody plays on without being kept.
  bool step() {
    int result = sqlite3_step(statement_);
    if (result != SQLITE_ROW && result != SQLITE_DONE) fail(sqlite3_db_handle(statement_));
    return result == SQLITE_ROW;
  }
  int64_t integer(int column) { return sqlite3_column_int64(statement_, column); }
  std::string text(int column) {
    // Null for an empty blob too, and a message without any set field is stored as one.
    auto bytes = static_cast<const char*>(sqlite3_column_blob(statement_, column));
    return bytes ? std::string(bytes, size_t(sqlite3_column_bytes(statement_, column))) : std::string();
  }

 private:
  sqlite3_stmt* statement_ = nullptr;
};

}  // namespace

PlayerStore::PlayerStore(GameServer& server, const std::string& file) : server_(server) {
  int result = sqlite3_open(file.c_str(), &db_);
  // No destructor runs for an object whose constructor throws, so this closes the database until
  // everything has worked. A failed sqlite3_open() usually leaves a handle to close as well.
  std::unique_ptr<sqlite3, int (*)(sqlite3*)> unfinished(db_, sqlite3_close);
  if (result != SQLITE_OK) throw std::runtime_error("can't open " + file);
  // Two servers would each overwrite what the other has kept.
  if (sqlite3_exec(db_, "pragma locking_mode = exclusive; pragma journal_mode = wal; begin exclusive; commit", nullptr,
                   nullptr, nullptr) == SQLITE_BUSY)
    throw std::runtime_error(file + " is in use: does another zaro-server run? --help names the option for a folder");
  // Just a busy file is told apart above; one that is no database is reported by the statements
  // that follow.
  run("pragma synchronous = off");
  run("create table if not exists player (id integer primary key, name blob unique);"
      "create table if not exists record (player integer, type blob, data blob, primary key (player, type));"
      "create table if not exists fight (id integer primary key, data blob);"
      "insert or ignore into player values (0, '')");
  // Ascending, because find() does a binary search in ids_.
  Statement rows(db_, "select id from player where id > 0 order by id");
  while (rows.step()) ids_.push_back(rows.integer(0));
  unfinished.release();
}

PlayerStore::~PlayerStore() {
  save();
  sqlite3_close(db_);
}

void PlayerStore::run(const char* sql) const {
  if (sqlite3_exec(db_, sql, nullptr, nullptr, nullptr) != SQLITE_OK) fail(db_);
}

// Asks ids_ first, because load() would make an empty player for an unknown id.
Player* PlayerStore::find(int64_t id) { return std::binary_search(ids_.begin(), ids_.end(), id) ? &load(id) : nullptr; }

Player& PlayerStore::load(int64_t id) {
  auto& player = players_[id];
  if (player) return *player;
  player = std::make_unique<Player>(server_, id);
  Statement rows(db_, "select type, data from record where player = ?");
  rows.bind(1, id);
  while (rows.step()) player->unread_[rows.text(0)] = rows.text(1);
  return *player;
}

Player* PlayerStore::findByName(const std::string& username) {
  if (username.empty()) return nullptr;
  Statement row(db_, "select id from player where name = ?");
  return row.bind(1, username).step() ? find(row.integer(0)) : nullptr;
}

Player* PlayerStore::findByNickname(const std::string& nickname) {
  for (int64_t id : ids_)
    if (Player& player = load(id); player.info().nickname() == nickname) return &player;
  return nullptr;
}

Player& PlayerStore::create(const std::string& username) {
  Statement(db_, "insert into player (name) values (?)").bind(1, username).step();
  // SQLite gives one more than the highest id, so ids_ stays ascending.
  ids_.push_back(sqlite3_last_insert_rowid(db_));
  return load(ids_.back());
}

bool PlayerStore::followRules(int rules) const {
  Statement known(db_, "pragma user_version");
  // The number is written at once, so the answer is true a single time for each newer one, and the
  // caller has to do the work then. A new file has 0.
  if (known.step() && known.integer(0) >= rules) return false;
  run(("pragma user_version = " + std::to_string(rules)).c_str());
  return true;
}

int64_t PlayerStore::keepFight(proto::FightRecordRes fight) {
  Statement last(db_, "select max(id) from fight");
  // An empty table still gives one row, with a null that reads as 0, so the first fight gets 1.
  int64_t id = last.step() ? last.integer(0) + 1 : 1;
  fight.set_reporter_id(id);
  fight.set_rules(kFightRules);
  Statement(db_, "insert into fight values (?, ?)").bind(1, id).bind(2, fight.SerializeAsString()).step();
  // Fight 2001 removes fight 1. The newest one stays, so the highest id never falls back and no
  // number returns.
  Statement(db_, "delete from fight where id <= ?").bind(1, id - 2000).step();
  return id;
}

std::optional<proto::FightRecordRes> PlayerStore::fight(int64_t id) const {
  Statement row(db_, "select data from fight where id = ?");
  if (!row.bind(1, id).step()) return {};
  proto::FightRecordRes fight;
  fight.ParseFromString(row.text(0));
  if (fight.rules() != kFightRules) return {};  // it would end otherwise today
  return fight;
}

void PlayerStore::together(const std::function<void()>& changes) {
  // SQLite begins no transaction within another, so the changes must not call save() or
  // together().
  run("begin");
  changes();
  for (auto& [id, player] : players_)
    if (std::exchange(player->touched_, false)) write(*player);
  run("commit");
}

void PlayerStore::write(Player& player) const {
  for (auto& [type, kept] : player.records_) {
    if (!std::exchange(kept.touched, false)) continue;
    std::string bytes = kept.message->SerializeAsString();
    // Touched says just that somebody could have changed the record; the bytes decide.
    if (bytes == kept.saved) continue;
    // The full name of the type is the key by which Player::find() looks for the bytes, so a
    // renamed message no longer finds its old record.
    Statement(db_, "insert or replace into record values (?, ?, ?)")
        .bind(1, player.id())
        .bind(2, std::string(type->full_name()))
        .bind(3, bytes)
        .step();
    kept.saved = std::move(bytes);
  }
}

}  // namespace zaro::server
