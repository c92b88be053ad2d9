// The whole game in one process: a client that nobody sees, and a development server of its own. For `drive`, tests and
// figures.
#pragma once
#include <atomic>
#include <memory>
#include <string>

#include "app/app.h"
#include "engine/engine.h"
#include "programs/driver.h"
#include "server/game_server.h"

namespace zaro {

class Arguments;

// Reads a time of the game such as "2027-01-06 10:00"; false if it is none.
bool readGameTime(const std::string& text, double& seconds);

// An option with such a time, if it comes next.
bool takesTime(Arguments& arguments, const std::string& option, double& seconds);
// "--player NAME", "--size WxH" and "--now TIME", which programs have in common.
bool takesCommon(Arguments& arguments, std::string& player, EngineOptions& engine);

// When a local game begins unless it is told otherwise: Wednesday the 6th of January 2027, 10:00 in the game. So a
// script or a test meets the same bosses, shops and trials whenever it runs.
inline constexpr double kLocalStart = 1799200800;

class LocalGame {
 public:
  // Client and server keep their files below `home`. Without a server of its own the settings must name one.
  LocalGame(const std::string& home, EngineOptions options, bool ownServer = true);
  ~LocalGame();

  void start(AppSettings settings);       // the client, from its splash on; again for a new start
  bool login(const std::string& player);  // ... until the player stands in the game
  void setDeviceClock(double now);        // the server keeps its own time

  std::unique_ptr<Engine> engine;
  std::unique_ptr<server::GameServer> server;
  std::unique_ptr<App> app;
  std::unique_ptr<Driver> driver;

 private:
  std::atomic<double> serverAhead_ = 0;  // of the device's clock, in seconds
};

}  // namespace zaro
