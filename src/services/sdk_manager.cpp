/*
 * Reads the list of game servers from JSON and gives the store classes their default answers,
 * which go to the engine and its platform.
 */
#include "services/sdk_manager.h"

#include "base/json_text.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "services/config.h"

namespace zaro {

SdkManager* g_sdkManager = nullptr;
Config g_config;

std::vector<GameServerInfo> readServerList(const std::string& json) {
  std::vector<GameServerInfo> servers;
  // With exceptions off, bad JSON comes back as a discarded value. That is no array, so the loop
  // gets an empty one and the result is empty.
  auto list = nlohmann::json::parse(json, nullptr, false);
  for (auto& entry : list.is_array() ? list : nlohmann::json::array()) {
    if (!entry.is_object()) continue;
    servers.push_back({textOf(entry, "server_id"), textOf(entry, "name"), int(toInt(textOf(entry, "status"))),
                       textOf(entry, "socket_domain"), int(toInt(textOf(entry, "socket_port")))});
  }
  return servers;
}

std::string SdkManager::getDeviceId() const { return engine().platform().deviceId(); }

void SdkManager::openURL(const std::string& url) const {
  if (!url.empty()) engine().platform().openUrl(url);
}

void SdkManager::exitSDK() { engine().quit(); }

}  // namespace zaro
