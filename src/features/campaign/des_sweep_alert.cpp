/*
 * Turns the drops of a reply into the cells of the alert: one for each sweep, in order, and a last
 * one for the reward, which is there even without sweeps.
 */
#include "features/campaign/des_sweep_alert.h"

#include "services/data_manager.h"
#include "services/language_manager.h"

namespace zaro {

std::vector<SweepCell> DesSweepAlert::cells(const std::vector<DropList>& sweeps, const DropList& reward, int stage,
                                            bool isPaper) {
  Row info = g_dataManager->getRow("stage_info", stage, "entry");
  std::vector<SweepCell> cells;
  for (auto& drops : sweeps) {
    // The cell is not in the list yet, so the first is numbered 1.
    SweepCell cell{.title = info.text("name") + " " + getTxt("c00038") + toText(cells.size() + 1) + getTxt("c00039"),
                   .rewards = {{drops}}};
    if (!isPaper) {
      // These come from the stage's table, not from the reply.
      cell.exp = info.integer("player_xp");
      cell.gold = info.integer("gold");
    }
    cells.push_back(std::move(cell));
  }
  cells.push_back({.title = getTxt("c00040"), .rewards = {{reward}}, .finished = true});
  return cells;
}

}  // namespace zaro
