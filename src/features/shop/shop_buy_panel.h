// The question before something is bought: what it is, how many the player has, what it costs. The stones of an angel come
// with her card, from which she can be called or raised at once.
#pragma once
#include "features/shop/goods.h"
#include "model/role_data.h"
#include "widgets/dialog.h"

namespace zaro {

class MMLabel;

class ShopBuyPanel : public MMDialog {
 public:
  // `buy` is called when the player wants it and can pay.
  void ctor(const NormalShopItemData& goods, std::function<void()> buy);

 private:
  void addDescription();
  void addAngel();
  void onItemChange(const ItemChange&) { showOwned(); }
  void showOwned();
  void buyClicked();

  NormalShopItemData goods_{{}};
  std::function<void()> buy_;
  Ref<MMLabel> owned_;
};

}  // namespace zaro
