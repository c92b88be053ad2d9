// The client. Settings: ZARO_DIRECTORY (host:port), ZARO_PATCH_URL, ZARO_CERTIFICATE, ZARO_PLAIN, ZARO_DEVELOP,
// ZARO_HOME.
#include <cstdio>
#include <cstdlib>

#include "app/app.h"
#include "base/text.h"
#include "engine/engine.h"

int main() {
  try {
    zaro::Engine engine;
    zaro::AppSettings settings;
    if (const char* directory = std::getenv("ZARO_DIRECTORY")) {
      auto parts = zaro::split(directory, ":");
      settings.directoryHost = parts[0];
      if (parts.size() > 1) settings.directoryPort = int(zaro::toInt(parts[1]));
    }
    if (const char* url = std::getenv("ZARO_PATCH_URL")) settings.patchUrl = url;
    if (const char* file = std::getenv("ZARO_CERTIFICATE")) settings.certificate = file;
    settings.develop = std::getenv("ZARO_DEVELOP") != nullptr;
    settings.tls = std::getenv("ZARO_PLAIN") == nullptr;
    zaro::App app(settings);
    app.start();
    engine.run();
  } catch (const std::exception& error) {
    return std::fprintf(stderr, "zaro: %s\n", error.what()), 1;
  }
}
