#include "services/sdk_manager.h"

#include <nlohmann/json.hpp>

#include "base/text.h"
#include "engine/engine.h"
#include "engine/platform.h"
#include "services/config.h"

namespace zaro {

SdkManager* g_sdkManager = nullptr;
Config g_config;

std::vector<GameServerInfo> readServerList(const std::string& json) {
  std::vector<GameServerInfo> servers;
  auto list = nlohmann::json::parse(json, nullptr, false);
  for (auto& entry : list.is_array() ? list : nlohmann::json::array()) {
    if (!entry.is_object()) continue;
    auto text = [&](const char* key) {  // ids come as numbers or as texts
      auto found = entry.find(key);
      return found == entry.end() ? "" : found->is_string() ? found->get<std::string>() : found->dump();
    };
    servers.push_back({text("server_id"), text("name"), int(toInt(text("status"))), text("socket_domain"),
                       int(toInt(text("socket_port")))});
  }
  return servers;
}

std::string SdkManager::getDeviceId() const { return engine().platform().deviceId(); }

void SdkManager::openURL(const std::string& url) const {
  if (!url.empty()) engine().platform().openUrl(url);
}

void SdkManager::exitSDK() { engine().quit(); }

}  // namespace zaro
