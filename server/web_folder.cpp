/*
 * Turns the archives in patch/ into two lists for updaters, one flat and one a chain of steps, and
 * answers from the other files in the folder. The constructor lays out the folder and publishes at
 * once; publishPatches can be called again at any time and stops early when nothing has changed.
 * serverName, festival and serverList read their files anew on each call, so an edit there counts
 * without a restart.
 */
#include "server/web_folder.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>

#include "base/development_key.h"
#include "base/digest.h"
#include "base/json_text.h"
#include "base/log.h"
#include "base/text.h"
#include "base/version.h"
#include "server/server_list.h"

namespace zaro::server {

namespace fs = std::filesystem;
using Json = nlohmann::ordered_json;

constexpr char kOperator[] = "2120";

// The text goes to a neighbouring file first and the rename puts it in place, so a reader doesn't
// meet a half-written one. The stream is a temporary and is closed before the rename.
static void write(const fs::path& file, const std::string& text) {
  fs::create_directories(file.parent_path());
  std::ofstream(file.string() + ".new", std::ios::binary) << text;
  fs::rename(file.string() + ".new", file);
}

WebFolder::WebFolder(std::string folder, std::string keyFile)
    : folder_(std::move(folder)), keyFile_(std::move(keyFile)) {
  fs::create_directories(folder_ + "/patch");
  fs::path servers = folder_ + "/servers/" + kOperator + ".json";
  // Written only when missing, so a list edited by hand survives a restart.
  if (!fs::exists(servers)) {
    // All of them are this server; the fuller and the closed ones are there to be seen.
    Json list;
    struct {
      const char* name;
      int status;
    } entries[] = {{"晨曦之地", 2}, {"雷鸣峡谷", 3}, {"银月湖畔", 1}, {"龙脊山脉", 1}, {"冰封王座", 6},
                   {"落日平原", 4}, {"星辰高塔", 1}, {"幽暗密林", 2}, {"圣光之城", 2}};
    for (int id = 1; auto& entry : entries)
      list.push_back({{"server_id", id++}, {"name", entry.name}, {"status", entry.status}});
    write(servers, list.dump(1));
  }
  publishPatches();
}

// The same patches for the second updater (src/app/updater_new.h): each leads from one version to the next.
static Json chainOf(const Json& list) {
  Json chain{{"version", list["version"]}, {"package", list["package"]}, {"url", ""}, {"data", Json::array()}};
  std::string from;
  for (auto& archive : list["archives"]) {
    if (archive["version"] == "") continue;
    // Rounded up to hundredths below: 1500000 bytes are 1.4305 megabytes and become 1.44.
    double megabytes = archive["size"].get<double>() / (1 << 20);
    // The first step starts from an empty version, each later one from the patch before it, so the
    // archives must come sorted.
    chain["data"].push_back({{"version", from},
                             {"next", archive["version"]},
                             {"file", archive["file"]},
                             {"sha256", archive["sha256"]},
                             {"size", std::ceil(megabytes * 100) / 100}});  // as people write it
    from = archive["version"];
  }
  return chain;
}

std::string serverList(const std::string& folder, const std::string& question) {
  size_t sign = question.find("&sign=");
  // The sign must come last: all that follows it is compared with the digest of all that precedes
  // it.
  if (sign == std::string::npos || question.substr(sign + 6) != md5(question.substr(0, sign) + kServerListSignKey))
    return "";
  std::ifstream file(folder + "/servers/" + kOperator + ".json");
  return Json{{"data", Json::parse(file, nullptr, false)}}.dump();
}

std::string WebFolder::serverName(uint32_t id) const {
  std::ifstream file(folder_ + "/servers/" + kOperator + ".json");
  auto list = nlohmann::json::parse(file, nullptr, false);
  for (auto& server : list)
    if (textOf(server, "server_id") == std::to_string(id)) return textOf(server, "name");
  return "";
}

void WebFolder::announceFestival(const std::string& id) { write(folder_ + "/activity/" + kOperator + ".txt", id); }

int WebFolder::festival() const {
  std::string id;
  std::getline(std::ifstream(folder_ + "/activity/" + kOperator + ".txt"), id);
  return int(toInt(trim(id)));
}

void WebFolder::publishPatches() {
  std::vector<fs::path> archives;
  std::string seen;
  for (auto& entry : fs::directory_iterator(folder_ + "/patch"))
    if (entry.is_regular_file() && entry.path().extension() == ".zip") archives.push_back(entry.path());
  std::sort(archives.begin(), archives.end(),
            [](auto& a, auto& b) { return versionNumbers(a.stem().string()) < versionNumbers(b.stem().string()); });
  std::string package;
  std::getline(std::ifstream(folder_ + "/url/" + kOperator + ".txt"), package);
  for (auto& file : archives) {
    seen += file.string() + std::to_string(fs::file_size(file)) +
            std::to_string(fs::last_write_time(file).time_since_epoch().count());
  }
  // With this word the text is never empty, so the first call publishes even without archives.
  seen += "package " + package;
  if (seen == published_) return;
  published_ = seen;

  newest_ = kPackageVersion;
  Json list{{"version", ""}, {"package", trim(package)}, {"archives", Json::array()}};
  for (auto& file : archives) {
    std::string version = file.stem();
    // An archive named 1.8.15.zip is listed too, but with an empty version: it doesn't raise
    // newest_, and chainOf leaves it out.
    bool isPatch = split(version, ".").size() == 4;
    if (isPatch) newest_ = version;
    list["archives"].push_back({{"file", file.filename().string()},
                                {"version", isPatch ? version : ""},
                                {"size", fs::file_size(file)},
                                {"sha256", sha256OfFile(file)}});
  }
  list["version"] = newest_;
  // The signature takes the first line; without a key that line is empty, so the body begins at
  // the second line either way.
  auto writeSigned = [&](const char* ending, const std::string& body) {
    write(folder_ + "/version/" + kOperator + ending, (keyFile_.empty() ? "" : sign(body, keyFile_)) + "\n" + body);
  };
  writeSigned(".list", list.dump(1));
  writeSigned(".zaroj", chainOf(list).dump(1));
  write(folder_ + "/version/" + kOperator + ".v", newest_);
  trace("%d patches offered, the newest %s", int(archives.size()), newest_.c_str());
}

}  // namespace zaro::server
