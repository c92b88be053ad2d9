/*
 * Covers the display with a bar that fills at a pace of its own rather than by measured work. It
 * runs to 40 percent and waits there until start() lets it go on to the end; then update() fades
 * the screen out and removes it. cover_ counts as an open box for as long as the screen is in the
 * way.
 */
#include "shell/loading_manager.h"

#include "engine/action.h"
#include "qx/keypad_handler.h"
#include "services/game_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "widgets/full_picture.h"

namespace zaro {

constexpr float kWaitsAt = 40;           // until the player's record is there
constexpr float kSlow = 30, kFast = 60;  // percent a second
constexpr int kFirstTip = 108, kLastTip = 117;

void LoadingManager::ctor() {
  MMNode::ctor();
  setName("LoadingManager");
  auto background = fullPicture(g_load_ui + "gameLogin_Bigbg.png");
  background->setTouchHandler(keepTouch);
  addChild(background);

  float middle = g_gameManager->hSceneWidth;
  auto frame = add_img(g_load_ui + "loading_barBg.png", "", middle, 110, this);
  loadingBar_ = make<ProgressBar>(g_load_ui + "loading_bar.png");
  loadingBar_->setPosition(frame->width() / 2, frame->height() / 2);
  loadingBar_->setPercent(0);
  frame->addChild(loadingBar_);
  tipsTF_ = add_txt(28, "", middle, 64, this);
  scheduleUpdate();
  cover_.emplace();
  g_LayerManager->loadingLayer->addChild(this, nullptr);
  onBackKey(this, [] { return true; });  // there is nothing to go back to yet
}

void LoadingManager::setStr(const std::string& text) { tipsTF_->setText(text); }

void LoadingManager::start() {
  // Only the first call counts, so the tip doesn't change while the bar fills.
  if (std::exchange(finishing_, true)) return;
  setStr(getTxt(format("c%05d", randomBetween(kFirstTip, kLastTip))));
}

void LoadingManager::update(float seconds) {
  // Tested a frame after the bar is full, so the full bar and its text are seen before the fade.
  if (percent_ >= 100) {
    unscheduleUpdate();
    cover_.reset();  // now the guide may begin
    runAction(act::sequence({act::fadeOut(0.3f), act::removeSelf()}));
    return;
  }
  // Before start(), 38 plus 0.1 seconds at 60 would be 44 but stops at 40. A bar that setPercent()
  // has put at 70 stays at 70 and doesn't fall back.
  percent_ =
      std::min(percent_ + seconds * (finishing_ ? kSlow : kFast), finishing_ ? 100 : std::max(percent_, kWaitsAt));
  loadingBar_->setPercent(percent_);
  if (percent_ >= 100) setStr(getTxt("c00118"));
}

void LoadingManager::onExit() {
  // Needed when the screen is removed before it is full, as by clear(); after a normal end there
  // is nothing left to reset.
  cover_.reset();
  MMNode::onExit();
}

void LoadingManager::clear() { removeFromParent(); }

}  // namespace zaro
