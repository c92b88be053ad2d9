// What the player had when an answer was lost, so that he hears afterwards what it would have told.
#pragma once
#include <memory>
#include <vector>

#include "model/role_data.h"

namespace zaro {

class MissedGains {
 public:
  explicit MissedGains(const RoleData& role);
  ~MissedGains();
  std::vector<proto::Drop> in(const RoleData& now) const;

 private:
  std::unique_ptr<proto::PlayerRes> before_;
  int64_t lostAt_;
};

// Raises REWARDS_MISSED, if there are any.
void tellMissed(const std::vector<proto::Drop>& gains);

// For a screen whose requests count once (RequestOptions::countsOnce), when an answer was lost. If the screen asks
// again, it gets the same answer. If it closes without, the player is told what the next record has brought.
class UnheardAnswer : public EventTarget {
 public:
  UnheardAnswer();
  ~UnheardAnswer();
  void lost();
  void heard();  // the answer came after all

 private:
  void onRecord();
  std::unique_ptr<MissedGains> before_;  // until a record tells what has come of it
  std::vector<proto::Drop> gains_;
};

}  // namespace zaro
