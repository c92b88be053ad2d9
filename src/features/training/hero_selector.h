// Who shall train? The player's heroes and angels, each on a page; those in other slots are left out, and the one that
// trains here stands first and can be sent away.
#pragma once
#include <functional>
#include <vector>

#include "model/level_help.h"
#include "proto/training.pb.h"
#include "widgets/unit_choice.h"

namespace zaro {

class HeroSelector : public UnitChoice {
 public:
  struct Choice {
    bool leaves;  // the one that trains here goes
    UnitKind kind;
    int entry;
  };
  void ctor(const proto::TrainSlot& current, const std::vector<proto::TrainSlot>& training,
            std::function<void(const Choice&)> choose);

 private:
  void onTab(int kind);

  proto::TrainSlot current_;
  std::vector<proto::TrainSlot> training_;
  std::function<void(const Choice&)> choose_;
  Ref<MMListView> lists_[2];  // once they were looked at
};

}  // namespace zaro
