// Music (one piece at a time) and sound effects, by file path. A missing file is harmless.
#pragma once
#include <memory>
#include <string>

namespace zaro {

class Audio {
 public:
  explicit Audio(bool enabled);
  ~Audio();

  void playMusic(const std::string& path, bool loop = true);
  void preloadMusic(const std::string& path);
  void stopMusic();
  void pauseMusic();
  void resumeMusic();
  bool isMusicPlaying() const;
  const std::string& musicPath() const { return music_; }
  void setMusicVolume(float volume);  // 0 to 1

  int playEffect(const std::string& path, bool loop = false);  // gives a number for the operations below, -1: none
  void pauseEffect(int effect);
  void resumeEffect(int effect);
  void stopEffect(int effect);
  void stopAllEffects();
  void setEffectVolume(float volume);

  // For scripted play and tests, where nothing sounds: how many effects were asked for.
  int effectsPlayed() const { return effectsPlayed_; }

 private:
  struct State;
  std::unique_ptr<State> state_;
  std::string music_;
  int effectsPlayed_ = 0;
};

}  // namespace zaro
