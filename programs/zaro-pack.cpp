// The pack as a program.
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <string>

#include "pack/art_sources.h"
#include "pack/figures/pack_figures.h"
#include "pack/font.h"
#include "pack/output.h"
#include "pack/painter.h"
#include "pack/sounds/pack_sounds.h"
#include "pack/tables.h"
#include "pack/world.h"
#include "programs/arguments.h"
#include "programs/crash.h"

constexpr char kHelp[] =
    R"(zaro-pack [DATA [RES]]: makes the resource folder (res) from its sources (data); only what changed is made again
zaro-pack --art: fetches the art and tells where it lies
)";

int main(int argc, char** argv) {
  zaro::tellCrashes();
  zaro::Arguments arguments(argc, argv, kHelp);
  bool onlyArt = arguments.takes("--art");
  std::string data = "data", res = "res";
  // The first argument left is DATA and the second RES, each keeping its default when the
  // arguments run out. With --art neither is taken.
  for (std::string* folder : {&data, &res})
    if (!onlyArt && !arguments.isOver()) *folder = arguments.take();
  arguments.end();
  // The carriage return goes back to the line's start and the escape clears to its end. In a pipe
  // or a log the string is empty, which the progress callback also uses to tell the two cases
  // apart.
  const char* anew = isatty(STDOUT_FILENO) ? "\r\033[K" : "";  // a terminal's last line is written in place
  auto start = std::chrono::steady_clock::now();
  try {
    if (onlyArt) {
      auto& art = zaro::pack::artSources();
      std::printf("%s\n%s\n%s\n", art.wesnoth.c_str(), art.flare.c_str(), art.icons.c_str());
      return 0;
    }
    zaro::pack::Output output(res);
    zaro::pack::packTables(data, output);
    // Subfolders aren't entered. A folder that doesn't exist throws, which ends in the handler
    // below with exit code 1.
    for (std::string folder : {"language/", "layout/"}) {
      for (auto& entry : std::filesystem::directory_iterator(data + "/" + folder))
        output.copy(folder + entry.path().filename().string(), entry.path());
    }
    // The loop keeps the temporary World alive, but only until it ends. So the function captures a
    // copy of the story and stays usable afterwards.
    for (auto& story : zaro::pack::World(data + "/world").stories)
      output.add("assets/story/Story_" + story.first + ".json", story.second, [story] { return story.second; });
    zaro::pack::packFont(output);
    zaro::pack::packPictures(data, output);
    zaro::pack::packFigures(data, output);
    zaro::pack::packSounds(data, output);
    // On a terminal each call overwrites the last line; elsewhere only the first call prints, so a
    // log gets a single line. The progress line has no newline, so it needs the flush to show.
    output.finish([&](size_t number, size_t count) {
      if (*anew) std::printf("%spacking: %zu of %zu", anew, number, count);
      else if (number == 1) std::printf("packing %zu files\n", count);
      std::fflush(stdout);
    });
  } catch (const std::exception& error) {
    // Wipes a half-written progress line first, so that the error doesn't start in the middle of
    // it.
    std::fputs(anew, stdout);
    std::fflush(stdout);
    std::fprintf(stderr, "zaro-pack: %s\n", error.what());
    return 1;
  }
  std::printf("%spacked in %.1f s\n", anew,
              std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}
