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

// For what counts once (RequestOptions::countsOnce). Who asks again gets the same answer and hears it himself; who goes
// without it is told like after any other lost one: what the next record has brought, and nothing that came later.
class UnheardAnswer : public EventTarget {
 public:
  UnheardAnswer();
  ~UnheardAnswer();
  void lost();
  void heard();  // it came after all

 private:
  void onRecord();
  std::unique_ptr<MissedGains> before_;  // until a record tells what has come of it
  std::vector<proto::Drop> gains_;
};

}  // namespace zaro
