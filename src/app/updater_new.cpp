/*
 * Finds the way from the installed version to the newest one and tells the patch server how it
 * goes. check() lets the base class complete a partial package first where IS_UPDATE_RES is set,
 * then passes through askNewest(), readyUpgrade() and readChain(). The last fills missing_,
 * mirrors_ and the two patience values, from which the base class's install() works, so a check
 * has to come before it.
 */
#include "app/updater_new.h"

#include "base/json_text.h"
#include "base/log.h"
#include "base/text.h"
#include "base/version.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/http.h"
#include "engine/platform.h"
#include "services/config.h"
#include "services/sdk_manager.h"

namespace zaro {

using Json = nlohmann::json;

constexpr float kUsualPatience = 10;  // seconds

// The record travels as one JSON text in the field info. Bytes that aren't valid UTF-8 are
// replaced, since dump() would otherwise throw on them.
static void post(const std::string& path, const Json& record) {
  engine().http().post(g_config.GAME_URL + path,
                       {{"info", record.dump(-1, ' ', false, Json::error_handler_t::replace)}}, {});
}

void UpdaterNew::report(Status status, const std::string& message) {
  Json record{{"status", int(status)},
              {"network", engine().platform().getConnectionStatus()},
              {"deviceId", g_sdkManager->getDeviceId()},
              {"deviceType", int(engine().platform().os)},
              {"version", version_},
              {"newversion", newest_},
              {"st", startTime_},
              {"et", engine().clock().seconds()}};
  if (!message.empty()) {
    Json& error = record["error"] = {{"msg", message}, {"pageVersion", g_config.GAME_SAVE_VERSION}};
    // cdn counts the mirrors from 1: with line_ 4 and three mirrors it is 4 % 3 + 1 = 2. Without
    // missing archives there is no front() to name.
    if (!missing_.empty())
      error.update({{"cdn", line_ % mirrors_.size() + 1}, {"name", missing_.front().file}, {"version", version_}});
  }
  post("update/index.php", record);
}

void UpdaterNew::check(std::function<void(const Offer&)> done) {
  // startTime_ is 0 only until the first check, so asking again posts no second start.
  if (!startTime_) {
    startTime_ = engine().clock().seconds();
    post("start/index.php", {{"pageVersion", g_config.GAME_SAVE_VERSION},
                             {"deviceType", int(engine().platform().os)},
                             {"opid", g_sdkManager->getConfigParam("opid", "2120")},
                             {"network", engine().platform().getConnectionStatus()},
                             {"deviceId", g_sdkManager->getDeviceId()},
                             {"time", startTime_}});
  }
  if (!g_config.IS_UPDATE_RES) return askNewest(std::move(done));
  // A partial package is completed first; what it lacks stands in the other list.
  Updater::check([this, done = std::move(done)](const Offer& offer) {
    if (offer.state == State::UpToDate || offer.state == State::Newer) askNewest(done);
    else done(offer);
  });
}

void UpdaterNew::askNewest(std::function<void(const Offer&)> done) {
  ask(".v", [this, done = std::move(done)](const HttpResult& result) {
    std::string newest(trim(result.body));
    // A default offer says NoAnswer, which is also what a body that is no version comes to.
    if (!result.isGood() || !isVersion(newest)) return done({});
    newest_ = newest;
    missing_.clear();
    Offer offer{.state = stateFor(newest_), .version = newest_};
    if (offer.state == State::NewPackage) return readyUpgrade(done);  // or patches lead there
    report(offer.state == State::Newer ? Ahead : Current);
    done(offer);
  });
}

void UpdaterNew::readyUpgrade(std::function<void(const Offer&)> done) {
  ask(".zaroj", [this, done = std::move(done)](const HttpResult& result) {
    Offer offer;
    // An answer without "data" isn't read as a chain and leaves the offer at NoAnswer.
    if (result.isGood() && result.body.find("\"data\"") != std::string::npos && !readChain(result.body, offer))
      offer = unreadable("chain");
    if (isOtherPackage(newest_)) offer.state = State::NewPackage;  // whatever patches there are
    done(offer);
  });
}

bool UpdaterNew::readChain(const std::string& text, Offer& offer) {
  auto body = signedBody(text);
  if (!body) return false;
  // A missing member or a wrong type throws in at() and the conversions, and ends below as false.
  try {
    Json list = Json::parse(*body);
    offer.version = list.at("version");
    offer.package = textOf(list, "package");
    std::string url = list.value("url", "");
    mirrors_ = {url.empty() ? g_config.GAME_URL : url};
    for (auto& mirror : split(list.value("bak_url", ""), "\r\n"))
      if (!mirror.empty()) mirrors_.push_back(mirror);
    // A timeout that is absent, zero or negative becomes 10 seconds.
    for (auto [name, patience] : {std::pair{"update_timeout", &patience_}, {"connect_timeout", &connectPatience_}}) {
      *patience = list.value(name, 0.f);
      if (*patience <= 0) *patience = kUsualPatience;
    }
    missing_.clear();
    offer.bytes = 0;
    auto& entries = list.at("data");
    auto from = [&](const std::string& version) {
      return std::find_if(entries.begin(), entries.end(), [&](auto& entry) { return entry.at("version") == version; });
    };
    auto entry = from(version_);
    // An installed version from which no entry leads on starts again at "". Patches are forgotten
    // only when version_ differs from GAME_SAVE_VERSION.
    if (entry == entries.end()) {
      entry = from("");
      if (entry != entries.end() && version_ != g_config.GAME_SAVE_VERSION) reset();
    }
    std::string at;
    // The count stops a ring: with A to B and B to A the loop ends after two archives.
    for (; entry != entries.end() && missing_.size() < entries.size(); entry = from(at)) {
      at = entry->at("next");
      // A size of 1.5 becomes 1572864 bytes. Such a rounded figure is no measure for the file
      // itself, hence isExact is false.
      Archive archive{entry->at("file"), at, entry->at("sha256"),
                      int64_t(entry->at("size").template get<double>() * (1 << 20)), false};
      // The name comes from outside and must be a mere file name; 64 is the length of a SHA-256
      // digest in hexadecimal.
      if (!isPlainFileName(archive.file) || archive.sha256.size() != 64) return false;
      offer.bytes += archive.size;
      missing_.push_back(std::move(archive));
    }
    if (at != offer.version) missing_.clear();  // one that ends elsewhere, or runs in a ring, helps nobody
    offer.state = stateFor(offer.version);
    if (offer.state == State::NewPackage && !isOtherPackage(offer.version))
      report(Failed, "更新文件存在异常，升不到当前最新版本");
  } catch (const Json::exception& error) {
    trace("a damaged chain of patches: %s", error.what());
    return false;
  }
  return true;
}

void UpdaterNew::install(std::function<void(const Progress&)> progress, std::function<void(Failure)> done) {
  report(Updating);
  Updater::install(std::move(progress), [this, done = std::move(done)](Failure failure) {
    if (failure == Failure::Network) report(Failed, "网络错误，下载资源失败");
    done(failure);
  });
}

void UpdaterNew::changeCDN(Failure why) {
  // Reported first, while line_ still names the mirror that failed. No bytes received counts as a
  // failed connection, some as a stalled download.
  report(Failed, why == Failure::Damaged ? "文件下载已损坏(md5校验不通过)，下载失败"
                 : progress_.received    ? "下载资源超时"
                                         : "连接下载资源超时");
  Updater::changeCDN(why);
}

}  // namespace zaro
