// The client. docs/start.md tells its settings.
#include <SDL2/SDL.h>  // on a phone SDL starts the program, and calls this main

#include <cstdio>
#include <string_view>

#include "app/app.h"
#include "engine/engine.h"
#include "programs/crash.h"

constexpr char kHelp[] = R"(zaro: the client. It takes no options; settings come from the environment:
  ZARO_DIRECTORY=HOST:PORT  the directory server (127.0.0.1:8087)
  ZARO_PATCH_URL=URL        the patch server (http://127.0.0.1:8086/)
  ZARO_CERTIFICATE=FILE     whom to trust; build/server/server-cert.pem for the development server
  ZARO_HOME=FOLDER          where it keeps its files
./play starts it with a development server. docs/start.md lists the other settings. It ends with 3 without a display.
)";

int main(int argc, char** argv) {
  // Any argument ends the program before the engine is made. Asked-for help goes to stdout with
  // code 0; anything else gets the same text on stderr with code 2.
  if (argc > 1) {
    bool asked = std::string_view(argv[1]) == "--help" || std::string_view(argv[1]) == "-h";
    std::fputs(kHelp, asked ? stdout : stderr);
    return asked ? 0 : 2;
  }
#ifndef __ANDROID__  // it keeps reports of its own
  zaro::tellCrashes();
#endif
  try {
    // Made before the app and therefore destroyed after it, also when start() or run() throws.
    zaro::Engine engine;
    zaro::App app(zaro::settingsFromEnvironment(zaro::packageSettings()));
    app.start();
    engine.run();
  } catch (const zaro::NoDisplay& error) {
    // Handlers are tried in order, so this one stands before the general one. That keeps code 3
    // apart from the 1 of other failures, and a calling script can tell them apart.
    std::fprintf(stderr, "zaro: %s\n", error.what());
    return 3;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "zaro: %s\n", error.what());
    return 1;
  }
  return 0;
}
