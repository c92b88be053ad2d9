/*
 * Turns lines of text into effects, and an effect into an animated armature. readEffects keeps a
 * list of open effects: a heading or an "also" line sets it, and the indented layer lines after it
 * go to the last movement of each open effect, so the order of lines matters. makeEffect gives
 * every copy of a layer's sprite a bone and a track that works out its place, size and opacity for
 * a given time. Chance comes from a generator seeded with the effect's name, so one name keeps its
 * look as long as its layers stay the same.
 */
#include "pack/figures/effect.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <sstream>
#include <stdexcept>

#include "base/text.h"

namespace zaro::pack {
namespace {

// For sets, the name takes the place of the braces, and the mote is the sprite that layers called
// "mote" get in makeEffect.
struct Look {
  const char* name;
  Colors colors;
  const char* mote;
};

// "{element}" in an effect's name makes one for each of these, with its number.
constexpr Look kElementLooks[] = {
    {"01", {0xffffff, 0xb8c8e0}, "spark"}, {"02", {0xe8c890, 0x8a5a28}, "rock"}, {"03", {0xffe27a, 0xff4a10}, "flame"},
    {"04", {0xf0fcff, 0x58b8ff}, "shard"}, {"05", {0xffffd8, 0xffc820}, "bolt"}, {"06", {0xf4fffa, 0x7adcc0}, "swirl"},
    {"07", {0xe4faff, 0x2a90f0}, "drop"},  {"08", {0xe8ffa8, 0x4cb830}, "leaf"}, {"09", {0xe4ff90, 0x74b818}, "bubble"},
    {"10", {0xfffbe0, 0xffcf58}, "flare"}, {"11", {0xe0a8ff, 0x6a20c0}, "puff"}, {"12", {0xe8e4ff, 0x7a70ff}, "star"},
    {"21", {0xfff4d8, 0xc8a868}, "spark"}, {"22", {0xe0d8c8, 0x807868}, "rock"}, {"23", {0xf4f8ff, 0x8a9ac0}, "spark"},
    {"30", {0xe8ffd8, 0x50d870}, "plus"},  {"31", {0xfff0b0, 0xffb030}, "up"},   {"32", {0xe0b8ff, 0x8040c0}, "down"}};
// "{quality}" gives one for each colour of quality.
constexpr Look kQualityLooks[] = {{"white", {0xffffff, 0xc8d0dc}, "flare"},  {"green", {0xd8ffb8, 0x38c030}, "flare"},
                                  {"blue", {0xd0f0ff, 0x2888ff}, "flare"},   {"purple", {0xf4d0ff, 0xa838f0}, "flare"},
                                  {"orange", {0xffeaa8, 0xff8a18}, "flare"}, {"red", {0xffc8b0, 0xf03020}, "flare"}};

// "10..20>5" gives the stops 10 to 20 and 5 to 5. std::stof stops at the second dot, so the whole
// stop can be passed for its least value.
std::vector<EffectLayer::Range> readStops(const std::string& text) {
  std::vector<EffectLayer::Range> stops;
  for (auto& stop : split(text, ">")) {
    size_t dots = stop.find("..");
    float least = std::stof(stop);
    stops.push_back({least, dots == std::string::npos ? least : std::stof(stop.substr(dots + 2))});
  }
  return stops;
}

// Sprite and time come first and in this order, as in "spark*12 0-20 size 10..20>5"; the words
// after them may come in any order.
EffectLayer readLayer(std::istringstream& words) {
  static const std::vector<std::string> kValues{"size", "wide",  "tall", "x",     "y",    "out", "dir",
                                                "flat", "orbit", "turn", "alpha", "fall", "sway"};
  static const std::vector<std::string> kFlags{"solid", "cycle", "aim", "steady"};
  EffectLayer layer;
  std::string word;
  words >> layer.sprite;
  if (size_t star = layer.sprite.find('*'); star != std::string::npos) {
    layer.count = std::stoi(layer.sprite.substr(star + 1));
    layer.sprite.resize(star);
  }
  words >> word;
  // Of "5-20" std::stof reads 5 and stops at the dash; the second call starts after it.
  layer.from = std::stof(word);
  layer.to = std::stof(word.substr(word.find('-') + 1));
  while (words >> word) {
    if (std::find(kFlags.begin(), kFlags.end(), word) != kFlags.end()) {
      // A flag is kept among the values as well, so that has() answers for both; its number is not
      // used.
      layer.values[word] = {{1, 1}};
    } else if (std::find(kValues.begin(), kValues.end(), word) != kValues.end()) {
      std::string stops;
      words >> stops;
      layer.values[word] = readStops(stops);
    } else {
      throw std::runtime_error("unknown word " + word);
    }
  }
  // makeEffect reads the size without a check of its own, so a layer without one must not get past
  // here.
  if (!layer.has("size")) throw std::runtime_error("a layer needs a size");
  return layer;
}

// One small drawing on its way: the layer's ranges, drawn once.
struct Item {
  std::map<std::string, std::vector<float>> values;
  float start, life, direction;

