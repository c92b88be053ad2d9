// Tells the makers of the game what went wrong on a player's device.
#pragma once
#include <string>

namespace zaro {

struct ErrorReport {
  int priority = 1;
  std::string component = "Execute", category = "0", reason = "Execute Error";
  std::string description{}, attachments{}, area_path{};
};
// To the game server, with who and where the player is.
void REPORT_SERVER_ERR(const ErrorReport& report);

// To the log collector, which also hears of what happens before a login.
void sendGameErrorToServer(const std::string& text);

}  // namespace zaro
