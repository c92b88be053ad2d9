// The second updater, taken with ZARO_UPDATER=2: follows a chain of patches from the installed version to the newest,
// and tells the patch server how updates go. What it fetches is signed,
// checked and unpacked as by the first one. Its files:
//
//   version/<opid>.v      the newest version, nothing else
//   version/<opid>.zaroj  the signature in the first line, then
//     {"version": "1.8.16.4", "package": "https://...", "url": "https://...", "bak_url": "https://...\r\nhttps://...",
//      "connect_timeout": 10, "update_timeout": 10,
//      "data": [{"version": "1.8.15.4", "next": "1.8.16.4", "file": "1.8.16.4.zip", "sha256": "...", "size": 1.5}]}
//
// An entry leads from `version` ("" for a package without patches) to `next`; its size is in megabytes. Without a "url"
// the archives lie on the same server, in patch/ as everywhere. Who has a patch that was taken back begins anew.
#pragma once
#include "app/updater.h"

namespace zaro {

class UpdaterNew : public Updater {
 public:
  using Updater::Updater;
  void check(std::function<void(const Offer&)> done) override;
  void install(std::function<void(const Progress&)> progress, std::function<void(Failure)> done) override;
  const char* endText() const override { return "w00027"; }

 private:
  enum Status { Current, Updating, Failed, Ahead };
  void askNewest(std::function<void(const Offer&)> done);
  void readyUpgrade(std::function<void(const Offer&)> done);
  void changeCDN(Failure why) override;
  bool readChain(const std::string& text, Offer& offer);
  void report(Status status, const std::string& message = "");

  std::string newest_;
  int64_t startTime_ = 0;
};

}  // namespace zaro
