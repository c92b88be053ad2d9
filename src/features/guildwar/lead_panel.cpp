/*
 * Shows a story of picture pages over the whole window, with a row of dots that marks the current
 * page. The page view asks makePage for each page and reports turns, which repaint the dots. The
 * last page's button and the back key both go through end(), which sends its event and then
 * removes the panel. Pages count from 0 in the page view, but from 1 for the dots and in the names
 * of pictures and texts.
 */
#include "features/guildwar/lead_panel.h"

#include "base/text.h"
#include "engine/scroll_view.h"
#include "engine/touch.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/help_panel.h"
#include "widgets/masks.h"

namespace zaro {
namespace {

constexpr int kPages = 6;
constexpr float kDotStep = 38;

}  // namespace

// Weak, so a panel that has closed reads as none here and isn't kept alive by this variable.
static Weak<SocaityBattleLeadPanel> shown;

void SocaityBattleLeadPanel::show(bool again, const Owner& owner) {
  if (shown) shown->removeFromParent();
  auto panel = make<SocaityBattleLeadPanel>(again);
  shown = panel.get();
  g_LayerManager->msgLayer->addChild(panel, owner, LayerDepth::Dialog);
}

void SocaityBattleLeadPanel::ctor(bool again) {
  Size window = g_gameManager->winSize;
  setPosition(g_gameManager->getLeftBottomPos());
  setContentSize(window);
  addChild(make<GameMaskPanel>(), -1);
  pages_ = make<PageView>(window);
  pages_->setScrollSpeed(0.75f);
  pages_->setPages(kPages, [this, again](int index) { return makePage(index, again); });
  pages_->onTurn([this](int index) { setCurDotByIndex(index + 1); });
  pages_->setName("war_lead_pages");
  addChild(pages_);
  for (int i = 0; i < kPages; ++i) {
    // Centres the row: with six pages the factor runs from -2.5 to 2.5, so the outer dots stand 95
    // to either side of the middle.
    float x = window.width / 2 + kDotStep * (float(i) - (kPages - 1) / 2.f);
    dotsObj.push_back(createSprite(g_load_ui + "sociatyBattle/dotUnSelected.png", x, window.height / 2 - 226));
    addChild(dotsObj.back());
  }
  setCurDotByIndex(1);
  onBackKey(this, [this, again] {
    end();
    return again;  // whoever comes for the first time leaves the war as well
  });
}

void SocaityBattleLeadPanel::end() {
  // The event goes out first, since removal may drop the last reference to this panel.
  dispatchEvent(lead_page_last_cell_btn_click_event);
  removeFromParent();
}

Ref<Node> SocaityBattleLeadPanel::makePage(int index, bool again) {
  Size window = g_gameManager->winSize;
  auto page = make<Node>();
  page->setContentSize(window);
  Vec2 middle{window.width / 2, window.height / 2 + 20};
  page->addChild(createSprite(g_load_ui + "sociatyBattle/leadBg.png", middle.x, middle.y));
  std::string number = toText(index + 1);
  page->addChild(createSprite(g_load_ui + "sociatyBattle/lead_" + number + ".png", middle.x, middle.y + 50));
  page->addChild(createMMLabel(getTxt("war_lead_" + number), 24, {middle.x, middle.y - 148},
                               {.dimensions = {740, 0}, .hAlign = HAlign::Center, .anchor = {0.5f, 1}}));
  // Each page before the last lies under a window-wide button, so a tap anywhere turns on. The
  // last page has only its close button.
  if (index + 1 < kPages) {
    auto next = createTransparentButton(window.width / 2, window.height / 2, window.width, window.height);
    next->setOnClickHandlerWithSound([this, index] { pages_->turnTo(index + 1); });
    TouchDispatcher::setQuick(*next);
    page->addChild(next);
    return page;
  }
  auto close = createButton(g_load_ui + "btn/btn_green.png", "", {middle.x, middle.y - 208}, "btn_lead_close",
                            getTxt(again ? "war_close" : "f00156"));
  close->setScale(0.8f);  // between text and dots
  close->setOnClickHandlerWithSound([this] { end(); });
  page->addChild(close);
  return page;
}

void SocaityBattleLeadPanel::setCurDotByIndex(int index) {
  // Repaints all dots, so the one marked before needn't be remembered.
  for (int i = 0; i < kPages; ++i) {
    dotsObj[size_t(i)]->setPicture(g_load_ui + "sociatyBattle/" +
                                   (i + 1 == index ? "dotSelected.png" : "dotUnSelected.png"));
  }
}

}  // namespace zaro
