/*
 * Lists the player's heroes or angels, lowest activity first, and lets one of them drink from an
 * event on the map. Choosing a tab rebuilds the list, joining each unit with the activity that
 * came with the opening data. A click on a coin sends the request unless the unit is full; success
 * updates the coin, announces that the event is gone and closes the window after a short shrink.
 */
#include "features/guildwar/hero_box.h"

#include <algorithm>

#include "engine/action.h"
#include "features/guildwar/war_elements.h"
#include "model/role_data.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Size kWindow{620, 600}, kCell{126, 132};

// The cast is unchecked. It holds because updateViewWithType gives each unit a WarUnitActivity
// before any coin can be clicked.
static WarUnitActivity& activityOf(const LineUnit& unit) { return static_cast<WarUnitActivity&>(*unit.activityInfo); }

void HeroBoxWindow::ctor(const OpenArgs& data) {
  open_ = data.getOr<HeroBoxOpen>();
  uiLayerBg = "guild_ui_bg";
  BaseUI::ctor(data, {.background = "", .backgroundSize = kWindow, .title = getTxt("war_bottle_title")});
  setAnchor(0.5f, 0.5f);  // it shrinks into its middle
  add_txt(22, getTxt("war_bottle_hint"), kWindow.width / 2, 50, this, {.color = C3_WHITE2, .maxWidth = 560});
  listView = createListView(46, 84, kCell.width * 4 + 24, 350);
  listView->setRowNum(4);
  listView->setCellSize(kCell);
  addChild(listView);
  // The tab index is cast straight to UnitKind, so the order of the tabs has to follow the values
  // of that enum.
  tabs_ = make<MMSTabGroup>(0, 0, [this](int now, int) { updateViewWithType(UnitKind(now)); });
  const char* titles[] = {"war_heroes", "war_angels"};
  for (int i = 0; i < 2; ++i) {
    tabs_->addTab(
        createButton(g_load_ui + "sociatyBattle/rank/rank_tab_s1.png", "", {}, i ? "tab_angels" : "tab_heroes",
                     getTxt(titles[i]), 24, g_load_ui + "sociatyBattle/rank/rank_tab_s2.png"),
        kWindow.width / 2 + (i ? 96.f : -96.f), 476);
  }
  addChild(tabs_);
  // The tab callback fills listView, so a tab is selected only after the list and both tabs exist.
  tabs_->setSelectIndex(int(UnitKind::Hero));
}

void HeroBoxWindow::updateViewWithType(UnitKind kind) {
  std::vector<Ref<LineUnit>> units;
  if (kind == UnitKind::Hero) {
    for (auto& hero : g_roleData->heroes) units.push_back(createBaseHeroInfo(*hero));
  } else {
    for (auto& angel : g_roleData->angelManager.getCalledAngelTable()) units.push_back(createBaseAngelInfo(*angel));
  }
  for (auto& unit : units) {
    // Starts from a default activity, which stays for units that the opening data does not
    // mention.
    unit->activityInfo = std::make_shared<WarUnitActivity>(kind, unit->entry);
    for (auto& known : open_.data.units()) {
      if (known.ref_type() == kind && known.ref_id() == unit->entry)
        unit->activityInfo = std::make_shared<WarUnitActivity>(known);
    }
    unit->activityInfo->isToldAtRest = true;
  }
  // The sort is stable, so units with equal activity keep the order in which the role data gave
  // them.
  std::stable_sort(units.begin(), units.end(),
                   [](auto& a, auto& b) { return a->activityInfo->activity < b->activityInfo->activity; });
  listView->reloadByData(units, [this, kind](const Ref<LineUnit>& unit, int index) -> Ref<Node> {
    auto cell = make<Node>();
    cell->setContentSize(kCell);
    Ref<LineCoin> coin = kind == UnitKind::Hero ? Ref<LineCoin>(make<LineHeroCoin>(LineCoin::Place::List, unit))
                                                : Ref<LineCoin>(make<LineAngelCoin>(LineCoin::Place::List, unit));
    coin->setPosition(kCell.width / 2, kCell.height / 2 + 6);
    coin->touch().setName("unit_" + toText(index + 1));
    // The handler belongs to the coin, so it holds a plain pointer; a Ref here would make the coin
    // keep itself alive.
    coin->touch().setOnClickHandlerWithSound([this, unit, kind, coin = coin.get()] { drink(unit, kind, *coin); });
    cell->addChild(coin);
    return cell;
  });
}

void HeroBoxWindow::drink(const Ref<LineUnit>& unit, UnitKind kind, LineCoin& coin) {
  int before = activityOf(*unit).activity;
  if (before >= activityOf(*unit).full) return g_alertManager->floatMsg(getTxt("f00207"), C3_YELLOW);
  proto::WarDrinkReq request;
  request.set_id(open_.event_id);
  request.set_ref_type(int(kind));
  request.set_ref_id(unit->entry);
  // The reply holds Refs to the unit and the coin, because changing the tab can rebuild the list
  // while the request is under way.
  spend<proto::WarDrinkRes>(
      coin.touch(), request, this,
      [this, unit, before, coin = Ref<LineCoin>(&coin)](const proto::WarDrinkRes& reply) {
        unit->activityInfo = std::make_shared<WarUnitActivity>(reply.unit());
        unit->activityInfo->isToldAtRest = true;
        coin->updateData(unit);
        coin->runAction(act::sequence({act::scaleTo(0.15f, 1.2f), act::scaleTo(0.15f, 1)}));
        // The gain is the server's new value less the one read before the request: from 70 to 90
        // it reports 20. No gain, no message.
        if (int more = unit->activityInfo->activity - before)
          g_alertManager->floatMsg(getTxt("f00208", more), C3_YELLOW);
        // The event is announced at once, while the window stays 0.5 seconds more and then shrinks
        // for 0.3 before it closes.
        dispatchEvent(WAR_EVENT_GONE, reply.id());
        runAction(
            act::sequence({act::delay(0.5f), act::scaleTo(0.3f, 0.01f), act::call([this] { onCloseHandler(); })}));
      },
      [this](const RequestFailure& failure) {
        if (!failure.status) onCloseHandler();  // the sea shows whether it is still full
      });
}

}  // namespace zaro
