// Leads a new player through the game: a hand points at what to tap next, people talk in between, and the server keeps
// how far the player has come. Each step is a row of the table new_player_guide_info. Screens register the nodes that
// steps point at and act when one was tapped (widgets/guide_points.h).
#pragma once
#include <deque>
#include <optional>

#include "engine/scheduler.h"
#include "tables/row.h"
#include "widgets/guide_points.h"

namespace zaro {

class GuideOverlay;

class Guide : public NewGuideManager, public EventTarget {
 public:
  Guide();
  void check(int step, int next = 0, bool save = false) override;
  bool isAt(int step) const { return current_ && current_->id == step; }  // it shows that step now
  bool opensGame() const;                                                 // this player's first scene is the guide's
  // Guides of features that a new level has opened; each starts with the next checkNewFunGuide.
  void setNewFunGuideId(int step);
  void checkNewFunGuide();
  void reset();  // at logout

  int boxes() const { return boxes_; }  // things that have the player's attention before the guide

 private:
  struct Step {
    int id;  // 0: a way in from outside the chain
    int next;
  };
  void playGuide(const Row& row);
  void playStartMovie(const Row& row);
  void playStory(const Row& row);
  void playFight();
  void pointAt(const Row& row);
  void complete(const Row& row, bool tapped);
  void save(int step) const;
  void clear();
  void onBox(int more);

  std::optional<Step> current_;
  std::optional<int> done_;  // the last step done; 0 for a new player, none before the login
  std::deque<int> newFunGuides_;
  Weak<GuideOverlay> overlay_;
  Weak<Node> movie_;
  Timer again_;
  int waits_ = 0;
  int boxes_ = 0;
};

extern Guide* g_guide;  // g_newGuideManager, for those who lead

}  // namespace zaro
