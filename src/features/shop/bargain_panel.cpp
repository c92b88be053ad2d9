/*
 * Picks the stocks that count as bargains and offers to sell them together. getBargainStocks makes
 * the choice, and ctor lays out the items with their total and prepares one request for the lot.
 * The dialog closes on the server's answer, or through onRecord when a new login shows that none
 * of the offered items is left.
 */
#include "features/shop/bargain_panel.h"

#include <algorithm>

#include "features/shop/goods.h"
#include "model/role_data.h"
#include "proto/shop.pb.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "services/media_player.h"
#include "services/number_text.h"
#include "services/server_time.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/game_ui_tools.h"
#include "widgets/gui_creator.h"
#include "widgets/spend.h"

namespace zaro {

constexpr float kWidth = 620, kRow = 114, kFooter = 160, kTitle = 92;

// Counts each stock with its full amount, since a bargain sells whole stocks.
static int64_t worthOf(const std::vector<ClientStock>& stocks) {
  int64_t sum = 0;
  for (auto& stock : stocks) sum += stock.amount * stock.itemVo.integer("price");
  return sum;
}

std::vector<ClientStock> getBargainStocks() {
  std::vector<ClientStock> wanted;
  for (auto& stock : g_roleData->inventory) {
    // The test of itemVo stands before isBargain, which is handed that row.
    if (wanted.size() < kMostBargains && stock.itemVo && isBargain(stock.itemVo, g_timeManager->getTime()))
      wanted.push_back(stock);
  }
  // It is all or nothing, and the limit itself is already too much: with 900 gold, a worth of 100
  // and a limit of 1000, the result is empty.
  bool fits = worthOf(wanted) + g_roleData->player.gold < g_dataManager->getVariableInt("GOLD_LIMIT");
  return fits ? wanted : std::vector<ClientStock>();
}

void BargainPanel::ctor(const std::vector<ClientStock>& stocks) {
  // Two stocks share a row, rounded up: 3 stocks need 2 rows, which makes the height 92 + 228 +
  // 160 = 480.
  size_t rows = (stocks.size() + 1) / 2;
  float height = kTitle + kRow * float(rows) + kFooter;
  MMDialog::ctor({kWidth, height}, getTxt("d00159"));
  addChild(make<OpenBoxNode>());  // a lesson waits meanwhile
  int64_t pieces = 0;
  for (size_t i = 0; i < stocks.size(); ++i) {
    pieces += stocks[i].amount;
    bool alone = stocks.size() == 1;
    // A single stock is moved to the middle; otherwise even indexes go left and odd ones right. y
    // counts from the bottom and i / 2 drops the remainder, so with 3 stocks the last one lies at
    // 480 - 92 - 228 = 160, right above the footer.
    float x = alone ? kWidth / 2 - 120 : i % 2 ? kWidth / 2 + 10 : 46, y = height - kTitle - kRow * float(i / 2 + 1);
    auto icon = make<MMDropItem>(DropRecord{ITEM_TYPE, stocks[i].entry});
    icon->setPosition(x, y + 2);
    addChild(icon);
    add_txt(24, stocks[i].itemVo.text("name"), x + 122, y + 76, this,
            {.anchor = {0, 0.5f}, .color = getQualityColor(stocks[i].quality), .maxWidth = 150});
    add_txt(24, "X" + toText(stocks[i].amount), x + 122, y + 36, this, {.anchor = {0, 0.5f}});
  }
  int64_t price = worthOf(stocks);
  auto footer = createContentNode({{.text = getTxt("d00160") + " "},
                                   {.text = toText(pieces), .color = C3_YELLOW_GOLD},
                                   {.text = " " + getTxt("d00161") + " "},
                                   {.picture = ClientPlayer::getCostIcon(COST_COIN_TYPE), .scale = 0.6f, .gap = 4},
                                   {.text = getShowNum(price), .color = C3_YELLOW_GOLD}});
  footer->setAnchor(0.5f, 0.5f);
  footer->setPosition(kWidth / 2, 126);
  addChild(footer);
  auto sell = add_btn(g_load_ui + "btn/btn_green.png", "btn_bargain", kWidth / 2, 64, this, getTxt("d00162"));
  proto::BargainReq request;
  for (auto& stock : stocks) {
    // The request names the items without amounts. offered_ keeps the same entries for onRecord.
    request.add_items(stock.entry);
    offered_.push_back(stock.entry);
  }
  // The button is captured as a plain pointer, because a counted reference inside its own handler
  // would keep it alive for good. request and price are copied, as both locals end with ctor.
  sell->setOnClickHandlerWithSound([this, sell = sell.get(), request, price] {
    spend<proto::BargainRes>(*sell, request, this, [this, price](auto&) {
      g_mediaManager->playEffect("normalShop_sell_voice");
      // Shows the price worked out when the dialog was built; the answer's content is not read.
      g_alertManager->floatMsg2(getTxt("d00163", getShowNum(price)), C3_YELLOW);
      close();
    });
  });
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &BargainPanel::onRecord);
}

// Sold, although no answer came.
void BargainPanel::onRecord() {
  // One offered item still in the inventory keeps the dialog open, so the player can try the sale
  // again.
  if (std::none_of(offered_.begin(), offered_.end(), [](int item) { return g_roleData->getItemNum(item) > 0; }))
    close();
}

}  // namespace zaro
