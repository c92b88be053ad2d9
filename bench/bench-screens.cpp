// Which screens are slow to open.
#include <chrono>
#include <cstdio>

#include "engine/renderer.h"
#include "programs/arguments.h"
#include "programs/local_game.h"
#include "programs/scratch_folder.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"

using namespace zaro;

constexpr char kHelp[] = R"(bench-screens [PLAYER]
The longest frame while each screen opens for this player (max), with its pictures loaded before. Prints one figure a
line: name value unit.
)";

// Gives the longest of 20 frames in seconds, without the time for submitting and swapping. The
// screen is opened inside the first measured frame, so building it counts, and the frames after it
// catch work that is put off.
static double longestFrame(LocalGame& game, const std::function<void()>& open) {
  double longest = 0;
  for (int frame = 0; frame < 20; ++frame) {
    // Settling and the screenshot come before the clock starts, so waiting for them isn't counted.
    game.driver->settle();
    game.engine->screenshot();  // lets the display finish: here it is a slow one, in software
    auto start = std::chrono::steady_clock::now();
    if (frame == 0) open();
    game.engine->frame(1 / 30.f);
    double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    longest = std::max(longest, seconds - game.engine->swapSeconds() - game.engine->renderer().submitSeconds());
  }
  return longest;
}

int main(int argc, char** argv) {
  Arguments arguments(argc, argv, kHelp);
  std::string player = arguments.isOver() ? "max" : arguments.take();
  arguments.end();
  ScratchFolder home("bench-screens");
  EngineOptions options;
  options.sound = false;
  LocalGame game(home.path, options);
  if (!game.login(player)) return 1;
  for (int function : g_features->functions()) {
    std::string name;
    double longest = 0;
    // The second turn overwrites the first one's figure: the first only gets the pictures loaded.
    for (int turn = 0; turn < 2; ++turn) {
      longest = longestFrame(game, [&] { g_functionType->openUIByIdNotCheck(function); });
      // The name stays empty for a function that shows no screen, and then no line is printed for
      // it.
      if (BaseUI* screen = g_RPGGame->getFirstUI()) name = screen->modelName;
      // Closing everything and running on for a second lets the next opening start without the
      // last screen.
      g_systemEventManager->closeAllUI();
      game.driver->run(1);
    }
    if (!name.empty()) std::printf("open_%s %.1f ms\n", name.c_str(), longest * 1000);
  }
}
