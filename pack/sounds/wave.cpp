/*
 * Loads recordings as one channel of floats and shapes them in place. readRecording lets SDL_mixer
 * decode, one file at a time; the cuts run a wave through a filter, and changePitch resamples it.
 * level joins the steps: it takes out rumble, trims the ends, measures the loudness and scales the
 * result with rounded peaks.
 */
#include "pack/sounds/wave.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <mutex>
#include <numeric>
#include <stdexcept>

#include "pack/sounds/filter.h"
#include "pack/sounds/loudness.h"

namespace zaro::pack {

Wave readRecording(const std::filesystem::path& file) {
  static std::mutex mutex;
  // The lock covers the opening of the device as well as decoding, for callers on several threads.
  std::lock_guard lock(mutex);
  // Decoding needs an open device, even one that nobody hears.
  static const bool open = SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy") &&
                           SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1") &&  // Ctrl-C ends the pack
                           Mix_OpenAudio(kSoundRate, AUDIO_S16SYS, 1, 4096) == 0;
  Mix_Chunk* chunk = open ? Mix_LoadWAV(file.c_str()) : nullptr;
  if (!chunk) throw std::runtime_error("can't read " + file.string() + ": " + Mix_GetError());
  // The chunk comes in the format of the open device, 16 bits and one channel, so two bytes make a
  // sample.
  Wave wave(chunk->alen / 2);
  auto samples = reinterpret_cast<const int16_t*>(chunk->abuf);
  for (size_t i = 0; i < wave.size(); ++i) wave[i] = float(samples[i]) / 32768;
  Mix_FreeChunk(chunk);
  return wave;
}

void cutBelow(Wave& wave, float hertz) {
  Filter filter = Filter::highPass(hertz, kSoundRate);
  for (float& value : wave) value = float(filter.next(value));
}

void cutAbove(Wave& wave, float hertz) {
  Filter filter = Filter::lowPass(hertz, kSoundRate);
  for (float& value : wave) value = float(filter.next(value));
}

void changePitch(Wave& wave, float times) {
  if (times == 1 || wave.size() < 2) return;
  // One less than the size, so that wave[before + 1] exists for the last sample too. 101 samples
  // at 2 times the pitch become 50, and the last one reads at 98. `times` must be above 0.
  Wave changed(size_t(float(wave.size() - 1) / times));
  for (size_t i = 0; i < changed.size(); ++i) {
    double at = double(i) * times;
    size_t before = size_t(at);
    changed[i] = std::lerp(wave[before], wave[before + 1], float(at - double(before)));
  }
  wave = std::move(changed);
}

// Keeps a sound from where it begins to be heard to where it has fallen 40 dB below its loudest.
static void trim(Wave& wave) {
  // Steps of 10 ms, and a fade of 20 ms.
  constexpr size_t kStep = kSoundRate / 100, kFade = 2 * kStep;
  std::vector<float> power;
  for (size_t i = 0; i < wave.size(); i += kStep) {
    power.push_back(std::transform_reduce(&wave[i], &wave[i] + std::min(kStep, wave.size() - i), 0.f, std::plus(),
                                          [](float value) { return value * value; }));
  }
  // 40 dB are a factor of 10,000 in power. In pure silence this is 0 and no step is above it, so
  // the wave ends up empty.
  float least = power.empty() ? 0 : std::ranges::max(power) / 10'000;
  auto heard = [&](float value) { return value > least; };
  size_t first = size_t(std::find_if(power.begin(), power.end(), heard) - power.begin()) * kStep;
  size_t last = size_t(power.rend() - std::find_if(power.rbegin(), power.rend(), heard)) * kStep;
  // The end goes first, because both places count from the old beginning.
  wave.resize(std::min(wave.size(), last + kFade));
  wave.erase(wave.begin(), wave.begin() + long(std::min(first, wave.size())));
  for (size_t i = 0; i < std::min(kFade, wave.size()); ++i) wave[wave.size() - 1 - i] *= float(i) / kFade;
}

static float loudest(const Wave& wave) {
  Loudness measured;
  const float* samples = wave.data();
  measured.add(&samples, wave.size());
  return float(measured.loudest());
}

void level(Wave& wave, float loudness) {
  constexpr float kRumble = 100, kSpeaker = 300, kMore = 3, kPeak = 0.9f;
  // Rumble has to go before trimming, or it would count as something heard and keep silent ends
  // alive.
  cutBelow(wave, kRumble);
  trim(wave);
  Wave small = wave;
  cutBelow(small, kSpeaker);
  // If the copy without deep tones measures -20 and the whole sound -14, then -17 counts.
  float measured = std::max(loudest(small), loudest(wave) - kMore);  // other speakers play the deep tones too
  float peak = 0.001f;
  for (float value : wave) peak = std::max(peak, std::abs(value));
  // 20 dB more are a factor of 10. The second limit lets the highest peak reach at most twice
  // kPeak before rounding, so a sound with sharp peaks may stay quieter than asked. The least peak
  // of 0.001 avoids a division by 0.
  float gain = std::min(std::pow(10.f, (loudness - measured) / 20), 2 * kPeak / peak);
  // Peaks that would be cut off are rounded instead.
  for (float& value : wave) value = kPeak * std::tanh(value * gain / kPeak);
}

}  // namespace zaro::pack
