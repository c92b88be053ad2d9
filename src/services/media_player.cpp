/*
 * Plays music and effects through the engine as far as two stored switches allow. For music it
 * remembers the name asked for, the festival's variant of it and whether that still waits to be
 * started, so that a tune chosen in silence begins when music is switched on. Effects are not
 * remembered: what is asked for while they are off is dropped.
 */
#include "services/media_player.h"

#include "engine/audio.h"
#include "engine/engine.h"
#include "engine/key_value_store.h"
#include "services/function_ids.h"

namespace zaro {

constexpr char kMusicSwitch[] = "SUVO_MY_INFO_GAME_MUS", kEffectSwitch[] = "SUVO_MY_INFO_GAME_EFFECT";

static std::string soundFile(const std::string& name) { return "assets/audio/" + name + ".mp3"; }

static std::string festivalMusic(const std::string& name, int festival) {
  std::string suffix = byFestival(festival, "Christmas", "NewYear", "");
  // Only the two town tunes have variants. "BGM_Town1" at Christmas becomes
  // "BGM_Town1_Christmas_night"; the suffix for the night comes last.
  if (suffix.empty() || (name != "BGM_Town" && name != "BGM_Town1")) return name;
  return name + "_" + suffix + (name == "BGM_Town1" ? "_night" : "");
}

// Both switches are on until the player has stored a choice.
MediaPlayer::MediaPlayer()
    : isOnBackMus_(engine().store().getBool(kMusicSwitch, true)),
      isOnAllEffect_(engine().store().getBool(kEffectSwitch, true)) {}

void MediaPlayer::playBgMusic(const std::string& wanted, bool loop, bool force) {
  std::string name = festivalMusic(wanted, festivalId);
  // Kept without the festival's suffix, so that playAgain can work out the variant anew.
  wanted_ = wanted;
  // The tune that is already set plays on without a restart, and its loop setting stays too,
  // unless forced.
  if (name.empty() || (name == musicName_ && !force)) return;
  musicName_ = name;
  loops_ = loop;
  // With music off the tune is only noted here; switchBgMus starts it later.
  isWaiting_ = !isOnBackMus_;
  if (isOnBackMus_) engine().audio().playMusic(soundFile(name), loop);
}

// Has an effect when festivalId has changed the variant since; otherwise the name is the same and
// playBgMusic returns early. The copy keeps the argument apart from wanted_, which is assigned
// there.
void MediaPlayer::playAgain() { playBgMusic(std::string(wanted_), loops_); }

void MediaPlayer::stopBgMusic() {
  wanted_.clear();
  // With the name forgotten, the same tune can be started again without force.
  musicName_.clear();
  isWaiting_ = false;
  engine().audio().stopMusic();
}

void MediaPlayer::pauseBgMusic() { engine().audio().pauseMusic(); }

void MediaPlayer::resumeBgMusic() {
  if (isOnBackMus_) engine().audio().resumeMusic();
}

void MediaPlayer::preloadBgMusic(const std::string& name) {
  engine().audio().preloadMusic(soundFile(festivalMusic(name, festivalId)));
}

bool MediaPlayer::isBgMusicPlaying() const { return engine().audio().isMusicPlaying(); }
float MediaPlayer::getBgMusicVolume() const { return engine().audio().musicVolume(); }
void MediaPlayer::setBgMusicVolume(float volume) { engine().audio().setMusicVolume(volume); }

void MediaPlayer::switchBgMus(bool on) {
  isOnBackMus_ = on;
  engine().store().setBool(kMusicSwitch, on);
  // Music that was merely paused is resumed. If another tune was asked for during the silence, it
  // must be started instead, and forced, because musicName_ already holds its name.
  if (!on) pauseBgMusic();
  else if (isWaiting_) playBgMusic(std::string(wanted_), loops_, true);
  else resumeBgMusic();
}

// Returns the engine's number for the effect, which the calls to pause, resume and stop take, or
// -1 when nothing was played.
int MediaPlayer::playEffect(const std::string& name, bool loop) {
  return name.empty() || !isOnAllEffect_ ? -1 : engine().audio().playEffect(soundFile(name), loop);
}

void MediaPlayer::preloadEffect(const std::string& name) { engine().audio().preloadEffect(soundFile(name)); }
void MediaPlayer::pauseEffect(int effect) { engine().audio().pauseEffect(effect); }

void MediaPlayer::resumeEffect(int effect) {
  // Keeps an effect from sounding again through a late resume while effects are off.
  if (isOnAllEffect_) engine().audio().resumeEffect(effect);
}

void MediaPlayer::stopEffect(int effect) { engine().audio().stopEffect(effect); }
void MediaPlayer::stopAllEffect() { engine().audio().stopAllEffects(); }

float MediaPlayer::getEffectsVolume() const { return engine().audio().effectsVolume(); }
void MediaPlayer::setEffectsVolume(float volume) { engine().audio().setEffectsVolume(volume); }

void MediaPlayer::switchEffect(bool on) {
  isOnAllEffect_ = on;
  engine().store().setBool(kEffectSwitch, on);
  // Effects are stopped, not paused, so switching on again brings none of them back.
  if (!on) stopAllEffect();
}

}  // namespace zaro
