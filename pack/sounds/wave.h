// Sound as numbers from -1 to 1: read from recordings, brought to one loudness.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace zaro::pack {

constexpr int SOUND_RATE = 44100;
using Wave = std::vector<float>;

Wave readRecording(const std::filesystem::path& file);  // any form the game plays; throws
// The loudest tenth of a second becomes as loud as all others; silence at the ends goes.
void level(Wave& wave);

}  // namespace zaro::pack
