// Sound as numbers from -1 to 1: read from recordings, filtered, measured, brought to a loudness.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace zaro::pack {

constexpr int kSoundRate = 44100;
using Wave = std::vector<float>;

Wave readRecording(const std::filesystem::path& file);  // any form the game plays; throws

void cutBelow(Wave& wave, float hertz);
void cutAbove(Wave& wave, float hertz);
void changePitch(Wave& wave, float times);  // and its length with it

// Makes a sound so loud where it is loudest, for the small speaker of a phone, and takes away what can't be heard:
// rumble, silence before it, and what follows once it has died away.
void level(Wave& wave, float loudness);

}  // namespace zaro::pack
