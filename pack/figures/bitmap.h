// Pictures while the pack works on them: read, enlarge, recolour, filter, write.
#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace zaro::pack {

struct Pixel {
  uint8_t r = 0, g = 0, b = 0, a = 0;
  bool operator==(const Pixel&) const = default;
};

struct Bitmap {  // colours are multiplied by their opacity
  int width = 0, height = 0;
  std::vector<Pixel> pixels;

  Bitmap() = default;
  Bitmap(int width, int height) : width(width), height(height), pixels(size_t(width) * height) {}
  explicit operator bool() const { return !pixels.empty(); }
  Pixel& at(int x, int y) { return pixels[size_t(y) * width + x]; }
  const Pixel& at(int x, int y) const { return pixels[size_t(y) * width + x]; }
  Pixel get(int x, int y) const { return x < 0 || y < 0 || x >= width || y >= height ? Pixel{} : at(x, y); }
};

struct Area {
  int x = 0, y = 0, width = 0, height = 0;
};

Bitmap readBitmap(const std::filesystem::path& file);           // throws
std::string encodePicture(const Bitmap& picture);               // as the game reads it
Bitmap drawSvg(const std::string& svg, int width, int height);  // its view box fills the picture

// Hand-set pixels drawn larger with clean edges.
Bitmap enlarge(const Bitmap& picture, float scale);
Bitmap resize(const Bitmap& picture, int width, int height);
Bitmap blur(const Bitmap& picture, float radius);
Bitmap cut(const Bitmap& picture, Area area);  // what lies outside is clear
void drawOver(Bitmap& ground, const Bitmap& picture, int x, int y);
Area inkArea(const Bitmap& picture);  // what isn't clear

}  // namespace zaro::pack
