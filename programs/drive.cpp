// Plays the real client by a script, without a window and faster than real time.
#include <cstdio>
#include <iostream>
#include <optional>

#include "base/log.h"
#include "base/text.h"
#include "programs/arguments.h"
#include "programs/crash.h"
#include "programs/local_game.h"
#include "programs/scratch_folder.h"
#include "programs/small_disk.h"
#include "programs/sound_log.h"

using namespace zaro;

namespace {

constexpr char kHelp[] = R"(drive [OPTION...] < steps: plays the client by a script, without a window
  --player NAME         goes into the game by itself: new, early, mid, max, or any name
  --size WxH            of the picture (1280x720)
  --now TIME            when the game begins ("2027-01-06 10:00")
  --device-clock TIME   what the device's clock shows then, when it is wrong
  --disk KB             the room that the client has for its files
  --festival NUMBER     that the operator announces: 1 is Christmas, 3 the Chinese New Year
  --home DIR            keeps what client and server store, to come back to
  --server HOST:PORT    another directory server than one of its own
  --sounds FILE         writes down what sounds, and when
  --errors-ok, --go-on  goes on after logged errors; after any failed step
docs/playing-by-script.md lists the steps. To begin with: printf 'run 3\nshot a.png\n' | build/drive --player mid
)";

int fail(const std::string& why) {
  std::fprintf(stderr, "drive: %s\n", why.c_str());
  return 1;
}

}  // namespace

// Exits with 0 when no step failed. With --go-on failures are printed as they happen and the exit
// code stays 0, unless an exception ends the run.
int main(int argc, char** argv) {
  tellCrashes();
  AppSettings settings = settingsFromEnvironment();
  EngineOptions options;
  bool errorsOk = false, goOn = false;
  std::string home, server, sounds;
  double deviceClock = 0;
  int disk = 0, festival = 0;
  // The chain below stops at the first reader that takes the option, so arguments.end() is reached
  // only when none of them did.
  for (Arguments arguments(argc, argv, kHelp); !arguments.isOver();) {
    if (arguments.takes("--errors-ok")) errorsOk = true;
    else if (arguments.takes("--go-on")) goOn = true;
    else if (!takesCommon(arguments, settings.player, options) &&
             !takesTime(arguments, "--device-clock", deviceClock) && !arguments.takes("--disk", disk) &&
             !arguments.takes("--festival", festival) && !arguments.takes("--home", home) &&
             !arguments.takes("--server", server) && !arguments.takes("--sounds", sounds))
      arguments.end();
  }
  if (!server.empty()) {
    auto address = split(server, ":");
    settings.directoryHost = address[0];
    // Without a port, as in "localhost", the port that settings already hold stays.
    if (address.size() > 1) settings.directoryPort = int(toInt(address[1]));
  }
  // Each run starts as a fresh device, unless a home is given to come back to.
  std::optional<ScratchFolder> fresh;
  // Declared outside the try block, so the folder outlives the game whose files lie in it and is
  // removed after the game is gone.
  if (home.empty()) home = fresh.emplace("drive").path;
  std::string why;
  try {
    // Stands before the game, so it is set up before the client exists and is taken down after it.
    std::optional<SmallDisk> room;
    if (disk) room.emplace(home + "/client", disk);
    LocalGame game(home, options, server.empty());
    // Zero means that the option wasn't given, here as for disk and festival.
    if (deviceClock) game.setDeviceClock(deviceClock);
    if (festival && game.server) game.server->web().announceFestival(toText(festival));
    game.driver->endsWithGame = true;
    if (!sounds.empty()) logSounds(*game.engine, sounds);
    game.start(settings);
    int number = 0;
    // A failure is checked before the next line is read. Blank lines and remarks count too, so the
    // number matches the line in the script.
    for (std::string line; why.empty() && std::getline(std::cin, line);) {
      std::string place = format("line %d (%s)", ++number, line.c_str());
      nowDoing(place);
      why = game.driver->step(line);
      if (why.empty() && !errorsOk && !goOn && loggedErrors()) why = "an error was logged";
      if (!why.empty()) why = place + ": " + why;
      // The exchange empties why, which lets the loop go on. The 1 that fail() returns is dropped
      // here.
      if (goOn && !why.empty()) fail(std::exchange(why, ""));
    }
  } catch (const std::exception& error) {
    // Exceptions, such as the one for a game that has ended, stop the script even with --go-on,
    // and their message carries no line number.
    why = error.what();
  }
  return why.empty() ? 0 : fail(why);
}
