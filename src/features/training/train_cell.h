// One slot of the training ground: locked, for sale, empty, or with a unit whose bar fills as it learns.
#pragma once
#include <functional>
#include <optional>

#include "model/level_help.h"
#include "proto/training.pb.h"
#include "tables/row.h"
#include "widgets/mm_button.h"
#include "widgets/mm_label.h"
#include "widgets/mm_progress_bar.h"

namespace zaro {

class TrainCell : public MMNode {
 public:
  enum Type { Locked = 1, Openable, Empty, Training, Full };
  struct Handlers {
    std::function<void(TrainCell&, MMSButton&pressed)> open, raise;
    std::function<void(TrainCell&)> pick;
    std::function<void(TrainCell&)> begins, rests;  // a finger on a lit slot uses items
    std::function<void(TrainCell&, bool tapped)> ends;
    std::function<void()> lost;
  };
  static constexpr Size kSize{351, 173};

  // `offered`: the next one that can be had, though not yet.
  void ctor(const Row& info, const proto::TrainSlot* slot, bool offered, const Handlers& handlers);

  int entry() const { return int(info_.integer("entry")); }
  const std::optional<proto::TrainSlot>& slot() const { return slot_; }
  Type type() const;
  bool mayLearn() const { return bar_ && !help_->isFull(goal_); }  // with what it is being given now
  Row quality(int above = 0) const;                                // what it gives, or will give when it is raised

  // As the server tells now, and experience that is on its way there. With the news: what the unit has learned since
  // the player looked last.
  void setSlot(const proto::TrainSlot& slot, int64_t onWay, bool news);
  void markPrice();  // the player has more diamonds now, or fewer
  void light(bool on);
  void preview(int64_t exp, int64_t used);  // so many items are being used
  void endPreview();

 private:
  void findHelp();
  void build();
  void buildLocked();
  void buildOffer();
  void buildEmpty();
  void buildUnit();
  void addPrice(const Row& quality, float x, float y);
  void showDiamonds(int64_t price, float x, float y, float anchor);
  void learn(int64_t exp);
  void floatExp(int64_t exp);
  void say();
  void showLevel();
  void levelUp();
  void settle();

  Row info_;
  std::optional<proto::TrainSlot> slot_;
  Handlers handlers_;
  bool offered_ = false, lit_ = false;
  std::optional<LevelHelp> help_;
  UnitLevel goal_;  // where the bar runs to
  Type shown_ = Locked;
  int level_ = 0, dots_ = 0;
  int64_t unsaid_ = 0;  // experience that waits until the label before it has risen
  bool says_ = false;
  Ref<MMNode> face_;
  Ref<MMProgressBar> bar_;
  Ref<MMLabel> levelLabel_, used_;
  Ref<MMSButton> unitButton_;
  Ref<Node> unit_, border_;
  Ref<ResIconNum> price_;
};

}  // namespace zaro
