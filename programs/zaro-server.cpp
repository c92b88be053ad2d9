// The development server as a program.
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <thread>

#include "programs/crash.h"
#include "server/game_server.h"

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
  for (int i = 1; i < argc; ++i) {
    auto value = [&](const char* name) {
      return std::strcmp(argv[i], name) == 0 && i + 1 < argc ? argv[++i] : nullptr;
    };
    if (std::strcmp(argv[i], "--plain") == 0) options.tls = false;
    else if (auto v = value("--folder")) options.folder = v;
    else if (auto v = value("--resources")) options.resources = v;
    else if (auto v = value("--game")) options.gamePort = std::atoi(v);
    else if (auto v = value("--directory")) options.directoryPort = std::atoi(v);
    else if (auto v = value("--http")) options.httpPort = std::atoi(v);
    else if (std::strcmp(argv[i], "--help") == 0 || std::strcmp(argv[i], "-h") == 0)
      return std::fputs(kHelp, stdout), 0;
    else return std::fprintf(stderr, "zaro-server: what is %s?\n%s", argv[i], kHelp), 2;
  }
  std::signal(SIGINT, [](int) { ending = true; });
  std::signal(SIGTERM, [](int) { ending = true; });
  try {
    zaro::server::GameServer server(options);
    std::printf("game %d, directory %d, http %d, certificate %s\n", server.gamePort(), server.directoryPort(),
                server.httpPort(), server.certificate().c_str());
    std::fflush(stdout);
    while (!ending) std::this_thread::sleep_for(std::chrono::milliseconds(100));
  } catch (const std::exception& error) {
    return std::fprintf(stderr, "zaro-server: %s\n", error.what()), 1;
  }
}
