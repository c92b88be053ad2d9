// wander SECONDS [SEED [PLAYER]]: plays by itself for so long, from one seed to the next, and prints what it finds.
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <filesystem>

#include "base/text.h"
#include "programs/crash.h"
#include "programs/local_game.h"
#include "programs/wanderer.h"

using namespace zaro;

int main(int argc, char** argv) {
  tellCrashes();
  if (argc < 2) return std::fprintf(stderr, "wander SECONDS [SEED [PLAYER]]\n"), 2;
  double seconds = toNumber(argv[1]);
  uint32_t seed = argc > 2 ? uint32_t(toInt(argv[2])) : 1;
  std::string player = argc > 3 ? argv[3] : "mid";
  auto start = std::chrono::steady_clock::now();
  int found = 0;
  for (; std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() < seconds; ++seed) {
    std::string home = std::filesystem::temp_directory_path() / format("zaro-wander-%d", int(getpid()));
    std::filesystem::remove_all(home);
    EngineOptions options;
    options.video = options.sound = false;
    nowDoing(format("seed %u", seed));
    LocalGame game(home, options);
    if (!game.login(player)) return std::fprintf(stderr, "%s doesn't get in\n", player.c_str()), 1;
    Wanderer wanderer(game, seed);
    wanderer.wander(240);
    for (auto& finding : wanderer.findings()) std::printf("seed %u: %s\n", seed, finding.c_str());
    std::fflush(stdout);
    found += !wanderer.findings().empty();
    std::error_code ignored;
    std::filesystem::remove_all(home, ignored);
  }
  std::printf("%d games with findings\n", found);
  return found > 0;
}
