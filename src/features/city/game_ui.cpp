/*
 * Builds the player's panel in the top left corner, the feature buttons and the chat strip, and
 * shows or hides them as screens open and close. GameUI makes the three panels and turns three
 * events into calls on them. GameRoleInfo fills itself once when it is built and again whenever
 * the player's data change.
 */
#include "features/city/game_ui.h"

#include "base/text.h"
#include "features/city/chat_strip.h"
#include "services/game_manager.h"
#include "shell/function_type.h"
#include "shell/main_screen_events.h"
#include "shell/open/player_card_open.h"
#include "shell/open/recharge_open.h"
#include "shell/resource_panel.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

void GameRoleInfo::ctor() {
  MMNode::ctor();
  auto frame = createButton(g_load_ui + "mainSceneImg/mainSceneHeadImg.png", "", {}, "player_head");
  // The foot is the frame's lower left corner; head, level and name are placed from it, the VIP
  // badge from the upper corner.
  Vec2 corner = g_gameManager->getLeftTopPos(), foot = corner - Vec2{0, frame->height()};
  frame->setPosition(foot + Vec2{frame->width() / 2, frame->height() / 2});
  frame->setOnClickHandlerWithSound([] { g_systemEventManager->openUI(UI_GROUP_INFO); });
  addChild(frame);
  head_ = make<Sprite>();
  head_->setPosition(foot + Vec2{85, 109});
  // Below the frame's depth, so that the frame's rim covers the edges of the picture.
  addChild(head_, -1);
  level_ = createMMLabel("", 22, foot + Vec2{30, 67});
  name_ = createMMLabel("", 22, foot + Vec2{86, 22});
  name_->setMaxWidth(110);
  for (auto& label : {level_, name_}) addChild(label);
  auto badge = createButton(g_load_ui + "mainSceneImg/mainSceneVipBg.png", "", corner + Vec2{247, -43}, "vip");
  badge->setOnClickHandlerWithSound(
      [] { g_functionType->openUIById(FunctionType::CHARGE_TYPE, RechargeOpen{.vipView = true}); });
  addChild(badge);
  vip_ = make<DigitLabel>("0", g_load_ui + "mainSceneImg/mainSceneVipNum.png", 20.f, 32.f);
  vip_->setAnchor(0, 0.5f);
  vip_->setScale(0.9f);
  vip_->setPosition(badge->width() * 0.58f, badge->height() / 2);
  badge->addChild(vip_, 2);
  // The event only tells of later changes, so the first values are filled in here.
  updateInfoData();
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &GameRoleInfo::onPlayerChange);
}

void GameRoleInfo::updateInfoData() {
  const ClientPlayer& player = g_roleData->player;
  name_->setText(player.nickname);
  level_->setText(toText(player.level));
  vip_->setText(toText(player.vip));
  std::string picture = player.getGroupHeadUrl();
  // The texts above are cheap and set each time; the picture is loaded only when its address has
  // changed.
  if (picture.empty() || picture == headPicture_) return;
  headPicture_ = picture;
  head_->setPicture(picture);
  // Brings a picture of any size to a width of 112: one of 224 gets scale 0.5. A width of 0 would
  // divide by zero.
  if (head_->pictureSize().width > 0) head_->setScale(112 / head_->pictureSize().width);
}

void GameUI::ctor() {
  MMNode::ctor();
  g_uiLayer->setResourceBar(make<GameResourcePanel>());
  info_ = make<GameRoleInfo>();
  tools_ = make<GameToolsBtnPanel>();
  chat_ = make<GameMainChatPanel>();
  addChild(info_);
  addChild(tools_);
  addChild(chat_);
  addEventListener(SUVO_GAME_ALL_BASE_UI_CLOSE_EVENT, this, &GameUI::onScreens);
  addEventListener(SUVO_GAME_BASE_UI_IS_SHOW_TOOL_BTN_EVENT, this, &GameUI::onToolButtons);
  addEventListener(sociaty_battle_myisland_show_change, this, &GameUI::onMinesPanel);
}

void GameUI::onScreens(const bool& allClosed) {
  if (allClosed) tools_->keepRightBar(false, false);
  tools_->showAll(allClosed);
  // The guild scene keeps this panel hidden even when no screen is open.
  info_->setVisible(allClosed && !isGuildScene());
  chat_->showHdr(allClosed);
  if (allClosed) g_uiLayer->setPlayerInfoVisible(g_RPGGame->sceneName() != SCENE_CONSORTIA);  // that has its own
}

// Closing the mines panel brings the chat strip back only if no other screen is open.
void GameUI::onMinesPanel(const bool& open) { chat_->showHdr(!open && !g_RPGGame->getFirstUI()); }

void GameUI::onToolButtons(const ToolButtonState& state) { tools_->keepRightBar(state.shown, state.changed); }

}  // namespace zaro
