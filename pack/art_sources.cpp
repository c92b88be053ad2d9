/*
 * Works out where the fetched art lies in the user's cache folder and runs tools/art if a folder
 * is missing. The first call of artSources() does this once, and later calls get the same object.
 */
#include "pack/art_sources.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>
#include <string>
#include <vector>

namespace zaro::pack {
namespace fs = std::filesystem;

// A variable that is set but empty counts as unset, so an empty HOME ends in /tmp/.cache.
static fs::path userCache() {
  if (const char* folder = std::getenv("XDG_CACHE_HOME"); folder && *folder) return folder;
  const char* home = std::getenv("HOME");
  return fs::path(home && *home ? home : "/tmp") / ".cache";
}

fs::path cacheFolder() { return userCache() / "zaro"; }

const ArtSources& artSources() {
  static const ArtSources sources = [] {
    fs::path root = userCache() / "zaro-art";
    fs::path data = "usr/share/games/wesnoth/1.16/data";
    fs::path wesnoth = root / "wesnoth" / data / "core/images";
    fs::path flare = root / "flare" / "usr/share/games/flare/mods/fantasycore";
    ArtSources found{wesnoth,
                     flare,
                     root / "icons/package",
                     root / "faces/package",
                     {wesnoth, root / "wesnoth-rise" / data / "campaigns/The_Rise_Of_Wesnoth/images",
                      root / "wesnoth-south" / data / "campaigns/The_South_Guard/images", flare / "images"}};
    std::vector<fs::path> all = found.paintings;
    all.insert(all.end(), {found.icons, found.faces});
    bool isThere = std::ranges::all_of(all, [](auto& folder) { return fs::exists(folder); });
    // What the tool prints goes to stderr, so that this process's stdout stays free of it. After a
    // throw the static is still unset, and the next call tries again.
    if (!isThere && std::system("tools/art 1>&2") != 0) throw std::runtime_error("can't fetch the art");
    return found;
  }();
  return sources;
}

}  // namespace zaro::pack
