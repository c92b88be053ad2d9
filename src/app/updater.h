// Brings the installed resources up to date with the patch server.
//
// The server's list names archives with their sizes and digests, and is signed. What isn't installed yet is fetched,
// checked and unpacked over the package's own files, one archive after the other; a broken download goes on where it
// stopped. A list, as the file version/<opid>.list: the signature in the first line, then
//
//   {"version": "1.8.15.4", "package": "https://...", "mirrors": ["https://..."],
//    "archives": [{"file": "1.8.15.4.zip", "version": "1.8.15.4", "size": 1234, "sha256": "..."}]}
//
// An archive with a version is a patch on older ones; without, it completes a partial package. "package" is where the
// newest installation package is fetched. Where a download fails, the mirrors are tried before the player is asked.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/scheduler.h"

namespace zaro {

struct HttpResult;

// True when the first of two versions ("1.8.14.4") is the newer one.
bool check_version(const std::string& local, const std::string& other);

class Updater {
 public:
  // Opens what earlier runs have installed, or throws it away when a new package came over it.
  // The list must be signed with the key of this certificate (a PEM file).
  explicit Updater(std::string certificate);
  virtual ~Updater();

  enum class State {
    UpToDate,
    Missing,     // there is something to install
    NewPackage,  // only a new installation package helps
    Newer,       // the client is ahead of the server: a package under review
    NoAnswer,
    Unreadable,  // a list came that is damaged, or that nobody may trust
  };
  struct Offer {
    State state = State::NoAnswer;
    std::string version, package;
    int64_t bytes = 0;
    bool completes = false;  // resources that this package came without
  };
  virtual void check(std::function<void(const Offer&)> done);

  struct Progress {
    enum Step { Receiving, Waiting, ChangingLine, Unpacking } step = Receiving;
    std::string file;
    int64_t received = 0, total = 0;
    int finished = 0, files = 0;
    int patience = 0;  // of Waiting: seconds until another address is tried
  };
  enum class Failure { None, Network, Damaged, Storage };
  // Installs what check() found; after a failure it may be called again and goes on.
  virtual void install(std::function<void(const Progress&)> progress, std::function<void(Failure)> done);

  // The key of the text that tells of the end.
  virtual const char* endText() const { return "w00018"; }
  bool hasInstalled() const { return progress_.finished > 0; }  // since it was made: what is loaded is old

  // Forgets all patches, so that the next check fetches them again.
  void reset();

 protected:
  struct Archive {
    std::string file, version, sha256;
    int64_t size;
    bool isExact = true;  // the size; else it is only good for the player to read
  };
  virtual void changeCDN(Failure why);  // goes on with the next of the mirrors
  // What the newest version asks for, once missing_ is known.
  State stateFor(const std::string& newest) const;
  // The body of a list whose first line is its signature; nothing when it can't be trusted.
  std::optional<std::string> signedBody(const std::string& text) const;
  void ask(const std::string& ending, std::function<void(const HttpResult&)> done);  // for version/<opid><ending>

  static Offer unreadable(const char* what);
  bool isOtherPackage(const std::string& version) const;  // newer than this one

  std::string version_;               // installed
  std::vector<std::string> mirrors_;  // where archives are fetched from
  std::vector<Archive> missing_;      // in the order in which they are installed
  size_t line_ = 0;                   // which of them is taken now
  float patience_ = 30;               // seconds that a download may stand still
  Progress progress_;
  float connectPatience_ = 0;  // ... until its line stands; 0: the same

 private:
  bool read(const std::string& list, Offer& offer);
  void next();
  void onDownloaded(const std::string& error);
  void watch();
  void finish(Failure failure);
  void save() const;
  std::string folder() const;

  std::string certificate_;
  std::map<std::string, std::string> installed_;  // completing archives and their digests
  std::function<void(const Progress&)> tell_;
  std::function<void(Failure)> done_;
  int failures_ = 0, request_ = 0;
  int64_t heardAt_ = 0;  // when the last bytes came
  Timer watch_;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace zaro
