// The rules of a game mode; for a ranked one also what its ranks earn, and what the player would get today. In the
// cross-server arena medals stand in place of ranks.
#pragma once
#include <string>

#include "tables/row.h"
#include "widgets/dialog.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

// A medal and what it brings at the season's end.
class KFArenaHelpRewardRender : public MMNode {
 public:
  void ctor(const Row& medal, float width);
};

class TryTypeHelpPanel : public MMDialog {
 public:
  enum Type {
    HELP_TYPE_ANGEL_TRAIN = 1,
    HELP_TYPE_HERO_TRY = 2,
    HELP_TYPE_CONIN_TRAIN = 3,
    HELP_TYPE_ARENA = 4,
    HELP_TYPE_TOP_ARENA = 5,
    HELP_TYPE_BAN_PICK = 6,
    HELP_TYPE_NPC_TOWER = 7,
    HELP_TYPE_KF_ARENA = 8,
  };
  void ctor(Type helpType);

 protected:
  void update(float seconds) override;  // one more reward a frame

 private:
  struct Band {
    Row row;
    int64_t from = 0;  // the last rank before it
  };
  Band getRewardDataByRank(int64_t rank) const;
  Ref<Node> rewardLine(const Row& row) const;  // in the list
  void askRank();
  void getMySelfRank(int64_t selfRank, int64_t maxRank);
  void showMedal(int medal);  // what it will bring
  void addLine(const Ref<Node>& node, float& y);
  void addLine(const std::string& caption, const Ref<Node>& rewards, float& y);

  Type helpType_ = HELP_TYPE_ANGEL_TRAIN;
  RowList allRewardAry_;  // by rank
  RowList rewardAry_;     // the lines of the list: each medal, and of the ranks those that have a prize of their own
  size_t curIndex_ = 0;
  Ref<MMScrollPanel> scrollPanel_;
};

}  // namespace zaro
