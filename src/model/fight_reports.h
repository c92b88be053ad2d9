// How fights end, for the server. A report stays on the device until it has been answered, since the link may break and
// the program end before that. Each login sends what is left, before anybody asks what came of those fights, and the
// player is shown what they have brought.
#pragma once
#include "proto/messages.h"
#include "qx/event_manager.h"

namespace zaro {

// The report of one fight, of the player whose record is here. As long as this lives, its fight sends it.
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

bool sendFightReports();  // false when none is left, or no line stands

// The server has answered one that no fight waited for.
inline constexpr Event<std::shared_ptr<const Message>> FIGHT_REPORTED{"FIGHT_REPORTED"};

}  // namespace zaro
