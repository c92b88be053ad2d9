/*
 * Packs a picture behind a small head that names its form. Both exact forms, the pixels as they
 * are and as differences from the row above, are pressed quickly to compare sizes. A large picture
 * that stays big in both becomes WebP; otherwise the smaller one is pressed again, thoroughly.
 */
#include "pack/picture.h"

#include <webp/encode.h>
#include <zstd.h>

#include <algorithm>
#include <stdexcept>
#include <vector>

#include "base/picture_file.h"

namespace zaro::pack {
namespace {

// A picture above both limits, in pixels and in bytes a pixel of its exact form, is a painting.
constexpr size_t kLargestExact = 8'000;
constexpr double kPaintedBytes = 0.3;

std::string press(const std::vector<uint8_t>& pixels, int level) {
  std::string bytes(ZSTD_compressBound(pixels.size()), '\0');
  size_t size = ZSTD_compress(bytes.data(), bytes.size(), pixels.data(), pixels.size(), level);
  if (ZSTD_isError(size)) throw std::runtime_error(ZSTD_getErrorName(size));
  bytes.resize(size);
  return bytes;
}

// WebP takes colors that aren't multiplied by their opacity, so they are divided first, with
// rounding: 64 at alpha 128 becomes 128. Clear pixels turn black, as there is nothing to divide
// by.
std::string paint(int width, int height, std::vector<uint8_t> pixels) {
  for (size_t i = 0; i < pixels.size(); i += 4) {
    unsigned alpha = pixels[i + 3];
    for (size_t c = i; c < i + 3; ++c)
      pixels[c] = uint8_t(alpha ? std::min(255u, (pixels[c] * 255 + alpha / 2) / alpha) : 0);
  }
  WebPConfig config;
  WebPPicture picture;
  WebPMemoryWriter writer;
  constexpr int kSmall = 40'000;  // where each pixel is seen
  WebPConfigPreset(&config, WEBP_PRESET_PICTURE, width * height > kSmall ? 88 : 94);
  config.use_sharp_yuv = 1;
  config.alpha_quality = 90;
  WebPPictureInit(&picture);
  WebPMemoryWriterInit(&writer);
  picture.width = width;
  picture.height = height;
  picture.use_argb = 1;
  picture.writer = WebPMemoryWrite;
  picture.custom_ptr = &writer;
  // A failure is only noted here, so that both WebP buffers are freed before the throw.
  bool good = WebPPictureImportRGBA(&picture, pixels.data(), width * 4) && WebPEncode(&config, &picture);
  std::string bytes(reinterpret_cast<char*>(writer.mem), good ? writer.size : 0);
  WebPPictureFree(&picture);
  WebPMemoryWriterClear(&writer);
  if (!good) throw std::runtime_error("WebP can't take a picture");
  return bytes;
}

}  // namespace

std::string packPicture(int width, int height, const uint8_t* pixels) {
  constexpr int kQuick = 3, kThorough = 12;
  size_t row = size_t(width) * 4, size = row * size_t(height);
  std::vector<uint8_t> plain(pixels, pixels + size), rows(plain);
  // From the end backwards, so that the row above still has its own values when it is subtracted.
  // The differences wrap around in a byte, and the first row stays as it is.
  for (size_t i = size; i-- > row;) rows[i] = uint8_t(rows[i] - rows[i - row]);
  size_t plainSize = press(plain, kQuick).size(), rowsSize = press(rows, kQuick).size();
  PictureHead head{.width = uint16_t(width), .height = uint16_t(height)};
  std::string bytes;
  // A picture of 100 by 100 has to take more than 3000 bytes in its smaller form.
  if (size / 4 > kLargestExact && double(std::min(plainSize, rowsSize)) > kPaintedBytes * double(size / 4)) {
    head.form = PictureHead::Painting;
    bytes = paint(width, height, std::move(plain));
  } else {
    head.form = rowsSize < plainSize ? PictureHead::Rows : PictureHead::Plain;
    bytes = press(rowsSize < plainSize ? rows : plain, kThorough);
  }
  return std::string(reinterpret_cast<const char*>(&head), sizeof head) + bytes;
}

}  // namespace zaro::pack
