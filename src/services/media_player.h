// Music and sounds by their names in the game.
#pragma once
#include <string>

#include "services/services.h"

namespace zaro {

class MediaPlayer {
 public:
  void playBgMusic(const std::string& name, bool loop = true, bool force = false);
  void stopBgMusic();
  void pauseBgMusic();
  void resumeBgMusic();
  const std::string& musicName() const { return musicName_; }

  int playEffect(const std::string& name, bool loop = false);  // -1 while effects are off
  void stopEffect(int effect);
  void stopAllEffect();

 private:
  std::string musicName_;
};

}  // namespace zaro
