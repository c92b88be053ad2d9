/*
 * Reads the text that describes body movements and works out the pose at a moment between two of
 * its poses. A line that starts at the margin opens a movement, and lines that start with a space
 * add poses to the one opened last. at() relies on the poses standing in order of time, and on
 * there being at least one.
 */
#include "pack/figures/movements.h"

#include <algorithm>
#include <map>
#include <sstream>
#include <stdexcept>

#include "base/text.h"

namespace zaro::pack {

Pose BodyMovement::at(float time) const {
  // The first pose later than `time`. A pose at exactly `time` counts as past, so the two poses
  // below can't share a time and the division holds. Before the first pose and after the last,
  // that pose stays.
  auto next = std::find_if(poses.begin(), poses.end(), [&](auto& pose) { return pose.time > time; });
  if (next == poses.end()) return poses.back();
  if (next == poses.begin()) return poses.front();
  const Pose &from = *(next - 1), &to = *next;
  float t = (time - from.time) / (to.time - from.time);
  t = t * t * (3 - 2 * t);
  auto mix = [&](float Pose::*value) { return from.*value + (to.*value - from.*value) * t; };
  return {time, mix(&Pose::reach), mix(&Pose::leap), mix(&Pose::y), mix(&Pose::sx), mix(&Pose::sy), mix(&Pose::turn)};
}

static Pose readPose(std::istringstream& words) {
  static const std::map<std::string, float Pose::*> kValues{{"reach", &Pose::reach}, {"leap", &Pose::leap},
                                                            {"y", &Pose::y},         {"sx", &Pose::sx},
                                                            {"sy", &Pose::sy},       {"turn", &Pose::turn}};
  Pose pose;
  words >> pose.time;
  for (std::string word; words >> word;) words >> pose.*kValues.at(word);
  return pose;
}

static BodyMovement readMovement(std::istringstream& words) {
  BodyMovement movement;
  words >> movement.name >> movement.length;
  for (std::string word; words >> word;) {
    if (word == "loop") {
      movement.loop = true;
    } else if (word == "stays") {
      movement.stays = true;
    } else if (word == "flash") {
      words >> movement.flash;
    } else if (word == "if") {
      words >> movement.condition;
    } else if (word == "shows" && words >> word) {
      movement.acts = split(word, "|");
    } else if (size_t dash = word.find('-'); dash != std::string::npos) {
      // stof() stops at the dash: "0.2-0.6" gives 0.2 here and 0.6 from the rest.
      movement.from = std::stof(word);
      movement.to = std::stof(word.substr(dash + 1));
    } else {
      throw std::runtime_error("unknown word " + word);
    }
  }
  return movement;
}

std::vector<BodyMovement> readMovements(const std::string& text) {
  std::vector<BodyMovement> movements;
  int number = 0;
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) {
    ++number;
    if (line.empty() || line[0] == '#') continue;
    try {
      std::istringstream words(line);
      if (line[0] == ' ') movements.back().poses.push_back(readPose(words));
      else movements.push_back(readMovement(words));
      // The readers stop at the first thing that doesn't parse. Only a line read to its end is
      // whole; a word where a number belongs leaves the stream short of it.
      if (words.bad() || !words.eof()) throw std::runtime_error("not a number");
    } catch (const std::exception& error) {
      throw std::runtime_error(format("movements, line %d: %s", number, error.what()));
    }
  }
  return movements;
}

}  // namespace zaro::pack
