#include "pack/sounds/wave.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <mutex>
#include <stdexcept>

namespace zaro::pack {

Wave readRecording(const std::filesystem::path& file) {
  static std::mutex mutex;
  std::lock_guard lock(mutex);
  // Decoding needs an open device, even one that nobody hears.
  static const bool open =
      SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy") && Mix_OpenAudio(SOUND_RATE, AUDIO_S16SYS, 1, 4096) == 0;
  Mix_Chunk* chunk = open ? Mix_LoadWAV(file.c_str()) : nullptr;
  if (!chunk) throw std::runtime_error("can't read " + file.string() + ": " + Mix_GetError());
  Wave wave(chunk->alen / 2);
  auto samples = reinterpret_cast<const int16_t*>(chunk->abuf);
  for (size_t i = 0; i < wave.size(); ++i) wave[i] = float(samples[i]) / 32768;
  Mix_FreeChunk(chunk);
  return wave;
}

void level(Wave& wave) {
  constexpr float SILENT = 0.004f, LOUD = 0.2f, PEAK = 0.9f;
  auto heard = [](float value) { return std::abs(value) > SILENT; };
  wave.erase(std::find_if(wave.rbegin(), wave.rend(), heard).base(), wave.end());
  wave.erase(wave.begin(), std::find_if(wave.begin(), wave.end(), heard));
  constexpr size_t WINDOW = SOUND_RATE / 10;
  double loudest = 0, sum = 0;
  float peak = 0.001f;
  for (size_t i = 0; i < wave.size(); ++i) {
    sum += double(wave[i]) * wave[i];
    if (i >= WINDOW) sum -= double(wave[i - WINDOW]) * wave[i - WINDOW];
    loudest = std::max(loudest, sum);
    peak = std::max(peak, std::abs(wave[i]));
  }
  float gain = std::min(LOUD / std::max(float(std::sqrt(loudest / WINDOW)), 0.001f), 2 * PEAK / peak);
  // What would be cut off is rounded instead.
  for (float& value : wave) value = PEAK * std::tanh(value * gain / PEAK);
}

}  // namespace zaro::pack
