#include "app/table_files.h"

#include <algorithm>
#include <map>
#include <sstream>

#include "base/digest.h"
#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "services/config.h"
#include "services/services.h"
#include "tables/checked_tables.h"
#include "tables/sql_manager.h"
#include "tables/table_names.h"

namespace zaro {
namespace {

// The tables of a package under review lie in the cache, and go with it.
std::string tablesFolder() {
  auto& files = engine().files();
  return (g_config.IS_APP_PACK ? files.cacheFolder() : files.writableFolder()) + "tables/";
}

constexpr char kFolder[] = "data/split/";
// Patches may bring the package's list, which tells of other tables than theirs. So their own has another name.
constexpr char kPackageList[] = "made", kPatchesList[] = "unpacked";

// By table: the digest of its file, as the pack or listTables has written it down.
using Digests = std::map<std::string, std::string>;

Digests readDigests(const std::string& file) {
  Digests digests;
  std::istringstream lines(engine().files().read(file).value_or(""));
  for (std::string table, digest; lines >> table >> digest;) digests[table] = digest;
  return digests;
}

// Every copy is looked at each time, since a phone that loses its power may leave empty pages in one. Only what differs
// is written: flash memory is slow and wears out.
Tables copyTables(const std::string& folder) {
  auto& files = engine().files();
  std::map<std::string, Digests> folders;  // the package's, and the patches' if they bring tables
  for (std::string table : kTableNames) {
    std::string source = files.find(kFolder + table + ".db"), target = folder + table + ".db";
    std::string home = source.substr(0, source.rfind('/') + 1);
    auto [made, isNew] = folders.try_emplace(home);
    const bool isPatched = home.starts_with(files.writableFolder());
    if (isNew) made->second = readDigests(home + (isPatched ? kPatchesList : kPackageList));
    auto copy = files.read(target);
    if (copy && md5(*copy) == made->second[table]) continue;
    auto bytes = files.read(source);
    if (!bytes) {
      logError("the package lacks the table %s", table.c_str());
      return Tables::Damaged;
    }
    const std::string& digest = made->second[table];
    if (isPatched && !digest.empty() && md5(*bytes) != digest) {
      trace("the patches' table %s is damaged", table.c_str());
      return Tables::Damaged;
    }
    if (copy == bytes) continue;
    trace("the table %s is copied", table.c_str());
    if (!files.writeCopy(target, *bytes)) return Tables::NoRoom;
  }
  return Tables::Open;
}

}  // namespace

void listTables(const std::string& patches, const std::vector<std::string>& unpacked) {
  std::string home = patches + kFolder, list;
  Digests digests = readDigests(home + kPatchesList);
  for (std::string table : kTableNames) {
    if (std::ranges::find(unpacked, kFolder + table + ".db") != unpacked.end())
      digests[table] = md5(engine().files().read(home + table + ".db").value_or(""));
  }
  for (auto& [table, digest] : digests) list += table + " " + digest + "\n";
  if (!list.empty()) engine().files().write(home + kPatchesList, list);
}

void openTables(std::function<void(Tables)> done) {
  auto state = std::make_shared<Tables>();
  engine().background([state, folder = tablesFolder()] { *state = copyTables(folder); },
                      [state, done = std::move(done)] {
                        if (!g_SqlManager) return;  // the game has ended meanwhile
                        if (*state == Tables::Open && !g_SqlManager->openDB(tablesFolder())) *state = Tables::Damaged;
                        if (*state == Tables::Open) findTableDigests({});  // known by the time the login asks
                        done(*state);
                      });
}

void findTableDigests(std::function<void(const std::string& digests)> done) {
  auto digests = std::make_shared<std::string>();
  engine().background(
      [digests, folder = tablesFolder()] {
        SqlManager tables;
        if (tables.openDB(folder)) *digests = tableDigests(tables);
      },
      [digests, done = std::move(done)] {
        if (done) done(*digests);
      });
}

}  // namespace zaro