  // The stops are spread evenly over t from 0 to 1. With 10, 20, 0 and t = 0.75 the place is 1.5,
  // halfway from 20 to 0, which gives 10. A single stop holds all the way.
  float at(const char* name, float t, float otherwise) const {
    auto found = values.find(name);
    if (found == values.end()) return otherwise;
    auto& stops = found->second;
    float place = t * float(stops.size() - 1);
    size_t i = std::min(size_t(place), stops.size() - 1);
    return i + 1 >= stops.size() ? stops.back() : stops[i] + (stops[i + 1] - stops[i]) * (place - float(i));
  }
};

}  // namespace

EffectList readEffects(const std::string& text) {
  EffectList list;
  auto& effects = list.effects;
  // Indexes rather than pointers, because effects grows and may move its elements.
  std::vector<size_t> open;  // those that the next layers belong to
  float zoom = 1;
  int number = 0;
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) {
    ++number;
    // Only a hash with a space after it starts a comment, so colours such as #ff8000 survive. A
    // lone hash at the end of a line has no space and is caught below.
    line = line.substr(0, line.find("# ") == std::string::npos ? line.size() : line.find("# "));
    std::istringstream words(line);
    std::string word;
    if (!(words >> word) || word == "#") continue;
    try {
      if (line[0] == ' ') {
        // Read again from the start, since words has already lost the sprite.
        std::istringstream all(line);
        EffectLayer layer = readLayer(all);
        for (size_t i : open) {
          effects[i].movements.back().layers.push_back(layer);
          effects[i].recipe += line + "\n";
        }
        continue;
      }
      if (word == "also") {  // more layers for effects that are there
        words >> word;
        open.clear();
        for (auto& name : split(word, ",")) {
          auto known = std::find_if(effects.begin(), effects.end(), [&](auto& effect) { return effect.name == name; });
          if (known == effects.end()) throw std::runtime_error("no effect " + name + " above");
          open.push_back(size_t(known - effects.begin()));
        }
        continue;
      }
      // Neither this nor a zoom line touches open: layers after it still go to the effects before
      // it.
      if (word == "picture") {
        StillPicture picture;
        std::string bright, deep;
        if (!(words >> picture.path >> picture.size >> picture.drawing >> bright >> deep))
          throw std::runtime_error("a picture needs a path, size, drawing and two colours");
        picture.colors = {uint32_t(std::stoul(bright.substr(1), nullptr, 16)),
                          uint32_t(std::stoul(deep.substr(1), nullptr, 16))};
        list.pictures.push_back(picture);
        continue;
      }
      if (word == "zoom") {
        words >> zoom;
        continue;
      }
      EffectMovement movement;
      std::string names = word, option;
      words >> movement.name >> movement.length;
      Colors colors;
      // The first colour is the bright one; the second and later ones set the deep one.
      int tones = 0;
      float ownZoom = zoom;
      while (words >> option) {
        if (option == "loop") {
          movement.loop = true;
        } else if (option == "zoom") {
          words >> ownZoom;
        } else if (option[0] == '#') {
          (tones++ ? colors.deep : colors.bright) = uint32_t(std::stoul(option.substr(1), nullptr, 16));
        } else {
          throw std::runtime_error("unknown word " + option);
        }
      }
      open.clear();
      auto add = [&](const std::string& name, Colors own, const char* mote) {
        auto known = std::find_if(effects.begin(), effects.end(), [&](auto& effect) { return effect.name == name; });
        // Colours, mote and zoom count only where the effect is new. A later heading for the same
        // name just adds or replaces a movement.
        if (known == effects.end()) {
          known = effects.insert(
              effects.end(),
              Effect{name, own, mote, ownZoom, {}, format("%f %06x %06x %s\n", ownZoom, own.bright, own.deep, mote)});
        }
        // A later line replaces an earlier one's movement of the same name.
        std::erase_if(known->movements, [&](auto& old) { return old.name == movement.name; });
        // It goes to the end even when it replaces an older one, because layer lines add to the
        // last movement.
        known->movements.push_back(movement);
        known->recipe += movement.name + std::to_string(movement.length) + (movement.loop ? "loop\n" : "\n");
        open.push_back(size_t(known - effects.begin()));
      };
      for (auto& name : split(names, ",")) {
        size_t place = name.find('{');
        if (place == std::string::npos) {
          add(name, colors, "flare");
          continue;
        }
        // The braces belong to the kind, so "hit{element}" becomes "hit01", "hit02" and so on.
        // These take colours and mote from the table, not from the line.
        std::string kind = name.substr(place, name.find('}') - place + 1);
        auto addAll = [&](auto& tones) {
          for (auto& tone : tones)
            add(std::string(name).replace(place, kind.size(), tone.name), tone.colors, tone.mote);
        };
        if (kind == "{element}") addAll(kElementLooks);
        else if (kind == "{quality}") addAll(kQualityLooks);
        else throw std::runtime_error("unknown set " + kind);
      }
    } catch (const std::exception& error) {
      // Failed number conversions end up here too. Blank lines and comments are counted, so the
      // number fits the text.
      throw std::runtime_error(format("effects, line %d: %s", number, error.what()));
    }
  }
  return list;
}

