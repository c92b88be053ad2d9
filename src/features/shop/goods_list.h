// The goods of a store, two rows high and scrolling sideways.
#pragma once
#include <functional>

#include "features/shop/goods.h"
#include "qx/mm_node.h"
#include "widgets/mm_button.h"
#include "widgets/mm_list_view.h"

namespace zaro {

// What goods cost and in what, red while the player has less.
Ref<MMNode> createPrice(const NormalShopItemData& goods, float size);

// One slot: what it sells, at which price, and whether it has been sold.
class NormalShopRender : public MMNode {
 public:
  static constexpr Size kSize{210, 204};
  void ctor(const NormalShopItemData& goods, const std::string& ground, std::function<void()> click);
  void updateItemData(const NormalShopItemData& goods);

 private:
  void addDiscount(int discount);

  Ref<MMSButton> ground_;
  Ref<Node> content_;
};

class NormalShopScrollPanel : public MMListView {
 public:
  // `ground` is the picture behind each slot, named below assets/ui/. A tap on goods that can be had calls `click`.
  void ctor(Size size, const std::string& ground, std::function<void(int slot)> click);
  void updatePanelData(const std::vector<NormalShopItemData>& goods);
  void updateItems(const std::vector<NormalShopItemData>& goods);  // the same slots: sold since, or affordable now

 private:
  std::string ground_;
  std::function<void(int)> click_;
};

}  // namespace zaro
