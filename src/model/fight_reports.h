// How fights ended, for the server. A report stays on the device until it has been answered, since the link may break
// and the program end before that. Each login sends what is left, before anybody asks what came of those fights.
#pragma once
#include "proto/messages.h"

namespace zaro {

void keepFightReport(const Message& report);        // of the player who is in the game
void dropFightReport(const Message& report);        // it has been answered
void sendFightReports();                            // what is left of his
void sendFightReports(const std::string& account);  // ... of whoever logs in

}  // namespace zaro
