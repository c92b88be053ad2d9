/*
 * Plays one piece of music and up to 32 effects at a time through SDL_mixer. Files are read, and
 * effects decoded, by the first function given to engine().background(); the second takes the
 * result over into State and starts what still waits for it. Music is streamed from bytes that
 * State holds, while effects are decoded once and kept by path. Without an open device the playing
 * calls return early and only settings are remembered. What the game paused is flagged apart from
 * what hiding pauses, so coming back resumes only the right sounds.
 */
#include "engine/audio.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <mutex>
#include <unordered_map>

#include "base/log.h"
#include "base/text.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/platform.h"

namespace zaro {

static constexpr int kChannels = 32;
static constexpr int64_t kAtOnce = 50;  // milliseconds in which a file begins only once

// A sound may lie in another form than the one asked for. Runs on any thread.
static std::string findSound(const Files& files, const std::string& path) {
  // "a/hit.mp3" is tried as it stands, then as "a/hit.ogg" and "a/hit.wav"; a path without a dot
  // is kept whole and gets the endings added.
  std::string base = path.substr(0, path.rfind('.'));
  for (const std::string& name : {path, base + ".ogg", base + ".wav"})
    if (std::string file = files.find(name); !file.empty()) return file;
  return {};
}

// One entry for each path asked for. After a failed load it stays, with no sound and loading
// false, so the file isn't tried again until removeUnused() drops the entry.
struct Audio::Effect {
  Mix_Chunk* sound = nullptr;
  std::string file;  // several names may share one
  bool loading = true;
  std::vector<std::pair<int, bool>> waiting;  // number, loop
};

struct Audio::State {
  bool open = false;
  bool musicPaused = false;
  Mix_Music* music = nullptr;
  // SDL_RWFromConstMem() makes no copy, so these bytes must stay unchanged until the music is
  // freed.
  std::string musicBytes;  // streamed from while it plays
  int musicTurn = 0;       // counts what was asked for: what comes too late isn't played
  std::string nextPath;    // a piece that lies ready, and its bytes
  std::optional<std::string> nextBytes;

  std::unordered_map<std::string, Effect> effects;
  std::unordered_map<std::string, int64_t> begun;  // files, by the clock
  struct Channel {
    int effect = 0;  // the one it was given last
    bool paused = false;
  };
  std::array<Channel, kChannels> channels{};
  int lastEffect = 0;
  float musicVolume = 1, effectsVolume = 1;

  // Channels keep their number after the sound has run out, until another effect takes them.
  // Unused ones hold 0, so 0 and the -1 of a failed playEffect() must match nothing.
  void eachChannel(int effect, const std::function<void(int, Channel&)>& call) {
    for (int i = 0; effect > 0 && i < kChannels; ++i)
      if (channels[size_t(i)].effect == effect) call(i, channels[size_t(i)]);
  }

