/*
 * Shows what the player's ranks earn and hands out the coins that have gathered. The constructor
 * lays out the rows from the answer held in g_topArenaPrize, so one must be there before the
 * dialog is made. Later answers reach only onTold, which renews the waiting coins, the button and
 * the red point; the rank rows stay as they were built.
 */
#include "features/toparena/high_arena_reward.h"

#include "features/toparena/top_arena.h"
#include "proto/asset_type.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "tables/rank_bands.h"
#include "widgets/alert_manager.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

// A rank of 0 or less means no rank: it is worth 0 and the table isn't searched.
static int64_t bandValue(const char* table, const char* column, int64_t rank) {
  return rank > 0 ? bandOf(g_dataManager->getWholeTable(table), rank).integer(column) : 0;
}

void HighArenaReward::ctor() {
  constexpr Size size{720, 560};
  constexpr float left = 60;
  MMDialog::ctor(size, getTxt("f00243"), {.closeOutside = false});
  const proto::TopArenaPrizeInfoRes& info = **g_topArenaPrize;
  int64_t top = info.toparena_rank(), arena = info.arena_rank();
  // The smaller rank number counts, and the top arena wins a tie. Top 12 against arena 9 takes the
  // arena's prize; top 0 against arena 9 does too, since 0 is no rank.
  bool topCounts = arena <= 0 || (top > 0 && top <= arena);
  auto text = [&](const std::string& text, float y, Color color = C3_WHITE) {
    return add_txt(24, text, left, y, this, {.anchor = {0, 0.5f}, .color = color, .maxWidth = size.width - 2 * left});
  };
  text(getTxt("f00244", top) + (arena > 0 ? "，" + getTxt("f00245", arena) : ""), 436, C3_ORANGE1);
  text(getTxt(topCounts ? "f00230" : "w10043") + getTxt("f00246"), 390, C3_WHITE2);
  auto put = [&](const std::string& words, float y, const Ref<Node>& value) {
    auto caption = text(words, y);
    value->setAnchor(0, 0.5f);
    value->setPosition(left + caption->width() + 10, y);
    addChild(value);
  };
  put(getTxt("f00247"), 334,
      make<MMRewardPanelRender>(int(bandValue("arena_daily_rank_prize_info", "drops", topCounts ? top : arena))));
  text(getTxt("f00244", top) + "，" + getTxt("f00248"), 278, C3_ORANGE1);
  put(getTxt("f00249"), 230,
      make<ResIconNum>(COST_TOP_ARENA_TYPE, bandValue("toparena_rank_prize_info", "amount", top)));
  waiting_ = make<ResIconNum>(COST_TOP_ARENA_TYPE, 0);
  put(getTxt("f00250", g_dataManager->getVariableInt("TOP_ARENA_COIN_HOURS")), 174, waiting_);
  auto owned = make<CostNode>(COST_TOP_ARENA_TYPE);
  owned->setPosition(size.width - left - owned->width(), 151);
  addChild(owned);
  takeBtn_ = add_btn(g_load_ui + "btn/btn_green.png", "btn_take_coins", size.width / 2, 86, this, getTxt("f00251"));
  takeBtn_->setOnClickHandlerWithSound([this] { take(); });
  addEventListener(TOP_ARENA_PRIZE_TOLD, this, &HighArenaReward::onTold);
  // Called by hand once for the answer already here. It must come after waiting_ and takeBtn_ are
  // made, because it writes to both.
  onTold();
}

void HighArenaReward::onTold() {
  int64_t coins = (*g_topArenaPrize)->toparena_money();
  waiting_->updateNum(coins);
  takeBtn_->setGrey(coins <= 0);
  takeBtn_->showAlert(coins > 0);
  // HighArenaUI::showNews reads this entry for the red point on its Rewards button.
  g_roleData->btnDataManager.updateBtnDataHdr(RedPointOf::TopArena, coins > 0);
}

void HighArenaReward::take() {
  if ((*g_topArenaPrize)->toparena_money() <= 0) return g_alertManager->floatMsg(getTxt("f00254"), C3_VIP_YELLOW_LIGHT);
  // The handler only shows the prizes. TopArenaPrize lists this reply under changedBy, and its
  // event leads back to onTold.
  spend<proto::TopArenaPrizeRes>(*takeBtn_, proto::TopArenaPrizeReq(), this,
                                 [](const proto::TopArenaPrizeRes& reply) { showRewards(reply.prizes()); });
}

}  // namespace zaro
