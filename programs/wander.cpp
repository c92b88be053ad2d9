// wander SECONDS [SEED [PLAYER [FUNCTION...]]]: plays by itself for so long, one game a seed, and prints what it finds,
// and at the end what it has never met. Without a player's name the ready ones take turns, and without the ids of
// functions each game keeps to some others.
#include <chrono>
#include <cstdio>

#include "base/text.h"
#include "programs/crash.h"
#include "programs/local_game.h"
#include "programs/scratch_folder.h"
#include "programs/wanderer.h"

using namespace zaro;

constexpr int kTaps = 240;  // in one game
constexpr const char* kPlayers[] = {"mid", "max", "new"};

// Each game begins five hours later in the week than the last one, so that what opens only then is met too.
static double beginOf(uint32_t seed) { return kLocalStart + seed * 5 % (7 * 24) * 3600.0; }

int main(int argc, char** argv) {
  tellCrashes();
  if (argc < 2) return std::fprintf(stderr, "wander SECONDS [SEED [PLAYER [FUNCTION...]]]\n"), 2;
  double seconds = toNumber(argv[1]);
  uint32_t seed = argc > 2 ? uint32_t(toInt(argv[2])) : 1;
  std::vector<int> functions;
  for (int i = 4; i < argc; ++i) functions.push_back(int(toInt(argv[i])));
  auto start = std::chrono::steady_clock::now();
  int games = 0, found = 0;
  std::map<std::string, int> sights;
  for (; std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() < seconds; ++seed, ++games) {
    std::string player = argc > 3 ? argv[3] : kPlayers[seed % std::size(kPlayers)];
    ScratchFolder home("wander");
    EngineOptions options;
    options.video = options.sound = false;
    options.now = beginOf(seed);
    nowDoing(format("seed %u, %s", seed, player.c_str()));
    LocalGame game(home.path, options);
    if (!game.login(player)) return std::fprintf(stderr, "%s doesn't get in\n", player.c_str()), 1;
    Wanderer wanderer(game, seed, functions);
    wanderer.wander(kTaps);
    for (auto& finding : wanderer.findings()) std::printf("seed %u, %s: %s\n", seed, player.c_str(), finding.c_str());
    std::fflush(stdout);
    found += !wanderer.findings().empty();
    for (auto& [sight, times] : wanderer.sights()) sights[sight] += times;
  }
  std::map<std::string, std::vector<std::string>> all, unmet;  // by their kinds
  for (auto& [sight, times] : sights) {
    auto words = split(sight, " ");
    all[words[0]].push_back(words[1]);
    if (!times) unmet[words[0]].push_back(words[1]);
  }
  for (auto& [kind, names] : unmet) {
    std::printf("never met, %zu of %zu %ss:", names.size(), all[kind].size(), kind.c_str());
    for (auto& name : names) std::printf(" %s", name.c_str());
    std::printf("\n");
  }
  std::printf("%d games, %d with findings\n", games, found);
  return found > 0;
}
