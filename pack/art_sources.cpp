#include "pack/art_sources.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdio>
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

namespace {

struct Source {
  const char* folder;   // where it is unpacked
  const char* archive;  // the file to look for; a prefix
  const char* fetch;    // shell commands that bring it into the current folder
  const char* unpack;   // with $archive and $folder
};

// A machine whose package lists are missing gets them first.
#define APT_DOWNLOAD(package)    \
  "apt-get download -q " package \
  " || { s=; [ $(id -u) = 0 ] || s=sudo; $s apt-get update -qq && apt-get download -q " package "; }"
constexpr const char* DEB = "dpkg-deb -x \"$archive\" \"$folder\"";

constexpr Source WESNOTH{"wesnoth", "wesnoth-1.16-data_", APT_DOWNLOAD("wesnoth-1.16-data"), DEB};
constexpr Source WESNOTH_RISE{"wesnoth-rise", "wesnoth-1.16-trow_", APT_DOWNLOAD("wesnoth-1.16-trow"), DEB};
constexpr Source WESNOTH_SOUTH{"wesnoth-south", "wesnoth-1.16-tsg_", APT_DOWNLOAD("wesnoth-1.16-tsg"), DEB};
constexpr Source FLARE{"flare", "flare-game_", APT_DOWNLOAD("flare-game"), DEB};
#define NPM_DOWNLOAD(package, version)                                                                      \
  "curl -fsSL --retry 3 -o " package ".tmp https://registry.npmjs.org/@iconify-json/" package "/-/" package \
  "-" version                                                                                               \
  ".tgz"                                                                                                    \
  " && mv " package ".tmp " package ".tgz"
constexpr const char* TGZ = "tar -xzf \"$archive\" -C \"$folder\"";

constexpr Source ICONS{"icons", "game-icons.tgz", NPM_DOWNLOAD("game-icons", "1.2.4"), TGZ};
constexpr Source FACES{"faces", "fluent-emoji-flat.tgz", NPM_DOWNLOAD("fluent-emoji-flat", "1.2.6"), TGZ};

void run(const std::string& commands, const fs::path& folder) {
  std::string line = "cd '" + folder.string() + "' && { " + commands + "; } 1>&2";
  if (std::system(line.c_str()) != 0) throw std::runtime_error("can't fetch the art, this failed: " + commands);
}

fs::path findArchive(const fs::path& folder, const std::string& prefix) {
  for (auto& entry : fs::directory_iterator(folder))
    if (entry.path().filename().string().starts_with(prefix)) return entry.path();
  return {};
}

fs::path provide(const fs::path& root, const Source& source) {
  fs::path folder = root / source.folder;
  if (fs::exists(folder)) return folder;
  fs::path archive = findArchive(root, source.archive);
  if (archive.empty()) {
    std::fprintf(stderr, "fetching art: %s\n", source.folder);
    run(source.fetch, root);
    archive = findArchive(root, source.archive);
  }
  // Unpacked beside and renamed: a folder of that name is always whole.
  fs::path fresh = folder.string() + ".new";
  fs::remove_all(fresh);
  fs::create_directories(fresh);
  run("archive='" + archive.string() + "'; folder='" + fresh.string() + "'; " + source.unpack, root);
  fs::rename(fresh, folder);
  return folder;
}

}  // namespace

const ArtSources& artSources() {
  static const ArtSources sources = [] {
    fs::path root = userCache() / "zaro-art";
    fs::create_directories(root);
    int lock = ::open((root / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644);
    ::flock(lock, LOCK_EX);  // ends with the descriptor
    struct Unlock {
      int lock;
      ~Unlock() { ::close(lock); }
    } unlock{lock};
    fs::path data = "usr/share/games/wesnoth/1.16/data";
    fs::path wesnoth = provide(root, WESNOTH) / data / "core/images",
             flare = provide(root, FLARE) / "usr/share/games/flare/mods/fantasycore";
    return ArtSources{wesnoth,
                      flare,
                      provide(root, ICONS) / "package",
                      provide(root, FACES) / "package",
                      {wesnoth, provide(root, WESNOTH_RISE) / data / "campaigns/The_Rise_Of_Wesnoth/images",
                       provide(root, WESNOTH_SOUTH) / data / "campaigns/The_South_Guard/images", flare / "images"}};
  }();
  return sources;
}

}  // namespace zaro::pack
