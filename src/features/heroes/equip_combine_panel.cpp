/*
 * Shows where an item comes from: its parts with a button to combine them if it has a recipe,
 * otherwise the stages that drop it. itemAry holds the way from the first item to the one shown,
 * which is the last. goTo() and back() change that way, and updateShow() then rebuilds the trail
 * and the pane below from it. The panes know nothing of the way and reach it only through the
 * callbacks they are given. A change in the bag merely refreshes the numbers of the present pane.
 */
#include "features/heroes/equip_combine_panel.h"

#include <algorithm>

#include "engine/action.h"
#include "features/heroes/about_equip_panel.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "shell/item_sources.h"
#include "shell/shortage.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr Size kHalf = RoleUIAbountEquipPanel::kHalf, kPane{kHalf.width, 510};

static Ref<MMDropItem> itemIcon(int item, float size, std::function<void()> click = {}) {
  // An icon either shows its tips or runs the click, so a tap never does both.
  auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, item}, DropItemStyle{.tips = !click, .click = click});
  // Callers give the wanted edge length, which is turned into a scale of the icon's natural size.
  icon->setScale(size / MMDropItem::kSize);
  return icon;
}

static Ref<MMLabel> itemName(const Row& item, float size) {
  return createMMLabel(item.text("name"), size, {},
                       {.color = getQualityColor(item.integer("quality")), .maxWidth = 320});
}

// --- the parts of an item, and the button that makes it

class RoleEquipCombinePanel : public MMNode {
 public:
  // `open` leads to a part that was tapped; `done` runs once the item is combined and the parts
  // have flown up.
  void ctor(RoleUICtr& ctr, int item, std::function<void(int)> open, std::function<void()> done) {
    ctr_ = &ctr;
    item_ = item;
    done_ = std::move(done);
    setContentSize(kPane);
    float middle = kPane.width / 2;
    auto inner = createScale9Sprite(g_load_ui + "zaro_rolePanelUI/getEquip/roleUIGetEquipSmallBg.png", {40, 40, 40, 40},
                                    {366, 350}, {0, 0});
    inner->setPosition(middle - 183, 146);
    addChild(inner);
    Row row = g_dataManager->getItemData(item);
    auto name = itemName(row, 26);
    name->setPosition(middle, 464);
    addChild(name);
    auto icon = itemIcon(item, 105);
    icon->setPosition(middle - 52, 334);
    addChild(icon);
    parts_ = g_dataManager->getCombineItemAry(item);
    // Both the picture of the lines and the table of spacings go from 1 to 4. A recipe without
    // parts is drawn as if it had one, which also keeps the index within the table.
    size_t count = std::clamp<size_t>(parts_.size(), 1, 4);
    add_img(g_load_ui + "zaro_rolePanelUI/getEquip/roleUIGetEquipLine" + toText(count) + ".png", "", middle, 308, this);
    constexpr float spacings[] = {0, 0, 170, 114, 86};  // as the lines lead
    // The row is centred on the pane. With three parts the spacing is 114 and the middle 207.5, so
    // they stand at 93.5, 207.5 and 321.5. The cells are set 39 further left, half of their 78.
    float spacing = spacings[count], x = middle - spacing * float(count - 1) / 2;
    for (auto& part : parts_) {
      auto cell = itemIcon(part.itemId, 78, [open, part] { open(part.itemId); });
      cell->setName("COMBINE_PART_" + toText(part.itemId));
      cell->setPosition(x - 39, 206);
      addChild(cell);
      cells_.push_back(cell);
      counts_.push_back(add_txt(24, "", x, 184, this));
      x += spacing;
    }
    Row recipe = g_dataManager->getCombineItemData(item);
    add_txt(24, getTxt("d00048"), middle - 6, 118, this, {.anchor = {1, 0.5f}});
    cost_ = recipe.integer("cost");
    price_ = make<ResIconNum>(COST_COIN_TYPE, cost_, 26.f);
    price_->setPosition(middle, 118 - price_->height() / 2);
    addChild(price_);
    button_ = add_btn(g_load_ui + "game_long_btn2.png", "btn_combine", middle, 58, this, getTxt("c00068"));
    button_->setOnClickHandlerWithSound([this] { press(); });
    updateDataShowHdr();
  }

