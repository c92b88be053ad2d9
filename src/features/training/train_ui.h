// The training ground: slots in which heroes and angels gain experience all the time, and scrolls that hasten it. Opens
// with what is known already and asks for the news.
#pragma once
#include "features/training/hold_counter.h"
#include "features/training/train_cell.h"
#include "features/training/train_items.h"
#include "shell/base_ui.h"
#include "widgets/mm_list_view.h"

namespace zaro {

class HeroSelector;

class TrainUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void update(float seconds) override;

 private:
  void onTold();
  void showSlots(const google::protobuf::RepeatedPtrField<proto::TrainSlot>& slots);
  void showItems(const google::protobuf::RepeatedField<int32_t>& items);
  void playStory(const google::protobuf::RepeatedPtrField<proto::TrainLog>& logs);
  void nextHint();

  void askToOpen(TrainCell& cell);
  void askToRaise(TrainCell& cell);
  void buySlot(TrainCell& cell);  // opens or raises it
  void pickUnit(TrainCell& cell);

  void onItem(TrainBlock& block);
  void choose(TrainBlock* block);
  void onSlotTouch(TrainCell& cell, TouchPhase phase);
  void useItems(TrainCell& cell, int64_t amount);
  int64_t expOf(const TrainCell& cell, int64_t items) const;

  Ref<MMListView> list_;
  std::vector<Ref<TrainCell>> cells_;
  int open_ = -1;  // slots that the server had told of when they were built
  Ref<Node> column_;
  std::vector<Ref<TrainBlock>> blocks_;
  TrainBlock* chosen_ = nullptr;
  Ref<MMLabel> hint_;
  int hintIndex_ = 0;

  Ref<TrainCell> held_;                 // under the player's finger
  std::optional<HoldCounter> counter_;  // once it has rested there for a while
  Timer rests_;
};

}  // namespace zaro
