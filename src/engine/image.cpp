// Pictures as they lie in files, and their pixels.
#include <SDL2/SDL_image.h>
#include <webp/decode.h>
#include <zstd.h>

#include <algorithm>
#include <cstring>

#include "base/picture_file.h"
#include "engine/picture_size.h"
#include "engine/texture.h"

namespace zaro {

constexpr int kLargestPicture = 8192;

// Reads the size from the head alone, without decoding pixels. Gives 0, 0 when the bytes are too
// few, of another kind, or tell a side above the limit.
std::pair<int, int> pictureSize(std::string_view head) {
  PictureHead packed;
  if (head.size() < kPictureHeadBytes) return {};
  std::memcpy(&packed, head.data(), sizeof packed);
  if (packed.mark == PictureHead::kMark && std::max(packed.width, packed.height) <= kLargestPicture)
    return {packed.width, packed.height};
  if (!head.starts_with("\x89PNG\r\n\x1a\n")) return {};
  auto number = [&](size_t at) {
    uint32_t value = 0;
    // PNG stores numbers with the highest byte first: 0, 0, 2, 128 is 640.
    for (size_t i = 0; i < 4; ++i) value = value << 8 | uint8_t(head[at + i]);
    // Compared while still unsigned, so that a huge value can't turn negative as an int.
    return value > uint32_t(kLargestPicture) ? 0 : int(value);
  };
  int width = number(16), height = number(20);
  return width && height ? std::pair(width, height) : std::pair(0, 0);
}

// Needs at least a whole head, which decodeImage() has checked.
static Image decodePacked(std::string_view bytes) {
  PictureHead head;
  std::memcpy(&head, bytes.data(), sizeof head);
  bytes.remove_prefix(sizeof head);
  if (std::max(head.width, head.height) > kLargestPicture) return {};
  Image image{head.width, head.height, std::vector<uint8_t>(size_t(head.width) * head.height * 4)};
  auto& pixels = image.pixels;
  size_t row = size_t(head.width) * 4;
  bool good = false;
  if (head.form == PictureHead::Painting) {
    WebPDecoderConfig config;
    good = WebPInitDecoderConfig(&config);
    // Premultiplied alpha, as the other ways of decoding give it, written straight into the
    // image's own pixels.
    config.output.colorspace = MODE_rgbA;
    config.output.is_external_memory = 1;
    config.output.u.RGBA = {pixels.data(), int(row), pixels.size()};
    good = good && WebPDecode(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size(), &config) == VP8_STATUS_OK;
  } else {
    // The pixels must be filled exactly. Error codes of zstd are huge numbers, so they fail this
    // comparison too.
    good = ZSTD_decompress(pixels.data(), pixels.size(), bytes.data(), bytes.size()) == pixels.size();
    if (head.form == PictureHead::Rows) {
      // Each row holds its differences from the one above, modulo 256: 250 above and 10 here give
      // 4. It must go downwards, since the row above has to be restored already.
      for (size_t y = 1; y < size_t(head.height); ++y) {
        uint8_t *to = &pixels[y * row], *above = to - row;
        for (size_t i = 0; i < row; ++i) to[i] = uint8_t(to[i] + above[i]);
      }
    }
  }
  return good ? std::move(image) : Image();
}

Image decodeImage(std::string_view bytes) {
  Image image;
  uint32_t mark = 0;
  if (bytes.size() > sizeof(PictureHead)) std::memcpy(&mark, bytes.data(), sizeof mark);
  if (mark == PictureHead::kMark) return decodePacked(bytes);
  SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
  // The 1 lets SDL_image close the stream, also when loading fails.
  SDL_Surface* loaded = stream ? IMG_Load_RW(stream, 1) : nullptr;
  if (!loaded) return image;
  SDL_Surface* rgba = nullptr;
  if (loaded->w <= kLargestPicture && loaded->h <= kLargestPicture)
    rgba = SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0);
  SDL_FreeSurface(loaded);
  if (!rgba) return image;
  image.width = rgba->w;
  image.height = rgba->h;
  image.pixels.resize(size_t(rgba->w) * rgba->h * 4);
  for (int y = 0; y < rgba->h; ++y) {
    // Rows of a surface may be padded, so each starts by the pitch, while the image's rows lie
    // close together.
    auto from = static_cast<const uint8_t*>(rgba->pixels) + y * rgba->pitch;
    auto to = image.pixels.data() + size_t(y) * rgba->w * 4;
    for (int x = 0; x < rgba->w; ++x, from += 4, to += 4) {
      unsigned alpha = from[3];
      // Multiplies the colour by alpha, and 127 rounds to the nearest: 200 at alpha 128 gives 100.
      for (int i = 0; i < 3; ++i) to[i] = uint8_t((from[i] * alpha + 127) / 255);
      to[3] = uint8_t(alpha);
    }
  }
  SDL_FreeSurface(rgba);
  return image;
}

std::string encodePng(const Image& image) {
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(image.pixels.data()), image.width,
                                                            image.height, 32, image.width * 4, SDL_PIXELFORMAT_RGBA32);
  // The stream can't grow, so there is room for the raw pixels and 64 KB more: 105536 bytes for
  // 100 by 100. If saving fails, the result is empty.
  std::string bytes(size_t(image.width) * image.height * 4 + 65536, '\0');
  SDL_RWops* stream = SDL_RWFromMem(bytes.data(), int(bytes.size()));
  bool written = surface && IMG_SavePNG_RW(surface, stream, 0) == 0;
  // The position tells how many bytes were written, so the stream must still be open here; the 0
  // above keeps it so.
  bytes.resize(written ? size_t(SDL_RWtell(stream)) : 0);
  SDL_RWclose(stream);
  SDL_FreeSurface(surface);
  return bytes;
}

}  // namespace zaro
