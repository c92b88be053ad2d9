/*
 * Turns two lists into sound files below assets/audio/. packSounds reads sounds.txt, whose lines
 * give file names and a source, and voices.txt, whose lines are matched against the figures of a
 * sheet. Both ways end in addSound, which hands the output a path, a recipe and a function that
 * makes the Ogg data. That function plays notes or reads a recording, then filters, shifts, levels
 * and encodes it, while music goes through readMusic instead.
 */
#include "pack/sounds/pack_sounds.h"

#include <algorithm>
#include <filesystem>
#include <regex>
#include <sstream>
#include <stdexcept>

#include "base/text.h"
#include "pack/art_sources.h"
#include "pack/sounds/ogg.h"
#include "pack/sounds/tune.h"
#include "pack/world.h"

namespace zaro::pack {
namespace fs = std::filesystem;
namespace {

// "flare/..." or "wesnoth/...": below the sounds of these sources.
fs::path findSound(const std::string& name) {
  fs::path file = name.starts_with("flare/") ? artSources().flare / name.substr(6)
                                             : artSources().wesnoth / "../sounds" / name.substr(name.find('/') + 1);
  if (!fs::exists(file)) throw std::runtime_error("no sound " + name);
  return fs::canonical(file);
}

// What a line of a list names: a recording, perhaps with how it is cut, or notes.
struct Source {
  std::string text;
  float loudness = 0, pitch = 1;
};

void addSound(Output& output, const std::string& path, const Source& source) {
  // The recipe names what the result depends on: loudness, pitch, the text of the source and, for
  // a recording, also its size in bytes.
  std::string recipe = format("sound 7 %g %g ", source.loudness, source.pitch) + source.text;
  std::map<std::string, float> cut{{"from", 0}, {"below", 0}};
  fs::path file;
  if (source.text.starts_with("flare/") || source.text.starts_with("wesnoth/")) {
    std::istringstream words(source.text);
    std::string word;
    // The first word is the recording, and pairs of a name and a number follow, as in "below
    // 3000". A name other than "from" or "below" makes cut.at throw.
    words >> word;
    file = findSound(word);
    while (words >> word) words >> cut.at(word);
    recipe += format(" %ju", uintmax_t(fs::file_size(file)));
  }
  output.add(path, recipe, [=] {
    // The folder decides what is music. Pitch and "below" have no effect there, as "from" has none
    // on other sounds.
    if (file.parent_path().filename() == "music") return readMusic(file, source.loudness, cut.at("from"));
    Wave wave = file.empty() ? playTune(source.text) : readRecording(file);
    // The cut comes before the change of pitch, so its Hertz are those of the recording: cut at
    // 1000 and played at pitch 2, a sound reaches up to about 2000.
    if (cut.at("below") > 0) cutAbove(wave, cut.at("below"));
    changePitch(wave, source.pitch);
    level(wave, source.loudness);
    return encodeOgg(wave);
  });
}

// The lines of a list, without notes, as first word and rest.
std::vector<std::pair<std::string, std::string>> readList(const std::string& file) {
  std::vector<std::pair<std::string, std::string>> list;
  std::istringstream lines(readFile(file));
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string first, rest;
    if (!(words >> first) || first[0] == '#') continue;
    std::getline(words >> std::ws, rest);
    list.emplace_back(first, rest);
  }
  return list;
}

// "hit-{1-3}.ogg" stands for three files, of which `who` picks one.
std::string choose(const std::string& name, size_t who) {
  static const std::regex kChoice("(.*)\\{(\\d)-(\\d)\\}(.*)");
  std::smatch parts;
  if (!std::regex_match(name, parts, kChoice)) return name;
  size_t least = std::stoul(parts[2]), most = std::stoul(parts[3]);
  // With {1-3} and who = 4 this gives 1 + 4 % 3 = 2. Both bounds are single digits, and the first
  // must not be above the second.
  return parts[1].str() + std::to_string(least + who % (most - least + 1)) + parts[4].str();
}

}  // namespace

void packSounds(const std::string& data, Output& output) {
  const std::string folder = "assets/audio/";
  float loudness = 0;
  for (auto& [names, source] : readList(data + "/sounds/sounds.txt")) {
    // A loudness holds for the lines below it, until the next one.
    if (names == "loudness") loudness = std::stof(source);
    else
      for (auto& name : split(names, ",")) addSound(output, folder + name + ".ogg", {source, loudness});
  }

  // Voices: the first line that fits a character and has the movement gives its sound.
  auto voices = readList(data + "/sounds/voices.txt");
  for (const Row& figure : readSheet(data + "/figures/figures.csv")) {
    std::string id = figure.text("id");
    std::string who = figure.text("unit") + " " + figure.text("attack");
    std::string kind = figure.text("wings").empty() ? "Hero_voice/" : "Angel_voice/";
    std::map<std::string, std::string> sounds, loudness, pitch;
    for (auto& [pattern, rest] : voices) {
      // Lines that begin with "loudness" or "pitch" count for every figure; any other first word
      // is a pattern, searched for in "unit attack".
      auto& list = pattern == "loudness" ? loudness : pattern == "pitch" ? pitch : sounds;
      if (&list == &sounds && !std::regex_search(who, std::regex(pattern))) continue;
      std::istringstream words(rest);
      for (std::string movements, value; words >> movements >> value;)
        for (auto& movement : split(movements, ",")) list.emplace(movement, value);
    }
    // Three figures in a row share a pitch, then the next three get another. Number 12 has 12 / 3
    // % 3 = 1, so 0.9; 15 has 2, so 1.11. Figures that get the same recording out of three thus
    // still differ.
    constexpr float kPitches[] = {1, 0.9f, 1.11f};
    size_t number = std::stoul(id) / 1000, take = number;
    // Movements come in alphabetical order, and `take` grows with each, so one figure's movements
    // step through the recordings of a choice. A movement without a loudness or a pitch makes at()
    // throw.
    for (auto& [movement, sound] : sounds) {
      addSound(output, folder + kind + id + "_" + movement + ".ogg",
               {choose(sound, take++), std::stof(loudness.at(movement)),
                std::stof(pitch.at(movement)) * kPitches[number / 3 % 3]});
    }
  }
}

}  // namespace zaro::pack
