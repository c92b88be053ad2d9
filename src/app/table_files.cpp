#include "app/table_files.h"

#include <filesystem>
#include <map>
#include <sstream>

#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "services/services.h"
#include "tables/checked_tables.h"
#include "tables/sql_manager.h"
#include "tables/table_names.h"

namespace zaro {
namespace {

std::string tablesFolder() { return engine().files().writableFolder() + "tables/"; }

// By table: a mark of its content.
using Marks = std::map<std::string, std::string>;

Marks readMarks(const std::string& file) {
  Marks marks;
  std::istringstream lines(engine().files().read(file).value_or(""));
  for (std::string table, mark; lines >> table >> mark;) marks[table] = mark;
  return marks;
}

// Where a table lies in the package or in a patch, and its mark: the one that the pack gave it, else its size and time.
class Sources {
 public:
  std::string find(const std::string& table, std::string& mark) {
    std::string file = engine().files().find("data/split/" + table + ".db"), folder = file.substr(0, file.rfind('/'));
    auto [marks, fresh] = folders_.try_emplace(folder);
    if (fresh) marks->second = readMarks(folder + "/made");
    mark = marks->second[table];
    std::error_code error;
    if (mark.empty() && !file.empty())
      mark = format("%ju-%lld", uintmax_t(std::filesystem::file_size(file, error)),
                    static_cast<long long>(std::filesystem::last_write_time(file, error).time_since_epoch().count()));
    return file;
  }

 private:
  std::map<std::string, Marks> folders_;
};

// Only what changed is written: flash memory is slow and wears out.
Tables copyTables(const std::string& folder) {
  auto& files = engine().files();
  const std::string list = folder + "copied";
  Marks copied = readMarks(list);
  Sources sources;
  std::string marks;
  bool changed = false;
  for (std::string table : kTableNames) {
    std::string mark, source = sources.find(table, mark), target = folder + table + ".db";
    marks += table + " " + mark + "\n";
    if (!mark.empty() && copied[table] == mark && files.exists(target)) continue;
    if (!std::exchange(changed, true)) files.remove(list);  // it mustn't outlive what it tells of
    auto bytes = files.read(source);
    if (!bytes) {
      logError("the package lacks the table %s", table.c_str());
      return Tables::Damaged;
    }
    if (!files.write(target, *bytes)) return Tables::NoRoom;
  }
  return !changed || files.write(list, marks) ? Tables::Open : Tables::NoRoom;
}

}  // namespace

Tables openTables() {
  std::string folder = tablesFolder();
  g_SqlManager->close();
  Tables state = copyTables(folder);
  if (state == Tables::Open && !g_SqlManager->openDB(folder)) {  // a copy was damaged: all of them anew
    engine().files().remove(folder + "copied");
    state = copyTables(folder);
    if (state == Tables::Open && !g_SqlManager->openDB(folder)) state = Tables::Damaged;
  }
  if (state == Tables::Open) findTableDigests({});  // the login will ask
  return state;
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
