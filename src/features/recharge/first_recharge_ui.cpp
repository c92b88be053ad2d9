/*
 * Shows the reward for the first payment with a single button, whose meaning depends on the status
 * in g_roleData. While the reward waits the button claims it; otherwise it closes the window and
 * opens the store. A new login closes the window if the reward has been received by then.
 */
#include "features/recharge/first_recharge_ui.h"

#include "model/role_data.h"
#include "proto/record.pb.h"
#include "proto/signin.pb.h"
#include "shell/function_type.h"
#include "widgets/drop.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

void FirstRechargeUI::ctor(const OpenArgs& data) {
  constexpr Size window{900, 560};
  showScale = true;
  BaseUI::ctor(data, {.background = "vip_bg",
                      .backgroundSize = window,
                      .backButton = true,
                      .closeButton = false,
                      .showResources = true});
  add_img(g_load_ui + "first_recharge_bg_1.png", "", window.width / 2, window.height / 2, this);
  add_img(g_load_ui + "first_recharge_bg_2.png", "", window.width / 2, window.height - 66, this);
  add_img(g_load_ui + "first_recharge_bg_3.png", "", 200, 9, this)->setAnchor(0.5f, 0);
  constexpr float right = 610;
  add_img(g_load_ui + "first_recharge_bg_reward.png", "", right, 300, this);
  auto rewards = make<MMDropGroup>(g_roleData->record().first_recharge_reward());
  rewards->setPosition(right, 300);
  rewards->setScale(1.3f);
  addChild(rewards);
  // Read once for the picture only; clicked reads the status again and goes by what holds at the
  // tap.
  bool waits = g_roleData->getFirstRewardStatus() == RoleData::FirstReward::Waiting;
  std::string picture = waits ? "first_recharge_btn_adopt" : "first_recharge_btn_recharge";
  auto button = add_btn(g_load_ui + picture + ".png", picture, right, 150, this);
  // The handler takes a plain pointer, since a Ref to the button inside its own handler would keep
  // it alive for good.
  button->setOnClickHandlerWithSound([this, button = button.get()] { clicked(*button); });
  addEventListener(GAME_PLAYER_LOGIN_SUCCESS_EVENT, this, &FirstRechargeUI::onRecord);
}

// Covers a claim that succeeded while its reply was lost with the connection: no reply will close
// the window then.
void FirstRechargeUI::onRecord() {
  if (g_roleData->getFirstRewardStatus() == RoleData::FirstReward::Got) onCloseHandler();
}

// Any status but Waiting leads to the store, so the claim is sent only when there is something to
// claim.
void FirstRechargeUI::clicked(MMSButton& button) {
  if (g_roleData->getFirstRewardStatus() != RoleData::FirstReward::Waiting) {
    onCloseHandler();
    g_functionType->openUIById(FunctionType::CHARGE_TYPE);
    return;
  }
  spend<proto::FirstRechargeRewardRes>(button, proto::FirstRechargeRewardReq(), this,
                                       [this](const proto::FirstRechargeRewardRes& reply) {
                                         // The rewards are shown first and the window closes last,
                                         // so nothing of it is used after closing.
                                         showRewards(reply.prizes());
                                         onCloseHandler();
                                       });
}

}  // namespace zaro
