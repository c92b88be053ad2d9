#include "pack/art_sources.h"

#include <cstdlib>
#include <stdexcept>
#include <string>

namespace zaro::pack {
namespace fs = std::filesystem;

static fs::path userCache() {
  if (const char* folder = std::getenv("XDG_CACHE_HOME"); folder && *folder) return folder;
  const char* home = std::getenv("HOME");
  return fs::path(home && *home ? home : "/tmp") / ".cache";
}

fs::path cacheFolder() { return userCache() / "zaro"; }

const ArtSources& artSources() {
  static const ArtSources sources = [] {
    if (std::system("tools/art 1>&2") != 0) throw std::runtime_error("can't fetch the art");
    fs::path root = userCache() / "zaro-art";
    fs::path data = "usr/share/games/wesnoth/1.16/data";
    fs::path wesnoth = root / "wesnoth" / data / "core/images",
             flare = root / "flare" / "usr/share/games/flare/mods/fantasycore";
    return ArtSources{wesnoth,
                      flare,
                      root / "icons" / "package",
                      root / "faces" / "package",
                      {wesnoth, root / "wesnoth-rise" / data / "campaigns/The_Rise_Of_Wesnoth/images",
                       root / "wesnoth-south" / data / "campaigns/The_South_Guard/images", flare / "images"}};
  }();
  return sources;
}

}  // namespace zaro::pack
