/*
 * Draws the six slots of a hero's present quality and the button that fills them or advances the
 * hero. updatePanelData() reads the state of each slot from the hero and passes it to the slot's
 * render, which redraws on a change. It also decides whether the button glows, and theBtnCall()
 * goes by that glow: it advances the hero, or puts on what planOneKeyEquip() found, with a
 * question first if gold is needed. quality_ holds the quality drawn last and tells when the old
 * pieces have to fly off.
 */
#include "features/heroes/role_equip_panel.h"

#include <algorithm>

#include "engine/action.h"
#include "features/heroes/guide_steps.h"
#include "model/role_data.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/game_data.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "shell/base_ui.h"
#include "shell/open/role_open.h"
#include "shell/shortage.h"
#include "tables/hero_quality.h"
#include "widgets/alert_manager.h"
#include "widgets/button_glow.h"
#include "widgets/dialog.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_button.h"

namespace zaro {

static const std::string kFolder = g_load_ui + "zaro_rolePanelUI/";

OneKeyEquip planOneKeyEquip(const ClientHero& hero) {
  OneKeyEquip plan;
  BagCopy bag(g_roleData->inventory);  // what one slot takes is gone for the others
  Row quality = hero.getQualityRow();
  for (int slot = 1; slot <= 6; ++slot) {
    EquipState state = hero.checkEquipItemState(slot, quality);
    // Pieces in the other states are left out, so the plan may be empty or have gaps between its
    // slots.
    if (state != EquipState::InBag && state != EquipState::Combinable) continue;
    int item = int(quality.integer("item" + toText(slot - 1)));
    // The copy keeps a running total, so a piece counts as combined if the total moved: from 300
    // to 500 it did, from 300 to 300 it came at no cost.
    int64_t before = bag.cost();
    if (bag.checkCombine(item)) plan.pieces.push_back({slot, item, bag.cost() != before});
  }
  plan.cost = bag.cost();
  return plan;
}

// --- a slot

class RoleEquipItemRender : public MMWidget {
 public:
  static constexpr float kSize = 104;

  void ctor(int index, std::function<void()> tapped) {  // of another player's hero: none
    setAnchor(0.5f, 0.5f);
    setContentSize({kSize, kSize});
    auto button = createTransparentButton(kSize / 2, kSize / 2, kSize, kSize);
    button->setName("EQUIP_ITEM_CLICK_EVENT" + toText(index));
    // Must come before the move below, which may leave `tapped` empty.
    button->setEnabled(bool(tapped), false);
    button->setOnClickHandlerWithSound(std::move(tapped));
    addChild(button, 10);
  }

  EquipState state() const { return state_; }
  int item() const { return item_; }

  // A slot that has just been filled shows it after `delay` seconds.
  void show(int item, EquipState state, float delay) {
    // Reckoned before item_ and state_ take the new values. An item other than the last one, as on
    // the first call or after an advance, is drawn at once without the delay.
    bool filled = item == item_ && state == EquipState::Worn && state_ != EquipState::Worn;
    if (item == item_ && state == state_) return;
    item_ = item;
    state_ = state;
    // The endless breath of a ready slot runs on this node. It or the jump of a filled slot may be
    // stopped at any size, hence the reset of the scale.
    stopAllActions();
    setScale(1);
    if (!filled) return look();
    runAction(act::sequence(
        {act::delay(delay), act::call([this] { look(); }), act::scaleTo(0.2f, 1.2f), act::scaleTo(0.05f, 1)}));
  }

 private:
  void look() {
    if (content_) content_->removeFromParent();
    content_ = make<MMNode>();
    addChild(content_);
    bool worn = state_ == EquipState::Worn, ready = state_ == EquipState::InBag || state_ == EquipState::Combinable;
    bool early = state_ == EquipState::InBagEarly || state_ == EquipState::CombinableEarly;
    auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, item_}, DropItemStyle{.tips = false});
    icon->setScale(kSize / MMDropItem::kSize);
    icon->isShowGraw(!worn);
    content_->addChild(icon);
    if (worn) return;
    float middle = kSize / 2;
    auto shade = createSprite(g_load_ui + "roleEqupMaskImg.png", middle, middle);
    shade->setScale((kSize - 6) / std::max(1.f, shade->width()));
    content_->addChild(shade);
    if (ready || early) {
      content_->addChild(
          createSprite(kFolder + (ready ? "RoleUIEquipAdd1.png" : "RoleUIEquipAdd2.png"), middle, middle + 12));
    }
    // The state's number is the index, so the array must follow the order of EquipState. Worn has
    // returned above. The last two entries share a picture.
    const char* marks[] = {"0", "1", "2", "3", "3"};
    content_->addChild(createSprite(kFolder + "RoleUIEquipState" + marks[size_t(state_)] + ".png", middle, 18));
    if (ready) breath(this, {.forever = true, .scale = 1.1f, .duration = 1.2f});
  }

  int item_ = 0;
  EquipState state_ = EquipState::None;
  Ref<Node> content_;
};

