// What the first payment brings: the way to the store, then the reward itself.
#pragma once
#include "shell/base_ui.h"

namespace zaro {

class FirstRechargeUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void clicked(MMSButton& button);
  void onRecord();
};

}  // namespace zaro
