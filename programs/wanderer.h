// Plays by itself: taps whatever a finger can reach, through every feature, while answers come late, links break, other
// devices take the account over, other accounts log in, guilds dismiss him, messages are damaged and days begin. What
// then differs between client and server, what cost more than was read, and where the player can't get on, are its
// findings. The same seed plays the same game. For tests, and by the hour: `build/wander SECONDS [SEED [PLAYER
// [FUNCTION...]]]`.
#pragma once
#include <cstdint>
#include <map>
#include <random>
#include <string>
#include <vector>

#include "engine/geometry.h"
#include "qx/event_target.h"

namespace zaro {

class LocalGame;
class Node;
struct FightEnd;

class Wanderer : public EventTarget {
 public:
  // The player is in the game. Without functions (services/function_ids.h) the seed chooses some.
  Wanderer(LocalGame& game, uint32_t seed, std::vector<int> functions = {});

  void wander(int taps);
  const std::vector<std::string>& findings() const { return findings_; }
  // Every screen, question and kind of fight that the game has ("screen ArenaUI"), and how often it was met.
  const std::map<std::string, int>& sights() const { return sights_; }

 private:
  int draw(int below) { return int(random_() % uint32_t(below)); }
  void begin();
  void lookOut();
  void onFightEnd(const FightEnd& end);
  std::vector<Node*> reachable() const;
  Node* choose();
  Vec2 pointOn(const Node& node);
  void act();
  void fight();
  void openSomething();
  bool tap(const char* name);
  void tapSomething();
  void drag(const Node& node, Vec2 by);
  void loseAnswer();
  void beginDay();
  void loseServer();
  void loseAccount();
  void changeAccount();
  void damageAnswers();
  void loseGuild();
  void compare();
  void compareScreen(bool isUntouched, bool isRestarted = false);
  std::vector<std::string> read(int looks, bool any);
  std::vector<std::string> readAnew(int looks);
  void report(const std::string& what);

  LocalGame& game_;
  std::minstd_rand random_;
  std::vector<int> functions_;                  // that this game opens
  int function_ = 0;                            // the last one that was opened, ...
  std::string screen_;                          // ... and what it showed
  std::map<std::string, int> sights_, chosen_;  // how often
  int errors_ = 0;                              // logged before the last step
  int idle_ = 0;                                // looks around without anything to tap
  std::vector<std::string> findings_, lately_;  // the last steps, to tell what led to a finding
};

}  // namespace zaro
