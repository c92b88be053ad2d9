// For tests that fight as a player does: from the line-up to the result, and back to where the fight came from.
#pragma once
#include "engine/find.h"
#include "support/game_test.h"

namespace zaro {

class FightTest : public GameTest {
 protected:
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
    if (!findShown("autoBtn").empty()) step("tap autoBtn");  // or the enemy was so weak
    step("wait returnBtn 200");
    play(4);
    step("tap returnBtn");
    play(3);
  }
};

}  // namespace zaro
