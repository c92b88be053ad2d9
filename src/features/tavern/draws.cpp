/*
 * Works out what a tavern draw costs at this moment and builds the node that shows it. Free draws
 * come from the server's answer, tickets and money from the gacha_info table and from what the
 * player owns. createDrawPrice tries them in that order, so a free draw hides tickets and price.
 */
#include "features/tavern/draws.h"

#include "model/role_data.h"
#include "qx/node_effects.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/number_text.h"
#include "tables/row_kinds.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"

namespace zaro {

Tavern* g_tavern = nullptr;

TavernCard cardOf(int gacha) {
  return gacha == TavernDraw::GoldOne || gacha == TavernDraw::GoldTen ? GoldCard
         : gacha == TavernDraw::Vip                                   ? VipCard
                                                                      : DiamondCard;
}

Row gachaInfo(int gacha) { return g_dataManager->getRow("gacha_info", gacha, "entry"); }

// A kind of draw without a record in the answer counts as not free.
bool isFree(const proto::GachaInfoRes& tavern, int gacha) {
  auto& records = tavern.gachainfos();
  return std::any_of(records.begin(), records.end(),
                     [&](auto& record) { return record.gacha() == gacha && record.freetimes() > 0; });
}

// The item is read from the GoldOne row, whichever draw asks.
int64_t ticketsOwned() { return g_roleData->getItemNum(int(gachaInfo(TavernDraw::GoldOne).integer("item"))); }

// All or nothing: GoldTen needs 10, so with 9 tickets the result is 0 and the price falls back to
// money, with 10 it is 10. A draw whose row names no item gives 0 too.
int64_t ticketsFor(int gacha) {
  int64_t needed = gacha == TavernDraw::GoldTen ? 10 : 1;
  return gachaInfo(gacha).integer("item") && ticketsOwned() >= needed ? needed : 0;
}

Ref<MMNode> createDrawPrice(const proto::GachaInfoRes& tavern, int gacha, bool withCaption) {
  constexpr float size = 26;
  if (isFree(tavern, gacha)) {
    auto free = createContentNode({{.text = getTxt("z00511"), .fontSize = 30, .color = C3_GREEN}});
    free->setAnchor(0.5f, 0.5f);
    breath(free.get(), {.forever = true, .scale = 1.15f, .duration = 1.6f});
    return free;
  }
  Row row = gachaInfo(gacha);
  std::vector<ContentItem> items;
  if (withCaption) items.push_back({.text = getTxt("z00510"), .fontSize = size, .gap = 10});
  if (int64_t tickets = ticketsFor(gacha)) {
    items.push_back({.picture = dropPicture({ITEM_TYPE, int(row.integer("item"))}), .scale = 0.38f, .gap = 6});
    items.push_back({.text = "x" + toText(tickets), .fontSize = size, .gap = 12});
    items.push_back(
        {.text = getTxt("z00508") + toText(ticketsOwned()) + getTxt("z00509"), .fontSize = 22, .color = C3_GRAY});
  } else {
    int currency = int(row.integer("cost_type"));
    int64_t price = row.integer("cost");
    bool gold = currency == COST_COIN_TYPE, enough = g_roleData->player.getAssetNum(currency) >= price;
    // The gap of -100 pulls the text, which is 100 wide, back onto the plate.
    items.push_back(
        {.picture = g_load_ui + (gold ? "common_coin_frame.png" : "common_diamond_frame.png"), .gap = -100});
    items.push_back({.text = getShowNum(price), .fontSize = size, .color = enough ? C3_WHITE : C3_RED_2, .width = 100});
  }
  auto price = createContentNode(items);
  price->setAnchor(0.5f, 0.5f);
  return price;
}

}  // namespace zaro
