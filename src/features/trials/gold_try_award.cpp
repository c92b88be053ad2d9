/*
 * Lists the gold trial's rewards by the damage they ask for and lets the player claim them. A
 * row's place in the sorted list is its identity: it goes into the row, into the claim sent to the
 * server and back out of the reply, and it is what showFirst scrolls to. After a claim or a new
 * login the rows are refreshed in place, not rebuilt.
 */
#include "features/trials/gold_try_award.h"

#include <algorithm>

#include "features/trials/gold_try.h"
#include "model/role_data.h"
#include "proto/trials.pb.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/damage_award.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Size kWindow{700, 590}, kRow = DamageAwardItem::kSize;

class GoldTryAwardItem : public DamageAwardItem {
 public:
  void ctor(const Row& award, int index, std::function<void(MMSButton&)> claim) {
    DamageAwardItem::ctor(g_roleData->goldTryAward, index, award.integer("damage"), std::move(claim));
    float middle = kSize.height / 2;
    // The rate is a fraction: 0.25 turns 1000 gold into 250 more, cut to a whole number. The
    // window's heading shows the same rate as 25.
    int64_t gold = award.integer("gold"), more = int64_t(double(gold) * g_roleData->getNiubilityCoinAddRate());
    goldNum = gold + more;
    add_img(g_load_ui + "img/costIcon1.png", "", 252, middle, this);
    // Moves up only when the extra amount needs the line below.
    addChild(createMMLabel(toText(gold), 26, {284, more ? middle + 17 : middle},
                           {.anchor = {0, 0.5f}, .color = C3_YELLOW_GOLD}));
    if (more)
      addChild(createMMLabel("+" + toText(more), 24, {284, middle - 18}, {.anchor = {0, 0.5f}, .color = C3_GREEN}));
  }

  // With the extra included; claim shows it as the reward.
  int64_t goldNum = 0;
};

void GoldTryAwardUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "", .backgroundSize = kWindow, .showResources = true, .alwaysOpen = true});
  showMask(true);
  auto title = add_img(g_load_ui + "cointrain_redbottom.png", "", kWindow.width / 2, kWindow.height - 44, this);
  title->addChild(
      createMMLabel(getTxt("x02002"), 36, {title->width() / 2, title->height() / 2 + 2}, {.color = C3_GOLD}));
  double rate = g_roleData->getNiubilityCoinAddRate();
  float y = kWindow.height - 106;
  auto line = [&](const std::string& text, float size, Color color) {
    addChild(createMMLabel(text, size, {kWindow.width / 2, y}, {.color = color}));
    y -= 34;
  };
  line(getTxt("x02003") + toText(g_roleData->goldTryAward.damage), 30, C3_WHITE);
  if (rate > 0) line(getTxt("x02009", int64_t(rate * 100)), 24, C3_GREEN);
  line(getTxt("x02004"), 24, C3_WHITE2);
  RowList awards = g_dataManager->getWholeTable("gold_trails_prize_info");
  // The order decides the index that is sent, so it must not change without the server. Equal
  // damage keeps the table's order.
  std::stable_sort(awards.begin(), awards.end(),
                   [](auto& a, auto& b) { return a.integer("damage") < b.integer("damage"); });
  // The list takes the height that the lines above leave: y is 382 after three lines and 416 after
  // two, which makes 358 or 392.
  list_ = createListView((kWindow.width - kRow.width) / 2, 34, kRow.width, y - 24);
  list_->setCellSize(kRow);
  list_->reloadByData(awards, [this](const Row& award, int index) {
    return make<GoldTryAwardItem>(award, index, [this, index](MMSButton& button) { claim(index, button); });
  });
  addChild(list_);
  showFirst();
  addEventListener(goldTryAwardGetted, this, &GoldTryAwardUI::onGetted);
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &GoldTryAwardUI::update);
}

void GoldTryAwardUI::update() {
  // The list may have no item to give for an index; such rows are passed over.
  for (int i = 0; i < list_->count(); ++i)
    if (auto* item = list_->cell<GoldTryAwardItem>(i)) item->showState();
  showFirst();
}

void GoldTryAwardUI::claim(int index, MMSButton& button) {
  proto::GoldTrailsPrizeReq request;
  request.set_index(index);
  spend<proto::GoldTrailsPrizeRes>(button, request, this, [this](const proto::GoldTrailsPrizeRes& reply) {
    // Goes by the index in the reply. Without an item there, no reward is shown.
    if (auto* item = list_->cell<GoldTryAwardItem>(reply.index())) showRewards({{COST_COIN_TYPE, 0, item->goldNum}});
  });
}

void GoldTryAwardUI::showFirst() {
  int first = g_roleData->getCanGetGoldTryAward().first;
  float room = list_->inner().height() - list_->height();
  // Turns a row into a share of the way the list can scroll: with rows 100 high and 400 of room,
  // row 2 gives 50, and row 5 would give 125 and is held at 100. Nothing moves when no reward
  // waits or when the whole list fits.
  if (first >= 0 && room > 0) list_->scrollToPercent(std::min(100.f, 100 * kRow.height * float(first) / room), 0.3f);
}

}  // namespace zaro
