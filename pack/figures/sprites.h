// Small drawings that effects are composed of: lights, sparks, flames, signs, words.
#pragma once
#include <string>
#include <vector>

#include "pack/figures/bitmap.h"

namespace zaro::pack {

struct Colors {
  uint32_t bright = 0xffffff, deep = 0xb8c8e0;
};

// `name` is a drawing of sprites.cpp, "ground:DRAWING" (the same lying on the ground and turning), "icon:NAME" (a
// symbol of the icon set), "art:FOLDER/NAME" (a run of pictures of the art, below its images) or "text:WORDS". `size`
// is the greatest width it will be shown with.
std::vector<Bitmap> drawSprite(const std::string& name, Colors colors, float size);

}  // namespace zaro::pack
