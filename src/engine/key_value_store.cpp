/*
 * Keeps a table of text pairs in memory and mirrors it in a SQLite file. The constructor reads the
 * stored rows into values_, and from then on the getters answer from that map without touching the
 * disk. setString() and remove() alter the map at once and note the key in changed_, which flush()
 * writes out in one transaction. A failed flush leaves changed_ as it was, so the next one tries
 * the same keys again.
 */
#include "engine/key_value_store.h"

#include <sqlite3.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

#include "base/log.h"

namespace zaro {

// Gives SQLite's result. A missing table is no error: nothing was ever written.
static int openStore(const std::string& file, const char* mode, sqlite3*& db,
                     std::map<std::string, std::string>& values) {
  auto take = [](void* out, int, char** row, char**) {
    (*static_cast<std::map<std::string, std::string>*>(out))[row[0] ? row[0] : ""] = row[1] ? row[1] : "";
    return 0;
  };
  sqlite3_close(db);
  values.clear();
  // What is kept here concerns nobody else on this machine.
  std::ofstream(file, std::ios::app).close();
  std::error_code ignored;
  std::filesystem::permissions(file, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write, ignored);
  int result = sqlite3_open(file.c_str(), &db);
  // Writes go to the log first: whole after any crash, and the game doesn't wait for the disk.
  for (const char* pragma : {mode, "pragma journal_mode = wal", "pragma synchronous = normal"})
    if (result == SQLITE_OK) result = sqlite3_exec(db, pragma, nullptr, nullptr, nullptr);
  if (result == SQLITE_OK) result = sqlite3_exec(db, "select key, value from store", take, &values, nullptr);
  return result == SQLITE_ERROR ? SQLITE_OK : result;
}

KeyValueStore::KeyValueStore(const std::string& file) {
  int result = openStore(file, "", db_, values_);
  if (result == SQLITE_CORRUPT || result == SQLITE_NOTADB) {
    logError("damaged settings, kept aside: %s", file.c_str());
    // SQLite finds a log by the name of its database, so both move together; a log left behind
    // would lie beside the new database.
    for (const char* part : {"", "-wal"}) std::rename((file + part).c_str(), (file + ".damaged" + part).c_str());
    result = openStore(file, "", db_, values_);
  }
  // On a full disk there is no room for what several readers of the log share, so it is read as the only one.
  if (result != SQLITE_OK) result = openStore(file, "pragma locking_mode = exclusive", db_, values_);
  if (result != SQLITE_OK) logError("settings not read: %s", sqlite3_errmsg(db_));
}

KeyValueStore::~KeyValueStore() {
  flush();
  sqlite3_close(db_);
}

std::string KeyValueStore::getString(const std::string& key, const std::string& otherwise) const {
  auto found = values_.find(key);
  return found == values_.end() ? otherwise : found->second;
}

void KeyValueStore::setString(const std::string& key, const std::string& value) {
  auto found = values_.find(key);
  if (found != values_.end() && found->second == value) return;
  values_[key] = value;
  // There is one entry for a key, so its last change wins: set and then removed before a flush, it
  // ends as a delete.
  changed_[key] = true;
}

bool KeyValueStore::getBool(const std::string& key, bool otherwise) const {
  // A missing key and an empty value both give the fallback; a stored "1" gives false.
  std::string value = getString(key);
  return value.empty() ? otherwise : value == "true";
}

void KeyValueStore::remove(const std::string& key) {
  if (values_.erase(key)) changed_[key] = false;
}

bool KeyValueStore::flush() {
  if (changed_.empty()) return true;
  sqlite3_stmt *put = nullptr, *drop = nullptr;
  // The table has to exist before statements on it can be prepared, so it is created first, inside
  // the same transaction.
  bool good = sqlite3_exec(db_, "begin; create table if not exists store (key text primary key, value text)", nullptr,
                           nullptr, nullptr) == SQLITE_OK &&
              sqlite3_prepare_v2(db_, "insert or replace into store values (?, ?)", -1, &put, nullptr) == SQLITE_OK &&
              sqlite3_prepare_v2(db_, "delete from store where key = ?", -1, &drop, nullptr) == SQLITE_OK;
  for (auto at = changed_.begin(); good && at != changed_.end(); ++at) {
    sqlite3_stmt* statement = at->second ? put : drop;
    // SQLITE_STATIC makes no copy; the maps hold these strings unaltered until the step is done.
    sqlite3_bind_text(statement, 1, at->first.c_str(), -1, SQLITE_STATIC);
    if (at->second) sqlite3_bind_text(statement, 2, values_[at->first].c_str(), -1, SQLITE_STATIC);
    good = sqlite3_step(statement) == SQLITE_DONE;
    sqlite3_reset(statement);
  }
  sqlite3_finalize(put);
  sqlite3_finalize(drop);
  good = good && sqlite3_exec(db_, "commit", nullptr, nullptr, nullptr) == SQLITE_OK;
  if (good) {
    changed_.clear();
  } else {
    logError("settings not saved: %s", sqlite3_errmsg(db_));
    // The message is read before this, since the rollback would replace it.
    sqlite3_exec(db_, "rollback", nullptr, nullptr, nullptr);
  }
  return good;
}

}  // namespace zaro
