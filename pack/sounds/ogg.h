// Sounds as the game gets them: Ogg Vorbis.
#pragma once
#include <string>

#include "pack/sounds/wave.h"

namespace zaro::pack {

std::string encodeOgg(const Wave& wave);  // one channel; for effects and voices

// Music as it is, unless it was pressed far less than ears can tell: such a piece is a quarter of all music.
std::string readMusic(const std::filesystem::path& file);

}  // namespace zaro::pack
