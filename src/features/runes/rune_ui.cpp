/*
 * Leads from choosing a hero to feeding one of his runes and back. runePanel_ stays for the whole
 * life of the screen and is hidden while enchantingPanel_ exists; whether that pointer is set
 * decides what openRune and onBackHandler do. before_ holds the rune values from the moment the
 * panel was opened, and going back compares them with the new ones to announce the gains.
 */
#include "features/runes/rune_ui.h"

#include <algorithm>

#include "base/text.h"
#include "features/runes/hero_list.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "shell/window_kinds.h"
#include "widgets/alert_manager.h"

namespace zaro {

void RuneUI::ctor(const OpenArgs& data) {
  uiLayerBg = "rune_ground";
  BaseUI::ctor(
      data,
      {.backButton = true, .closeButton = false, .showResources = true, .resources = {true, true, false, true, false}});
  fitWindow(*this);
  runePanel_ = make<RunePanel>(RunePanel::Events{[this] { createHeroList(); }, [this](int step) { toOtherHero(step); },
                                                 [this](int idx) { openRune(idx); }});
  addChild(runePanel_);
}

// --- the hero

void RuneUI::createHeroList() {
  auto list = make<RuneHeroList>([this](const Ref<ClientHero>& hero) {
    // Must come first: it makes the figure and the runes that the show then hides and reveals.
    showHero(hero);
    runePanel_->playHeroShowEffect();
  });
  // The list takes the whole height.
  g_uiLayer->setPlayerInfoVisible(false);
  setVisibleBackBtn(false);
  list->onClosed([this] { show(); });
  list->show(*this);
}

void RuneUI::showHero(const Ref<ClientHero>& hero) {
  hero_ = hero;
  runePanel_->refreshHero(hero);
}

void RuneUI::toOtherHero(int step) {
  // Sorted anew at each step, so the order follows what the heroes have gained since.
  auto heroes = RuneDataHelp::sortHeroData();
  int now = int(std::find(heroes.begin(), heroes.end(), hero_) - heroes.begin());
  showHero(heroes[size_t(wrapIndex(now, step, int(heroes.size())))]);
}

// --- a rune

static std::vector<int64_t> valuesOf(const ClientHero& hero) {
  // One value per slot, in slot order, so a rune's idx is also its index here.
  std::vector<int64_t> values;
  for (auto& rune : RuneDataHelp::getHeroRuneList(hero)) values.push_back(rune.value(rune.curLevel));
  return values;
}

void RuneUI::openRune(int idx) {
  RuneInfo rune(*hero_, idx);
  if (rune.isLocked) return;
  bool canRise = rune.curLevel < rune.maxLevel;
  if (!canRise) {
    g_alertManager->popupMsg(rune.limitText());
    return;
  }
  // An open panel just changes its rune. before_ stays untouched, so the gains of several runes
  // fed in one visit are all counted.
  if (enchantingPanel_) return enchantingPanel_->showRune(idx);
  before_ = valuesOf(*hero_);
  runePanel_->setVisible(false);
  enchantingPanel_ = make<EnchantingPanel>(hero_, idx, [this](int step) { toOtherRune(step); });
  addChild(enchantingPanel_);
}

void RuneUI::toOtherRune(int step) {
  int idx = enchantingPanel_->rune().idx;
  // Tries the other slots in the direction of step, skipping runes that are locked or at their
  // cap. The fifth try is the current rune again, so the message appears only when none of the
  // five can rise.
  for (int i = 1; i <= kRuneSlots; ++i) {
    RuneInfo rune(*hero_, wrapIndex(idx, step * i, kRuneSlots));
    if (!rune.isLocked && rune.curLevel < rune.maxLevel) return openRune(rune.idx);
  }
  g_alertManager->popupMsg(getTxt("m00417"));
}

void RuneUI::onBackHandler() {
  if (!enchantingPanel_) return onCloseHandler();
  enchantingPanel_->removeFromParent();
  // Cleared so that the next rune gets a new panel with new starting values, and the next step
  // back closes the screen.
  enchantingPanel_ = nullptr;
  runePanel_->setVisible(true);
  // Comes before the gains are shown, because onRuneLevelUP animates the figure and the power text
  // that this call rebuilds.
  runePanel_->refreshHero(hero_);
  auto runes = RuneDataHelp::getHeroRuneList(*hero_);
  for (auto& rune : runes) {
    // A rune that gave 120 on opening and gives 150 now is announced with " +30"; an unchanged one
    // is passed over.
    if (int64_t more = rune.value(rune.curLevel) - before_[size_t(rune.idx)]; more > 0)
      runePanel_->onRuneLevelUP(rune.name + " +" + toText(more));
  }
}

}  // namespace zaro
