// How fights end, for the server. A report stays on the device until it has been answered, since the link may break and
// the program end before that. Each login sends what is left, before anybody asks what came of those fights, and the
// player is shown what they have brought.
#pragma once
#include "proto/messages.h"
#include "qx/event_manager.h"

namespace zaro {

// The report of one fight by the player who is logged in. While this object lives, the fight itself sends the report.
class FightReport {
 public:
  FightReport() = default;
  FightReport(const FightReport&) = delete;
  ~FightReport() { release(); }
  void keep(const Message& report);  // in place of what was kept before
  void drop();                       // it has been answered
  bool release();                    // leaves it to the next login, or sendFightReports; false when nothing is kept

 private:
  std::string key_, line_;
};

bool sendFightReports();  // false when none is left, or without a connection

// The server has answered a report that no fight waited for.
inline constexpr Event<std::shared_ptr<const Message>> FIGHT_REPORTED{"FIGHT_REPORTED"};

}  // namespace zaro