  // Each part takes its share out of the copy before the next is counted. If a recipe lists the
  // same part twice, 2 each, and the bag has 3, the cells show 3/2 and 1/2; the second is red and
  // full_ becomes false. The real inventory isn't touched.
  void updateDataShowHdr() {
    BagCopy bag(g_roleData->inventory);  // equal parts share what there is
    full_ = true;
    for (size_t i = 0; i < parts_.size(); ++i) {
      auto& part = parts_[i];
      int64_t owned = bag.amount(part.itemId);
      bool full = owned >= part.num;
      // No more than is there is taken, so the copy doesn't fall below zero.
      bag.take(part.itemId, std::min(owned, part.num));
      counts_[i]->setText(toText(owned) + "/" + toText(part.num));
      counts_[i]->setColor(full ? C3_WHITE : C3_RED1);
      full_ = full_ && full;
    }
    price_->markIfMissing();
  }

 private:
  void press() {
    // Coins are checked before parts, so a player short of both hears of the coins first. full_
    // dates from the last updateDataShowHdr(), which therefore has to follow every change of the
    // bag.
    if (!canPay(COST_COIN_TYPE, cost_)) return;
    if (!full_) {
      g_alertManager->popupMsg(getTxt("d00049"), C3_YELLOW);
      return;
    }
    ctr_->combine(*button_, item_, this, [this] { melt(); });
  }

  // The parts go up into the item.
  void melt() {
    // Copies fly while the cells stay where they are. A copy of 78 that ends at y 348 has its
    // centre at 387, and the item's icon of 105 at y 334 has its own at 386.5, so the parts meet
    // in the middle of the item.
    for (size_t i = 0; i < parts_.size(); ++i) {
      auto copy = itemIcon(parts_[i].itemId, 78);
      copy->setPosition(cells_[i]->position());
      addChild(copy, 10);
      copy->runAction(act::sequence({act::moveTo(0.3f, {kPane.width / 2 - 39, 348}), act::removeSelf()}));
    }
    // Slightly longer than the flight of 0.3, because done_ leads to a rebuild that removes this
    // pane and the copies with it.
    performWithDelay(done_, 0.32f);
  }

  Ref<RoleUICtr> ctr_;
  int item_ = 0;
  int64_t cost_ = 0;
  bool full_ = false;
  std::function<void()> done_;
  std::vector<DataManager::ItemPart> parts_;
  std::vector<Ref<MMDropItem>> cells_;
  std::vector<Ref<MMLabel>> counts_;
  Ref<ResIconNum> price_;
  Ref<MMSButton> button_;
};

// --- the stages that drop an item

class RoleEquipGetEquipPanel : public MMNode {
 public:
  void ctor(int item, std::function<void()> back) {
    item_ = item;
    setContentSize(kPane);
    auto icon = itemIcon(item, 75);
    icon->setPosition(30, 414);
    addChild(icon);
    auto name = itemName(g_dataManager->getItemData(item), 24);
    name->setAnchor(0, 0.5f);
    name->setPosition(120, 470);
    addChild(name);
    auto sources = make<ItemSourceList>(Size{366, 304});
    sources->setPosition((kPane.width - 366) / 2, 100);
    sources->showItem(item);
    addChild(sources);
    add_btn(g_load_ui + "btn_green.png", "GET_EQUIP_URL_BACK_BTN", kPane.width / 2, 54, this, getTxt("f00029"))
        ->setOnClickHandlerWithSound(std::move(back));
    updateDataShowHdr();
  }

  void updateDataShowHdr() {
    // The old line goes first, or the new number would be drawn over it. On the first call, from
    // ctor, there is none yet.
    if (owned_) owned_->removeFromParent();
    int64_t owned = g_roleData->getItemNum(item_);
    owned_ = createContentNode({{.text = getTxt("d00035"), .fontSize = 22, .gap = 6},
                                {.text = toText(owned), .color = owned > 0 ? C3_YELLOW_GOLD : C3_RED1, .gap = 6},
                                {.text = getTxt("d00036"), .fontSize = 22}});
    owned_->setAnchor(0, 0.5f);
    owned_->setPosition(120, 434);
    addChild(owned_);
  }

