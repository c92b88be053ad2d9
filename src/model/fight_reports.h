// How fights ended, for the server. A report stays on the device until it has been answered, since the link may break
// and the program end before that. Each login sends what is left, before anybody asks what came of those fights, and
// the player is shown what they have brought.
#pragma once
#include "proto/messages.h"

namespace zaro {

// All of the player whose record is here.
void keepFightReport(const Message& report);
void dropFightReport(const Message& report);  // it has been answered
bool sendFightReports();                      // false when none is left, or no line stands

}  // namespace zaro
