// Plays the real client by itself.
#include <chrono>
#include <cstdio>

#include "base/text.h"
#include "programs/arguments.h"
#include "programs/crash.h"
#include "programs/local_game.h"
#include "programs/scratch_folder.h"
#include "programs/wanderer.h"

using namespace zaro;

// Plays one game after another until the seconds are used up, each in a new scratch folder and
// with a seed one higher, which decides the player, the hour it begins and the wanderer's choices.
// Findings are printed after each game, while sights are added up over all games for the closing
// list. The exit code is 1 when a game found something or a login failed.
constexpr char kHelp[] = R"(wander SECONDS [SEED [PLAYER [FUNCTION...]]]
Plays by itself for so long, one game a seed, and prints what it finds, and at the end what it has never met. Without a
player's name the ready ones take turns, and without the ids of functions each game keeps to some others.
)";
constexpr int kTaps = 240;  // in one game
constexpr const char* kPlayers[] = {"mid", "max", "new"};

// Each game begins five hours later in the week than the last one, so that what opens only then is met too.
static double beginOf(uint32_t seed) { return kLocalStart + seed * 5 % (7 * 24) * 3600.0; }

int main(int argc, char** argv) {
  tellCrashes();
  Arguments arguments(argc, argv, kHelp);
  if (arguments.isOver()) Arguments::refuse("for how many SECONDS? --help tells");
  int seconds = arguments.takeNumber("SECONDS", 0);
  uint32_t seed = uint32_t(arguments.takeNumber("SEED", 1));
  std::string only = arguments.isOver() ? "" : arguments.take();
  std::vector<int> functions;
  while (!arguments.isOver()) functions.push_back(arguments.takeNumber("FUNCTION", 0));
  auto start = std::chrono::steady_clock::now();
  int games = 0, found = 0;
  std::map<std::string, int> sights;
  // The time is checked only between games, so the last one plays to its end and the run takes
  // somewhat longer than asked.
  for (; std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() < seconds; ++seed, ++games) {
    // Seed 1 gives "max", 2 "new" and 3 "mid".
    std::string player = only.empty() ? kPlayers[seed % std::size(kPlayers)] : only;
    ScratchFolder home("wander");
    EngineOptions options;
    options.video = options.sound = false;
    options.now = beginOf(seed);
    nowDoing(format("seed %u, %s", seed, player.c_str()));
    LocalGame game(home.path, options);
    if (!game.login(player)) {
      std::fprintf(stderr, "%s doesn't get in\n", player.c_str());
      return 1;
    }
    Wanderer wanderer(game, seed, functions);
    wanderer.wander(kTaps);
    for (auto& finding : wanderer.findings()) std::printf("seed %u, %s: %s\n", seed, player.c_str(), finding.c_str());
    // What was found so far is out even if a later game crashes.
    std::fflush(stdout);
    // Counts games with findings, not the findings.
    found += !wanderer.findings().empty();
    // A sight met 0 times gets its entry here too, and thereby shows up as unmet below.
    for (auto& [sight, times] : wanderer.sights()) sights[sight] += times;
  }
  std::map<std::string, std::vector<std::string>> all, unmet;  // by their kinds
  for (auto& [sight, times] : sights) {
    // "screen RoleUI" becomes the kind "screen" and the name "RoleUI".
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
