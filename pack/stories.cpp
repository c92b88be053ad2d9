/*
 * Turns a play written as text into the JSON of each story. readStories goes through the lines
 * once and remembers the story and the section it is in: a heading changes these, a line with a
 * star adds movements, and a line with a colon adds words through talk. Movements are delayed by
 * the time of the words before them in their section, so the order of the lines matters. Errors
 * come out with file and line number.
 */
#include "pack/stories.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <sstream>
#include <stdexcept>

#include "base/text.h"
#include "pack/output.h"
#include "pack/world.h"

namespace zaro::pack {
namespace {

using Json = nlohmann::ordered_json;
constexpr const char* kColon = "：";

// One line of a dialogue. Name plates: 1 people, 2 heroes, 3 angels, 4 monsters, who also stand on the right. Who is
// "永夜祭司 as ???" shows his face, but not his name.
Json talk(const World& world, const std::string& speaker, const std::string& text) {
  constexpr std::string_view as = " as ";
  // Without " as " this is npos, and substr then takes the whole speaker as the name.
  size_t hides = speaker.find(as);
  std::string name = speaker.substr(0, hides);
  std::string shown = hides == std::string::npos ? name : speaker.substr(hides + as.size());
  const struct {
    const RowList& list;
    const char* id;
    int plate;
  } kinds[] = {
      {world.people, "id", 1}, {world.heroes, "entry", 2}, {world.angels, "entry", 3}, {world.monsters, "entry", 4}};
  // The lists are searched in this order and the first match wins, so a name that is both a
  // person's and a monster's gets the person's plate.
  for (auto& kind : kinds) {
    for (auto& row : kind.list) {
      if (row.text("name") == name) {
        // Both times grow with the text and are rounded to tenths of a second. 20 characters give
        // time 12 / 10 = 1.2 and last 24 / 10 = 2.4, so 3.6 seconds together.
        double length = double(characterCount(text));
        return {{"url", row.text(kind.id)},
                {"name", shown},
                {"bg", kind.plate},
                {"side", kind.plate == 4 ? 2 : 1},
                {"talk", text},
                {"time", std::round(4 + 0.4 * length) / 10},
                {"last", std::round(12 + 0.6 * length) / 10}};
      }
    }
  }
  throw std::runtime_error("nobody is called " + name);
}

// "* shake period=1 range=20"
Json movement(const std::string& line) {
  auto words = split(line, " ");
  // The first word is the star, the second the type. A delay among the fields replaces this 0, and
  // readStories relies on there being one.
  Json step = {{"type", words.at(1)}, {"delay", 0}};
  for (size_t i = 2; i < words.size(); ++i) {
    auto field = split(words[i], "=");
    if (field.size() != 2) throw std::runtime_error("not a field: " + words[i]);
    // Only digits, points and minus signs make a number: "-90" becomes one, "npc12" stays text.
    bool number = field[1].find_first_not_of("0123456789.-") == std::string::npos;
    step[field[0]] = number ? Json(toNumber(field[1])) : Json(field[1]);
  }
  return step;
}

// How long the lines of a section take so far; what moves after them waits for them.
double spoken(const Json& steps) {
  // Only "say2" steps count; the words of a "say" step take no time here.
  double seconds = 0;
  for (auto& step : steps) {
    if (step["type"] == "say2")
      for (auto& talk : step["talks"]) seconds += talk["time"].get<double>() + talk["last"].get<double>();
  }
  return seconds;
}

// What a line that begins with a star stands for: a movement, or several that are often wanted together.
std::vector<std::string> movements(const std::string& line) {
  constexpr std::string_view enters = "* enters ";
  // What the enemy says ends up as a field of a movement, which is split at spaces and "=", so it
  // may contain neither.
  if (line.starts_with(enters)) {
    return {"* changeBGM BGMId=BGM_Battle_Boss",
            "* moveTo id=npc12 offx=-90 speed=150",
            "* action id=npc12 actionName=attack delay=0.8",
            "* say id=npc12 time=1.5 delay=0.8 talk=" + line.substr(enters.size()),
            "* standBy side=2 delay=2.3",
            "* allDelay delay=2.9"};
  }
  if (line == "* lighthouse")
    return {"* effect url=effect/lighthouse side=2 pos=2 offx=-170 offy=60", "* shake period=0.8 range=8"};
  return {line};
}

// "before wave 3", "after wave 3", "after losing wave 3"
std::string section(const std::string& line) {
  auto words = split(line, " ");
  const std::string& wave = words.back();
  // The heading is put together again from its last word and compared as a whole, so "before the
  // wave 3" is no heading.
  if (line == "before wave " + wave) return "fight_" + wave + "_s";
  if (line == "after wave " + wave) return "fight_" + wave + "_e";
  if (line == "after losing wave " + wave) return "fight_" + wave + "_e_lose";
  return "";
}

std::string storyId(const std::string& line) {
  auto words = split(line, " ");
  if (words.size() != 2 || (words[0] != "stage" && words[0] != "story")) return "";
  auto place = split(words[1], "-");
  // "stage 2-5" becomes 2 * 1000 + 5 = "2005"; "story 12" keeps its "12". Empty means that the
  // line is no such heading.
  return place.size() == 2 ? toText(toInt(place[0]) * 1000 + toInt(place[1])) : words[1];
}

}  // namespace

std::map<std::string, std::string> readStories(const std::string& file, const World& world) {
  std::map<std::string, Json> stories;
  // `story` stays valid because a std::map doesn't move its values. An ordered_json object may
  // move its own when a key is added, so `steps` is fetched anew at each section heading.
  Json *story = nullptr, *steps = nullptr;  // steps: null in a story of the guide
  std::istringstream lines(readFile(file));
  std::string line;
  for (int number = 1; std::getline(lines, line); ++number) {
    if (line.empty() || line[0] == '#') continue;
    try {
      size_t colon = line.find(kColon);
      if (std::string id = storyId(line); !id.empty()) {
        // A heading that comes again goes on with the story it began.
        story = &stories[id];
        steps = nullptr;
      } else if (!story) {
        throw std::runtime_error("this belongs to no story");
      } else if (std::string name = section(line); !name.empty()) {
        // A new section is null until the first push_back makes a list of it.
        steps = &(*story)[name];
        if (name == "fight_1_s") {  // both sides take their places before anybody speaks
          for (const char* step : {"* standBy side=1", "* standBy side=2", "* allDelay delay=1.5"})
            steps->push_back(movement(step));
        }
      } else if (line[0] == '*' && steps) {
        // Tested before the colon, so that a movement in a section may have a "：" in its text.
        for (auto& one : movements(line)) {
          Json step = movement(one);
          // After two lines of 3.6 seconds each, a delay of 0.5 becomes 7.7. All the steps that
          // one line stands for move by the same time.
          if (double seconds = spoken(*steps)) step["delay"] = step["delay"].get<double>() + seconds;
          steps->push_back(std::move(step));
        }
      } else if (colon != std::string::npos) {
        Json said = talk(world, line.substr(0, colon), line.substr(colon + std::string(kColon).size()));
        Json* talks = story;  // of a section, all that is said
        if (steps) {
          // A section has one "say2" step that collects all its words, even those after a
          // movement. That is why movements wait by their delay and not by their place in the
          // list.
          auto says = std::ranges::find_if(*steps, [](auto& step) { return step["type"] == "say2"; });
          bool begins = says == steps->end();
          if (begins) steps->push_back({{"type", "say2"}, {"delay", 0}});
          talks = begins ? &steps->back() : &*says;
        }
        (*talks)["talks"].push_back(std::move(said));
      } else {
        throw std::runtime_error("neither a heading, nor a movement, nor somebody's words");
      }
    } catch (const std::exception& error) {
      // The errors of all helpers pass through here, so they needn't know where they are in the
      // file.
      throw std::runtime_error(format("%s, line %d: %s", file.c_str(), number, error.what()));
    }
  }
  std::map<std::string, std::string> texts;
  for (auto& [id, it] : stories) texts[id] = it.dump(1);
  return texts;
}

}  // namespace zaro::pack
