/*
 * Lists every quality of a hero with the six things it asks for, and marks those already done and
 * those lying in the bag. The panel reads the rows once from the hero_quality table, and the list
 * makes an EquipListRender for each. Later updates only change the marks of existing cells. The
 * panel also remembers the hero's last quality and worn items, so that it scrolls only when one of
 * them has changed.
 */
#include "features/heroes/equip_list_panel.h"

#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"

namespace zaro {

// One quality with its six things.
class EquipListRender : public MMNode {
 public:
  static constexpr Size kSize{330, 276};

  void ctor(const ClientHero& hero, const Row& tier, const std::function<void(int)>& open) {
    // Only a pointer is kept, so that each update sees the hero as he is now; the hero must
    // outlive the cell.
    hero_ = &hero;
    tier_ = tier;
    setContentSize(kSize);
    auto ground =
        createScale9Sprite(g_load_ui + "sweep_cell_bg.png", {30, 30, 30, 30}, {kSize.width, kSize.height - 8}, {0, 0});
    addChild(ground);
    auto name = createHeroName(hero.entry, int(tier.integer("quality")), 25, 180);
    name->setAnchor(0, 0.5f);
    name->setPosition(20, kSize.height - 38);
    addChild(name);
    add_img(g_load_ui + "gameAlertPanelLine.png", "", kSize.width / 2, kSize.height - 62, this)->setScaleX(0.8f);
    now_ = add_img(g_load_ui + "zaro_rolePanelUI/equipListNow.png", "", kSize.width - 58, kSize.height - 38, this);
    for (int slot = 0; slot < 6; ++slot) {
      int item = itemAt(slot);
      // Two rows of three, the first three slots above: slot 2 is at (220, 112) and slot 4 at
      // (119, 12).
      Vec2 at{18 + 101 * float(slot % 3), slot < 3 ? 112.f : 12.f};
      auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, item},
                                   DropItemStyle{.tips = false, .click = [open, item] { open(item); }});
      icon->setScale(0.86f);
      icon->setPosition(at);
      addChild(icon);
      marks_[size_t(slot)] = createSprite("", at.x + 18, at.y + 18);
      marks_[size_t(slot)]->setScale(0.55f);
      addChild(marks_[size_t(slot)], 5);
    }
    updateRender();
  }

  void updateRender() {
    int quality = int(tier_.integer("quality"));
    now_->setVisible(quality == hero_->quality);
    for (int slot = 0; slot < 6; ++slot) {
      // Every slot of a quality below the hero's counts as done, and in the present one only those
      // that are filled. For a hero of quality 3, all of 2 is ticked, 3 goes slot by slot, and 4
      // can only have the bag's mark. Done wins when a thing is in the bag too.
      bool done = quality < hero_->quality || (quality == hero_->quality && hero_->items[size_t(slot)]);
      bool inBag = g_roleData->getItemNum(itemAt(slot)) > 0;
      auto& mark = *marks_[size_t(slot)];
      mark.setVisible(done || inBag);
      if (done || inBag) mark.setPicture(g_load_ui + (done ? "sign_checkIcon.png" : "sign_check_xu.png"));
    }
  }

 private:
  // The table has one column for each slot, item0 to item5, so the slots here count from 0 as
  // well.
  int itemAt(int slot) const { return int(tier_.integer("item" + toText(slot))); }

  const ClientHero* hero_ = nullptr;
  Row tier_;
  Ref<Node> now_;
  std::array<Ref<Sprite>, 6> marks_;
};

void EquipListPanel::ctor(RoleUICtr& ctr, std::function<void(int)> open) {
  RoleLeftBasePanel::ctor(ctr);
  setContentSize(kSize);
  auto ground = createScale9Sprite(g_load_ui + "bg/rolePanelBigBg1.png", {60, 60, 60, 60}, kSize, {0, 0});
  ground->setTouchHandler(keepTouch);
  addChild(ground);
  add_txt(28, getTxt("f00180"), kSize.width / 2, kSize.height - 38, this, {.color = C3_YELLOW_GOLD});
  tiers_ = g_dataManager->getTableData("hero_quality", hero().entry, "hero");
  // Noted at the start, so the first updatePanelData() doesn't scroll unless something has really
  // changed.
  stage_ = {hero().quality, hero().items};
  list_ = createListView((kSize.width - EquipListRender::kSize.width) / 2, 20, EquipListRender::kSize.width, 556);
  list_->setCellSize(EquipListRender::kSize);
  list_->reloadByData(tiers_, [this, open = std::move(open)](const Row& tier, int) {
    return make<EquipListRender>(hero(), tier, open);
  });
  addChild(list_);
  // One picture serves both edges, turned by 180 degrees for the upper one. They are added after
  // the list and so lie over it.
  for (bool top : {false, true}) {  // things come and go softly
    auto edge = add_img(g_load_ui + "zaro_rolePanelUI/equipListEdge.png", "", kSize.width / 2, top ? 562 : 34, this);
    edge->setRotation(top ? 180 : 0);
  }
}

void EquipListPanel::updatePanelData() {
  // The list may have no cell for a row, and such rows are passed over.
  for (int i = 0; i < list_->count(); ++i)
    if (auto* cell = list_->cell<EquipListRender>(i)) cell->updateRender();
  std::pair stage(hero().quality, hero().items);
  // Compares with the last stage and stores the new one in a single step. A change in the bag
  // alone renews the marks but leaves the list where the player has scrolled it.
  if (std::exchange(stage_, stage) != stage) showCurrent();
}

// If no row has the hero's quality, the list stays where it is.
void EquipListPanel::showCurrent() {
  for (size_t i = 0; i < tiers_.size(); ++i)
    if (tiers_[i].integer("quality") == hero().quality) return list_->showCell(int(i), 0.3f);
}

}  // namespace zaro
