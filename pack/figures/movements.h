// How whole bodies move, from data/figures/movements.txt: what brings the few pictures of a character to life.
#pragma once
#include <string>
#include <vector>

namespace zaro::pack {

struct Pose {
  float time = 0;  // 0 to 1
  float reach = 0, leap = 0, y = 0, sx = 1, sy = 1, turn = 0;
};

struct BodyMovement {
  std::string name, condition;
  int length = 1;  // in thirtieths of a second
  bool loop = false;
  std::vector<std::string> acts;  // the pictures it shows: the first of these that the character has
  float from = 0, to = 1;         // when these are shown, as shares of the length
  bool stays = false;             // the last picture
  float flash = 0;                // lights up, and fades until this time
  std::vector<Pose> poses;

  Pose at(float time) const;  // 0 to 1; runs softly from pose to pose
};

// Throws with the line of what is wrong.
std::vector<BodyMovement> readMovements(const std::string& text);

}  // namespace zaro::pack
