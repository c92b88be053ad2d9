/*
 * Shows one angel at a time: the ring reports which card is on top, and showAngel makes her the
 * current angel and changes painting and description to match. A tap on the card goes to choose,
 * which summons her or opens her own screen. The current angel lives in the angel manager, and
 * build puts her on top of a new ring, so a rebuilt ring keeps the player's place. Changes to
 * angels or their items, a login and a return to the screen lead to such a rebuild.
 */
#include "features/angels/angel_ui.h"

#include "engine/action.h"
#include "features/angels/angel_main_ui.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "shell/open/angels_open.h"
#include "shell/system_event_manager.h"
#include "widgets/angel_call.h"
#include "widgets/game_ui_tools.h"
#include "widgets/guide_button.h"
#include "widgets/skill_item.h"
#include "widgets/star_panel.h"

namespace zaro {

// Guide steps that belong to the button of the top card, and the one that belongs to the back
// button.
constexpr int kCardSteps[] = {11510, 12520, 10293, 10294}, kLeaveStep = 10297;

void AngelUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .announcementsOnTop = true});
  AngelManager& angels = g_roleData->angelManager;
  // Sorted first, because the front of godMap is the fallback below when the opening names no
  // angel or an unknown one.
  angels.sortAngel();
  angels.curAngel = data.getOr<AngelOpen>().angel;
  if (!angels.curAngelInfo() && !angels.godMap.empty()) angels.curAngel = angels.godMap.front();
  build();
  setCheckButton(kLeaveStep, childByName<MMSButton>("baseUIBackBtn"), UI_ANGEL);
  addEventListener(update_angel_gui_preview_event, this, &AngelUI::showPainting);
  addEventListener(INFO_CHANGE_NTF_ANGEL, this, &AngelUI::onAngel);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &AngelUI::onItems);
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &AngelUI::onRecord);
}

void AngelUI::onAngel(const AngelChange& change) {
  // Other changes, such as a new level alone, leave the ring standing.
  if (change.fields.has("entry")) onRecord();
}

void AngelUI::onItems(const ItemChange& change) {
  // Returns at the first match, so a change that touches the items of several angels builds the
  // ring once.
  for (auto& [entry, angel] : g_roleData->angelManager.godTable)
    if (std::count(change.entries.begin(), change.entries.end(), angel->activation_item)) return onRecord();
}

// Leaves the ring alone while an angel enters, as it turns to her at the end, and while it is hidden, as show() builds
// it anew.
void AngelUI::onRecord() {
  if (ring_->isVisible() && !g_roleData->angelManager.inCall) build();
}

void AngelUI::build() {
  // The old ring goes first, so repeated calls leave one ring on the screen.
  if (ring_) ring_->removeFromParent();
  auto centred = [this](int angel) { showAngel(angel); };
  auto chosen = [this](int angel, MMSButton& button) { choose(angel, button); };
  ring_ = make<AngelPreviewCircle>(g_roleData->angelManager.curAngel, AngelPreviewCircle::Handlers{centred, chosen});
  addChild(ring_, 1);
}

void AngelUI::show() {
  // Takes back what choose set before it opened the angel's own screen.
  options_.alwaysOpen = false;
  BaseUI::show();
  // Still visible means that hide() hasn't run since the ring was built, so there is nothing to
  // restore.
  if (ring_->isVisible()) return;
  build();  // the angel may have changed, and the arrows may have led to another one
  if (description_) description_->setVisible(true);
}

void AngelUI::hide() {
  BaseUI::hide();
  ring_->setVisible(false);
  if (description_) description_->setVisible(false);
}

// The entry must be known to the angel manager and have a card in the ring, as both lookups are
// used without a check.
void AngelUI::showAngel(int angelEntry) {
  AngelManager& angels = g_roleData->angelManager;
  angels.curAngel = angelEntry;
  showPainting(angelEntry);
  describe(*angels.getAngelByID(angelEntry));
  if (auto* button = ring_->childByName("angel_card_" + toText(angelEntry))->childByName<MMSButton>("btn_angel_card")) {
    // Every step gets its button before the first one is checked.
    for (int step : kCardSteps) setCheckButton(step, button, UI_ANGEL);
    for (int step : kCardSteps) g_newGuideManager->check(step);
  }
}

