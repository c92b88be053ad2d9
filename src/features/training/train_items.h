// The scrolls that hasten training: a tap chooses one for use on the slots, or buys it when there is none left.
#pragma once
#include <functional>

#include "model/role_data.h"
#include "widgets/dialog.h"
#include "widgets/mm_label.h"

namespace zaro {

class TrainBlock : public MMNode {
 public:
  void ctor(int item, std::function<void(TrainBlock&)> tapped);  // its position is its middle

  int item() const { return item_; }
  int64_t count() const { return g_roleData->getItemNum(item_); }
  int64_t exp() const;              // that one gives
  Row shopInfo() const;             // where it is sold
  void refresh(int64_t onWay = 0);  // so many have left the bag, though it doesn't know yet
  void light(bool on);

 private:
  int item_ = 0;
  Ref<Node> icon_, cart_, glow_;
  Ref<MMLabel> count_;
};

// Asks how many, and buys them. The currency is that of the goods.
class TrainBuyItemPanel : public MMDialog {
 public:
  void ctor(const Row& goods, std::function<void()> bought);
};

}  // namespace zaro
