// Music (one piece at a time) and sound effects, by file path. A missing file is harmless.
#pragma once
#include <memory>
#include <string>

struct Mix_Chunk;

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

  // Gives a number for the operations below, -1: none. It sounds as soon as another thread has decoded it.
  int playEffect(const std::string& path, bool loop = false);
  void pauseEffect(int effect);
  void resumeEffect(int effect);
  void stopEffect(int effect);
  void stopAllEffects();
  void setEffectVolume(float volume);

  void removeUnused();  // effects that don't sound now

 private:
  struct State;
  void startMusic(std::string bytes, bool loop);
  void startEffect(int effect, Mix_Chunk* sound, bool loop);
  std::unique_ptr<State> state_;
  std::string music_;
};

}  // namespace zaro
