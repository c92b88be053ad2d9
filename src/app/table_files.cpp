#include "app/table_files.h"

#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "services/services.h"
#include "tables/sql_manager.h"
#include "tables/table_names.h"

namespace zaro {

bool openTables() {
  auto& files = engine().files();
  std::string folder = files.writableFolder() + "tables/";
  g_SqlManager->close();
  for (std::string table : kTableNames) {
    auto bytes = files.read("data/split/" + table + ".db");
    if (!bytes || !files.write(folder + table + ".db", *bytes)) {
      logError("the table %s can't be taken out of the package", table.c_str());
      return false;
    }
  }
  return g_SqlManager->openDB(folder);
}

}  // namespace zaro
