// What the nobility's screen is made of: the classes with their levels, the gift of each class, a level's card; and the
// box that celebrates a new rank, wherever the player is.
#pragma once
#include "features/guild/nobility.h"
#include "proto/shell.pb.h"
#include "widgets/dialog.h"
#include "widgets/gui_creator.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

class BanneretDetailPanel : public MMEventNode {
 public:
  static constexpr Size kSize{880, 372};
  void ctor(std::function<void(int level)> openLevels);
  void updateDetailPanel();  // the player's level has changed, or a gift was taken

 private:
  std::function<void(int)> openLevels_;
  Ref<MMListView> classes_, gifts_;
  Ref<MMSTabGroup> tabs_;
};

// The card of one level.
class BanneretItemTip : public MMEventNode {
 public:
  static constexpr Size kSize{330, 440};
  void ctor(const Row& level);
};

// All levels side by side, from the given one on.
class BanneretLevelPanel : public MMDialog {
 public:
  void ctor(int firstLevel);
};

class BanneretAdvancePanel : public MMDialog {
 public:
  void ctor(const Row& before, const Row& now);
  void close() override;

 private:
  void addStep();
  Ref<MMListView> steps_;
  int64_t next_ = 0, last_ = 0;
};

inline constexpr Event<> banneret_level_up_event{"banneret_level_up_event"};  // the box has closed

// Shows new ranks from login to logout.
class NobilityNews : public EventTarget {
 public:
  NobilityNews();

 private:
  void onNobilityUp(const proto::NobilityUpNtf& push);
};
extern NobilityNews* g_nobilityNews;

}  // namespace zaro
