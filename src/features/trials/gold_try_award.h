// Gold for the damage that the player has done in the gold trial: each threshold pays once.
#pragma once
#include "shell/base_ui.h"

namespace zaro {

class GoldTryAwardUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void claim(int index, MMSButton& button);
  void showFirst();  // the first that can be taken comes up
  void update();
  void onGetted(const int&) { update(); }

  Ref<MMListView> list_;
};

}  // namespace zaro
