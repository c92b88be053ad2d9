// The player's last fights in an arena, the latest first. Each can be watched again.
#pragma once
#include "widgets/dialog.h"
#include "widgets/mm_button.h"

namespace zaro {

struct ReportEntry {
  bool won = false;
  std::string picture{}, name{}, district{};  // of the enemy; his district only in the arena of all servers
  int64_t time = 0;
  int64_t changedRank = 0;  // places won or lost
  bool kept = true;         // there is something to watch
  bool shared = true;       // the player can tell others of it
};

class BattleReport : public MMDialog {
 public:
  static constexpr Size kSize{980, 590};
  void ctor(const std::vector<ReportEntry>& entries, std::function<void(int index, MMSButton& button)> watch);
};

// Shown when the player has reached a new best rank: the best one so far, the new one, and the reward for it.
class NewRankPanel : public MMDialog {
 public:
  void ctor(int64_t risen, int64_t rank, int costType, int64_t reward);
  void show(Node& screen);
};

}  // namespace zaro
