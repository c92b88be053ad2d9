/*
 * Starts client and server for a test, passes script lines to their driver as expectations, and
 * judges the error log at the end. The engine and server pointers belong to the game and are valid
 * only while it lives.
 */
#include "support/game_test.h"

#include <cmath>

#include "base/log.h"
#include "programs/crash.h"
#include "shell/rpg_game.h"

namespace zaro {

GameTest::GameTest(bool video) {
  tellCrashes();
  resetLoggedErrors();
  EngineOptions options;
  options.video = video;
  options.sound = false;
  if (const char* now = std::getenv("ZARO_NOW")) {
    EXPECT_TRUE(readGameTime(now, options.now)) << now;
    // The day ends at five. Tests about that let the time come by themselves; the others want a day to be in.
    double hour = std::fmod(options.now + server::kTimeZone, 86400) / 3600;
    // At 04:30 the hour is 4.5, so 0.5 * 3600 + 60 = 1860 seconds are added and the test begins at
    // 05:01.
    if (hour >= 4 && hour < 5) options.now += (5 - hour) * 3600 + 60;
  }
  game_ = std::make_unique<LocalGame>(home_, options);
  engine_ = game_->engine.get();
  server_ = game_->server.get();
}

GameTest::~GameTest() {
  // The game ends first, so that errors logged while it shuts down count too.
  game_ = nullptr;
  EXPECT_TRUE(errorsExpected_ || loggedErrors() == 0) << "see the log above";
}

void GameTest::step(const std::string& line) {
  nowDoing(line);
  EXPECT_EQ(game_->driver->step(line), "") << line;
}

void GameTest::loseAnswer(const std::function<void()>& ask) {
  // The long delay holds the answer back while 0.3 seconds let the request go out. The server
  // stops before the delay is lifted, or the answer could still arrive.
  step("server delay 1000");
  ask();
  step("run 0.3");
  step("server stop");
  step("server delay 0");
  step("server start");
  play(5);
}

void GameTest::login(const std::string& player) {
  ASSERT_TRUE(game_->login(player)) << "the login didn't lead into the game";
}

}  // namespace zaro
