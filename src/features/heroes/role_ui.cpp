/*
 * Opens on one hero and lets two arrows lead through a list of heroes. A step replaces the whole
 * page, while the arrows and the chosen view pass from the old page to the new one.
 */
#include "features/heroes/role_ui.h"

#include <algorithm>

#include "base/time_util.h"
#include "features/heroes/guide_steps.h"
#include "model/hero_order.h"
#include "services/lists.h"
#include "shell/open/role_open.h"
#include "widgets/guide_points.h"
#include "widgets/scroll_arrows.h"

namespace zaro {

void RoleUI::ctor(const OpenArgs& data) {
  TimeUtil timed;
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .showResources = true});
  auto open = data.getOr<RoleOpen>();
  for (int entry : open.order)
    if (ClientHero* own = g_roleData->getHeroByEntry(entry)) order_.emplace_back(own);
  // Heroes from the given order that the player doesn't own were left out above; if none remain,
  // his own order is used.
  if (order_.empty()) order_ = heroesInOrder();
  Ref<ClientHero> hero = open.hero ? open.hero : order_.empty() ? nullptr : order_.front();
  if (!hero) return;
  // Arrows make sense only among the player's own heroes, and with more than one of them.
  if (!hero->cannot && order_.size() > 1) {
    arrows_ = make<Node>();
    TurnArrows places{"ROLE_FORMER_BTN", "ROLE_LATER_BTN", 46, 1238, 340};
    addTurnArrows(*arrows_, places, [this](int by) { step(by); });
  }
  showHero(hero, {.tab = open.tab});
  g_newGuideManager->setCheckPoint(HeroStep::LeaveHero, childByName("baseUIBackBtn"), UI_ROLE,
                                   [this] { onCloseHandler(); });
  g_newGuideManager->check(HeroStep::SkillTab);
}

void RoleUI::showHero(const Ref<ClientHero>& hero, RolePage::View view) {
  // Taken off before the old page goes, so they aren't removed along with it; arrows_ keeps them
  // alive in between.
  if (arrows_) arrows_->removeFromParent(false);
  if (page_) page_->removeFromParent();
  page_ = make<RolePage>(hero, view, arrows_);
  float scale = std::min(1.f, width() / RolePage::kSize.width);  // narrower windows show it whole
  page_->setScale(scale);
  // Centred across, with a quarter of the spare height on one side. A window of 960 x 720 gives a
  // scale of 0.75, a page 540 high and an offset of 45.
  page_->setPosition((width() - RolePage::kSize.width * scale) / 2, (height() - RolePage::kSize.height * scale) / 4);
  addChild(page_, kButtonDepth + 1);  // what opens over him covers the back button
}

void RoleUI::step(int by) {
  // Looks for the entry, not the object, as the page may hold another record of the same hero.
  auto at = std::ranges::find(order_, page_->hero().entry, [](auto& hero) { return hero->entry; });
  if (at == order_.end()) return;
  showHero(order_[size_t(wrapIndex(int(at - order_.begin()), by, int(order_.size())))], page_->view());
}

}  // namespace zaro
