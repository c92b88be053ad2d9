// One line of a ranking: how it moved, the rank, the player or the guild, and what counts.
#pragma once
#include <functional>

#include "proto/arena.pb.h"
#include "proto/ranking.pb.h"
#include "widgets/mm_button.h"

namespace zaro {

// Where the columns stand, and how a score is told.
inline constexpr float kTopColumns[] = {64, 168, 380, 610, 790};
std::string topScore(int type, int64_t score);

class TopRightRow : public MMNode {
 public:
  static constexpr Size kSize{880, 100};
  void ctor(const proto::LadderRow& row, int type, std::function<void()> click);

 private:
  void addMove(int64_t steps);  // up is above 0
  void explainWhilePressed();
  void onLineUp(const proto::LineUpNtf& lineUp);

  proto::LadderRow row_;
  Ref<MMSButton> ground_;
  bool isPressed_ = false;
};

}  // namespace zaro
