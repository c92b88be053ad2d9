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
  void stopMusic();
  void pauseMusic();
  void resumeMusic();

  // Gives a number to stop it by, -1: none. It sounds as soon as another thread has decoded it.
  int playEffect(const std::string& path, bool loop = false);
  void stopEffect(int effect);
  void stopAllEffects();

  void removeUnused();  // effects that don't sound now

 private:
  struct State;
  void startMusic(const std::string& path, std::string bytes, bool loop);
  void startEffect(int effect, Mix_Chunk* sound, bool loop);
  std::unique_ptr<State> state_;
};

}  // namespace zaro
