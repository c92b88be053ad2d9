// Brings music, sounds and voices into the resource folder, by the lists in data/sounds/.
#pragma once
#include <string>

#include "pack/output.h"

namespace zaro::pack {

void packSounds(const std::string& data, Output& output);

}  // namespace zaro::pack
