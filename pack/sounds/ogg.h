// Sounds as the game gets them: Ogg Vorbis.
#pragma once
#include <string>

#include "pack/sounds/wave.h"

namespace zaro::pack {

std::string encodeOgg(const Wave& wave);  // one channel; for effects and voices

// Music in stereo, brought to a loudness as a whole, without its first `from` seconds and without silence at its ends:
// it begins again when it is over.
std::string readMusic(const std::filesystem::path& file, float loudness, float from);

}  // namespace zaro::pack
