// For tests that fight as a player does: from the line-up to the result, and back to where the fight came from.
#pragma once
#include "engine/find.h"
#include "support/game_test.h"

namespace zaro {

class FightTest : public GameTest {
 protected:
  // Nobody is in the game until so many mornings have come.
  void sleep(int days) {
    constexpr int64_t kDay = 86400;
    constexpr float kLongFrame = 600;
    game_->app = nullptr;
    for (int64_t until = server_->nextDay() + (days - 1) * kDay + 60; server_->now() < until;)
      engine_->frame(kLongFrame, false);
  }
  // `button` leads to the line-up. The strongest go up and fight by themselves.
  void fight(const std::string& button) {
    step("tap " + button);
    fightOn();
  }
  // From the open line-up.
  void fightOn() {
    step("wait btn_one");
    play(1);
    step("tap btn_one");
    step("tap btn_fight");
    step("wait autoBtn");
    play(4);
    if (isShown("autoBtn")) step("tap autoBtn");  // a weak enemy has fallen by now
    step("wait returnBtn 200");
    play(4);
    step("tap returnBtn");
    play(3);
  }
};

}  // namespace zaro
