// zaro-pack [DATA [RES]]: makes the resource folder from its sources; only what changed is made again.
// zaro-pack --art: fetches the art and tells where it lies.
#include <chrono>
#include <cstdio>
#include <filesystem>

#include "pack/art_sources.h"
#include "pack/figures/pack_figures.h"
#include "pack/font.h"
#include "pack/output.h"
#include "pack/painter.h"
#include "pack/sounds/pack_sounds.h"
#include "pack/tables.h"
#include "pack/world.h"
#include "programs/crash.h"

int main(int argc, char** argv) {
  zaro::tellCrashes();
  std::string data = argc > 1 ? argv[1] : "data", res = argc > 2 ? argv[2] : "res";
  auto start = std::chrono::steady_clock::now();
  try {
    if (data == "--art") {
      auto& art = zaro::pack::artSources();
      std::printf("%s\n%s\n%s\n", art.wesnoth.c_str(), art.flare.c_str(), art.icons.c_str());
      return 0;
    }
    zaro::pack::Output output(res);
    zaro::pack::packTables(data, output);
    for (std::string folder : {"language/", "layout/"})
      for (auto& entry : std::filesystem::directory_iterator(data + "/" + folder))
        output.copy(folder + entry.path().filename().string(), entry.path());
    for (auto& story : zaro::pack::World(data + "/world").stories)
      output.add("assets/story/Story_" + story.first + ".json", story.second, [story] { return story.second; });
    zaro::pack::packFont(output);
    zaro::pack::packPictures(data, output);
    zaro::pack::packFigures(data, output);
    zaro::pack::packSounds(data, output);
    output.finish();
  } catch (const std::exception& error) {
    return std::fprintf(stderr, "zaro-pack: %s\n", error.what()), 1;
  }
  std::printf("packed in %.1f s\n", std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}
