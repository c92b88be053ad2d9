#include <cstdlib>

#include "app/app.h"
#include "base/text.h"

namespace zaro {

AppSettings settingsFromEnvironment() {
  AppSettings settings;
  auto value = [](const char* name) {
    const char* text = std::getenv(name);
    return std::string(text ? text : "");
  };
  if (std::string directory = value("ZARO_DIRECTORY"); !directory.empty()) {
    auto parts = split(directory, ":");
    settings.directoryHost = parts[0];
    if (parts.size() > 1) settings.directoryPort = int(toInt(parts[1]));
  }
  if (std::string url = value("ZARO_PATCH_URL"); !url.empty()) settings.patchUrl = url.ends_with('/') ? url : url + "/";
  settings.certificate = value("ZARO_CERTIFICATE");
  settings.player = value("ZARO_PLAYER");
  settings.tls = value("ZARO_PLAIN").empty();
  settings.develop = !value("ZARO_DEVELOP").empty();
  return settings;
}

}  // namespace zaro
