// Makes the animated figures of heroes, angels, monsters and city people.
#pragma once
#include <string>

#include "pack/figures/character.h"
#include "pack/figures/movements.h"

namespace zaro::pack {

struct FigureRecipe {
  CharacterLook look;
  std::string attack, skill;  // which acts of the character to show; the first that fit otherwise
  bool falls = false;         // over as a whole when it dies, whatever the art shows
  std::string gait;           // how it steps and falls without pictures of it
  std::string wings;          // feather, fire, ice, leaf; own: has them already
};

// `units` is the folder with the characters.
ArmatureFile makeFigure(const FigureRecipe& recipe, const std::vector<BodyMovement>& movements,
                        const std::filesystem::path& units);

}  // namespace zaro::pack
