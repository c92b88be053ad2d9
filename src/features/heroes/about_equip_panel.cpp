/*
 * Builds the window for one item out of two halves that lie on top of each other at first. The
 * left one shows the item and a single button, which either puts the item on or calls back to open
 * the right one. The right half then slides out from beneath while the whole window shifts to stay
 * centred. Changes of the bag or the hero reach both halves through updateDataShowHdr().
 */
#include "features/heroes/about_equip_panel.h"

#include "engine/action.h"
#include "features/heroes/equip_combine_panel.h"
#include "features/heroes/guide_steps.h"
#include "model/role_data.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "shell/open/role_open.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/guide_points.h"
#include "widgets/item_attributes.h"
#include "widgets/masks.h"

namespace zaro {

constexpr Size kHalf = RoleUIAbountEquipPanel::kHalf;
constexpr float kGap = 10;
// Marks the window's own slide, so that moveTo() can stop it and leave other actions of the panel
// running.
constexpr ActionTag kSlide;

// The left half: the item itself.
class RoleUITakeEquipPanel : public MMNode {
 public:
  // With a slot of 0 state() is always None: nothing can be put on, and the button only opens the
  // right half.
  void ctor(RoleUICtr& ctr, int item, int slot, std::function<void()> openRight, std::function<void()> close) {
    ctr_ = &ctr;
    item_ = g_dataManager->getItemData(item);
    slot_ = slot;
    openRight_ = std::move(openRight);
    close_ = std::move(close);
    setContentSize(kHalf);
    auto ground = createScale9Sprite(g_load_ui + "bg/roleUIGetEquipBigBg.png", {40, 40, 40, 40}, kHalf, {0, 0});
    // The ground takes the touches, so that a tap on the window doesn't count as one on the mask
    // behind it, which closes the panel.
    ground->setTouchHandler(keepTouch);
    addChild(ground);
    auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, item}, DropItemStyle{.tips = false});
    icon->setPosition(34, 500);
    addChild(icon);
    LabelStyle left{.anchor = {0, 0.5f}, .maxWidth = 230};
    left.color = getQualityColor(item_.integer("quality"));
    add_txt(28, item_.text("name"), 162, 588, this, left);
    early_ = add_txt(22, "", 162, 516, this, {.anchor = {0, 0.5f}, .color = C3_RED1, .maxWidth = 230});
    add_txt(24, getTxt("d00037"), 40, 470, this, {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD});
    auto inner = createScale9Sprite(g_load_ui + "zaro_rolePanelUI/getEquip/roleUIGetEquipSmallBg.png", {40, 40, 40, 40},
                                    {360, 304}, {0, 0});
    inner->setPosition(27, 144);
    addChild(inner);
    auto attributes = make<ItemAttributes>(Size{320, 276}, 50.f, 158.f);
    attributes->showItem(item_);
    addChild(attributes);
    button_ = add_btn(g_load_ui + "game_long_btn1.png", "ROLE_UI_TAKE_EQUIP_BTN_EVENT", kHalf.width / 2, 82, this, " ");
    button_->setOnClickHandlerWithSound([this] { equipFun(); });
    g_newGuideManager->setCheckPoint(HeroStep::PutOn, button_.get(), UI_ROLE, [this] { equipFun(); });
    updatePanelData();
  }

  void updatePanelData() {
    EquipState state = this->state();
    bool worn = slot_ && state == EquipState::Worn, ready = slot_ && state == EquipState::InBag;
    // The line is made anew each time because its parts and their colours depend on the amount. A
    // worn item gets an empty node, so the calls below need no check for null.
    if (owned_) owned_->removeFromParent();
    int64_t amount = g_roleData->getItemNum(int(item_.integer("entry")));
    owned_ =
        worn ? make<MMNode>()
             : createContentNode(
                   {{.text = getTxt("d00035"), .gap = 6},
                    {.text = toText(amount), .fontSize = 26, .color = amount > 0 ? C3_YELLOW_GOLD : C3_RED1, .gap = 6},
                    {.text = getTxt("d00036")}});
    owned_->setAnchor(0, 0.5f);
    owned_->setPosition(162, 552);
    addChild(owned_);
    if (std::exchange(amount_, amount) != amount && amount_ >= 0)
      owned_->runAction(act::sequence({act::scaleTo(0.1f, 1.2f), act::scaleTo(0.1f, 1)}));
    bool early = item_.integer("required_level") > ctr_->hero().level;
    early_->setText(early ? getTxt("d00038") + item_.text("required_level") : "");
    // The order of the cases matters. An item that is ready to be put on and also has a recipe
    // gets d00043, as the bag is looked at before the recipe. A worn item, or one in the bag too
    // early for the hero, comes before both.
    const char* title = worn || (slot_ && state == EquipState::InBagEarly)       ? "f00189"
                        : ready                                                  ? "d00043"
                        : g_dataManager->getCombineItemData(item_.text("entry")) ? "d00042"
                                                                                 : "d00041";
    button_->setTitle(getTxt(title));
    button_->title().setFontSize(26);
    // string_view compares the characters; comparing the bare pointers to two literals would not
    // be reliable.
    button_->setNormalPicture(
        g_load_ui + (ready || std::string_view(title) == "d00041" ? "game_long_btn2.png" : "game_long_btn1.png"));
    // The breathing never ends by itself. It is stopped and the scale put back, or a second one
    // would run on top of it and a button no longer ready would keep a chance size.
    button_->stopAllActions();
    button_->setScale(1);
    if (ready) breath(button_.get(), {.forever = true, .scale = 1.1f, .duration = 1.2f});
  }

 private:
  EquipState state() const { return slot_ ? ctr_->hero().checkEquipItemState(slot_) : EquipState::None; }

  // The state is asked for again at the tap, so a change since the last update counts. Everything
  // but InBag leads to the right half. close_() comes last because it takes the whole panel, this
  // half included, off the screen.
  void equipFun() {
    if (state() != EquipState::InBag) return openRight_();
    ctr_->takeEquip(*button_, slot_);
    close_();
  }

  Ref<RoleUICtr> ctr_;
  Row item_;
  int slot_ = 0;
  int64_t amount_ = -1;
  std::function<void()> openRight_, close_;
  Ref<MMLabel> early_;
  Ref<Node> owned_;
  Ref<MMSButton> button_;
};

