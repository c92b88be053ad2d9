#include "develop/test_screens.h"

#include "model/role_data.h"
#include "services/kinds.h"
#include "services/services.h"
#include "shell/system_event_manager.h"
#include "tables/sql_manager.h"
#include "widgets/drop.h"
#include "widgets/layout/layout_controls.h"

namespace zaro {
namespace {

constexpr int kRows = 40, kItems = 6;
constexpr float kStep = 60;

class PackItemBox : public MMNode {
 public:
  void ctor(const RowList& items, int row) {
    setContentSize({kStep * kItems, kStep});
    for (int i = 0; i < kItems; ++i) {
      size_t index = size_t(row * kItems + i);
      if (index >= items.size()) return;
      auto item = make<MMPropItem>(int(items[index].integer("entry")));
      item->setScale((kStep - 6) / MMDropItem::kSize);
      item->setPosition(kStep * float(i), 0);
      addChild(item);
    }
  }
};

}  // namespace

void TestUI::ctor(const OpenArgs& data) {
  constexpr Size kWindow{460, 600};
  BaseUI::ctor(data, {.background = "", .backgroundSize = kWindow, .title = "TestUI"});
  auto table = make<CCBTableView>();
  table->setName("ItemPanel");
  table->setPosition(50, 50);
  table->setCellSize({kStep * kItems, kStep});
  table->setNumberOfCellHandler([] { return kRows; });
  RowList items;
  g_SqlManager->getTable("item_info", items);
  table->setCellAtIndexHandler([items](int index) { return make<PackItemBox>(items, index); });
  table->createCCBTableView({kStep * kItems, 470});
  addChild(table);
}

void TestUI2::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "", .title = "测试标题", .backButton = true});
}

void TestUI2::onBackHandler() {
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::GOLD_TRY;
  fight->levelEntry = 1000000;
  fight->played = true;
  fight->test = true;
  constexpr std::pair<int, int> heroes[] = {{310000, 1}, {300000, 4}};
  for (auto [entry, place] : heroes)
    if (ClientHero* hero = g_roleData->getHeroByEntry(entry))
      fight->attacker.push_back({.info = Ref<ClientHero>(hero), .pos = place});
  if (fight->attacker.empty() && !g_roleData->heroes.empty())
    fight->attacker.push_back({.info = g_roleData->heroes.front(), .pos = 1});
  if (ClientAngel* angel = g_roleData->getAngelByEntry(600000))
    fight->attacker.push_back({.info = OwnAngel{angel->angel_entry}, .pos = kAngelSlot});
  g_systemEventManager->openFight(fight);
}

}  // namespace zaro