  // Sounds are halted before their memory goes, and all is freed before the mixer closes. The
  // members, musicBytes among them, are destroyed only after this body.
  ~State() {
    if (!open) return;
    Mix_HaltChannel(-1);
    Mix_HaltMusic();
    if (music) Mix_FreeMusic(music);
    for (auto& [path, effect] : effects) Mix_FreeChunk(effect.sound);
    Mix_CloseAudio();
  }
};

Audio::Audio(bool enabled) : state_(std::make_unique<State>()) {
  if (!enabled) return;
  state_->open = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Mix_OpenAudio(44100, AUDIO_S16SYS, 2, 1024) == 0;
  if (state_->open) {
    Mix_AllocateChannels(kChannels);
  } else {
    std::fputs("no sound here\n", stderr);
    trace("no sound: %s", SDL_GetError());
    SDL_QuitSubSystem(SDL_INIT_AUDIO);  // it would go on looking for devices
  }
}

Audio::~Audio() = default;

void Audio::tell(const std::string& what) const {
  if (onSound) onSound(what);
}

// --- music

static void readMusic(const std::string& path, std::function<void(std::optional<std::string>)> done) {
  // Both functions share this slot: the first fills it, the second empties it. It stays empty if
  // the file can't be read.
  auto bytes = std::make_shared<std::optional<std::string>>();
  engine().background([=, &files = engine().files()] { *bytes = files.read(findSound(files, path)); },
                      [=, done = std::move(done)] {
                        if (!*bytes) trace("no music %s", path.c_str());
                        done(std::move(*bytes));
                      });
}

void Audio::playMusic(const std::string& path, bool loop) {
  stopMusic();
  if (!state_->open) return;
  // The bytes are used up by one start. If the preload is still under way, the file is simply read
  // again below.
  if (state_->nextBytes && state_->nextPath == path)
    return startMusic(path, *std::exchange(state_->nextBytes, {}), loop);
  // From 0, asking for A gives turn 2 (stopMusic() counts too) and then asking for B gives 4. When
  // A's bytes arrive, 2 is not 4 and they are dropped.
  readMusic(path, [=, this, turn = ++state_->musicTurn](auto bytes) {
    if (bytes && turn == state_->musicTurn) startMusic(path, std::move(*bytes), loop);
  });
}

void Audio::preloadMusic(const std::string& path) {
  if (!state_->open) return;
  state_->nextPath = path;
  state_->nextBytes.reset();
  readMusic(path, [=, this](auto bytes) {
    // Only the piece asked for last may fill the slot; a slower, earlier preload is discarded.
    if (path == state_->nextPath) state_->nextBytes = std::move(bytes);
  });
}

void Audio::startMusic(const std::string& path, std::string bytes, bool loop) {
  // The former piece must be freed by now, as it streams from this string. playMusic() sees to
  // that by calling stopMusic() first, and the turn keeps a late load from getting here.
  state_->musicBytes = std::move(bytes);
  state_->music = Mix_LoadMUS_RW(SDL_RWFromConstMem(state_->musicBytes.data(), int(state_->musicBytes.size())), 1);
  if (!state_->music) return logError("not a piece of music: %s", path.c_str());
  tell("music " + path);
  Mix_PlayMusic(state_->music, loop ? -1 : 1);
  // pauseMusic() may have been called while the file was loading, so the flag is honoured only
  // now.
  if (state_->musicPaused || engine().platform().isHidden) Mix_PauseMusic();
}

void Audio::stopMusic() {
  // Counted even when nothing plays, so that a piece still loading won't start afterwards.
  ++state_->musicTurn;
  state_->musicPaused = false;
  if (!state_->music) return;
  tell("music ends");
  Mix_HaltMusic();
  Mix_FreeMusic(state_->music);
  state_->music = nullptr;
}

void Audio::pauseMusic() {
  if (state_->music && !state_->musicPaused) tell("music pauses");
  state_->musicPaused = true;
  if (state_->open) Mix_PauseMusic();
}

void Audio::resumeMusic() {
  if (state_->music && state_->musicPaused) tell("music goes on");
  state_->musicPaused = false;
  // While hidden only the flag changes; setHidden(false) then resumes the music.
  if (state_->open && !engine().platform().isHidden) Mix_ResumeMusic();
}

bool Audio::isMusicPlaying() const { return state_->music && !state_->musicPaused; }

// --- effects

int Audio::playEffect(const std::string& path, bool loop) {
  if (!state_->open) return -1;
  preloadEffect(path);
  int number = ++state_->lastEffect;
  Effect& effect = state_->effects[path];
  if (effect.loading) effect.waiting.emplace_back(number, loop);
  else startEffect(number, path, effect, loop);
  return number;
}

void Audio::preloadEffect(const std::string& path) {
  if (!state_->open) return;
  // The entry exists from here on with loading set, so a second request for the path starts no
  // second load.
  auto [known, fresh] = state_->effects.try_emplace(path);
  if (!fresh) return;
  struct Loaded {
    std::string file;
    Mix_Chunk* sound = nullptr;
  };
  auto loaded = std::make_shared<Loaded>();
  engine().background(
      [=, &files = engine().files()] {
        static std::mutex mutex;  // the decoders share what they know of the device
        std::lock_guard lock(mutex);
        loaded->file = findSound(files, path);
        auto bytes = files.read(loaded->file);
        if (!bytes) return trace("no sound %s", path.c_str());
        // The sound is decoded into memory of its own, so the file's bytes may go when this
        // function ends.
        loaded->sound = Mix_LoadWAV_RW(SDL_RWFromConstMem(bytes->data(), int(bytes->size())), 1);
        if (!loaded->sound) logError("not a sound: %s", path.c_str());
      },
      [=, this] {
        // The entry is still there, because removeUnused() spares those that are loading.
        Effect& effect = state_->effects[path];
        effect.sound = loaded->sound;
        effect.file = loaded->file;
        effect.loading = false;
        // The list is taken out, and loading cleared, before anything starts: a listener that
        // plays the same path again then starts it directly and doesn't change the list being
        // walked.
        for (auto [number, loop] : std::exchange(effect.waiting, {})) startEffect(number, path, effect, loop);
      });
}

void Audio::startEffect(int number, const std::string& path, const Effect& effect, bool loop) {
  // An effect that comes due while the game is hidden is dropped, not put off.
  if (!effect.sound || engine().platform().isHidden) return;
  int64_t now = engine().clock().millis();
  auto [begun, first] = state_->begun.try_emplace(effect.file, now);
  // With a file begun at 1000, a request at 1049 is dropped and one at 1050 sounds. A dropped one
  // doesn't move the time.
  if (!first && now - begun->second < kAtOnce) return;
  begun->second = now;
  tell(format("effect %d %s", number, path.c_str()));
  // Here 0 means once, as repeats are counted, whereas Mix_PlayMusic() counts plays. The result is
  // -1 when every channel is taken.
  int channel = Mix_PlayChannel(-1, effect.sound, loop ? -1 : 0);
  if (channel >= 0) state_->channels[size_t(channel)] = {number};
}

void Audio::pauseEffect(int effect) {
  state_->eachChannel(effect, [](int i, auto& channel) {
    channel.paused = true;
    Mix_Pause(i);
  });
}

void Audio::resumeEffect(int effect) {
  state_->eachChannel(effect, [](int i, auto& channel) {
    channel.paused = false;
    if (!engine().platform().isHidden) Mix_Resume(i);
  });
}

void Audio::stopEffect(int effect) {
  // An effect still loading has no channel yet; taking its number off the list keeps it from
  // starting later.
  for (auto& [path, known] : state_->effects)
    std::erase_if(known.waiting, [=](auto& waiting) { return waiting.first == effect; });
  if (!state_->open || effect <= 0) return;
  tell(format("effect %d ends", effect));
  state_->eachChannel(effect, [](int i, auto&) { Mix_HaltChannel(i); });
}

void Audio::stopAllEffects() {
  for (auto& [path, known] : state_->effects) known.waiting.clear();
  if (!state_->open) return;
  tell("effects end");
  Mix_HaltChannel(-1);
}

void Audio::removeUnused() {
  state_->nextBytes.reset();
  std::erase_if(state_->effects, [](auto& entry) {
    auto& effect = entry.second;
    if (effect.loading) return false;
    // A chunk must not be freed while a channel plays it. Paused channels count as playing.
    for (int channel = 0; channel < kChannels; ++channel)
      if (effect.sound && Mix_Playing(channel) && Mix_GetChunk(channel) == effect.sound) return false;
    Mix_FreeChunk(effect.sound);
    return true;
  });
}

// --- both

float Audio::musicVolume() const { return state_->musicVolume; }
float Audio::effectsVolume() const { return state_->effectsVolume; }

void Audio::setMusicVolume(float volume) {
  state_->musicVolume = std::clamp(volume, 0.f, 1.f);
  // The mixer counts in whole steps up to MIX_MAX_VOLUME, 128: a volume of 0.5 becomes 64.
  if (state_->open) Mix_VolumeMusic(int(std::lround(state_->musicVolume * MIX_MAX_VOLUME)));
}

void Audio::setEffectsVolume(float volume) {
  state_->effectsVolume = std::clamp(volume, 0.f, 1.f);
  if (state_->open) Mix_Volume(-1, int(std::lround(state_->effectsVolume * MIX_MAX_VOLUME)));
}

// Leaves the paused flags alone, so that on return what the game itself had paused stays silent.
void Audio::setHidden(bool hidden) {
  if (!state_->open) return;
  if (hidden) {
    Mix_PauseMusic();
    Mix_Pause(-1);
    return;
  }
  if (!state_->musicPaused) Mix_ResumeMusic();
  for (int i = 0; i < kChannels; ++i)
    if (!state_->channels[size_t(i)].paused) Mix_Resume(i);
}

}  // namespace zaro
