/*
 * Gathers the settings the client starts with: packageSettings reads them from settings.json, and
 * settingsFromEnvironment lays environment variables over the ones it is given. Directory and
 * patch addresses go through the same two helpers in both, where an empty text changes nothing.
 */
#include <cstdlib>

#include "app/app.h"
#include "base/json_text.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/files.h"

namespace zaro {

static void setDirectory(AppSettings& settings, const std::string& address) {
  if (address.empty()) return;
  auto parts = split(address, ":");
  settings.directoryHost = parts[0];
  // "localhost:9000" sets both host and port; "localhost" alone leaves the port as it was.
  if (parts.size() > 1) settings.directoryPort = int(toInt(parts[1]));
}

static void setPatches(AppSettings& settings, const std::string& url) {
  if (url.empty()) return;
  auto addresses = split(url, " ");
  for (auto& address : addresses)
    if (!address.ends_with('/')) address += '/';
  settings.patchUrl = join(addresses, " ");
}

AppSettings packageSettings() {
  AppSettings settings;
  auto& files = engine().files();
  auto bytes = files.read("settings.json");
  // Without the file the defaults of AppSettings stand.
  if (!bytes) return settings;
  auto said = nlohmann::json::parse(*bytes, nullptr, false);
  setDirectory(settings, textOf(said, "directory"));
  setPatches(settings, textOf(said, "patches"));
  if (std::string name = textOf(said, "certificate"); !name.empty()) {
    settings.certificate = files.onDisk(name);  // who checks certificates reads them from a file
    if (settings.certificate.empty()) logError("the package lacks its certificate %s", name.c_str());
  }
  return settings;
}

AppSettings settingsFromEnvironment(AppSettings settings) {
  auto value = [](const char* name) {
    const char* text = std::getenv(name);
    return std::string(text ? text : "");
  };
  setDirectory(settings, value("ZARO_DIRECTORY"));
  setPatches(settings, value("ZARO_PATCH_URL"));
  if (std::string file = value("ZARO_CERTIFICATE"); !file.empty()) settings.certificate = file;
  // From here down to testButtons an unset variable overwrites the given value too. For the
  // switches only emptiness counts: ZARO_PLAIN=0 turns TLS off just like ZARO_PLAIN=1.
  settings.player = value("ZARO_PLAYER");
  settings.tls = value("ZARO_PLAIN").empty();
  settings.develop = !value("ZARO_DEVELOP").empty();
  settings.testButtons = !value("ZARO_TEST_BUTTONS").empty();
  if (value("ZARO_UPDATER") == "2") settings.updater = 2;
  return settings;
}

}  // namespace zaro
