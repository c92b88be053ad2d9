// A floor with a treasure: chests that the player opens for diamonds, each dearer than the one before.
#pragma once
#include <memory>

#include "features/angeltrial/floor_panel.h"
#include "features/angeltrial/trial_data.h"
#include "widgets/armature_box.h"
#include "widgets/mm_button.h"
#include "widgets/mm_label.h"

namespace zaro {

class AngelTrainSecretGemPanel : public FloorPanel {
 public:
  void ctor(int buyCount, const Row& floor);
  void update(int buyCount);  // more chests were opened
  void leave();
  bool isDrawing() const { return drawn_ || !drawing_.expired(); }

 private:
  void clear(bool away);  // all that makes room for an opening chest
  void showGoods(int64_t group);
  void showPrice();
  void draw();
  void openChest(const proto::AngeltrialsBuyTreasureRes& reply);
  void showPrizes();

  int buyCount_ = 0;
  std::weak_ptr<void> drawing_;                            // a chest is paid for ...
  std::optional<proto::AngeltrialsBuyTreasureRes> drawn_;  // ... and opens
  Ref<Node> shown_;
  Ref<MMArmatureBox> chest_;
  Ref<MMSButton> draw_, leave_;
  Ref<ResIconNum> price_;
};

}  // namespace zaro
