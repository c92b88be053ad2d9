// Plays by itself: taps whatever a finger can reach, through every feature, while answers come late, links break and
// days begin. What then differs between client and server, and what cost more than was read, are its findings. The same
// seed plays the same game. For tests, and by the hour: `build/wander SECONDS [SEED [PLAYER]]`.
#pragma once
#include <cstdint>
#include <random>
#include <string>
#include <vector>

namespace zaro {

class LocalGame;
class Node;

class Wanderer {
 public:
  // The player is in the game.
  Wanderer(LocalGame& game, uint32_t seed) : game_(game), random_(seed) {}

  void wander(int taps);
  const std::vector<std::string>& findings() const { return findings_; }

 private:
  int draw(int below) { return int(random_() % uint32_t(below)); }
  std::vector<Node*> reachable() const;
  void act();
  void tapSomething();
  void loseAnswer();
  void beginDay();
  void compare();
  void openAnew();
  void find(const std::string& what);

  LocalGame& game_;
  std::minstd_rand random_;
  int function_ = 0;                            // the last one that was opened, ...
  std::string screen_;                          // ... and what it showed
  std::vector<std::string> findings_, lately_;  // the last steps, to tell what led to a finding
};

}  // namespace zaro
