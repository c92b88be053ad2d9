// How fights sound.
#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <array>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <map>
#include <sstream>

#include "base/text.h"
#include "engine/files.h"
#include "engine/find.h"
#include "pack/sounds/loudness.h"
#include "programs/arguments.h"
#include "programs/local_game.h"
#include "programs/scratch_folder.h"
#include "programs/sound_log.h"
#include "services/media_player.h"

using namespace zaro;

namespace {

constexpr char kHelp[] = R"(bench-sound [LOG...]
Plays four fights, or takes what `drive --sounds LOG` has written, mixes what was played from the packed files, and
prints one figure a line: name value unit.
  cut_off            moments of 50 ms that would be louder than a device can play
  music_below_blows  by how much the music is softer than all else together
)";
constexpr int kRate = 44100;

// A player to log in as and the steps that lead to the fight.
struct Fight {
  const char* player;
  std::string way;  // steps, up to the tap that begins it
};

const std::string kLineUp = "wait btn_one; run 1; tap btn_one; run 1; tap btn_fight";
const std::string kTurnPage = "drag war_lead_pages -500 0; run 1; ";
const Fight kFights[] = {
    {"new", "run 1"},  // who comes for the first time is led into it
    {"mid", "open LevelDes; wait btn_enter; run 1; tap btn_enter; " + kLineUp},
    {"mid", "open 10080; wait arena_attack_1; run 3; tap arena_attack_1; " + kLineUp},
    {"max",
     "tap mainBtnGongHui; wait build_20000; run 3; drag build_20000 -700 0; run 2; tap build_18000; "
     "wait war_lead_pages; run 1; " +
         kTurnPage + kTurnPage + kTurnPage + kTurnPage + kTurnPage +
         "tap btn_lead_close; run 1; open 57004; wait btn_boss_3; run 1; tap btn_boss_3; wait btn_challenge; "
         "run 1; tap btn_challenge; " +
         kLineUp}};

// As somebody plays who taps whatever asks for it, until the fight's music is over. Gives the log.
std::string play(const Fight& fight, const std::string& folder) {
  LocalGame game(folder, {.video = false});
  Driver& driver = *game.driver;
  if (!game.login(fight.player)) throw std::runtime_error("no login");
  // The steps are parted by "; ", which is why kLineUp and kTurnPage are written to be joined that
  // way.
  auto steps = split(fight.way, "; ");
  for (auto& step : steps) {
    // Compares addresses, so only the last step counts, even if an earlier one has the same text.
    // Logging begins right before it and leaves out the sounds of the way there.
    if (&step == &steps.back()) logSounds(*game.engine, folder + "/log");
    if (std::string why = driver.step(step); !why.empty()) throw std::runtime_error(why);
  }
  // The music's name is the only sign of a fight that is used, for its beginning as well as its
  // end.
  auto isFighting = [] { return g_mediaManager->musicName().find("BGM_Battle") != std::string::npos; };
  // Waits up to a minute for the fight to begin and then plays it for at most five, so a fight
  // that never ends can't hang the program.
  for (int seconds = 0; seconds < 60 && !isFighting(); ++seconds) driver.run(1);
  for (int seconds = 0; seconds < 300 && isFighting(); ++seconds) {
    driver.run(1);
    if (!findShown("GuideHand").empty()) driver.step("tap GuideHand");
    else if (!findShown("StoryPanel").empty()) driver.step("tap StoryPanel");
    else
      for (float hero : {95.f, 424.f, 552.f, 680.f, 808.f, 936.f}) driver.tap({hero, 100});
  }
  return folder + "/log";
}

// Keeps music and all other sounds as two separate stereo tracks of floats, so that they can be
// compared and sums above full loudness aren't clipped. Call add() for each log first, then ask
// for the figures.
class Mix {
 public:
  explicit Mix(const std::string& folder) : files_(folder) {
    files_.setSearchPaths({"res/"});
    // No sound is played, but SDL_mixer converts loaded files to the format of the open device.
    // That is what lets put() count on 16 bit stereo at kRate.
    SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");
    if (Mix_OpenAudio(kRate, AUDIO_S16SYS, 2, 1024) != 0) throw std::runtime_error(Mix_GetError());
  }
  ~Mix() { Mix_CloseAudio(); }

