// What tells of the merchants outside their shops: that one has come, and the call to the mystery merchant.
#pragma once
#include "shell/base_ui.h"
#include "shell/merchants.h"

namespace zaro {

// Announces a merchant over whatever the player does: it writes its lines, then goes with a touch.
class PromptLayer : public MMNode {
 public:
  void ctor(Merchant* merchant);

 private:
  void showMerchant();

  Merchant* merchant_ = nullptr;
  bool isTouch_ = false;  // all has been said
};

// Calls the mystery merchant for diamonds.
class PurchasePanel : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void onMerchantChange(Merchant* const& merchant);
};

// Announces a merchant who came while the player was away from the city; one at a time.
class MerchantNews : public EventTarget {
 public:
  MerchantNews();

 private:
  void announce(Merchant* const& merchant);
  Weak<Node> shown_;
};

extern MerchantNews* g_merchantNews;  // from login to logout

}  // namespace zaro
