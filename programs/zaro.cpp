// The client. Its settings come from the environment: docs/start.md.
#include <cstdio>

#include "app/app.h"
#include "engine/engine.h"
#include "programs/crash.h"

int main() {
  zaro::tellCrashes();
  try {
    zaro::Engine engine;
    zaro::App app(zaro::settingsFromEnvironment());
    app.start();
    engine.run();
  } catch (const std::exception& error) {
    return std::fprintf(stderr, "zaro: %s\n", error.what()), 1;
  }
}
