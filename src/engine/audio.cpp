#include "engine/audio.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <list>
#include <unordered_map>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"

namespace zaro {

// A sound may lie in another form than the one asked for.
static std::optional<std::string> readSound(const std::string& path) {
  std::string base = path.substr(0, path.rfind('.'));
  for (const std::string& file : {path, base + ".ogg", base + ".wav"})
    if (auto bytes = engine().files().read(file)) return bytes;
  return {};
}

struct Audio::State {
  bool open = false;
  bool musicPaused = false;
  Mix_Music* music = nullptr;
  std::string musicBytes;  // streamed from while it plays
  std::unordered_map<std::string, Mix_Chunk*> effects;

  ~State() {
    Mix_HaltChannel(-1);
    Mix_HaltMusic();
    if (music) Mix_FreeMusic(music);
    for (auto& [path, chunk] : effects) Mix_FreeChunk(chunk);
    if (open) Mix_CloseAudio();
  }
};

Audio::Audio(bool enabled) : state_(std::make_unique<State>()) {
  if (!enabled || SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return;
  state_->open = Mix_OpenAudio(44100, AUDIO_S16SYS, 2, 1024) == 0;
  if (state_->open) Mix_AllocateChannels(32);
  else trace("no sound: %s", Mix_GetError());
}

Audio::~Audio() = default;

void Audio::playMusic(const std::string& path, bool loop) {
  stopMusic();
  music_ = path;
  if (!state_->open) return;
  auto bytes = readSound(path);
  if (!bytes) return trace("no music %s", path.c_str());
  state_->musicBytes = std::move(*bytes);
  state_->music = Mix_LoadMUS_RW(SDL_RWFromConstMem(state_->musicBytes.data(), int(state_->musicBytes.size())), 1);
  if (!state_->music) return logError("not a piece of music: %s", path.c_str());
  Mix_PlayMusic(state_->music, loop ? -1 : 1);
}

void Audio::preloadMusic(const std::string&) {}  // music streams from memory at once

void Audio::stopMusic() {
  music_.clear();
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

bool Audio::isMusicPlaying() const { return !music_.empty() && !state_->musicPaused; }

void Audio::setMusicVolume(float volume) {
  if (state_->open) Mix_VolumeMusic(int(volume * MIX_MAX_VOLUME));
}

int Audio::playEffect(const std::string& path, bool loop) {
  ++effectsPlayed_;
  if (!state_->open) return -1;
  auto known = state_->effects.find(path);
  if (known == state_->effects.end()) {
    auto bytes = readSound(path);
    Mix_Chunk* chunk = bytes ? Mix_LoadWAV_RW(SDL_RWFromConstMem(bytes->data(), int(bytes->size())), 1) : nullptr;
    if (bytes && !chunk) logError("not a sound: %s", path.c_str());
    known = state_->effects.emplace(path, chunk).first;
  }
  return known->second ? Mix_PlayChannel(-1, known->second, loop ? -1 : 0) : -1;
}

void Audio::pauseEffect(int effect) {
  if (state_->open && effect >= 0) Mix_Pause(effect);
}
void Audio::resumeEffect(int effect) {
  if (state_->open && effect >= 0) Mix_Resume(effect);
}
void Audio::stopEffect(int effect) {
  if (state_->open && effect >= 0) Mix_HaltChannel(effect);
}
void Audio::stopAllEffects() {
  if (state_->open) Mix_HaltChannel(-1);
}
void Audio::setEffectVolume(float volume) {
  if (state_->open) Mix_Volume(-1, int(volume * MIX_MAX_VOLUME));
}

}  // namespace zaro
