// What the player had when an answer was lost, so that he hears afterwards what it would have told.
#pragma once
#include <memory>

#include "model/role_data.h"

namespace zaro {

class MissedGains {
 public:
  explicit MissedGains(const RoleData& role);
  ~MissedGains();
  void tell(const RoleData& now) const;  // by REWARDS_MISSED, if there are any

 private:
  std::unique_ptr<proto::PlayerRes> before_;
  int64_t lostAt_;
};

// For what counts once (RequestOptions::countsOnce). Who asks again gets the same answer and hears it himself; who goes
// without it is told like after any other lost one.
class UnheardAnswer : public EventTarget {
 public:
  UnheardAnswer();
  ~UnheardAnswer();
  void heard() { before_.reset(); }

 private:
  void onRecord() { isKnown_ = true; }
  std::unique_ptr<MissedGains> before_;
  bool isKnown_ = false;  // what has come of it
};

}  // namespace zaro
