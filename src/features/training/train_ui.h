// The training ground: slots in which heroes and angels gain experience all the time, and scrolls that hasten it. Opens
// with what is known already and asks for the news.
#pragma once
#include "features/training/scroll_use.h"
#include "model/role_data.h"
#include "shell/base_ui.h"
#include "widgets/mm_list_view.h"

namespace zaro {

class TrainUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void update(float) override { use_.passFrame(); }

 private:
  void onTold();
  void onPlayer(const FieldChanges&);
  void showGround(bool news);
  void pointAtFreeSlot();
  void showSlots(const google::protobuf::RepeatedPtrField<proto::TrainSlot>& slots);
  void showItems(const google::protobuf::RepeatedField<int32_t>& items);
  void nextHint();

  void askToOpen(TrainCell& cell, MMSButton& button);
  void askToRaise(TrainCell& cell, MMSButton& button);
  void askToBuy(int slot, const Ref<Node>& question, MMSButton& button);  // opens or raises it
  void pickUnit(TrainCell& cell);

  void onItem(TrainBlock& block);
  void choose(TrainBlock* block);
  void chooseBought();
  void onItems(const ItemChange&);
  void showCounts();

  Ref<MMListView> list_;
  std::vector<Ref<TrainCell>> cells_;
  int open_ = -1;  // slots that the server had told of when they were built
  Ref<Node> column_;
  std::vector<Ref<TrainBlock>> blocks_;
  Weak<TrainBlock> bought_;  // to be chosen as soon as the bag has some
  ScrollUse use_{[this] { showCounts(); }};
  Ref<MMLabel> hint_;
  int hintIndex_ = 0;
};

}  // namespace zaro
