/*
 * Asks before a purchase, working on its own copy of the goods, so that a store renewed meanwhile
 * changes nothing here. The constructor builds the dialog, item events refresh the owned count,
 * and buyClicked checks what the player can afford, closes, and hands over to the stored callback.
 */
#include "features/shop/shop_buy_panel.h"

#include "features/shop/goods_list.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/shortage.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/angel_card_panel.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/item_attributes.h"

namespace zaro {

constexpr Size kBox{550, 540};

void ShopBuyPanel::ctor(const NormalShopItemData& goods, std::function<void()> buy) {
  MMDialog::ctor(kBox, "", {.closeButton = false});
  goods_ = goods;
  buy_ = std::move(buy);
  auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, int(goods.itemVo.integer("entry"))}, DropItemStyle{.tips = false});
  icon->setPosition(44, kBox.height - 44 - MMDropItem::kSize);
  addChild(icon);
  add_txt(28, goods.itemVo.text("name"), 176, kBox.height - 72, this,
          {.anchor = {0, 0.5f}, .color = getQualityColor(goods.itemVo.integer("quality")), .maxWidth = 330});
  owned_ = add_txt(24, "", 176, kBox.height - 118, this, {.anchor = {0, 0.5f}});
  showOwned();
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &ShopBuyPanel::onItemChange);
  addDescription();

  auto amount = createContentNode({{.text = getTxt("d00177") + " "},
                                   {.text = goods.shopVo.text("amount"), .color = C3_YELLOW_GOLD},
                                   {.text = " " + getTxt("d00036")}});
  amount->setAnchor(0, 0.5f);
  amount->setPosition(44, 136);
  addChild(amount);
  // Goods without a price carry kNoPrice, which must not be shown as a number.
  if (goods.price() != NormalShopItemData::kNoPrice) {
    auto price = createPrice(goods, 28);
    price->setAnchor(1, 0.5f);
    price->setPosition(kBox.width - 50, 136);
    addChild(price);
  }
  addAnswers(*this, {115, 70}, {"btn_buy", goods.isUnlock ? "" : getTxt("c00064"), [this] { buyClicked(); }},
             {"btn_cancel", getTxt(goods.isUnlock ? "f00127" : "f00014"), [this] { close(); }});
  if (goods.itemVo.integer("class") == ItemClass::AngelStone) addAngel();
}

void ShopBuyPanel::showOwned() {
  int64_t owned = g_roleData->getItemNum(int(goods_.itemVo.integer("entry")));
  owned_->setText(getTxt("d00035") + " " + toText(owned) + " " + getTxt("d00036"));
  owned_->setColor(owned > 0 ? C3_YELLOW_GOLD : C3_RED1);
}

void ShopBuyPanel::addDescription() {
  constexpr float width = 460;
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, {width + 10, 200}, {0, 0});
  ground->setPosition(40, 170);
  addChild(ground);
  // The text area stands inside the ground, which spans 40 to 510 and 170 to 370: 16 from its left
  // edge, 14 from its right, 8 from bottom and top.
  auto text = make<MMScrollPanel>(56.f, 178.f, width - 20, 184.f);
  addChild(text);
  addItemText(*text, goods_.itemVo, "description0");
}

void ShopBuyPanel::buyClicked() {
  int64_t price = goods_.price();
  if (!goods_.isAffordable()) {
    // isAffordable has already said no, so canPay's answer is not used. Goods with a specialEntry
    // get a message instead. Neither way closes the dialog here.
    if (!goods_.specialEntry) canPay(int(goods_.shopVo.integer("price_type")), price);
    else g_alertManager->floatMsg(getTxt("f00128", RoleData::getHeroName(goods_.specialEntry)), C3_YELLOW);
    return;
  }
  // The copy is needed because close may destroy the panel and buy_ with it.
  auto buy = buy_;
  close();
  buy();
}

// The stones of an angel come with her card, from which she can be called or raised at once.
void ShopBuyPanel::addAngel() {
  // Finds the angel by the stone that activates her. Without such an angel in the player's data
  // the dialog stands alone.
  Row row = g_dataManager->getRow("angel_info", goods_.itemVo.text("entry"), "activation_item");
  int angel = int(row.integer("angel_entry"));
  if (!g_roleData->angelManager.getAngelByID(angel)) return;
  constexpr float gap = 10;
  auto card = make<AngelTrainSkillPanel>(angel, goods_.isUnlock);
  // For a card 400 wide the middle is at -210 and the right edge at -10. The pair then spans -410
  // to 550 with its middle at 70, so the anchor below becomes 70 / 550, about 0.13.
  card->setPosition(-AngelTrainSkillPanel::kSize.width / 2 - gap, kBox.height / 2);
  addChild(card);
  // Both panels stand in the middle together.
  setAnchor((kBox.width - AngelTrainSkillPanel::kSize.width - gap) / 2 / kBox.width, 0.5f);
}

}  // namespace zaro
