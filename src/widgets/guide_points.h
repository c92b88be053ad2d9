// What screens and widgets tell the new-player guide: which node a step points at, and when a step may come. The guide
// itself (shell/guide) plays the steps.
#pragma once
#include <map>
#include <string>

#include "engine/node.h"
#include "qx/event_manager.h"

namespace zaro {

struct GuideClick {
  int id;
  Node* node;
};
// The player tapped a step's target: its owner does what the target is for.
inline constexpr Event<GuideClick> NewGuide_Click_Event{"NewGuide_Click_Event"};

class NewGuideManager {
 public:
  NewGuideManager();
  virtual ~NewGuideManager();

  // The targets of an owner (a screen's name, "scene", "game_ui") are forgotten together.
  void setCheckPoint(int step, Node* node, const std::string& owner);
  void clearSomePoints(const std::string& owner);
  Node* target(int step) const;

  // Plays a step when it is due; 0 goes on after the saved one. `next` makes a step the one that follows.
  virtual void check(int step, int next = 0, bool save = false) = 0;

 private:
  struct Point {
    Weak<Node> node;
    std::string owner;
  };
  std::map<int, Point> points_;
};

extern NewGuideManager* g_newGuideManager;

}  // namespace zaro