void RoleUIAbountEquipPanel::ctor(RoleUICtr& ctr, int item, int slot) {
  item_ = item;
  setAnchor(0.5f, 0.5f);
  setContentSize(kHalf);
  // The depths make the slide work: the mask at -10, the right half at -1 and the left one at 0,
  // so the right one comes out from under the left.
  addChild(make<GameMaskPanel>([this] { closePanel(); }, MaskStyle{.opacity = 178}), -10);
  auto left = make<RoleUITakeEquipPanel>(
      ctr, item, slot, [this] { openRightPanel(); }, [this] { closePanel(); });
  addChild(left);
  left_ = left;
  auto right = make<RoleEquipCombineAndGetEquipPanel>(ctr, [this] { closeRightPanel(); });
  right->setVisible(false);
  addChild(right, -1);
  right_ = right;
}

void RoleUIAbountEquipPanel::updateDataShowHdr() {
  left_->updatePanelData();
  // A hidden right half is skipped, since openRightPanel() fills it anew before it shows.
  if (rightShown_) right_->updateDataShowHdr();
}

void RoleUIAbountEquipPanel::openRightPanel() {
  // Done even when the half is already open: a further tap on the button leads back from any part
  // to the item itself, without a second slide.
  right_->updatePanelData(item_);
  if (std::exchange(rightShown_, true)) return;
  right_->setVisible(true);
  // A closing slide may still be running, and its last step would hide the half that has just been
  // opened.
  right_->stopAllActions();
  right_->runAction(act::moveTo(0.3f, {kHalf.width + kGap, 0}));
  moveTo(2 * kHalf.width + kGap);
}

void RoleUIAbountEquipPanel::closeRightPanel() {
  rightShown_ = false;
  right_->stopAllActions();
  // Back to the origin, which is behind the left half, and hidden only once it has arrived there.
  right_->runAction(act::sequence({act::moveTo(0.3f, {}), act::hide()}));
  moveTo(kHalf.width);
}

// Stays in the middle, however wide it is.
void RoleUIAbountEquipPanel::moveTo(float width) {
  // The panel's size is that of the left half alone, so it moves left by half of what is added.
  // Open, the width is 2 * 415 + 10 = 840 and the shift (840 - 415) / 2 = 212.5; closed, it is 0.
  // The target is computed from the middle and not from the present place, so a slide cut short
  // leaves no error. A parent is needed by now.
  stopActionByTag(kSlide);
  runAction(act::moveTo(0.3f, middleIn(*parent()) - Vec2{(width - kHalf.width) / 2, 0}))->setTag(kSlide);
}

Vec2 RoleUIAbountEquipPanel::middleIn(const Node& screen) {
  // The 24 are taken off before the conversion, so they are measured on the screen and not in the
  // node's own scale.
  return screen.toLocal(g_gameManager->screenCenter() - Vec2{0, 24});
}

void RoleUIAbountEquipPanel::closePanel() { removeFromParent(); }

}  // namespace zaro
