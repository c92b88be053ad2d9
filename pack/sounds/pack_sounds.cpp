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
#include "pack/tables.h"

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

// Music stays as it is; everything else gets one loudness.
void addSound(Output& output, const std::string& path, const fs::path& file) {
  bool music = file.parent_path().filename() == "music";
  output.add(path + ".ogg",
             format("%s 3 %s %ju", music ? "music" : "recording", file.c_str(), uintmax_t(fs::file_size(file))),
             [file, music] {
               if (music) return readMusic(file);
               Wave wave = readRecording(file);
               level(wave);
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

// "hit-{1-3}.ogg": which of them, by who asks.
std::string choose(const std::string& name, size_t who) {
  static const std::regex CHOICE("(.*)\\{(\\d)-(\\d)\\}(.*)");
  std::smatch parts;
  if (!std::regex_match(name, parts, CHOICE)) return name;
  size_t least = std::stoul(parts[2]), most = std::stoul(parts[3]);
  return parts[1].str() + std::to_string(least + who % (most - least + 1)) + parts[4].str();
}

}  // namespace

void packSounds(const std::string& data, Output& output) {
  const std::string folder = "assets/audio/";
  for (auto& [names, source] : readList(data + "/sounds/sounds.txt"))
    for (auto& name : split(names, ",")) {
      if (source.starts_with("flare/") || source.starts_with("wesnoth/")) {
        addSound(output, folder + name, findSound(source));
      } else {
        output.add(folder + name + ".ogg", "tune 3 " + source,
                   [source = source] { return encodeOgg(playTune(source)); });
      }
    }

  // Voices: the first line that fits a character and has the movement gives its sound.
  auto voices = readList(data + "/sounds/voices.txt");
  Csv figures = parseCsv(readFile(data + "/figures/figures.csv"));
  auto column = [&](const char* name) {
    return size_t(std::find(figures.columns.begin(), figures.columns.end(), name) - figures.columns.begin());
  };
  for (auto& figure : figures.rows) {
    const std::string& id = figure[column("id")];
    std::string who = figure[column("unit")] + " " + figure[column("attack")],
                kind = figure[column("wings")].empty() ? "Hero_voice/" : "Angel_voice/";
    std::map<std::string, std::string> sounds;
    for (auto& [pattern, rest] : voices) {
      if (!std::regex_search(who, std::regex(pattern))) continue;
      std::istringstream words(rest);
      for (std::string movements, sound; words >> movements >> sound;)
        for (auto& movement : split(movements, ",")) sounds.emplace(movement, sound);
    }
    for (auto& [movement, sound] : sounds)
      addSound(output, folder + kind + id + "_" + movement, findSound(choose(sound, std::stoul(id) / 1000)));
  }
}

}  // namespace zaro::pack
