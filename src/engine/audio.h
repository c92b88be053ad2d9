// Music (one piece at a time) and sound effects, by file path. A missing file is harmless.
#pragma once
#include <functional>
#include <memory>
#include <string>

namespace zaro {

class Audio {
 public:
  explicit Audio(bool enabled);
  ~Audio();

  void playMusic(const std::string& path, bool loop = true);
  void stopMusic();
  void pauseMusic();
  void resumeMusic();
  bool isMusicPlaying() const;
  void preloadMusic(const std::string& path);  // the next piece, so that it begins at once

  // Gives a number to stop it by, -1: none. It sounds as soon as another thread has decoded it, unless the same file
  // has just begun: several at once would only be louder.
  int playEffect(const std::string& path, bool loop = false);
  void preloadEffect(const std::string& path);
  void pauseEffect(int effect);
  void resumeEffect(int effect);
  void stopEffect(int effect);
  void stopAllEffects();
  void removeUnused();  // effects that don't sound now, and music that waits

  // From 0 to 1.
  float musicVolume() const;
  void setMusicVolume(float volume);
  float effectsVolume() const;
  void setEffectsVolume(float volume);

  // While the game is hidden nothing sounds.
  void setHidden(bool hidden);

  // Hears of all that begins to sound, and of what is ended early: "effect NUMBER PATH", "effect NUMBER ends",
  // "music PATH", "music ends".
  std::function<void(const std::string&)> onSound;

 private:
  struct State;
  struct Effect;
  void startMusic(const std::string& path, std::string bytes, bool loop);
  void startEffect(int number, const std::string& path, const Effect& effect, bool loop);
  void tell(const std::string& what) const;
  std::unique_ptr<State> state_;
};

}  // namespace zaro
