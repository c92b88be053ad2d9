/*
 * Leads the player through the update, driven by the answers of the updater. Each check ends in
 * onOffer(), which either calls ended_, asks the player something, or offers an installation.
 * After a successful installation onInstalled() checks again, so the scene goes round until the
 * answer is UpToDate or Newer. Failures come back into the same round through askAgain(), at the
 * check or at the installation.
 */
#include "app/upgrade_scene.h"

#include "app/notice_panel.h"
#include "app/operator_file.h"
#include "base/text.h"
#include "engine/engine.h"
#include "services/config.h"
#include "services/sdk_manager.h"
#include "widgets/full_picture.h"
#include "widgets/mm_alert.h"

namespace zaro {

// The updater is kept as a plain pointer, so it must outlive the scene. The texts are loaded
// before the first call of text(), and the check starts last because its answers use the label and
// the bar.
void UpgradeScene::ctor(Updater* updater, Ended ended) {
  BasicScene::ctor();
  updater_ = updater;
  ended_ = std::move(ended);
  texts_.load("Language_start_" + g_config.CONFIG_LANAGUE);
  addChild(fullPicture(g_load_ui + "gameLogin_Bigbg.png"));
  float middle = g_gameManager->hSceneWidth;
  tip_ = add_txt(28, text("w00005"), middle, 64, this);
  bar_ = add_img(g_load_ui + "loading_barBg.png", "", middle, 110, this);
  fill_ = make<ProgressBar>(g_load_ui + "loading_bar.png");
  fill_->setPosition(bar_->width() / 2, bar_->height() / 2);
  bar_->addChild(fill_);
  bar_->setVisible(false);
  beginUpdate();
}

void UpgradeScene::beginUpdate() {
  tip_->setText(text("w00005"));
  // onInstalled() calls checkVersion() directly instead of this method, so that its end text isn't
  // overwritten at once.
  checkVersion();
}

void UpgradeScene::checkVersion() {
  updater_->check([this](const Updater::Offer& offer) { onOffer(offer); });
}

void UpgradeScene::onOffer(const Updater::Offer& offer) {
  // Newer leaves the flag alone because askReviewServers() still has to read it, and without an
  // answer nothing is known yet. Every other state clears it, even an unreadable list.
  if (offer.state != Updater::State::Newer && offer.state != Updater::State::NoAnswer) g_config.IS_APP_PACK = false;
  switch (offer.state) {
    case Updater::State::UpToDate: return ended_({});
    case Updater::State::Missing: return offerUpdate(offer);
    case Updater::State::NewPackage: return showUpdateBundle(offer.package);
    case Updater::State::Newer: return askReviewServers();
    case Updater::State::NoAnswer:
      return askAgain(text(g_config.IS_UPDATE_RES ? "w00024" : "w00016"), g_config.IS_UPDATE_RES,
                      [this] { beginUpdate(); });
    case Updater::State::Unreadable:
      return askAgain(text("w00006") + "\n" + text("w00007"), false, [this] { beginUpdate(); });
  }
}

// Confirming runs the given step again, and cancelling quits the game. mayLeave decides whether
// cancelling is offered.
void UpgradeScene::askAgain(const std::string& why, bool mayLeave, std::function<void()> again) {
  MMAlert::show(why, {.ok = std::move(again),
                      .isCancel = mayLeave,
                      .cancel = [] { engine().quit(); },
                      .okBtnStr = text("w00001"),
                      .cancelStr = text("w00002"),
                      .target = this});
}

void UpgradeScene::askReviewServers() {
  readOperatorFile("serverList/$_" + g_config.GAME_SAVE_VERSION + ".txt", "0", this, [this](const std::string& text) {
    auto servers = readServerList(text);
    // Without servers of its own the package goes on as an ordinary one, and ended_ gets an empty
    // list. The guide is switched off only if there are servers and the flag is still set.
    if (servers.empty()) g_config.IS_APP_PACK = false;
    else if (g_config.IS_APP_PACK) g_config.SHOW_NEW_GUIDE = false;
    ended_(servers);
  });
}

// Only a new installation package helps: the browser fetches it.
void UpgradeScene::showUpdateBundle(const std::string& address) {
  // The question puts itself up again after each confirmation, so no way leads from here into the
  // game. With an empty address no browser is opened, but the question still returns.
  askAgain(text("w00011"), false, [this, address] {
    if (!address.empty()) g_sdkManager->openURL(address);
    showUpdateBundle(address);
  });
}

// 1572864 bytes give "1.50".
static std::string megabytes(int64_t bytes) { return format("%.2f", double(bytes) / (1 << 20)); }

void UpgradeScene::offerUpdate(const Updater::Offer& offer) {
  // The message is put together before the notice is read, because offer is only a reference and
  // the callback may run after it is gone.
  std::string size = megabytes(offer.bytes);
  std::string message =
      offer.completes ? replaceAll(text("w00022"), "%s", size) : texts_.getTxt("w00023", {offer.version, size});
  readOperatorFile("version/$.txt", "2120", this, [this, message](const std::string& notice) {
    NoticePanel::open({.title = text("w00003"),
                       .message = message,
                       .okTitle = text("w00001"),
                       .ok = [this] { startUpdate(); },
                       .cancelTitle = text("w00002"),
                       .cancel = [] { engine().quit(); },
                       .target = this},
                      notice);
  });
}

void UpgradeScene::startUpdate() {
  bar_->setVisible(true);
  tip_->setText(text("w00019"));
  updater_->install([this](const Updater::Progress& progress) { showProgress(progress); },
                    [this](Updater::Failure failure) { onInstalled(failure); });
}

void UpgradeScene::showProgress(const Updater::Progress& progress) {
  // Multiplying first keeps the fraction: 512 of 2048 bytes give 51200 / 2048 = 25, while dividing
  // first would give 0. A total of 0 would divide by zero.
  int percent = progress.total > 0 ? int(100 * progress.received / progress.total) : 0;
  fill_->setPercent(float(percent));
  using Progress = Updater::Progress;
  switch (progress.step) {
    case Progress::Waiting: return tip_->setText(text("w00025") + format("(%ds)", progress.patience));
    case Progress::ChangingLine: return tip_->setText(text(progress.received ? "w00028" : "w00026"));
    case Progress::Unpacking: return tip_->setText(text("w00017"));
    case Progress::Receiving:
      if (!progress.received) return;  // the text before stays until something has come
      // finished counts the archives that are done, so the one under way is one more: with 0 of 3
      // finished it reads (1/3). The shift by 10 turns bytes into kilobytes.
      tip_->setText(format("%s %s %d%%  (%dkb / %dkb)  (%d/%d)", text("w00015").c_str(), progress.file.c_str(), percent,
                           int(progress.received >> 10), int(progress.total >> 10), progress.finished + 1,
                           progress.files));
  }
}

void UpgradeScene::showDownloadFail() {
  // Goes back to the check, not to the installation.
  askAgain(text("w00012"), false, [this] { beginUpdate(); });
}

void UpgradeScene::onInstalled(Updater::Failure failure) {
  if (failure == Updater::Failure::None) {
    tip_->setText(text(updater_->endText()));
    return checkVersion();  // the list may have grown meanwhile
  }
  if (failure == Updater::Failure::Storage) return showDownloadFail();
  // A network failure or a damaged file needs no new check: install() may be called again and goes
  // on with what was found.
  askAgain(text(failure == Updater::Failure::Network ? "w00020" : "w00021"), true, [this] { startUpdate(); });
}

}  // namespace zaro
