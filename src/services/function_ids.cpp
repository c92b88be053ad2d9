/*
 * Finds the level that opens a feature in the configuration tables, by the column `entry` and not
 * the default `id`.
 */
#include "services/function_ids.h"

#include "services/data_manager.h"

namespace zaro {

int FunctionIds::getOpenLevel(int function) {
  Row row = g_dataManager->getRow("functions", function, "entry");
  return row ? int(row.integer("unlock_level")) : 9999;
}

}  // namespace zaro
