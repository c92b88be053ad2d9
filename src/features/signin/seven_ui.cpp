/*
 * Lists the awards of the first days of play and lets the player claim those already reached. The
 * ctor builds a frame with a list in it, showDays fills the list, and makeDay decides from the
 * player's data what state a row is in. A claim does not touch the rows: they are built anew when
 * the player's login_award field changes. On closing, the screen passes the new state on to the
 * main screen.
 */
#include "features/signin/seven_ui.h"

#include "base/text.h"
#include "engine/action.h"
#include "features/signin/sign_ui.h"
#include "model/role_data.h"
#include "proto/signin.pb.h"
#include "services/language_manager.h"
#include "shell/function_type.h"
#include "shell/main_screen_events.h"
#include "widgets/drop.h"
#include "widgets/reward_panel.h"
#include "widgets/spend.h"

namespace zaro {

constexpr Size kWindow{880, 560}, kCell{796, 149};

void SevenUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.backButton = true, .closeButton = false});
  frame_ = make<MMNode>();
  frame_->setPosition((width() - kWindow.width) / 2, (height() - kWindow.height) / 2 - 20);
  addChild(frame_);
  add_img(g_load_ui + "seven_img_bg.png", "seven_img_bg", kWindow.width / 2, kWindow.height / 2, frame_.get());
  add_img(g_load_ui + "seven_img_title.png", "seven_img_title", kWindow.width / 2, kWindow.height - 4, frame_.get());
  list_ = createListView((kWindow.width - kCell.width) / 2, 24, kCell.width, 470);
  // The 6 added to the height is the gap between one row and the next.
  list_->setCellSize({kCell.width, kCell.height + 6});
  frame_->addChild(list_);
  showDays(0);
  fallIn(*frame_);
  addEventListener(INFO_CHANGE_NTF_PLAYER, this, &SevenUI::onPlayerChange);
}

// Other changes to the player pass by without a rebuild.
void SevenUI::onPlayerChange(const FieldChanges& changes) {
  if (changes.has("login_award")) showDays(0.3f);
}

// Rebuilds every row, then scrolls to the first award that can be had. The time grows with the
// day: at 0.3 seconds, day 4 takes 1.2. The ctor passes 0, so the list opens there without a
// visible scroll.
void SevenUI::showDays(float scrollSeconds) {
  list_->reloadByData(
      RoleData::getSevenDropTable(), [this](const std::string& drops, int index) { return makeDay(index + 1, drops); },
      false);
  if (int first = g_roleData->getFirstGettable(); first > 1) list_->showCell(first, scrollSeconds * float(first));
}

// Goes through the states in order, and each return ends one: taken, missed, still to come, ready.
// The later steps rely on the earlier ones having left.
Ref<Node> SevenUI::makeDay(int day, const std::string& drops) {
  auto cell = make<MMNode>();
  cell->setContentSize(kCell);
  float middle = kCell.height / 2;
  auto ground = add_img(g_load_ui + "seven_bg_gift.png", "", kCell.width / 2, middle, cell.get());
  add_img(g_load_ui + "seven_img_bg_day.png", "", 82, middle, cell.get());
  add_txt(30, getTxt("sevenDay", day), 82, middle, cell.get());
  auto rewards = make<MMDropGroup>(int(toInt(drops)), DropGroupStyle{.showOne = true, .toLeft = true});
  rewards->setPosition(160, middle);
  cell->addChild(rewards);
  float right = kCell.width - 120;
  if (g_roleData->isSevenTaken(day)) {
    ground->setColor({125, 125, 125});
    rewards->dark();
    add_img(g_load_ui + "seven_img_got.png", "", right, middle, cell.get());
    return cell;
  }
  bool ready = g_roleData->isSevenReached(day);
  int today = g_roleData->getToday();
  if (!ready && day <= today) return cell;  // a day that never came
  // A day that is not ready lies after today here, so two texts are enough for it. With today at
  // 3, day 4 gets z00402 and day 5 gets z00403.
  auto button = add_btn(g_load_ui + "btn/btn_green.png", "btn_green" + toText(day), right, middle, cell.get(),
                        getTxt(ready              ? "z00401"
                               : day == today + 1 ? "z00402"
                                                  : "z00403"),
                        22);
  button->setEnabled(ready);
  if (!ready) return cell;
  // The button keeps this handler, so it captures a plain pointer; a Ref would make the button
  // hold itself.
  button->setOnClickHandlerWithSound([this, button = button.get(), day] { claim(*button, day); });
  auto light = createScale9Sprite(g_load_ui + "seven_img_light.png", {40, 40, 40, 40}, kCell);
  light->setPosition(kCell.width / 2, middle);
  light->runAction(act::repeatForever(act::sequence({act::fadeOut(1), act::fadeIn(1)})));
  cell->addChild(light);
  return cell;
}

void SevenUI::claim(MMSButton& button, int day) {
  proto::LoginAwardReq request;
  request.set_award_index(day);
  spend<proto::LoginAwardRes>(button, request, this,
                              [](const proto::LoginAwardRes& reply) { showRewards(reply.awards()); });
}

// riseAway starts the motion and returns its length, so that the screen closes when the frame is
// gone.
void SevenUI::onBackHandler() { closeAfter(riseAway({frame_.get()})); }

// The main screen's button and red point are brought up to date before the base class closes the
// screen.
void SevenUI::close() {
  if (!g_roleData->isShowSeven()) dispatchEvent(SUVO_ACTIVITY_BTN_HIDE_EVENT, FunctionType::SEVEN_LOGIN_TYPE);
  g_roleData->btnDataManager.updateBtnDataHdr(RedPointOf::SevenDays, g_roleData->hasSevenAward());
  BaseUI::close();
}

}  // namespace zaro
