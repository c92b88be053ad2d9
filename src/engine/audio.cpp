#include "engine/audio.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <array>
#include <mutex>
#include <unordered_map>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"

namespace zaro {

static constexpr int kChannels = 32;

// A sound may lie in another form than the one asked for. Runs on any thread.
static std::optional<std::string> readSound(const Files& files, const std::string& path) {
  std::string base = path.substr(0, path.rfind('.'));
  for (const std::string& file : {path, base + ".ogg", base + ".wav"})
    if (auto bytes = files.read(file)) return bytes;
  return {};
}

struct Audio::State {
  bool open = false;
  bool musicPaused = false;
  Mix_Music* music = nullptr;
  std::string musicBytes;  // streamed from while it plays
  int musicTurn = 0;       // counts what was asked for: what comes too late isn't played

  struct Effect {
    Mix_Chunk* sound = nullptr;
    bool loading = true;
    std::vector<std::pair<int, bool>> waiting;  // number, loop
  };
  std::unordered_map<std::string, Effect> effects;
  std::array<int, kChannels> playing{};  // the effect that each channel was given last
  int lastEffect = 0;

  ~State() {
    Mix_HaltChannel(-1);
    Mix_HaltMusic();
    if (music) Mix_FreeMusic(music);
    for (auto& [path, effect] : effects) Mix_FreeChunk(effect.sound);
    if (open) Mix_CloseAudio();
  }
};

Audio::Audio(bool enabled) : state_(std::make_unique<State>()) {
  if (!enabled || SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return;
  state_->open = Mix_OpenAudio(44100, AUDIO_S16SYS, 2, 1024) == 0;
  if (state_->open) Mix_AllocateChannels(kChannels);
  else trace("no sound: %s", Mix_GetError());
}

Audio::~Audio() = default;

void Audio::playMusic(const std::string& path, bool loop) {
  stopMusic();
  if (!state_->open) return;
  auto bytes = std::make_shared<std::optional<std::string>>();
  engine().background([=, &files = engine().files()] { *bytes = readSound(files, path); },
                      [=, this, turn = ++state_->musicTurn] {
                        if (turn != state_->musicTurn) return;
                        if (!*bytes) return trace("no music %s", path.c_str());
                        startMusic(path, std::move(**bytes), loop);
                      });
}

void Audio::startMusic(const std::string& path, std::string bytes, bool loop) {
  state_->musicBytes = std::move(bytes);
  state_->music = Mix_LoadMUS_RW(SDL_RWFromConstMem(state_->musicBytes.data(), int(state_->musicBytes.size())), 1);
  if (!state_->music) return logError("not a piece of music: %s", path.c_str());
  Mix_PlayMusic(state_->music, loop ? -1 : 1);
  if (state_->musicPaused) Mix_PauseMusic();
}

void Audio::stopMusic() {
  ++state_->musicTurn;
  state_->musicPaused = false;
  if (!state_->music) return;
  Mix_HaltMusic();
  Mix_FreeMusic(state_->music);
  state_->music = nullptr;
}

void Audio::pauseMusic() {
  state_->musicPaused = true;
  if (state_->open) Mix_PauseMusic();
}

void Audio::resumeMusic() {
  state_->musicPaused = false;
  if (state_->open) Mix_ResumeMusic();
}

int Audio::playEffect(const std::string& path, bool loop) {
  if (!state_->open) return -1;
  int number = ++state_->lastEffect;
  auto [known, fresh] = state_->effects.try_emplace(path);
  if (!known->second.loading) {
    startEffect(number, known->second.sound, loop);
    return number;
  }
  known->second.waiting.emplace_back(number, loop);
  if (!fresh) return number;
  auto sound = std::make_shared<Mix_Chunk*>();
  engine().background(
      [=, &files = engine().files()] {
        static std::mutex mutex;  // the decoders share what they know of the device
        std::lock_guard lock(mutex);
        auto bytes = readSound(files, path);
        if (bytes) *sound = Mix_LoadWAV_RW(SDL_RWFromConstMem(bytes->data(), int(bytes->size())), 1);
        if (bytes && !*sound) logError("not a sound: %s", path.c_str());
      },
      [=, this] {
        auto& effect = state_->effects[path];
        effect.sound = *sound;
        effect.loading = false;
        for (auto [number, loop] : std::exchange(effect.waiting, {})) startEffect(number, effect.sound, loop);
      });
  return number;
}

void Audio::startEffect(int effect, Mix_Chunk* sound, bool loop) {
  int channel = sound ? Mix_PlayChannel(-1, sound, loop ? -1 : 0) : -1;
  if (channel >= 0) state_->playing[size_t(channel)] = effect;
}

void Audio::removeUnused() {
  std::erase_if(state_->effects, [](auto& entry) {
    auto& effect = entry.second;
    if (effect.loading) return false;
    for (int channel = 0; channel < kChannels; ++channel)
      if (effect.sound && Mix_Playing(channel) && Mix_GetChunk(channel) == effect.sound) return false;
    Mix_FreeChunk(effect.sound);
    return true;
  });
}

void Audio::stopEffect(int effect) {
  for (auto& [path, known] : state_->effects)
    std::erase_if(known.waiting, [=](auto& waiting) { return waiting.first == effect; });
  if (!state_->open || effect <= 0) return;
  for (int channel = 0; channel < kChannels; ++channel)
    if (state_->playing[size_t(channel)] == effect) Mix_HaltChannel(channel);
}

void Audio::stopAllEffects() {
  for (auto& [path, known] : state_->effects) known.waiting.clear();
  if (state_->open) Mix_HaltChannel(-1);
}

}  // namespace zaro
