/*
 * Sets up a client and, if wanted, its own server in one process, both running on the engine's
 * virtual clock. The constructor makes the engine first, since the server's clock reads it, and
 * then the driver, which refers to both. start() can be called again and replaces the client while
 * engine and server stay. The readers of options shared by several programs are here too.
 */
#include "programs/local_game.h"

#include <cstdio>

#include "base/text.h"
#include "engine/clock.h"
#include "programs/arguments.h"
#include "services/lists.h"
#include "shell/rpg_game.h"

namespace zaro {

bool readGameTime(const std::string& text, double& seconds) {
  std::tm date{};
  const char* end = strptime(text.c_str(), "%Y-%m-%d %H:%M", &date);
  // strptime() gives null on a mismatch, else the place where it stopped; text left over there is
  // refused as well.
  if (!end || *end) return false;
  // timegm() reads the date as UTC, whatever the machine's own zone, and then the game's zone is
  // taken off.
  seconds = double(timegm(&date) - server::kTimeZone);
  return true;
}

bool takesTime(Arguments& arguments, const std::string& option, double& seconds) {
  std::string text;
  if (!arguments.takes(option, text)) return false;
  if (!readGameTime(text, seconds))
    Arguments::refuse(option + " takes a time such as \"2027-01-06 10:00\", not \"" + text + '"');
  return true;
}

bool takesCommon(Arguments& arguments, std::string& player, EngineOptions& engine) {
  std::string size;
  if (arguments.takes("--size", size)) {
    char rest;
    int& width = engine.windowWidth;
    int& height = engine.windowHeight;
    // The extra %c catches what follows the size: "1280x720" gives 2, while "1280x720p" gives 3
    // and is refused.
    if (std::sscanf(size.c_str(), "%dx%d%c", &width, &height, &rest) != 2 || width < 1 || height < 1)
      Arguments::refuse("--size takes WIDTHxHEIGHT, not \"" + size + '"');
    return true;
  }
  return arguments.takes("--player", player) || takesTime(arguments, "--now", engine.now);
}

LocalGame::LocalGame(const std::string& home, EngineOptions options, bool ownServer) {
  options.offscreen = options.virtualTime = true;
  options.writableFolder = home + "/client";
  if (options.now == 0) options.now = kLocalStart;
  decorativeRandom().seed();  // clouds, and who speaks: the same each time
  engine = std::make_unique<Engine>(options);
  if (ownServer) {
    server::ServerOptions here;
    here.folder = home + "/server";
    here.clock = [this] { return engine->clock().now() + serverAhead_; };
    server = std::make_unique<server::GameServer>(here);
  }
  driver = std::make_unique<Driver>(*engine, server.get());
}

LocalGame::~LocalGame() {
  // The server goes here rather than with the other members, because its clock reads serverAhead_,
  // which is declared last and would be destroyed before it.
  app = nullptr;
  server = nullptr;
}

void LocalGame::setDeviceClock(double now) {
  // Needs the old reading, so it comes before setNow(). Putting the device from 1000 back to 400
  // adds 600, and the server still reads 1000.
  serverAhead_ = serverAhead_ + engine->clock().now() - now;
  engine->clock().setNow(now);
}

void LocalGame::start(AppSettings settings) {
  if (server) {
    settings.directoryPort = server->directoryPort();
    settings.patchUrl = format("http://127.0.0.1:%d/", server->httpPort());
    settings.certificate = server->certificate();
  }
  // The old client is destroyed before the new one is built; assigning directly would let both
  // exist for a moment.
  app = nullptr;
  app = std::make_unique<App>(settings);
  app->start();
}

bool LocalGame::login(const std::string& player) {
  // 1800 frames, a minute of play.
  constexpr int kPatience = 30 * 60;  // frames
  start({.player = player});
  for (int i = 0; i < kPatience && !g_RPGGame; ++i) driver->frame();
  if (g_RPGGame) driver->run(1);
  return g_RPGGame != nullptr;
}

}  // namespace zaro
