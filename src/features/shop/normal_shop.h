// The counter of every store, the travelling merchants' included: its goods, when they are renewed or how long he
// stays, what the player can pay with; and buying, a paid refresh, and the offer to clear out his bag.
#pragma once
#include <functional>

#include "features/shop/goods_list.h"
#include "model/role_data.h"
#include "shell/merchants.h"
#include "widgets/game_ui_tools.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

struct ShopStyle {
  std::string ground = "arenaShopRenderBg";  // the picture behind each of the goods
  bool frame = true;
  float width = 904;
  float curtain = 0;  // seconds that hide the new goods of a paid refresh
};

class NormalShop : public MMNode {
 public:
  static constexpr float kHeight = 520;
  // `costType` is the currency whose balance is shown; none for gold and diamonds, which the resource bar shows.
  void ctor(int shopType, int costType, const ShopStyle& style = {});

  void onBought(std::function<void()> handler) { bought_ = std::move(handler); }
  void onRefreshed(std::function<void()> handler) { refreshed_ = std::move(handler); }

 private:
  void addTab();
  std::vector<NormalShopItemData> getUnLockAngel() const;
  void askForGoods();
  void showGoods();  // as the server has told them last
  void showTime(const NormalShopAllItemData& data);
  void showBalance();
  void showBargain();
  void goodsClicked(int slot);
  bool isOffered(int slot, const NormalShopItemData& goods) const;
  void buy(int slot, const NormalShopItemData& goods);
  void refreshClicked();
  void onPlayerChange(const FieldChanges&) { onBalance(); }
  void onItemChange(const ItemChange&) { onBalance(); }
  void onBalance();
  void onMerchantChange(Merchant* const& merchant);

  int shopType_ = 0, coin_ = 0;
  float curtain_ = 0;
  bool isCurtainDrawn_ = false;
  bool mayRefresh_ = false;  // for money
  bool hasOffered_ = false;  // to clear out the player's bag: once a visit
  Row storeInfoVo_;
  StoreGoods* goods_ = nullptr;
  std::vector<NormalShopItemData> shown_;  // of the tab that is open
  Timer renewal_;
  std::function<void()> bought_, refreshed_;

  Ref<NormalShopScrollPanel> list_;
  Ref<MMLabel> caption_, time_, emptyTip_, stock_;  // how much he has of the merchant's coin
  Ref<Node> stockIcon_;
  Ref<MMSButton> refreshBtn_;
  Ref<MMSTabGroup> tabs_;
};

}  // namespace zaro
