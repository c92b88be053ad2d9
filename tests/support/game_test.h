// The real client and the development server in one process, without a picture. Time passes only with play().
//
//   TEST_F(GameTest, ...) { login("mid"); step("tap btn_arena"); ... }
//
// A test fails when an error was logged, unless it expects errors.
#pragma once
#include <gtest/gtest.h>

#include <functional>
#include <memory>

#include "programs/local_game.h"
#include "programs/scratch_folder.h"

namespace zaro {

class GameTest : public testing::Test {
 protected:
  // Begins at kLocalStart, or at ZARO_NOW ("2027-01-09 04:58"). At other hours a few tests fail that let time pass.
  explicit GameTest(bool video = false);
  ~GameTest() override;

  // The client as a device starts it, up to the splash; a second call is a restart of the app. With a player it goes on
  // into the game by itself.
  void start(const std::string& player = "") { game_->start({.player = player}); }
  // Ready players of the development server: "new", "early", "mid", "max".
  void login(const std::string& player);
  void play(float seconds) { game_->driver->run(seconds); }
  void frame() { game_->driver->frame(); }
  // A step of docs/playing-by-script.md; it must work.
  void step(const std::string& line);
  // The server does what it is asked, but the link breaks before the answer is here. Soon it is back.
  void loseAnswer(const std::function<void()>& ask);
  void shot(const std::string& name) { step("shot build/shots/" + name + ".png"); }

  bool errorsExpected_ = false;
  ScratchFolder folder_{"game-test"};
  const std::string& home_ = folder_.path;
  std::unique_ptr<LocalGame> game_;
  Engine* engine_;
  server::GameServer* server_;
};

}  // namespace zaro
