// How long players wait for the game.
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <fstream>
#include <thread>

#include "app/app.h"
#include "base/text.h"
#include "engine/engine.h"
#include "programs/arguments.h"
#include "programs/scratch_folder.h"
#include "server/game_server.h"
#include "shell/rpg_game.h"

using namespace zaro;
using Steady = std::chrono::steady_clock;

constexpr char kHelp[] = R"(bench-start
How long the client takes from nothing into the city, and how much memory it has then. Prints one figure a line: name
value unit.
)";

// Memory in use by this process now. The second number in statm is resident pages: 25600 pages of
// 4096 bytes are 100 MB.
static double megabytes() {
  long pages = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> pages >> resident;
  return double(resident) * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

int main(int argc, char** argv) {
  Arguments(argc, argv, kHelp).end();
  ScratchFolder home("bench-start");
  server::ServerOptions there;
  there.folder = home.path + "/server";
  server::GameServer server(there);
  // The server lives in the same process, so its share is taken before any client exists and
  // subtracted at the end.
  double serverMemory = megabytes();
  AppSettings settings;
  settings.directoryPort = server.directoryPort();
  settings.patchUrl = format("http://127.0.0.1:%d/", server.httpPort());
  settings.certificate = server.certificate();
  settings.player = "mid";
  for (const char* name : {"first_start", "second_start"}) {  // the second finds its settings and nothing to compare
    // Before the engine is made, so that creating it counts as waiting too.
    auto begin = Steady::now();
    EngineOptions options;
    options.offscreen = true;
    options.sound = false;
    options.writableFolder = home.path + "/client";
    Engine engine(options);
    App app(settings);
    app.start();
    // Runs until the game object exists, which ends the wait for the city. The second turn needs
    // g_RPGGame to be null again after the first App is gone, or it would not wait at all.
    for (auto last = begin; !g_RPGGame;) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      auto now = Steady::now();
      // Each frame advances by the real time since the last one, as exchange gives the old moment
      // and stores the new.
      engine.frame(std::chrono::duration<float>(now - std::exchange(last, now)).count(), false);
    }
    engine.frame(1 / 30.f);  // the city is there to see
    std::printf("%s %.2f s\n", name, std::chrono::duration<double>(Steady::now() - begin).count());
    // Only after the second start, while its engine and app still live.
    if (std::string(name) == "second_start") std::printf("city_memory %.0f MB\n", megabytes() - serverMemory);
  }
}