 private:
  int item_ = 0;
  Ref<Node> owned_;
};

// --- both, below the way to the item shown

void RoleEquipCombineAndGetEquipPanel::ctor(RoleUICtr& ctr, std::function<void()> close) {
  // No item is shown yet: itemAry stays empty until updatePanelData() gives the first one.
  ctr_ = &ctr;
  close_ = std::move(close);
  setContentSize(kHalf);
  auto ground = createScale9Sprite(g_load_ui + "bg/roleUIGetEquipBigBg.png", {40, 40, 40, 40}, kHalf, {0, 0});
  ground->setTouchHandler(keepTouch);
  addChild(ground);
  trail_ = make<MMScrollPanel>(28.f, 518.f, 360.f, 106.f, false);
  addChild(trail_);
}

void RoleEquipCombineAndGetEquipPanel::updatePanelData(int item) {
  itemAry = {item};
  updateShow();
}

void RoleEquipCombineAndGetEquipPanel::updateDataShowHdr() {
  // At most one of the two is set, as updateShow() clears both before it makes one.
  if (recipe_) recipe_->updateDataShowHdr();
  if (sources_) sources_->updateDataShowHdr();
}

void RoleEquipCombineAndGetEquipPanel::goTo(int item) {
  // An item already on the way cuts it there: from A, B, C a step to A leaves only A, while a new
  // part D gives A, B, C, D. So no item stands in the trail twice, even if recipes led round in a
  // circle.
  auto at = std::find(itemAry.begin(), itemAry.end(), item);
  if (at == itemAry.end()) itemAry.push_back(item);
  else itemAry.erase(at + 1, itemAry.end());
  updateShow();
}

void RoleEquipCombineAndGetEquipPanel::back() {
  // Leaving the first item empties the way and closes the half. It stays empty until
  // updatePanelData() starts a new one, so updateShow(), which needs a last item, isn't called
  // here.
  itemAry.pop_back();
  if (itemAry.empty()) close_();
  else updateShow();
}

void RoleEquipCombineAndGetEquipPanel::updateShow() {
  trail_->clearListHdr();
  for (size_t i = 0; i < itemAry.size(); ++i) {
    if (i) trail_->addScrollNode(createSprite(g_load_ui + "page_arrow_right.png", 0, 53, {0, 0.5f}), 6);
    // The last icon is the item shown. It gets a frame and no click, and so its tips; the ones
    // before it lead back.
    bool shown = i + 1 == itemAry.size();
    auto icon = itemIcon(
        itemAry[i], 78, shown ? std::function<void()>() : [this, item = itemAry[i]] { goTo(item); });
    icon->setY(14);
    if (shown) {
      auto frame = createSprite(g_load_ui + "select_frame.png", MMDropItem::kSize / 2, MMDropItem::kSize / 2);
      icon->addChild(frame, 5);
    }
    trail_->addScrollNode(icon, 6);
  }
  // Scrolls to the end, where the shown item stands, and so has to come after all icons are added.
  trail_->setPercent(1);
  if (recipe_) recipe_->removeFromParent();
  if (sources_) sources_->removeFromParent();
  // Cleared as well as removed, so that updateDataShowHdr() can't refresh a pane that is no longer
  // shown.
  recipe_ = {};
  sources_ = {};
  int item = itemAry.back();
  if (g_dataManager->getCombineItemData(item)) {
    // A part that has been made leads back to the item it was wanted for, whose new pane counts
    // the bag again. The first item has nothing before it, so its own pane is rebuilt with what is
    // left.
    auto combined = [this] {
      if (itemAry.size() > 1) back();
      else updateShow();
    };
    auto recipe = make<RoleEquipCombinePanel>(
        *ctr_, item, [this](int part) { goTo(part); }, combined);
    addChild(recipe);
    recipe_ = recipe;
  } else {
    auto sources = make<RoleEquipGetEquipPanel>(item, [this] { back(); });
    addChild(sources);
    sources_ = sources;
  }
}

}  // namespace zaro