ArmatureFile makeEffect(const Effect& effect) {
  ArmatureFile out;
  std::mt19937 random(unsigned(std::hash<std::string>()(effect.name)));
  auto pick = [&](EffectLayer::Range range) {
    // A range of 10 to 20 and a draw of 2500 give 12.5. Each call moves the generator on, so an
    // added or dropped call changes all draws after it.
    return range.least + (range.most - range.least) * float(random() % 10000) / 10000;
  };
  // Counts on through all movements, so that no two bones share a name.
  int bones = 0;
  // Movements are written one after the other, but the bones of all must be there in one order.
  for (auto& movement : effect.movements) {
    out.addMovement(movement.name, movement.length, movement.loop);
    for (auto& layer : movement.layers) {
      constexpr float kSharpEnough = 360;  // what is larger is light or passes quickly
      float largest = 2;
      // Stops of 40 and 600 ask for a picture of 360, which the track's scale then stretches to
      // 600.
      for (auto& stop : layer.values.at("size")) largest = std::min(kSharpEnough, std::max(largest, stop.most));
      std::vector<int> frames;
      // The widest picture is the measure for the scale: a size of 30 with pictures 60 wide gives
      // 0.5.
      float width = 0;
      for (auto& picture : drawSprite(layer.sprite == "mote" ? effect.mote : layer.sprite, effect.colors, largest)) {
        width = std::max(width, float(picture.width));
        frames.push_back(out.addFrame(picture, -picture.width / 2.f, -picture.height / 2.f));
      }
      for (int i = 0; i < layer.count; ++i) {
        Item item;
        for (auto& [name, stops] : layer.values)
          for (auto& stop : stops) item.values[name].push_back(pick(stop));
        bool cycle = layer.has("cycle"), steady = layer.has("steady");
        item.life = layer.to - layer.from;
        // With "cycle" the copies start evenly spaced: 4 in a movement of 60 frames start 0, 15,
        // 30 and 45 after the layer does.
        item.start = layer.from + (cycle ? float(i) * float(movement.length) / float(layer.count) : 0);
        // Without "dir" each copy has its own sector and strays within it: of 4 copies, the second
        // flies between 90 and 144 degrees.
        item.direction =
            layer.has("dir") ? item.values["dir"][0] : 360 * (float(i) + 0.6f * pick({0, 1})) / float(layer.count);
        std::string bone = std::to_string(++bones);
        out.addBone(bone, !layer.has("solid"));
        // Takes the item and frames by reference, so addTrack has to be done with the function
        // before it returns.
        out.addTrack(bone, [&](float time) {
          float age = time - item.start;
          // Lets a copy live on across the seam of the loop: with length 60, start 45 and time 10
          // the age is -35, and this makes it 25. The added lengths keep fmod from a negative
          // result.
          if (movement.loop) age = std::fmod(age + float(movement.length) * 4, float(movement.length));
          bool shown = age >= 0 && age < item.life;
          // Fast at first, then slowing: halfway through its life a copy has done 0.75 of its way.
          // "steady" keeps the pace even.
          float t = std::clamp(age / item.life, 0.f, 1.f), soft = steady ? t : 1 - (1 - t) * (1 - t);
          // An orbit takes exactly one movement to go round, so that loops close without a jump.
          float turning = item.direction + (layer.has("orbit") ? 360 * time / float(movement.length) : 0);
          float radians = turning * float(M_PI / 180), flat = item.at("flat", t, 1);
          float distance = item.at("out", soft, 0) + item.at("orbit", t, 0);
          float size = item.at("size", soft, 1) / width, tall = item.at("tall", soft, 1);
          Key key;
          key.frame = shown ? frames[std::min(size_t(t * float(frames.size())), frames.size() - 1)] : -1;
          // The direction only shifts the phase here, so that copies sway apart from each other.
          key.x = item.at("x", t, 0) + std::cos(radians) * distance +
                  item.at("sway", t, 0) * std::sin(t * 6.3f + item.direction);
          // "fall" is the whole drop at the end of life and grows with the square of time: of 80,
          // 20 are done at half time.
          key.y = item.at("y", t, 0) + std::sin(radians) * distance * flat - item.at("fall", 1, 0) * t * t;
          key.sx = size * item.at("wide", t, 1);
          key.sy = size * tall;
          // Directions run against the clock and turn runs with it, hence the minus.
          key.turn = item.at("turn", t, 0) - (layer.has("aim") ? turning : 0);
          key.opacity = 255 * std::clamp(item.at("alpha", t, 1), 0.f, 1.f);
          return key;
        });
      }
    }
  }
  return out;
}

}  // namespace zaro::pack
