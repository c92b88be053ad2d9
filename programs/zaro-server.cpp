// The development server as a program.
#include <atomic>
#include <csignal>
#include <cstdio>
#include <thread>

#include "programs/arguments.h"
#include "programs/crash.h"
#include "server/game_server.h"

// Written by the signal handlers and read by the loop in main. A handler may do very little, so it
// only sets this and leaves the shutdown to main.
static std::atomic<bool> ending{false};

constexpr char kHelp[] = R"(zaro-server: the development server, on this machine only
  --folder DIR      where it keeps its players, its certificate and the patches (build/server)
  --resources DIR   the resource folder that zaro-pack has made (res/)
  --game PORT, --directory PORT, --http PORT   (8088, 8087, 8086)
  --plain           no TLS; start the client with ZARO_PLAIN=1
)";

int main(int argc, char** argv) {
  zaro::tellCrashes();
  zaro::server::ServerOptions options;
  options.folder = "build/server";
  options.gamePort = 8088;
  options.directoryPort = 8087;
  options.httpPort = 8086;
  // The chain stops at the first option that matches, so a pass takes one option and the order on
  // the command line is free. arguments.end() is reached only when none matched.
  for (zaro::Arguments arguments(argc, argv, kHelp); !arguments.isOver();) {
    if (arguments.takes("--plain")) options.tls = false;
    else if (!arguments.takes("--folder", options.folder) && !arguments.takes("--resources", options.resources) &&
             !arguments.takes("--game", options.gamePort) && !arguments.takes("--directory", options.directoryPort) &&
             !arguments.takes("--http", options.httpPort))
      arguments.end();
  }
  // Set before the server is made, so a signal during its start is kept and ends the loop at its
  // first check. Later ones are noticed at the next check, after a sleep of 100 ms.
  std::signal(SIGINT, [](int) { ending = true; });
  std::signal(SIGTERM, [](int) { ending = true; });
  try {
    zaro::server::GameServer server(options);
    std::printf("game %d, directory %d, http %d, certificate %s\n", server.gamePort(), server.directoryPort(),
                server.httpPort(), server.certificate().c_str());
    // Output to a pipe is buffered in full, so without this a script waiting for the ports might
    // not see them while the server runs.
    std::fflush(stdout);
    while (!ending) std::this_thread::sleep_for(std::chrono::milliseconds(100));
  } catch (const std::exception& error) {
    std::fprintf(stderr, "zaro-server: %s\n", error.what());
    return 1;
  }
}
