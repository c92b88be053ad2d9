// What the day's arena score brings: a chest at each step of a bar that grows with the score.
#pragma once
#include "features/arena/arena_data.h"
#include "widgets/dialog.h"
#include "widgets/mm_button.h"

namespace zaro {

// One score with its chest.
class ArenaAwardItemPanelRender : public MMNode {
 public:
  void ctor(const ScorePrize& prize, size_t index);
  void updateData(const ScorePrize& prize, bool reached);

 private:
  void take();

  ScorePrize prize_{};
  bool reached_ = false;
  Ref<Node> select_, stamp_;
  Ref<MMSButton> chest_;
};

class ArenaAwardPanel : public MMDialog {
 public:
  void ctor();

 private:
  void onTold();

  Ref<Node> content_, progress_, marker_;
  std::vector<Ref<ArenaAwardItemPanelRender>> rows_;
};

}  // namespace zaro
