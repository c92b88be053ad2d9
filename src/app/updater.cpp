/*
 * Brings the game's files up to date with archives from a patch server. check() fetches a signed
 * list, and read() works out from it which archives are missing and which mirrors offer them.
 * install() then needs that result: next() downloads the first missing archive, onDownloaded()
 * checks and unpacks it on another thread, records it and returns to next() until finish() reports
 * the end. What is installed is kept in installed.json, so a later start goes on from there.
 */
#include "app/updater.h"

#include <filesystem>

#include "app/table_files.h"
#include "base/digest.h"
#include "base/json_text.h"
#include "base/log.h"
#include "base/text.h"
#include "base/version.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/http.h"
#include "services/config.h"
#include "services/sdk_manager.h"

namespace zaro {

using Json = nlohmann::json;

// Strictly newer: for equal versions it is false both ways round, which the tests in read() build
// on.
bool check_version(const std::string& local, const std::string& other) {
  return versionNumbers(local) > versionNumbers(other);
}

// A missing or non-integer value counts as 0, which read() refuses as a size.
static int64_t numberOf(const Json& object, const char* key) {
  auto found = object.find(key);
  return found != object.end() && found->is_number_integer() ? found->get<int64_t>() : 0;
}

Updater::Updater(std::string certificate) : certificate_(std::move(certificate)) {
  auto& files = engine().files();
  version_ = g_config.GAME_SAVE_VERSION;
  auto record = Json::parse(files.read(folder() + "installed.json").value_or(""), nullptr, false);
  // The record counts only for the package it was written under. After the package changes, or
  // when the record can't be read, version_ stays the package's own.
  if (record.is_object() && textOf(record, "package") == g_config.GAME_SAVE_VERSION) {
    version_ = textOf(record, "version");
    if (record["archives"].is_object()) {
      for (auto& [file, digest] : record["archives"].items())
        if (digest.is_string()) installed_[file] = digest.get<std::string>();
    }
  } else if (std::filesystem::exists(folder())) {
    trace("patches of another package are removed");
    // The folder becomes a search path below, so files left from another package would be found
    // among this one's.
    files.removeFolder(folder());
  }
  files.addSearchPath(folder());
  files.addSearchPath(folder() + "font/");
  g_config.GAME_VERSION = version_;
}

// The callbacks of a running request hold this, so it must not outlive the updater.
Updater::~Updater() { engine().http().cancel(request_); }

std::string Updater::folder() const { return engine().files().writableFolder() + "upgrade/"; }

void Updater::save() const {
  Json record{{"package", g_config.GAME_SAVE_VERSION}, {"version", version_}, {"archives", installed_}};
  engine().files().write(folder() + "installed.json", record.dump(1));
}

void Updater::reset() {
  engine().files().removeFolder(folder());
  // installed.json went with the folder; the copies in memory must follow, or the next list would
  // take removed archives for installed.
  installed_.clear();
  g_config.GAME_VERSION = version_ = g_config.GAME_SAVE_VERSION;
}

// --- the list

void Updater::ask(const std::string& ending, std::function<void(const HttpResult&)> done) {
  // The number keeps caches on the way from giving an old file.
  std::string url = g_config.GAME_URL + "version/" + g_sdkManager->getConfigParam("opid", "2120") + ending + "?" +
                    std::to_string(engine().clock().seconds());
  request_ = engine().http().get(url, [done = std::move(done)](const HttpResult& result) {
    if (!result.isGood()) g_config.GAME_URL = g_config.GET_GAME_URL();  // for the next try
    done(result);
  });
}

std::optional<std::string> Updater::signedBody(const std::string& text) const {
  size_t line = text.find('\n');
  if (line == std::string::npos) return {};
  // The signature is the first line and covers what follows its line break byte for byte, so the
  // body is neither trimmed nor parsed before the check.
  std::string body = text.substr(line + 1);
  if (!isSigned(body, trim(std::string_view(text).substr(0, line)), certificate_)) return {};
  return body;
}

void Updater::check(std::function<void(const Offer&)> done) {
  ask(".list", [this, done = std::move(done)](const HttpResult& result) {
    // A failed request or a reply without "archives", such as a network's login page, leaves the
    // offer as constructed. Only a text that looks like a list but fails in read() becomes
    // Unreadable.
    Offer offer;
    if (!result.isGood()) trace("no patch list: %s (%d)", result.error.c_str(), result.status);
    else if (result.body.find("\"archives\"") == std::string::npos) trace("the network sent something else");
    else if (!read(result.body, offer)) offer = unreadable("list");
    done(offer);
  });
}

Updater::Offer Updater::unreadable(const char* what) {
  logError("the patch server sent a %s that can't be trusted", what);
  return {.state = State::Unreadable};
}

bool Updater::isOtherPackage(const std::string& version) const {
  return versionNumbers(version)[kPackageNumber] > versionNumbers(version_)[kPackageNumber];
}

Updater::State Updater::stateFor(const std::string& newest) const {
  // missing_ must be filled already. A different package number outranks missing archives, since a
  // new package is wanted then and not patches.
  auto theirs = versionNumbers(newest), ours = versionNumbers(version_);
  if (isOtherPackage(newest)) return State::NewPackage;
  if (!missing_.empty()) return State::Missing;
  if (ours > theirs) return State::Newer;
  return theirs > ours ? State::NewPackage : State::UpToDate;  // no patch leads there
}

bool Updater::read(const std::string& text, Offer& offer) {
  auto body = signedBody(text);
  if (!body) return false;
  auto list = Json::parse(*body, nullptr, false);
  if (!list.is_object() || !list["archives"].is_array()) return false;

  offer.version = textOf(list, "version");
  offer.package = textOf(list, "package");
  // The game's own address comes first, so once a list is read there is a mirror to choose from
  // and next() never divides by zero.
  mirrors_ = {g_config.GAME_URL};
  if (list["mirrors"].is_array()) {
    for (auto& mirror : list["mirrors"])
      if (mirror.is_string()) mirrors_.push_back(mirror.get<std::string>());
  }
  missing_.clear();
  for (auto& entry : list["archives"]) {
    if (!entry.is_object()) return false;
    Archive archive{textOf(entry, "file"), textOf(entry, "version"), textOf(entry, "sha256"), numberOf(entry, "size")};
    // The name becomes part of an address, and the digest, 64 hex characters long, names the file
    // in the cache. One bad entry refuses the whole list.
    if (!isPlainFileName(archive.file) || archive.sha256.size() != 64 || archive.size <= 0) return false;
    bool completes = archive.version.empty();
    auto installed = installed_.find(archive.file);
    bool isInstalled = installed != installed_.end() && installed->second == archive.sha256;
    // An archive without a version is compared by digest, one with a version by range: above ours
    // and not above the offered one. From 1.0.3 to an offered 1.0.5, the archives 1.0.4 and 1.0.5
    // are needed, 1.0.3 and 1.0.6 are not.
    bool needed = completes
                      ? g_config.IS_UPDATE_RES && !isInstalled
                      : check_version(archive.version, version_) && !check_version(archive.version, offer.version);
    if (!needed) continue;
    offer.completes = offer.completes || completes;
    offer.bytes += archive.size;
    missing_.push_back(std::move(archive));
  }
  // Older patches go first, as each one raises version_ and newer files must be unpacked over
  // older ones; equal versions keep the order of the list.
  std::stable_sort(missing_.begin(), missing_.end(),
                   [](auto& a, auto& b) { return check_version(b.version, a.version); });
  offer.state = stateFor(offer.version);
  return true;
}

// --- installing

void Updater::install(std::function<void(const Progress&)> progress, std::function<void(Failure)> done) {
  tell_ = std::move(progress);
  done_ = std::move(done);
  // After a failure the count goes on: with 2 of 5 finished, 3 are still missing and files is 2 +
  // 3 = 5 again. Only a completed run starts from zero.
  if (progress_.finished == progress_.files) progress_ = {};
  progress_.files = progress_.finished + int(missing_.size());
  progress_.step = Progress::Receiving;
  watch_ = engine().scheduler().every(0.5f, [this] { watch(); });
  next();
}

void Updater::next() {
  if (missing_.empty()) return finish(Failure::None);
  const Archive& archive = missing_.front();
  progress_.file = archive.file;
  if (progress_.step != Progress::ChangingLine) progress_.received = 0;  // else the same download goes on
  progress_.total = archive.size;
  heardAt_ = engine().clock().millis();
  tell_(progress_);
  HttpRequest request;
  request.url = mirrors_[line_ % mirrors_.size()] + "patch/" + archive.file;
  // Named after its content, so that only the same archive is gone on with.
  request.file = engine().files().cacheFolder() + archive.sha256 + ".zip";
  if (archive.isExact) request.size = archive.size;
  request.timeout = patience_;
  request.connectTimeout = connectPatience_;
  request.progress = [this](int64_t received, int64_t) {
    progress_.received = received;
    progress_.step = Progress::Receiving;
    heardAt_ = engine().clock().millis();
    tell_(progress_);
  };
  request.done = [this](const HttpResult& result) {
    // An empty text means success to onDownloaded, so a bad status without an error text needs one
    // made up here.
    onDownloaded(result.isGood() ? "" : result.error.empty() ? format("status %d", result.status) : result.error);
  };
  request_ = engine().http().send(std::move(request));
}

void Updater::onDownloaded(const std::string& error) {
  if (!error.empty()) {
    trace("%s isn't downloaded: %s", missing_.front().file.c_str(), error.c_str());
    changeCDN(Failure::Network);
    // Each mirror gets a turn before giving up: with three, failures 1 and 2 go on to the next
    // line and the third ends the run. An installed archive sets the count back to 0.
    return ++failures_ % int(mirrors_.size()) ? next() : finish(Failure::Network);
  }
  progress_.received = progress_.total;
  progress_.step = Progress::Unpacking;
  tell_(progress_);
  struct Job {
    std::string archive, folder, sha256;
    Failure result = Failure::None;
  };
  // The worker gets copies and shares just the job, so it touches no member of an updater that may
  // be gone by then.
  auto job = std::make_shared<Job>();
  *job = {engine().files().cacheFolder() + missing_.front().sha256 + ".zip", folder(), missing_.front().sha256};
  auto work = [job, &files = engine().files()] {
    if (sha256OfFile(job->archive) != job->sha256) job->result = Failure::Damaged;
    else if (auto unpacked = files.unzip(job->archive, job->folder)) listTables(job->folder, *unpacked);
    else job->result = Failure::Storage;
    // The next try would go on with the file of this name, so a bad one has to be removed.
    if (job->result != Failure::None) files.remove(job->archive);
  };
  engine().background(work, [this, job, alive = std::weak_ptr(alive_)] {
    if (!alive.lock()) return;
    if (job->result == Failure::Damaged) changeCDN(Failure::Damaged);
    // Damage ends the run at once, but the line has changed, so another install() asks a different
    // mirror.
    if (job->result != Failure::None) return finish(job->result);
    const Archive& archive = missing_.front();
    if (archive.version.empty()) installed_[archive.file] = archive.sha256;
    else g_config.GAME_VERSION = version_ = archive.version;
    save();
    engine().files().remove(job->archive);  // only now: whoever is ended before this unpacks it once more
    // archive refers to this element and must not be used after the erase.
    missing_.erase(missing_.begin());
    ++progress_.finished;
    failures_ = 0;
    progress_.step = Progress::Receiving;
    next();
  });
}

void Updater::changeCDN(Failure) {
  ++line_;
  // This step tells next() to keep the received count, since another mirror goes on with the same
  // file.
  progress_.step = Progress::ChangingLine;
}

// A download that stands still tells how long it is still waited for.
void Updater::watch() {
  constexpr int64_t kQuiet = 3000;
  int64_t quiet = engine().clock().millis() - heardAt_;
  // While unpacking no bytes arrive, so silence means nothing then.
  if (progress_.step == Progress::Unpacking || quiet < kQuiet) return;
  progress_.step = Progress::Waiting;
  // With a patience_ of 30 and 12 s of silence, 18 is shown; it never falls below 0.
  progress_.patience = std::max(0, int(patience_ - float(quiet) / 1000));
  tell_(progress_);
}

void Updater::finish(Failure failure) {
  watch_.cancel();
  // The timer is cancelled and done_ emptied before the call, so done may start install() again
  // without its new callback or timer being lost.
  auto done = std::exchange(done_, {});
  if (done) done(failure);
}

}  // namespace zaro
