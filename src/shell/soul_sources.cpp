/*
 * Builds a panel for one soul stone: its icon and name, the owned and needed counts, and below
 * them one way to get more. The item's `arg1` decides whether that is a button to a feature, a
 * list of stages or a plain line of text. The count is written once while the panel is built and
 * again on item changes, through the same method.
 */
#include "shell/soul_sources.h"

#include "base/text.h"
#include "engine/action.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/kinds.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/item_sources.h"
#include "shell/merchants.h"
#include "shell/open/store_open.h"
#include "tables/row_kinds.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"

namespace zaro {

static const std::string kFolder = g_load_ui + "zaro_rolePanelUI/getEquip/";

void RoleEquipGetSoulPanel::ctor(int soulStone, DesType from) {
  item_ = g_dataManager->getItemData(soulStone);
  setAnchor(0.5f, 0.5f);
  setContentSize(kSize);
  auto ground = createScale9Sprite(g_load_ui + "bg/roleUIGetEquipBigBg.png", {40, 40, 40, 40}, kSize, {0, 0});
  ground->setTouchHandler(keepTouch);
  addChild(ground);
  // An unknown item leaves the bare panel. The listener isn't registered either, so
  // `updateSoulNumTfd` never runs without its label.
  if (!item_) return;
  auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, soulStone});
  icon->setPosition(32, 494);
  addChild(icon);
  add_txt(28, item_.text("name"), 160, 574, this,
          {.anchor = {0, 0.5f}, .color = getQualityColor(item_.integer("quality")), .maxWidth = 230});
  // The label has to exist before the first update, which writes into it.
  count_ = add_txt(28, "", 160, 526, this, {.anchor = {0, 0.5f}});
  updateSoulNumTfd();
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &RoleEquipGetSoulPanel::onItems);

  auto source = split(item_.text("arg1"), ",");
  if (source[0].empty()) return;
  // `arg1` is "function,shop", and without a second part shop is -1. So "12,3" gives a button for
  // shop 3 of feature 12, "12" one for the feature itself, "0" the list of stages, and "0,1" just
  // a text.
  int function = int(toInt(source[0])), shop = source.size() > 1 ? int(toInt(source[1])) : -1;
  auto inner = createScale9Sprite(kFolder + "roleUIGetEquipSmallBg.png", {40, 40, 40, 40}, {372, 404}, {0, 0});
  inner->setPosition(24, 30);
  addChild(inner);
  add_img(kFolder + "roleUIGetEquipTitleBg1.png", "", kSize.width / 2, 456, this);
  add_txt(24, getTxt("d00041"), kSize.width / 2, 456, this, {.color = C3_YELLOW_GOLD});
  if (function > 0) {
    auto way = feature(function, shop);
    way->setPosition(kSize.width / 2, 360);
    addChild(way);
    std::string hint = item_.text("arg2");
    // A hint of "0" stands for the general sentence, filled with the feature's name. Other hints
    // are shown as they are.
    if (hint == "0") hint = getTxt("d00122", g_dataManager->getRow("functions", function, "entry").text("name"));
    add_txt(22, hint, 48, 290, this, {.dimensions = {324, 0}, .anchor = {0, 1}, .color = C3_WHITE2});
  } else if (shop == -1) {
    auto stages = make<ItemSourceList>(Size{352, 384});
    stages->setPosition(34, 40);
    stages->showItem(soulStone, from);
    addChild(stages);
  } else {
    add_txt(24, getTxt(item_.integer("class") == ItemClass::SoulStone ? "d00189" : "d00190"), kSize.width / 2, 240,
            this, {.color = C3_WHITE2, .maxWidth = 340});
  }
}

Ref<RoleEquipGetSoulPanel> RoleEquipGetSoulPanel::open(Node& screen, int soulStone, DesType from) {
  auto panel = make<RoleEquipGetSoulPanel>(soulStone, from);
  // The mask is a child of the panel, so it goes when the panel goes. Its callback holds a plain
  // pointer, because a `Ref` would make panel and mask keep each other alive.
  panel->addChild(make<GameMaskPanel>([panel = panel.get()] { panel->removeFromParent(); }, MaskStyle{.opacity = 178}),
                  -10);
  panel->setPosition(screen.toLocal(g_gameManager->screenCenter() - Vec2{0, 24}));
  screen.addChild(panel, 600);
  return panel;
}

void RoleEquipGetSoulPanel::updateSoulNumTfd() {
  int stone = int(item_.integer("entry"));
  int64_t owned = g_roleData->getItemNum(stone), needed = g_roleData->getNeededSouls(stone);
  // For an angel not yet called, the summoning price replaces the number `getNeededSouls` gave.
  if (item_.integer("class") == ItemClass::AngelStone) {  // who hasn't come yet is summoned first
    for (auto& [entry, angel] : g_roleData->angelManager.godTable)
      if (angel->activation_item == stone && !angel->called()) needed = angel->activation_item_num;
  }
  // With 5 of 20 this reads "5/20" in white, and from 20 on it turns green. When nothing is needed
  // a fixed text replaces the numbers.
  count_->setText(needed > 0 ? toText(owned) + "/" + toText(needed) : getTxt("d00030"));
  count_->setColor(needed > 0 && owned >= needed ? C3_GREEN_2 : C3_WHITE);
}

// A button that leads to a feature, or to one of its shops.
Ref<Node> RoleEquipGetSoulPanel::feature(int function, int shop) const {
  auto go = createButton(kFolder + "roleUISoulGetPlayBg1.png", "", {}, "GET_IN_BTN");
  go->setMargins({30, 30, 30, 30});
  go->setContentSize({352, 120});
  auto icon = createSprite(g_load_assets + "img/icon/function/" + toText(function) + ".png", 64, 62);
  // Brings icons to a width of 92. One without a width is left alone, which avoids a division by
  // zero.
  if (icon->width() > 0) icon->setScale(92 / icon->width());
  go->addChild(icon);
  Row row = g_dataManager->getRow("functions", function, "entry");
  go->addChild(
      createMMLabel(row.text("name"), 26, {126, 80}, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD, .maxWidth = 210}));
  // This picks only the text and its colour. The button can be pressed while the feature is
  // closed, and the click is passed on all the same.
  bool open = g_functionType->checkIsOpend(function, false);
  go->addChild(createMMLabel(open ? getTxt("d00191") : row.text("unlock_level") + getTxt("d00192"), 24, {126, 42},
                             {.anchor = {0, 0.5f}, .color = open ? C3_GREEN_2 : C3_RED1}));
  go->setOnClickHandlerWithSound([function, shop] {
    bool merchant = g_merchants->of(shop);  // his function opens the shop
    // Only a shop number without a merchant goes to the player shop. A merchant's shop, or -1 for
    // no shop, opens the feature by its id.
    if (shop >= 0 && !merchant) g_functionType->openPlayerShop(function, StoreOpen{.shopType = shop});
    else g_functionType->openUIById(function);
  });
  return go;
}

}  // namespace zaro