void AngelUI::showPainting(const int& angelEntry) {
  ClientAngel* angel = g_roleData->angelManager.getAngelByID(angelEntry);
  // An unknown angel leaves painted_ as it was. The same angel again, as after a rebuilt ring,
  // keeps her painting without a new fade.
  if (!angel || std::exchange(painted_, angelEntry) == angelEntry) return;
  if (painting_) painting_->runAction(act::sequence({act::fadeOut(0.3f), act::removeSelf()}));
  painting_ =
      createSprite(g_load_assets + "img/angel/bigcard/" + angel->info.text("icon") + ".jpg", width() / 2, height() / 2);
  // The larger ratio covers the whole window: in one of 1280 by 720, a picture of 1000 by 800 is
  // scaled by 1.28 rather than 0.9, and its height overhangs.
  painting_->setScale(std::max(width() / painting_->width(), height() / painting_->height()));
  painting_->setOpacity(0);
  painting_->runAction(act::fadeIn(0.2f));
  addChild(painting_, -1);
}

void AngelUI::describe(const ClientAngel& angel) {
  if (description_) description_->removeFromParent();
  constexpr Size size{330, 400};
  description_ = createScale9Sprite(g_load_ui + "angel_description.png", {40, 40, 40, 40}, size);
  description_->setPosition(width() - size.width / 2 - 24, height() - size.height / 2 - 24);
  addChild(description_, 2);
  // Lines start 28 from the left edge and wrap at 274, which leaves 28 on the right too.
  auto line = [&](const std::string& text, float y, float fontSize = 24, Color color = C3_WHITE) {
    return add_txt(fontSize, text, 28, y, description_.get(),
                   {.anchor = {0, 0.5f}, .color = color, .maxWidth = size.width - 56});
  };
  AngelManager& angels = g_roleData->angelManager;
  line(angel.info.text("name"), 352, 38, angel.getQualityColor());
  line(angel.called() ? "Lv." + toText(angel.serverInfo->level()) : getTxt("z00006"), 306, 26,
       angel.called() ? C3_WHITE : C3_YELLOW_GOLD);
  line(getTxt("z00005") + angel.info.text("max_level"), 270, 22, C3_GRAY);
  description_->addChild(make<StarGroup>(28.f, 226.f, angel.star, angel.max_star));
  for (int i = 0; i < 2; ++i) {
    // A summoned angel shows the skills she has now, at their levels; the others show those of the
    // table.
    int spell = angel.called() && i < angel.serverInfo->spells_size()
                    ? angel.serverInfo->spells(i)
                    : int(angel.info.integer(i ? "spell1" : "spell0"));
    auto coin = make<AngelSkillCoin>(spell, angel.called() ? angel.star : 0);
    // Without a row for the skill its place stays empty.
    if (!coin->skillVo()) continue;
    // The centres 84 and 246 lie equally far from the two edges of a panel 330 wide.
    float x = 84 + 162 * float(i);
    coin->setPosition(x, 148);
    description_->addChild(coin);
    add_txt(22, coin->skillVo().text("name"), x, 90, description_.get(), {.maxWidth = 150});
  }
  line(getTxt("z00004") + toText(angels.getCalledAngelNum()) + "/" + toText(angels.getAllAngelNum()), 40, 22,
       C3_YELLOW_GOLD);
}

void AngelUI::choose(int angelEntry, MMSButton& button) {
  AngelManager& angels = g_roleData->angelManager;
  if (!angels.getAngelByID(angelEntry)->called()) {
    // onRecord holds back during the summoning, so the ring is sorted and built here when it is
    // over.
    return summonAngel(button, angelEntry, this, [this] {
      g_roleData->angelManager.sortAngel();
      build();
    });
  }
  angels.setAngelNew(angelEntry, false);
  angels.curAngel = angelEntry;
  options_.alwaysOpen = true;  // her painting stands behind her own screen
  g_systemEventManager->openUI(UI_Angel_Main, AngelOpen{angelEntry});
}

}  // namespace zaro
