// The game's font: one face with the letters that the game and its players write.
#pragma once
#include <string>

#include "pack/output.h"

namespace zaro::pack {

void packFont(Output& output);

}  // namespace zaro::pack
