// What the patch server offers, as plain files in a folder: any web server can serve the same one.
//
//   version/2120.list  the signed list of patches, made here from those in patch/; src/app/updater.h tells its form
//   patch/1.8.15.4.zip  files of the resource folder, and the version they lead to;  version/2120.txt: what they bring
//   servers/2120.json  the game servers;  recommend/2120.txt: a JSON list of those to begin on
//   notice/2120.txt  shown before the login;  notice/2120_close.txt: closed servers;  activity/2120.txt: the festival
//   url/2120.txt  where the newest installation package is fetched: goes into the signed list
//
// 2120 is the operator's number, which each store's build of the client carries.
#pragma once
#include <string>

namespace zaro::server {

class WebFolder {
 public:
  // The key signs the list; "" when clients can't check it anyway.
  WebFolder(std::string folder, std::string keyFile);

  void publishPatches();                         // the archives that lie in patch/ now
  void announceFestival(const std::string& id);  // "" when there is none
  int festival() const;                          // 0: none
  // The version that players must have: the newest patch's, or the package's when there is none.
  const std::string& newestVersion() const { return newest_; }
  std::string serverName(uint32_t id) const;  // "" for one that isn't in the list

 private:
  std::string folder_, keyFile_, newest_, published_;
};

}  // namespace zaro::server
