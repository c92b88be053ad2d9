// What the first payment brings: the way to the store, then the reward itself.
#pragma once
#include "proto/signin.pb.h"
#include "shell/base_ui.h"

namespace zaro {

// Hears that the reward has been taken, whoever still waits for it: its button leaves the city.
class FirstRecharge : public EventTarget {
 public:
  FirstRecharge();

 private:
  void onTaken(const proto::FirstRechargeRewardRes& reply);
  void onRecord();
};
extern FirstRecharge* g_firstRecharge;  // from login to logout

class FirstRechargeUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void clicked(MMSButton& button);
  void onRecord();
};

}  // namespace zaro
