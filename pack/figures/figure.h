// Makes the animated figures of heroes, angels, monsters and city people.
#pragma once
#include <string>

#include "pack/figures/armature_file.h"

namespace zaro::pack {

struct FigureRecipe {
  std::string unit;           // which character of the art, as "elves-wood/captain"
  std::string color;          // of plumes, capes and shields: six hex digits
  std::string attack, skill;  // which of its acts to show; the first that fit otherwise
  float size = 1;
  bool falls = false;         // over as a whole when it dies, whatever the art shows
  std::string tint, dress;    // dyes everything, or the cloth and metal alone
  std::string wings;          // feather, fire, ice, leaf; own: has them already
};

// A picture of a character without its painted shadow, in its owner's colour.
Bitmap readCharacter(const std::filesystem::path& file, uint32_t color);

// `units` is the folder with the characters.
ArmatureFile makeFigure(const FigureRecipe& recipe, const std::filesystem::path& units);

}  // namespace zaro::pack
