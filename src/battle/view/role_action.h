// What a figure is doing: it stands, strikes, is hit, falls. One thing at a time, and some can't be cut short.
#pragma once
#include <string>

#include "engine/geometry.h"

namespace zaro {

class BattleRole;

class BattleRoleAction {
 public:
  enum Type {
    NONE = 0,
    FIDLE = 1,   // stands ready to fight
    ATTACK = 2,  // Data::action, else the movement of the spell Data::skillId
    DIE = 3,     // falls; then it lies, or fades if it is dead for good
    HIT = 4,
    TRANSFER = 5,      // runs to Data::dest
    TRANSFERBACK = 6,  // to its own place
    MOVE = 7,          // its legs; BattleRole::moveTo moves it
    WIN = 8,           // cheers again and again
    IDLE = 9,
    DISPOSE = 10,     // fades and goes
    FUHUO = 11,       // cheers once
    WAIT_FUHUO = 13,  // rises in a light
    LOSE = 14,        // an angel whose side has lost
    STYLE = 16,       // a flourish, then Data::next
  };
  struct Data {
    std::string action;
    int skillId = 0;
    float delay = 0;  // milliseconds of a run; 0: at once
    Vec2 dest{};
    int face = 0;          // where to look on arrival: 1 right, -1 left, 0 as it runs
    bool isLogic = false;  // updateLogic moves it, not time
    bool shadow = false;   // leaves after-images
    Type next = FIDLE;
  };

  explicit BattleRoleAction(BattleRole& role) : role_(role) {}

  // False when what it does now can't be cut short by that.
  bool set(Type type, Data data, bool force);
  Type type() const { return type_; }
  void update(float seconds);
  void updateLogic(float progress, float journey);  // of a run that a cast times
  void refresh();                                   // the unit's buffs have changed
  void ended();                                     // the movement that it plays once has run through

 private:
  void run();
  void arrive();
  void playOnce(const std::string& movement);

  BattleRole& role_;
  Type type_ = NONE;
  Data data_;
  Vec2 start_;
  float time_ = 0;   // seconds since it began
  float until_ = 0;  // when the next thing happens by itself; 0: never
};

}  // namespace zaro
