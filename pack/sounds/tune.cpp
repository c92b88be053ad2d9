/*
 * Makes sound out of written notes, without any recording. playTune splits the text at commas,
 * readNote parses each piece, and play adds the note's samples to one shared wave, so notes may
 * overlap and come in any order. Only when all are in does playTune round the sum off to stay
 * within -1 and 1.
 */
#include "pack/sounds/tune.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <sstream>
#include <stdexcept>

#include "base/text.h"

namespace zaro::pack {
namespace {

constexpr int kRate = kSoundRate;

struct Note {
  std::string kind;
  float from, to, start, length, loudness;
};

Note readNote(const std::string& text) {
  Note note;
  std::string pitch;
  std::istringstream words(text);
  if (!(words >> note.kind >> pitch >> note.start >> note.length >> note.loudness))
    throw std::runtime_error("not a note: " + text);
  // stof stops at the ">", so "300>900" gives 300 here and 900 below. Without a slide both ends
  // are the same.
  note.from = note.to = std::stof(pitch);
  if (size_t slide = pitch.find('>'); slide != std::string::npos) note.to = std::stof(pitch.substr(slide + 1));
  return note;
}

void play(const Note& note, Wave& sound) {
  size_t first = size_t(note.start * kRate), count = size_t(note.length * kRate);
  // The wave only grows, and new samples are silent, so a late note leaves a pause before it.
  if (sound.size() < first + count) sound.resize(first + count);
  // A fixed seed: the same notes give the same noise on every run.
  std::minstd_rand random(7);
  float phase = 0, low = 0, band = 0;
  for (size_t i = 0; i < count; ++i) {
    float t = float(i) / float(count), seconds = float(i) / kRate;
    // The slide goes by equal ratios, as the ear hears pitch: halfway from 300 to 900 is about
    // 520, not 600. Neither end may be 0.
    float pitch = note.from * std::pow(note.to / note.from, t);
    // The phase counts turns and is summed up step by step, since a sliding pitch times the
    // seconds would give wrong tones.
    phase += pitch / kRate;
    auto wave = [&](float times) { return std::sin(phase * times * 2 * float(M_PI)); };
    // The last twelfth of a note fades to nothing, so that it doesn't end with a click.
    float fade = std::min(1.f, (1 - t) * 12), value;
    if (note.kind == "bell") {
      value = (wave(1) + 0.5f * wave(2.76f) * std::exp(-t * 6) + 0.25f * wave(5.4f) * std::exp(-t * 12)) *
              std::exp(-t * 4.5f) * 0.6f;
    } else if (note.kind == "pluck") {
      value =
          (wave(1) + 0.4f * wave(2) * std::exp(-t * 5) + 0.2f * wave(3) * std::exp(-t * 9)) * std::exp(-t * 5) * 0.7f;
    } else if (note.kind == "tone") {
      // Three pitches that are hardly apart sound like a choir of horns, bright at first.
      value = 0;
      for (float apart : {0.996f, 1.f, 1.005f}) {
        for (int part = 1; part <= 6; ++part)
          value += wave(apart * float(part)) / float(part) * std::exp(-t * 0.6f * float(part - 1));
      }
      // It swells for a thirtieth of a second, whatever its length, and dies away over the last 40
      // percent.
      value *= std::min(1.f, seconds * 30) * std::min(1.f, (1 - t) * 2.5f) * 0.2f;
    } else if (note.kind == "knock") {
      value = (wave(1) + 0.3f * (float(random() % 2000) / 1000 - 1) * std::exp(-seconds * 400)) * std::exp(-t * 6);
    } else if (note.kind == "air") {
      // Noise through a filter that follows the pitch.
      float noise = float(random() % 2000) / 1000 - 1;
      // The limit of a sixth of the rate, 7350 Hertz, keeps this factor at 2 * sin(pi / 6) = 1 or
      // below, where the filter stays stable.
      float cut = 2 * std::sin(float(M_PI) * std::min(pitch, kRate / 6.f) / kRate);
      low += cut * band;
      band += cut * (noise - low - 0.5f * band);
      value = band * std::sin(t * float(M_PI)) * 0.9f;
    } else {
      throw std::runtime_error("no kind of note: " + note.kind);
    }
    sound[first + i] += value * fade * note.loudness;
  }
}

}  // namespace

Wave playTune(const std::string& notes) {
  Wave sound;
  for (auto& note : split(notes, ",")) play(readNote(note), sound);
  for (float& value : sound) value = std::tanh(value);
  return sound;
}

}  // namespace zaro::pack