// --- the question before things are combined for gold

class RoleOneEquipAlert : public MMDialog {
 public:
  void ctor(const ClientHero& hero, const OneKeyEquip& plan, std::function<void()> ok) {
    constexpr Size size{640, 356};
    MMDialog::ctor(size, "", {.closeButton = false});
    auto title = createContentNode(
        {{.text = getTxt("d00299"), .gap = 6},
         {.text = getHeroName(hero.entry, hero.quality), .fontSize = 26, .color = getHeroColor(hero.quality), .gap = 6},
         {.text = getTxt("d00302")}});
    title->setAnchor(0.5f, 0.5f);
    title->setPosition(size.width / 2, size.height - 54);
    addChild(title);
    constexpr float step = 92.3f, scale = 0.76f;
    // Centres the row: three pieces stand at 227.7, 320 and 412.3. The plan must hold at least one
    // piece, since size() - 1 would wrap around on none; theBtnCall() asks only when there are
    // pieces.
    float x = size.width / 2 - step * float(plan.pieces.size() - 1) / 2;
    for (auto& piece : plan.pieces) {
      auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, piece.item});
      icon->setScale(scale);
      icon->setPosition(x - MMDropItem::kSize * scale / 2, 176);
      addChild(icon);
      if (piece.combined) add_txt(22, getTxt("c00068"), x, 182, this, {.color = C3_ORANGE1});
      x += step;
    }
    add_txt(24, getTxt("d00301"), size.width / 2 - 10, 136, this, {.anchor = {1, 0.5f}});
    auto price = make<ResIconNum>(COST_COIN_TYPE, plan.cost, 26.f);
    price->markIfMissing();
    price->setPosition(size.width / 2, 136 - price->height() / 2);
    addChild(price);
    auto wear = [this, cost = plan.cost, ok = std::move(ok)] {
      // If it can't be paid, the question stays open and nothing is put on.
      if (!canPay(COST_COIN_TYPE, cost)) return;
      close();
      ok();
    };
    addAnswers(*this, {120, 66}, {"one_equip_ok", getTxt("d00298"), wear},
               {"one_equip_cancel", getTxt("d00297"), [this] { close(); }});
  }
};

// --- all of it

void RoleEquipPanel::ctor(RoleUICtr& ctr, std::function<void(int)> open, std::function<void(MMDialog&)> ask) {
  RoleLeftBasePanel::ctor(ctr);
  ask_ = std::move(ask);
  auto ground = createScale9Sprite(g_load_ui + "store_innerBg1.png", {40, 40, 40, 40}, {636, 276}, {0, 0});
  addChild(ground, -1);
  for (int i = 0; i < 6; ++i) {
    auto slot = make<RoleEquipItemRender>(
        i + 1, hero().cannot ? std::function<void()>() : [open, i] { open(i + 1); });
    // Two rows of three: slot 5 has i = 4 and stands at x 200, y 72.
    slot->setPosition(76 + 124 * float(i % 3), i < 3 ? 204 : 72);
    addChild(slot);
    equipAry[size_t(i)] = slot;
  }
  g_newGuideManager->setCheckPoint(HeroStep::WeaponPlace, equipAry[0].get(), UI_ROLE, [open] { open(1); });
  aim_ = make<MMNode>();
  aim_->setPosition(512, 190);
  addChild(aim_);
  jinJieBtn = add_btn(g_load_ui + "bigBtn_green.png", "ROLE_UI_JINGHUA_BTN", 512, 72, this, getTxt("c00242"), 28);
  jinJieBtn->setScale(0.92f);
  jinJieBtn->setCoolTime(1.2f);
  jinJieBtn->setOnClickHandlerWithSound([this] { theBtnCall(); });
  jinJieBtn->setVisible(!hero().cannot);
  setCheckButton(HeroStep::DressAll, jinJieBtn.get(), "RoleEquipPanel");
  jinJieBtnMc = addGlow(*jinJieBtn);
}

