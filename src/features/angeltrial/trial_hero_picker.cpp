#include "features/angeltrial/trial_hero_picker.h"

#include <algorithm>

#include "engine/action.h"
#include "features/angeltrial/trial_data.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"

namespace zaro {
namespace {

enum Effect { Heal = 0, Energy = 1, Revive = 5 };
constexpr Size kWindow{960, 620}, kCell{440, 172};

struct Offer {
  Ref<ClientHero> hero;
  const proto::TrialUnit* left;
  double hpRate = 1, energyRate = 0;
};

double rate(int value, int most) { return double(value) / std::max(1, most); }

std::vector<Offer> getBuffTypeAry(int effect) {
  std::vector<Offer> offers;
  for (auto& hero : g_roleData->heroes) {
    Offer offer{hero, g_angelTrain->unit(UnitKind::Hero, hero->entry)};
    if (offer.left)
      offer.hpRate = rate(offer.left->hp(), offer.left->max_hp()),
      offer.energyRate = rate(offer.left->energy(), offer.left->max_energy());
    bool lives = offer.hpRate > 0;
    if (effect == Heal     ? lives && offer.hpRate < 1
        : effect == Energy ? lives && offer.energyRate < 1
                           : effect == Revive && !lives)
      offers.push_back(offer);
  }
  std::ranges::stable_sort(offers, [effect](auto& a, auto& b) {
    double first = effect == Heal ? a.hpRate - b.hpRate : effect == Energy ? b.energyRate - a.energyRate : 0;
    if (first != 0) return first < 0;
    auto& x = *a.hero;
    auto& y = *b.hero;
    return std::tuple(-x.level, -x.star, -x.quality, -x.xp, x.entry) <
           std::tuple(-y.level, -y.star, -y.quality, -y.xp, y.entry);
  });
  return offers;
}

}  // namespace

void AngelTrainBuffBuyUseSelectPanel::ctor(int effect) {
  MMDialog::ctor(kWindow, getTxt("c00045"));
  auto offers = getBuffTypeAry(effect);
  if (offers.empty())
    add_txt(26, getTxt("trial_nobody"), kWindow.width / 2, kWindow.height / 2, this, {.color = C3_GRAY});
  auto list = createListView(36, 28, 2 * kCell.width + 8, kWindow.height - 116);
  list->setCellSize(kCell);
  list->setRowNum(2);
  addChild(list);
  list->reloadByData(offers, [this](const Offer& offer, int) {
    auto cell = make<MMNode>();
    cell->setContentSize(kCell);
    int entry = offer.hero->entry;
    auto ground = createButton(g_load_ui + "zaro_rolePanelUI/HeroListPanelBg1.png", "",
                               {kCell.width / 2, kCell.height / 2}, "trial_pick_" + toText(int64_t(entry)));
    ground->setMargins({30, 30, 30, 30});
    ground->setContentSize({kCell.width - 8, kCell.height - 8});
    ground->setPressScale(1.01f);
    ground->setOnClickHandlerWithSound([this, entry, ground = ground.get()] { picked_(entry, *ground); });
    cell->addChild(ground);
    auto icon = make<TrialUnitIcon>(HeroFace(*offer.hero), offer.left, true);
    icon->setScale(0.8f);
    icon->setPosition(80, kCell.height / 2 + 14);
    cell->addChild(icon);
    icons_[entry] = icon;
    add_txt(26, getHeroName(entry, offer.hero->quality), 160, 112, cell.get(),
            {.anchor = {0, 0.5f}, .color = getQualityColor(offer.hero->quality / 10)});
    add_txt(22, getTxt("c00012") + " " + toText(int64_t(offer.hero->level)), 160, 72, cell.get(),
            {.anchor = {0, 0.5f}});
    return cell;
  });
}

void AngelTrainBuffBuyUseSelectPanel::setBuyEffectHdr(const proto::TrialUnit& unit) {
  if (auto icon = icons_[unit.refer()]) icon->setLeft(unit);
  picked_ = [](int, MMSButton&) {};
  performWithDelay([this] { close(); }, 1);
}

}  // namespace zaro
