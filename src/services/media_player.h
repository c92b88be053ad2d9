// Music and sounds by their names in the game.
#pragma once
#include <string>

#include "services/services.h"

namespace zaro {

class MediaPlayer {
 public:
  MediaPlayer();

  // What plays already goes on, unless forced to start anew. The town has pieces of its own for festivals.
  void playBgMusic(const std::string& name, bool loop = true, bool force = false);
  void playAgain();  // what was asked for last, as today's festival wants it
  void stopBgMusic();
  void pauseBgMusic();
  void resumeBgMusic();
  void preloadBgMusic(const std::string& name);  // so that it begins at once
  bool isBgMusicPlaying() const;
  float getBgMusicVolume() const;  // these are from 0 to 1
  void setBgMusicVolume(float volume);
  const std::string& musicName() const { return musicName_; }
  int festivalId = 0;  // 1 Christmas, 3 Chinese New Year

  int playEffect(const std::string& name, bool loop = false);  // -1 while effects are off
  void preloadEffect(const std::string& name);
  void pauseEffect(int effect);   // holds one that sounds
  void resumeEffect(int effect);  // unless effects are off
  void stopEffect(int effect);
  void stopAllEffect();
  float getEffectsVolume() const;
  void setEffectsVolume(float volume);

  // The player's switches, kept on the device. Music that was asked for meanwhile starts when it is switched on.
  void switchBgMus(bool on);
  void switchEffect(bool on);
  bool isOnBackMus() const { return isOnBackMus_; }
  bool isOnAllEffect() const { return isOnAllEffect_; }

 private:
  std::string wanted_, musicName_;
  bool isOnBackMus_, isOnAllEffect_;
  bool isWaiting_ = false, loops_ = true;
};

}  // namespace zaro
