/*
 * Shows two buttons beside the map, one for the star boxes and one for sweeping with tickets, and
 * keeps them current through events. Item and player changes refresh the ticket button, the red
 * dot event refreshes the box button. A mode switch fades the whole panel out and in again, and
 * fadeIn brings the box up to date with the new mode.
 */
#include "features/campaign/level_box_panel.h"

#include "engine/action.h"
#include "features/campaign/campaign_events.h"
#include "features/campaign/level_box_alert.h"
#include "features/campaign/level_item_sweep.h"
#include "model/level_manager.h"
#include "services/data_manager.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/layer_manager.h"
#include "shell/open/level_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

constexpr float kFade = 0.2f;

void LevelBoxPanel::ctor() {
  ring_ = add_img(g_load_ui + "level_box_circle.png", "", 76, 76, this);
  // One turn in four seconds. It is started only here; updateRedDot merely shows or hides the
  // ring.
  ring_->runAction(act::repeatForever(act::rotateBy(4, 360)));
  box_ = add_btn("", "level_box", 76, 76, this);
  box_->setOnClickHandlerWithSound([this] { openBoxes(); });
  tickets_ = add_btn(g_load_ui + "btn/blue_round.png", "item_sweep", 216, 80, this);
  tickets_->setOnClickHandlerWithSound([] { g_systemEventManager->openUI(UI_LEVEL_ITEM_SWEEP); });
  auto plate = createScale9Sprite(g_load_ui + "txtbg.png", {22, 0, 22, 0}, {150, 34});
  plate->setPosition(tickets_->width() / 2, -4);
  tickets_->addChild(plate);
  ticketNum_ = add_txt(22, "", tickets_->width() / 2, -4, tickets_.get(), {.maxWidth = 136});
  updateBox();
  updateTickets();
  addEventListener(INFO_CHANGE_NTF_ITEM, this, &LevelBoxPanel::onItemChange);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &LevelBoxPanel::onPlayerChange);
  addEventListener(LEVEL_SWITCH_MODE_BEGIN, this, &LevelBoxPanel::fadeOut);
  addEventListener(LEVEL_SWITCH_MODE_END, this, &LevelBoxPanel::fadeIn);
  addEventListener(LEVEL_REFESH_RED_DOT, this, &LevelBoxPanel::updateRedDot);
  // Comes after the listeners, so that a red dot event raised by this call already finds
  // updateRedDot.
  g_levelManager->refreshLevelRedDot();
}

// Over the city's buttons, which stay beside the map.
void LevelBoxPanel::openBoxes() { make<LevelBoxAlert>()->show(*g_LayerManager->maskLayer, this); }

void LevelBoxPanel::updateBox() {
  bool elite = g_levelManager->mode == LevelManager::Mode_Elite;
  box_->setNormalPicture(g_load_ui + (elite ? "level_box_ele.png" : "hero_train_box_close.png"));
}

void LevelBoxPanel::updateRedDot(const bool&) {
  // The event's own flag is ignored: the dot tells only of the mode now on the map.
  bool ready = g_levelManager->showRedDot(g_levelManager->mode);
  box_->showAlert(ready);
  ring_->setVisible(ready);
}

void LevelBoxPanel::updateTickets() {
  // The level needed stands in the ticket's own row, so a player change can bring the button out
  // as well as an item change.
  tickets_->setVisible(g_roleData->player.level >= g_dataManager->getItemData(kSweepTicket).integer("required_level"));
  ticketNum_->setText(getTxt("x03051") + "(" + toText(g_roleData->getItemNum(kSweepTicket)) + ")");
}

void LevelBoxPanel::fadeOut() { runAction(act::fadeOut(kFade)); }

void LevelBoxPanel::fadeIn() {
  // The picture is swapped before the panel fades in, so the change isn't seen. The dot is asked
  // for anew because it depends on the mode too.
  updateBox();
  runAction(act::fadeIn(kFade));
  g_levelManager->refreshLevelRedDot();
}

}  // namespace zaro
