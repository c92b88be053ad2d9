#include "support/game_test.h"

#include <unistd.h>

#include <filesystem>

#include "base/log.h"
#include "base/text.h"
#include "engine/clock.h"
#include "shell/rpg_game.h"

namespace zaro {

GameTest::GameTest(bool video) {
  resetLoggedErrors();
  home_ = std::filesystem::temp_directory_path() / format("zaro-game-test-%d", int(getpid()));
  std::filesystem::remove_all(home_);
  EngineOptions options;
  options.video = video;
  options.offscreen = options.virtualTime = true;
  options.sound = false;
  options.writableFolder = home_ + "/client";
  engine_ = std::make_unique<Engine>(options);
  server::ServerOptions here;
  here.folder = home_ + "/server";
  here.clock = [this] { return engine_->clock().now(); };
  server_ = std::make_unique<server::GameServer>(here);
  driver_ = std::make_unique<Driver>(*engine_, server_.get());
}

GameTest::~GameTest() {
  app_ = nullptr;
  server_ = nullptr;
  engine_ = nullptr;
  std::error_code ignored;
  std::filesystem::remove_all(home_, ignored);
  EXPECT_TRUE(errorsExpected_ || loggedErrors() == 0) << "see the log above";
}

void GameTest::start(const std::string& player) {
  AppSettings settings;
  settings.directoryPort = server_->directoryPort();
  settings.patchUrl = format("http://127.0.0.1:%d/", server_->httpPort());
  settings.certificate = server_->certificate();
  settings.player = player;
  app_ = nullptr;
  app_ = std::make_unique<App>(settings);
  app_->start();
}

void GameTest::wait(float seconds) {
  for (float passed = 0; passed < seconds; passed += 1 / 30.f) engine_->frame(1 / 30.f, false);
}

void GameTest::login(const std::string& player) {
  start(player);
  for (int i = 0; i < 30 * 60 && !g_RPGGame; ++i) driver_->frame();
  ASSERT_TRUE(g_RPGGame) << "the login didn't lead into the game";
  driver_->run(1);
}

}  // namespace zaro
