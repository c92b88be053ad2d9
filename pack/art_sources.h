// The free art that the pack draws from: fetched once, unpacked in the user's cache folder, never part of the project.
#pragma once
#include <filesystem>
#include <vector>

namespace zaro::pack {

struct ArtSources {
  std::filesystem::path wesnoth;                 // data/core/images: portraits/, story/, ...
  std::filesystem::path flare;                   // mods/fantasycore: animations/, images/, music/, soundfx/, ...
  std::filesystem::path icons;                   // icons.json: 4,000 symbols
  std::filesystem::path faces;                   // the same of coloured faces and things
  std::vector<std::filesystem::path> paintings;  // where paintings are looked for by name: "story/summer.jpg"
};

// Fetches and unpacks what is missing; several processes may ask at once. Throws when a source can't be had.
const ArtSources& artSources();

// ~/.cache/zaro, or what XDG_CACHE_HOME says: for what is made from the sources and can be made again.
std::filesystem::path cacheFolder();

}  // namespace zaro::pack
