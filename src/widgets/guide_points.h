// What screens and widgets tell the new-player guide: which node a step points at, and when a step may come. The guide
// itself (shell/guide) plays the steps.
#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/node.h"

namespace zaro {

class NewGuideManager {
 public:
  NewGuideManager();
  virtual ~NewGuideManager();

  // The targets of an owner (a screen's name, "scene", "game_ui") are forgotten together.
  // `tapped` is what the player's tap on the target does.
  void setCheckPoint(int step, Node* node, const std::string& owner, std::function<void()> tapped);
  void clearSomePoints(const std::string& owner, bool all = false);  // all: whoever owns them
  void clearPoint(int step);                                         // while its target leads somewhere else
  Node* target(int step) const;

  virtual void check(int step) = 0;        // its target can be seen now: plays it if it is due
  virtual void start(int step) = 0;        // begins there, whatever is due
  virtual void onStageWon(int stage) = 0;  // for the first time

 protected:
  virtual bool hasStep(int step) = 0;  // in the table; a target without one would never be asked for
  void tap(int step) const;            // does what its target is for

 private:
  struct Point {
    Weak<Node> node;
    std::string owner;
    std::function<void()> tapped;
  };
  std::map<int, Point> points_;
};

extern NewGuideManager* g_newGuideManager;

}  // namespace zaro
