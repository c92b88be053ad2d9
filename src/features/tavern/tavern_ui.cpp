/*
 * Offers the draws and carries one from tap to cards. A tap goes through draw(), which checks the
 * VIP level, a draw still under way and the means to pay, then asks the server; onDrawn() lays the
 * returned items on a stage over the choice. Drawing again from that stage takes the same path, so
 * the old stage stays until the next reply replaces it. Prices are refreshed by server news and by
 * changes of gold, diamonds or items.
 */
#include "features/tavern/tavern_ui.h"

#include "engine/engine.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/media_player.h"
#include "shell/function_type.h"
#include "shell/open/tavern_open.h"
#include "shell/shortage.h"
#include "tables/row_kinds.h"
#include "widgets/alert_manager.h"
#include "widgets/guide_button.h"
#include "widgets/spend.h"

namespace zaro {

constexpr int kLeaveStep = 10100;

void TavernUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.backButton = true, .closeButton = false, .showResources = true});
  auto ground = add_img(g_load_ui + "tavern_bg.jpg", "", width() / 2, height() / 2, this);
  // The larger ratio covers the whole window and lets the rest stick out: a 1000x500 picture in a
  // 1200x720 window takes 1.44, not 1.2, and becomes 1440x720.
  ground->setScale(std::max(width() / ground->width(), height() / ground->height()));
  tavernFg_ = make<TavernFg>(**g_tavern, [this](int gacha, MMSButton& button) { draw(gacha, button); });
  tavernFg_->setPosition(width() / 2, height() / 2 - 30);
  addChild(tavernFg_);
  addEventListener(TAVERN_TOLD, this, &TavernUI::onTold);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &TavernUI::onPlayer);
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &TavernUI::onItems);
  if (*g_tavern) onTold();
  else g_tavern->ask();
  setCheckButton(kLeaveStep, childByName<MMSButton>("baseUIBackBtn"), UI_TAVERN_UI);
}

void TavernUI::onEnter() {
  oldMusic_ = g_mediaManager->musicName();
  g_mediaManager->playBgMusic("tavern_voice/tavern_bg");
  g_newGuideManager->check(kFirstCardStep);
}

void TavernUI::onExit() {
  if (!oldMusic_.empty()) g_mediaManager->playBgMusic(oldMusic_);
  BaseUI::onExit();
}

void TavernUI::showPrices() {
  tavernFg_->update();
  if (tavernStage_) tavernStage_->showPrice();
}

void TavernUI::onPlayer(const FieldChanges& changes) {
  if (changes.has("gold") || changes.has("diamond")) showPrices();
}

void TavernUI::onTold() {
  showPrices();
  // Finds the shortest cooldown still running; 0 means none was found. Cooldowns of 0, 300 and 120
  // give 120, and the server is asked again after 121, once that draw is free.
  int64_t wait = 0;
  for (auto& draw : (*g_tavern)->gachainfos())
    if (draw.cooldown() > 0 && (!wait || draw.cooldown() < wait)) wait = draw.cooldown();
  // The old timer goes even when no new one follows, or it would ask on behalf of outdated
  // cooldowns.
  free_.cancel();
  if (wait) free_ = engine().scheduler().after(float(wait + 1), [] { g_tavern->ask({}, true); });
}

void TavernUI::draw(int gacha, MMSButton& button) {
  int vip = g_dataManager->getTavernVip_Function();
  if (gacha == TavernDraw::Vip && g_roleData->player.vip < vip)
    return g_alertManager->floatMsg(getTxt("z00518", vip), C3_YELLOW);
  if (!drawing_.expired()) return;  // with another finger: one draw is shown at a time
  Row price = gachaInfo(gacha);
  // The price matters only when the draw is neither free nor covered by tickets.
  if (!isFree(**g_tavern, gacha) && !ticketsFor(gacha) &&
      !canPay(int(price.integer("cost_type")), price.integer("cost")))
    return;
  proto::GachaReq request;
  request.set_gacha(gacha);
  drawing_ = spend<proto::GachaRes>(button, request, this,
                                    [this, gacha](const proto::GachaRes& reply) { onDrawn(gacha, reply); });
}

void TavernUI::onDrawn(int gacha, const proto::GachaRes& reply) {
  // The stage goes before the reply is looked at, so a reply without items leaves the player at
  // the choice, with the resources raised.
  closeStage();
  if (reply.items().empty()) return;
  tavernStage_ =
      make<TavernStage>(gacha, reply.items(), **g_tavern,
                        TavernStageOptions{.drawAgain = [this](int gacha, MMSButton& button) { draw(gacha, button); },
                                           .over = [this] { raiseResources(true); },
                                           .back = [this] { closeStage(); }});
  addChild(tavernStage_, 1000);
  tavernFg_->setVisible(false);
  raiseResources(false);
}

void TavernUI::closeStage() {
  // The member is emptied before the node is removed, so nothing that runs during the removal
  // finds the old stage through it.
  if (tavernStage_) std::exchange(tavernStage_, nullptr)->removeFromParent();
  tavernFg_->setVisible(true);
  raiseResources(true);
}

// The stage covers what the player owns until everything is shown.
void TavernUI::raiseResources(bool raised) {
  options_.showResources = raised;
  if (raised) g_uiLayer->setPlayerInfoTopHdr();
  else g_uiLayer->setPlayerInfoBackHdr();
}

void TavernUI::onBackHandler() {
  if (!tavernStage_) return onCloseHandler();
  // While cards are still being turned, back does nothing.
  if (tavernStage_->isOver()) closeStage();
}

void TavernUI::close() {
  bool waiting = ticketsOwned() > 0 || isFree(**g_tavern, TavernDraw::DiamondOne);
  g_roleData->btnDataManager.updateBtnDataHdr(RedPointOf::Tavern, waiting);
  BaseUI::close();
}

}  // namespace zaro
