/*
 * Draws goods as cells in a list of two rows that scrolls sideways. A cell is a fixed button with
 * a content node on top, and updateItemData() throws the content away and builds it anew, while
 * the button and its click handler stay. The panel either makes all cells for a new list or
 * refreshes the existing ones in place.
 */
#include "features/shop/goods_list.h"

#include "model/role_data.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr float kGap = 8;

void NormalShopRender::ctor(const NormalShopItemData& goods, const std::string& ground, std::function<void()> click) {
  // The cell is larger than its button by the gap, which keeps neighbours apart; the panel's cell
  // size must include the same gap.
  setContentSize({kSize.width + kGap, kSize.height + kGap});
  ground_ = add_btn(g_load_ui + ground + ".png", "btn_goods", kSize.width / 2, kSize.height / 2, this);
  ground_->setMargins({30, 30, 30, 30});
  ground_->setContentSize(kSize);
  ground_->setPressScale(1.02f);
  ground_->setOnClickHandlerWithSound(std::move(click));
  updateItemData(goods);
}

void NormalShopRender::updateItemData(const NormalShopItemData& goods) {
  if (content_) content_->removeFromParent();
  content_ = make<MMNode>();
  ground_->addChild(content_);
  // Sold goods and goods unknown to the tables are locked. The unknown ones also stop at the next
  // line, with nothing drawn on the button.
  ground_->setLocked(!goods.itemVo || goods.buy);
  if (!goods.itemVo) return;
  float middle = kSize.width / 2;
  content_->addChild(
      createMMLabel(goods.itemVo.text("name"), 22, {middle, 180},
                    {.color = getQualityColor(goods.itemVo.integer("quality")), .maxWidth = kSize.width - 20}));
  auto icon =
      make<MMDropItem>(DropRecord{ITEM_TYPE, int(goods.itemVo.integer("entry")), goods.shopVo.integer("amount")},
                       DropItemStyle{.tips = false});
  icon->setPosition(middle - MMDropItem::kSize / 2, 52);
  icon->setGrey(goods.isUnlock || goods.buy);
  content_->addChild(icon);
  if (goods.isUnlock) {
    // Goods not on sale now show a reason in place of the price: one text when the player's level
    // suffices, otherwise the level they need.
    bool mayCome = g_roleData->player.level >= goods.shopVo.integer("min_level");
    std::string waits = mayCome ? getTxt("f00122") : goods.shopVo.text("min_level") + getTxt("f00123");
    content_->addChild(createMMLabel(waits, 20, {middle, 28},
                                     {.color = mayCome ? C3_GREEN_2 : C3_WHITE2, .maxWidth = kSize.width - 16}));
  } else {
    if (goods.price() != NormalShopItemData::kNoPrice) {
      auto price = createPrice(goods, 24);
      price->setPosition(middle, 28);
      content_->addChild(price);
    }
    // Both 0 and 100 mean the full price, so neither gets a badge.
    if (goods.discount > 0 && goods.discount < 100 && !goods.specialEntry) addDiscount(goods.discount);
  }
  if (goods.buy) add_img(g_load_assets + "ui/img/img_hadSold.png", "", middle, 106, content_.get());
}

Ref<MMNode> createPrice(const NormalShopItemData& goods, float size) {
  auto line = make<MMNode>();
  auto icon = add_img(goods.costPicture(), "", size * 0.7f, size * 0.7f, line.get());
  // Scales the icon to 1.4 times the font size, 33.6 for size 24. The check avoids dividing by
  // zero when the picture has no height.
  if (icon->height() > 0) icon->setScale(size * 1.4f / icon->height());
  auto amount = createMMLabel(getShowNum(goods.price()), size, {size * 1.6f, size * 0.7f},
                              {.anchor = {0, 0.5f}, .color = goods.isAffordable() ? C3_WHITE1 : C3_RED});
  line->addChild(amount);
  line->setContentSize({amount->x() + amount->width(), size * 1.4f});
  line->setAnchor(0.5f, 0.5f);
  return line;
}

// In tenths of the price: 85 percent are "8.5".
void NormalShopRender::addDiscount(int discount) {
  auto badge = add_img(g_load_assets + "ui/img/zhebg.png", "", 36, 132, content_.get());
  badge->setScale(0.86f);
  std::vector<ContentItem> signs;
  // Each sign is a picture of its own. A discount of 80 keeps its zero and reads "8.0"; 5 reads
  // "0.5".
  for (auto& sign : {toText(discount / 10), std::string("dian"), toText(discount % 10), std::string("zhe")})
    signs.push_back({.picture = g_load_ui + "img/" + sign + ".png"});
  auto text = createContentNode(signs);
  text->setAnchor(0.5f, 0.5f);
  text->setScale(0.6f);
  text->setPosition(badge->width() / 2, badge->height() / 2);
  badge->addChild(text);
}

void NormalShopScrollPanel::ctor(Size size, const std::string& ground, std::function<void(int)> click) {
  MMListView::ctor(size);
  setDirection(Direction::Horizontal);
  setRowNum(2);
  setCellSize({NormalShopRender::kSize.width + kGap, NormalShopRender::kSize.height + kGap});
  ground_ = ground;
  click_ = std::move(click);
}

void NormalShopScrollPanel::updatePanelData(const std::vector<NormalShopItemData>& goods) {
  reloadByData(goods, [this](const NormalShopItemData& item, int slot) {
    // The slot is captured by value, so a click reports the position the cell was made for, even
    // after its goods were refreshed.
    auto cell = make<NormalShopRender>(item, ground_, [this, slot] { click_(slot); });
    cell->setName("goods_" + toText(slot));
    return cell;
  });
}

// Slots beyond the shorter of the two lists are left alone, and so are those for which needCell()
// gives no cell. A list of another length needs updatePanelData().
void NormalShopScrollPanel::updateItems(const std::vector<NormalShopItemData>& goods) {
  for (int slot = 0; slot < count() && slot < int(goods.size()); ++slot)
    if (Node* made = needCell(slot)) static_cast<NormalShopRender*>(made)->updateItemData(goods[size_t(slot)]);
}

}  // namespace zaro
