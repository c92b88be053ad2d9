// Leads a new player through the game: a hand points at what to tap next, people talk in between, and the server keeps
// how far the player has come. Each step is a row of the table new_player_guide_info. Screens register the nodes that
// steps point at and act when one was tapped (widgets/guide_points.h).
//
// A step comes as soon as its target can be seen. Several times a second the guide looks whether it can, so it also
// finds the way again after a lost answer or a closed screen: then the hand leads back to the step that is due, by the
// last one before it in view.
//
// Beside the new player's own way there are lessons: of features that a level opens, and some after a stage's first
// victory. They come one after the other, when the player is free. Those that haven't reached their end are kept on the
// device, each with the step it has come to.
#pragma once
#include <deque>
#include <map>
#include <optional>
#include <vector>

#include "engine/scheduler.h"
#include "qx/event_manager.h"
#include "tables/row.h"
#include "widgets/guide_points.h"

namespace zaro {

class GuideOverlay;

class Guide : public NewGuideManager, public EventTarget {
 public:
  Guide();
  void resume();  // the player has entered the game: goes on behind the step that the server keeps
  void check(int step) override;
  void start(int step) override;
  void onStageWon(int stage) override;
  void reset();  // at logout

  bool isAt(int step) const { return shown_ == step; }  // it shows that step now
  bool isDue(int step);                                 // ... or will, once its target can be seen
  bool isInLesson() const { return isInLesson_; }
  bool opensGame();                 // this player's first scene is the guide's
  void setNewFunGuideId(int step);  // a lesson is to come

 private:
  // A chain of steps: the new player's own, or a lesson.
  struct Way {
    int first;     // where it begins
    int kept = 0;  // the last step done that the server keeps: the way can be taken up behind it
    int due = 0;   // what comes next; 0 at the end
  };
  Way* way() { return isInLesson_ ? &lessons_.front() : main_ ? &*main_ : nullptr; }
  const std::map<int, Row>& steps();
  Row stepRow(int step);
  bool hasStep(int step) override;
  Row behind(const Row& row);
  bool leadsTo(int from, int step);
  int takeUp(const Way& way);
  std::vector<Row> ahead(const Way& way);
  void advance(Way& way);
  void pass(Way& way, const Row& row);
  void save(int step);
  void readLessons();
  void keepLessons() const;
  void endLesson();

  void look();
  void checkNewFunGuide();
  Row wayBack(const Way& way);
  bool isFree() const;
  bool inView(const Row& row) const;
  bool isTooMuch(int step) const;
  bool canPlay(const Row& row) const;

  void playGuide(const Row& row);
  void playStartMovie(const Row& row);
  void playStory(const Row& row);
  void playFight();
  void pointAt(const Row& row);
  void complete(const Row& row, bool tapped);
  void clear();
  void onBox();
  void onRecord();

  std::map<int, Row> steps_;
  std::optional<Way> main_;
  std::deque<Way> lessons_;  // isInLesson_: the first one is under way
  bool isInLesson_ = false;
  bool isNews_ = false;         // a lesson has been added: it needn't wait for the city
  int shown_ = 0;               // the step that has the player's attention
  std::map<int, int> shows_;    // how often each was shown since the last that was done
  int saved_ = 0;               // what the server was told last
  float quiet_ = 0, gone_ = 0;  // seconds without a step to show, or with one whose target is away
  Timer clock_, soon_, travel_;
  Weak<GuideOverlay> overlay_;
  Weak<Node> movie_;
};

extern Guide* g_guide;  // the same object as g_newGuideManager

}  // namespace zaro
