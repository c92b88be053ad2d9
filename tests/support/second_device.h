// Another player on the test's server: a client in a process of its own, as on another phone.
//
//   SecondDevice other(*server_, "max", {"wait mainBtnYouJian", "open 10080", ...});
//   while (other.isPlaying()) play(0.1f);
#pragma once
#include <string>
#include <vector>

#include "server/game_server.h"

namespace zaro {

class SecondDevice {
 public:
  // Plays the steps. A step that fails there is printed, and fails the test.
  SecondDevice(server::GameServer& server, const std::string& player, const std::vector<std::string>& steps);
  ~SecondDevice();
  bool isPlaying();

 private:
  int process_ = 0;
};

}  // namespace zaro
