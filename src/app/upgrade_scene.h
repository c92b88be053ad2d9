// Stands between the start and the game: looks for a newer version, offers it, and shows how it is fetched.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "app/updater.h"
#include "engine/label.h"
#include "engine/progress.h"
#include "services/language_manager.h"
#include "services/sdk_manager.h"
#include "shell/basic_scene.h"

namespace zaro {

class UpgradeScene : public BasicScene {
 public:
  // Everything is up to date. A package under review, which is ahead of the server, gets game servers of its own.
  using Ended = std::function<void(const std::vector<GameServerInfo>& reviewServers)>;
  void ctor(Updater* updater, Ended ended);

 private:
  void beginUpdate();
  void checkVersion();
  void onOffer(const Updater::Offer& offer);
  void askAgain(const std::string& why, bool mayLeave, std::function<void()> again);
  void offerUpdate(const Updater::Offer& offer);
  void startUpdate();
  void showProgress(const Updater::Progress& progress);
  void onInstalled(Updater::Failure failure);
  void showDownloadFail();
  void showUpdateBundle(const std::string& address);
  void askReviewServers();

  std::string text(const char* key) const { return texts_.getTxt(key); }

  Updater* updater_ = nullptr;
  Ended ended_;
  LanguageManager texts_;  // the start's own, which no patch has touched yet
  Ref<Label> tip_;
  Ref<Node> bar_;
  Ref<ProgressBar> fill_;
};

}  // namespace zaro