  // Appends the sounds of a log to those that are mixed already.
  void add(const std::string& log) {
    constexpr double kLongest = 10;  // of what still sounds at the end
    std::ifstream lines(log);
    if (!lines) throw std::runtime_error("can't read " + log);
    double begin = -1, now = 0;
    std::map<std::string, std::pair<double, std::string>> sounding;  // since when, and which file
    // Ends what sounds under this name and mixes it in, now that its length is known. A name that
    // isn't sounding is ignored. Only effects may sound on for the time given in after; music
    // stops at once.
    auto end = [&](const std::string& which, double after = 0) {
      auto node = sounding.extract(which);
      if (!node) return;
      auto& [since, file] = node.mapped();
      if (which == "music") put(music_, file, since, now);
      else put(blows_, file, since, now + after);
    };
    for (std::string line; std::getline(lines, line);) {
      int hours = 0, minutes = 0;
      double seconds = 0;
      char colon;
      std::string which, what;
      std::istringstream words(line);
      words >> hours >> colon >> minutes >> colon >> seconds >> which;
      now = hours * 3600 + minutes * 60 + seconds;
      // Shifts the log's clock so its first line falls where the earlier logs end. With 100 s
      // mixed and a first line at 12:00:05, or 43205 s, begin is 43105 and now becomes 100.
      if (begin < 0) begin = now - length_;
      now -= begin;
      if (which == "effects") {
        while (!sounding.empty() && sounding.begin()->first != "music") end(sounding.begin()->first);
        continue;
      }
      // An effect's line has one more word, which tells it from other effects; music goes by the
      // name "music" itself.
      if (which == "effect") words >> which;
      words >> what;
      // Whatever had this name ends here, both when a new file replaces it and when the line names
      // no .mp3 and so only stops it.
      end(which);
      // The log names .mp3 files but the packed ones are .ogg: "a.mp3" is cut to "a." and becomes
      // "a.ogg".
      if (what.ends_with(".mp3")) sounding[which] = {now, what.substr(0, what.size() - 3) + "ogg"};
    }
    while (!sounding.empty()) end(sounding.begin()->first, kLongest);
    // Effects may reach beyond the last line, so the next log begins after whichever ends later.
    length_ = std::max(now, double(blows_[0].size()) / kRate);
  }

  int cutOff() const {
    constexpr size_t kMoment = kRate / 20;
    // A moment is 44100 / 20 = 2205 samples. Sample 4410 lies in moment 3, and last remembers that
    // number so that further loud samples there, on either side, don't count again. 0 means none
    // yet.
    size_t moments = 0, last = 0;  // counted from 1
    for (size_t i = 0; i < blows_[0].size(); ++i) {
      for (size_t side = 0; side < 2; ++side) {
        // The music may be shorter than the blows; past its end it is silence.
        float music = i < music_[side].size() ? music_[side][i] : 0;
        if (std::abs(blows_[side][i] + music) < 1 || last == i / kMoment + 1) continue;
        last = i / kMoment + 1;
        ++moments;
      }
    }
    return int(moments);
  }
  // In decibels, so the difference is the ratio; positive when the music is the softer one.
  double musicBelowBlows() const { return loudness(blows_) - loudness(music_); }

 private:
  using Track = std::array<std::vector<float>, 2>;  // left and right

  static double loudness(const Track& track) {
    pack::Loudness measured(2, kRate);
    const float* samples[] = {track[0].data(), track[1].data()};
    measured.add(samples, track[0].size());
    return measured.whole();
  }

  // Adds a file to a track from one second to another, on top of what is there already. It ends
  // early if the file is shorter than that time, and is never looped.
  void put(Track& track, const std::string& file, double from, double to) {
    auto bytes = files_.read(file);
    Mix_Chunk* sound = bytes ? Mix_LoadWAV_RW(SDL_RWFromConstMem(bytes->data(), int(bytes->size())), 1) : nullptr;
    if (!sound) throw std::runtime_error("no sound " + file);
    auto samples = reinterpret_cast<const int16_t*>(sound->abuf);
    // Four bytes make one sample for both sides: two of 16 bits each.
    size_t begin = size_t(from * kRate), count = std::min(size_t(sound->alen / 4), size_t((to - from) * kRate));
    for (size_t side = 0; side < 2; ++side) {
      // Grows with silence and never shrinks, as a longer sound may have been mixed before. Both
      // sides get the same length, which loudness() needs, since it passes only the left one's
      // size.
      track[side].resize(std::max(track[side].size(), begin + count));
      for (size_t i = 0; i < count; ++i) track[side][begin + i] += float(samples[i * 2 + side]) / 32768;
    }
    Mix_FreeChunk(sound);
  }

  Files files_;
  Track music_, blows_;
  double length_ = 0;
};

}  // namespace

int main(int argc, char** argv) {
  std::vector<std::string> logs;
  for (Arguments arguments(argc, argv, kHelp); !arguments.isOver();) logs.push_back(arguments.take());
  ScratchFolder home("bench-sound");
  try {
    if (logs.empty())
      for (auto& fight : kFights) logs.push_back(play(fight, home.path + "/" + std::to_string(logs.size())));
    Mix mix(home.path + "/files");
    // All logs go into one mix, so the figures are for all fights together.
    for (auto& log : logs) mix.add(log);
    std::printf("cut_off %d moments\nmusic_below_blows %.1f dB\n", mix.cutOff(), mix.musicBelowBlows());
  } catch (const std::exception& error) {
    std::fprintf(stderr, "bench-sound: %s\n", error.what());
    return 1;
  }
}
