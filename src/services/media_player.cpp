#include "services/media_player.h"

#include "engine/audio.h"
#include "engine/engine.h"

namespace zaro {

static std::string soundFile(const std::string& name) { return "assets/audio/" + name + ".mp3"; }

void MediaPlayer::playBgMusic(const std::string& name, bool loop, bool force) {
  if (name.empty() || (name == musicName_ && !force)) return;
  musicName_ = name;
  engine().audio().playMusic(soundFile(name), loop);
}

void MediaPlayer::stopBgMusic() {
  musicName_.clear();
  engine().audio().stopMusic();
}

void MediaPlayer::pauseBgMusic() { engine().audio().pauseMusic(); }
void MediaPlayer::resumeBgMusic() { engine().audio().resumeMusic(); }

int MediaPlayer::playEffect(const std::string& name, bool loop) {
  return name.empty() ? -1 : engine().audio().playEffect(soundFile(name), loop);
}

void MediaPlayer::stopEffect(int effect) { engine().audio().stopEffect(effect); }
void MediaPlayer::stopAllEffect() { engine().audio().stopAllEffects(); }

}  // namespace zaro