void RoleEquipPanel::updatePanelData() {
  // Runs first because the slots still hold the pieces of the old quality, which the loop below
  // overwrites. quality_ is 0 before the first update, so nothing flies then.
  if (quality_ && quality_ != hero().quality) flyAway();
  Row row = hero().getQualityRow();
  int first = 0;
  for (int slot = 1; slot <= 6; ++slot) {
    auto& render = equipAry[size_t(slot - 1)];
    EquipState state = hero().checkEquipItemState(slot, row);
    if (hero().cannot && state != EquipState::Worn) state = EquipState::None;
    // render->item() is 0 until the first show(), so pieces worn from the start don't count as
    // new. The delay runs from the first new slot: for slots 2, 4 and 5 it is 0, 0.2 and 0.3
    // seconds.
    bool fresh = state == EquipState::Worn && render->state() != EquipState::Worn && render->item();
    if (fresh && !first) first = slot;
    render->show(int(row.integer("item" + toText(slot - 1))), state, 0.1f * float(slot - first));
  }
  bool all = std::count(hero().items.begin(), hero().items.end(), 0) == 0, top = !row.integer("next");
  // theBtnCall() reads this visibility to choose between advancing and equipping, so it has to be
  // set on each update.
  jinJieBtnMc->setVisible(all && !top && !hero().cannot);
  jinJieBtn->setTitle(getTxt(all && !top ? "c00228" : "c00242"));
  // Slots and button change within one quality, the names below don't, so these are rebuilt only
  // on the first update or when the quality has changed.
  if (std::exchange(quality_, hero().quality) == hero().quality) return;
  // The quality that the six things lead to.
  aim_->removeAllChildren();
  auto now = createHeroName(hero().entry, hero().quality, 24, 200);
  now->setPosition(0, top ? 0 : 42);
  aim_->addChild(now);
  if (top) return;
  auto arrow = createSprite(g_load_ui + "page_arrow_down.png", 0, 4);
  arrow->setScale(0.8f);
  aim_->addChild(arrow);
  int quality = int(row.integer("next"));
  auto next = createHeroName(hero().entry, quality, 26, 200);
  if (marksOf(quality) == 0)  // more than its name tells
    next->setText(next->text() + " " + getQualityName(gradeOf(quality)));
  next->setPosition(0, -36);
  aim_->addChild(next);
}

void RoleEquipPanel::theBtnCall() {
  if (jinJieBtnMc->isVisible()) return ctr_->upProcess(*jinJieBtn);
  OneKeyEquip plan = planOneKeyEquip(hero());
  // Weak, because the question is shown outside this panel and may outlive it when the tab
  // changes.
  auto wear = [self = Weak<RoleEquipPanel>(this)] {
    if (self) self->ctr_->takeAllEquip(*self->jinJieBtn);
  };
  if (plan.pieces.empty()) {
    bool done = hero().quality >= g_maxQuality && std::count(hero().items.begin(), hero().items.end(), 0) == 0;
    g_alertManager->popupMsg(getTxt(done ? "c00250" : "c00248"), C3_YELLOW);
  } else if (plan.cost > 0) {
    ask_(*make<RoleOneEquipAlert>(hero(), plan, wear));
  } else {
    wear();
  }
}

// The things that the hero has grown by go to the figure.
void RoleEquipPanel::flyAway() {
  for (auto& slot : equipAry) {
    if (slot->state() != EquipState::Worn) continue;
    // Copies fly, since the slots themselves turn to the next quality in the same update.
    auto copy = make<MMDropItem>(DropRecord{ITEM_TYPE, slot->item()}, DropItemStyle{.tips = false});
    copy->setPosition(slot->position() - Vec2{52, 52});
    addChild(copy, 50);
    copy->runAction(
        act::sequence({act::spawn({act::ease(Ease::QuadIn, act::moveTo(0.5f, {130, 420})), act::scaleTo(0.5f, 0.5f)}),
                       act::removeSelf()}));
  }
}

}  // namespace zaro
