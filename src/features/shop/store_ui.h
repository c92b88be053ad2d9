// The screens around a shop's counter: of the stores that features own, and of the two travelling merchants.
#pragma once
#include "features/shop/normal_shop.h"
#include "shell/base_ui.h"
#include "widgets/armature_box.h"

namespace zaro {

// Opens with a StoreOpen; without one it is the city's general store.
class StoreUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onEnter() override;
};

// Closes when the merchant leaves.
class MerchantUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data, int shopType, const std::string& background, const ShopStyle& style);

 protected:
  Ref<NormalShop> shop_;

 private:
  void onMerchantChange(Merchant* const& merchant);
  void goAway();
  void leave();
  bool leaves_ = false;
  Merchant* merchant_ = nullptr;
};

class MysteryUI : public MerchantUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void addMerchant();
  void smile();

  Ref<MMArmatureBox> curtain_, smile_;
};

class LegendsUI : public MerchantUI {
 public:
  void ctor(const OpenArgs& data);
};

}  // namespace zaro
