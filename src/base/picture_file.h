// How the pack stores pictures: a head with the size, so that a screen can be laid out before anything is decoded, and
// behind it the pixels in the form that suits them (RGBA, premultiplied, top row first).
#pragma once
#include <cstdint>

namespace zaro {

struct PictureHead {
  static constexpr uint32_t kMark = 0x4349505A;  // "ZPIC"
  enum Form : uint32_t {
    Plain = 1,  // zstd
    Rows,       // zstd of each row less the one above
    Painting,   // WebP
  };
  uint32_t mark = kMark;
  uint16_t width = 0, height = 0;
  uint32_t form = Plain;
};

}  // namespace zaro
