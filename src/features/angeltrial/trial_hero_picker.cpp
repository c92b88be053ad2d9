/*
 * Lists the heroes whom a blessing can help, the most fitting first, and hands the chosen one to
 * picked_. The rates come from what the trial knows of each hero. Once the blessing has worked,
 * setBuyEffectHdr() updates the icon and closes the panel.
 */
#include "features/angeltrial/trial_hero_picker.h"

#include <algorithm>

#include "engine/action.h"
#include "features/angeltrial/trial_data.h"
#include "model/hero_order.h"
#include "services/language_manager.h"
#include "tables/row_kinds.h"
#include "widgets/cards.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

// The default rates stand for a hero who hasn't fought: full health and no energy. He is offered
// for Energy, but neither for Heal nor for Revive.
struct Offer {
  Ref<ClientHero> hero;
  const proto::TrialUnit* left;
  double hpRate = 1, energyRate = 0;
};

// 300 of 1200 gives 0.25. A maximum of 0 counts as 1, so nothing is divided by zero.
double rate(int value, int most) { return double(value) / std::max(1, most); }

bool helps(int effect, const Offer& offer) {
  bool lives = offer.hpRate > 0;
  switch (effect) {
    case BlessingEffect::Heal: return lives && offer.hpRate < 1;
    case BlessingEffect::Energy: return lives && offer.energyRate < 1;
    case BlessingEffect::Revive: return !lives;
    default: return false;
  }
}

std::vector<Offer> getBuffTypeAry(int effect) {
  std::vector<Offer> offers;
  for (auto& hero : heroesInOrder()) {
    Offer offer{hero, g_angelTrain->unit(UnitKind::Hero, hero->entry)};
    if (offer.left) {
      offer.hpRate = rate(offer.left->hp(), offer.left->max_hp());
      offer.energyRate = rate(offer.left->energy(), offer.left->max_energy());
    }
    if (helps(effect, offer)) offers.push_back(offer);
  }
  // Heal puts the weakest first, Energy the one closest to full. For Revive nobody comes before
  // another, and the stable sort keeps the usual order.
  std::ranges::stable_sort(offers, [effect](auto& a, auto& b) {
    if (effect == BlessingEffect::Heal) return a.hpRate < b.hpRate;
    return effect == BlessingEffect::Energy && a.energyRate > b.energyRate;
  });
  return offers;
}

}  // namespace

void AngelTrainBuffBuyUseSelectPanel::ctor(int effect) {
  UnitChoice::ctor(getTxt("c00045"));
  auto offers = getBuffTypeAry(effect);
  if (offers.empty()) add_txt(26, getTxt("trial_nobody"), width() / 2, height() / 2, this, {.color = C3_GRAY});
  addList()->reloadByData(offers, [this](const Offer& offer, int) {
    int entry = offer.hero->entry, quality = offer.hero->quality;
    auto icon = make<TrialUnitIcon>(HeroFace(*offer.hero), offer.left, true);
    icon->setScale(0.8f);
    icons_[entry] = icon;
    auto cell = make<UnitCell>(icon, CardFace::hero(entry).badge, getHeroName(entry, quality), getHeroColor(quality),
                               offer.hero->level, "trial_pick_" + toText(entry));
    icon->setY(icon->y() + 14);  // room for its bars
    MMSButton& button = cell->button();
    // picked_ is looked up at the click, so a handler set after ctor() works, and so does its
    // replacement later.
    button.setOnClickHandlerWithSound([this, entry, &button] { picked_(entry, button); });
    return cell;
  });
}

void AngelTrainBuffBuyUseSelectPanel::setBuyEffectHdr(const proto::TrialUnit& unit) {
  if (auto icon = icons_[unit.refer()]) icon->setLeft(unit);
  // The buttons can still be pressed until the panel closes. An empty function swallows that,
  // where a null one would throw.
  picked_ = [](int, MMSButton&) {};
  performWithDelay([this] { close(); }, 1);
}

}  // namespace zaro
