// What begins to sound, and what doesn't: on a device that nobody hears.
#include "engine/audio.h"

#include "engine/platform.h"
#include "fixture.h"

namespace zaro {

// Checks which sounds begin and end through the reports that the audio gives to onSound, gathered
// one per line in heard_. One tiny recording serves for everything: the tests ask for mp3 names,
// the file is a wav, and copies.txt lets stroke stand for blow. Loading takes its time, so heard()
// settles first and then takes the lines, while tests that read heard_ directly look at what
// happened at once.
class AudioTest : public EngineTest {
 protected:
  AudioTest() : EngineTest(false, true) {
    engine_.files().addSearchPath(engine_.files().writableFolder());
    put("assets/audio/blow.wav", kSound);
    put("copies.txt", "assets/audio/stroke.wav = assets/audio/blow.wav\n");
    audio_.onSound = [this](const std::string& what) { heard_ += what + "\n"; };
  }
  // The sink is shared by the whole program and must not outlast the test that set it.
  ~AudioTest() override { setLogSink({}); }

  int effect(const std::string& name) { return audio_.playEffect("assets/audio/" + name + ".mp3"); }
  std::string heard() {
    settle();
    return std::exchange(heard_, "");
  }

  // The length is given because the text contains zero bytes, and without it the string would end
  // at the first one.
  const std::string kSound{
      "RIFF\x28\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x40\x1f\0\0\1\0\x8\0data\4\0\0\0\x40\xc0\x40\xc0", 48};
  Audio& audio_ = engine_.audio();
  std::string heard_;
};

TEST_F(AudioTest, ABlowOnManySoundsOnce) {
  audio_.preloadEffect("assets/audio/stroke.mp3");
  settle();
  // Every call takes a number, heard or not: these are 1 to 5, and only the first sounds. The
  // stroke after them is 6 and silent too, since it is the same recording; 0.06 seconds later
  // number 7 is heard.
  for (int target = 0; target < 5; ++target) effect("blow");
  settle();
  effect("stroke");  // the same recording
  EXPECT_EQ(heard(), "effect 1 assets/audio/blow.mp3\n");
  play(0.06f);
  effect("stroke");
  EXPECT_EQ(heard(), "effect 7 assets/audio/stroke.mp3\n");
}

TEST_F(AudioTest, APreparedPieceBeginsAtOnceAndAnotherWhenItIsThere) {
  audio_.preloadMusic("assets/audio/blow.mp3");
  settle();
  audio_.playMusic("assets/audio/blow.mp3");
  // Read without settling, which shows that a preloaded piece begins within the call itself.
  EXPECT_EQ(std::exchange(heard_, ""), "music assets/audio/blow.mp3\n");
  EXPECT_TRUE(audio_.isMusicPlaying());
  audio_.playMusic("assets/audio/stroke.mp3");
  EXPECT_EQ(std::exchange(heard_, ""), "music ends\n");
  // Stopped while stroke is still loading, so it must not begin later: the next report has blow
  // alone.
  audio_.stopMusic();
  audio_.playMusic("assets/audio/blow.mp3");
  EXPECT_EQ(heard(), "music assets/audio/blow.mp3\n");
}

TEST_F(AudioTest, WhatWasStoppedWhileItLoadedStaysSilent) {
  // Stopped before it was loaded, so its end is reported but no beginning.
  audio_.stopEffect(effect("blow"));
  EXPECT_EQ(heard(), "effect 1 ends\n");
}

TEST_F(AudioTest, AHiddenGameIsSilent) {
  engine_.platform().tell(AppEvent::Background);
  // Takes number 1 but is neither played nor saved up: after the return only number 2 is heard.
  effect("blow");
  EXPECT_EQ(heard(), "");
  engine_.platform().tell(AppEvent::Foreground);
  effect("blow");
  EXPECT_EQ(heard(), "effect 2 assets/audio/blow.mp3\n");
}

TEST_F(AudioTest, MissingFilesAreToldAndHarmless) {
  std::string log;
  setLogSink([&](LogLevel, std::string_view line) { log += line; });
  effect("nobody");
  audio_.playMusic("assets/audio/nothing.mp3");
  EXPECT_EQ(heard(), "");
  EXPECT_NE(log.find("no sound assets/audio/nobody.mp3"), std::string::npos) << log;
  EXPECT_NE(log.find("no music assets/audio/nothing.mp3"), std::string::npos) << log;
  // The sink refers to the local log, which is gone before the fixture's destructor runs, so it is
  // removed here already.
  setLogSink({});
}

}  // namespace zaro
