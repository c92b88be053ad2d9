// How the game's pictures are written (base/picture_file.h).
#pragma once
#include <cstdint>
#include <string>

namespace zaro::pack {

// Large paintings and figures take a form that looks the same and is a fifth as large, but takes longer to decode;
// everything else stays exact and is there at once. `pixels` are RGBA, multiplied by their opacity, top row first.
std::string packPicture(int width, int height, const uint8_t* pixels);

}  // namespace zaro::pack
