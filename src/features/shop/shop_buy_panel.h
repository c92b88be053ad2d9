// The question before something is bought: what it is, how many the player has, what it costs.
#pragma once
#include "features/shop/goods.h"
#include "model/role_data.h"
#include "widgets/dialog.h"
#include "widgets/mm_label.h"

namespace zaro {

class ShopBuyPanel : public MMDialog {
 public:
  // `buy` is called when the player wants it and can pay.
  void ctor(const NormalShopItemData& goods, std::function<void()> buy);

 private:
  void addDescription();
  void addAngel();
  void showOwned();
  void buyClicked();
  void onItemChange(const ItemChange&) { showOwned(); }

  NormalShopItemData goods_{{}};
  std::function<void()> buy_;
  Ref<MMLabel> owned_;
};

}  // namespace zaro
