// Pictures while the pack works on them: read, enlarge, recolour, filter, write.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace zaro::pack {

struct Pixel {
  uint8_t r = 0, g = 0, b = 0, a = 0;
  bool operator==(const Pixel&) const = default;
};

struct Picture {  // colours are multiplied by their opacity
  int width = 0, height = 0;
  std::vector<Pixel> pixels;

  Picture() = default;
  Picture(int width, int height) : width(width), height(height), pixels(size_t(width) * height) {}
  explicit operator bool() const { return !pixels.empty(); }
  Pixel& at(int x, int y) { return pixels[size_t(y) * width + x]; }
  const Pixel& at(int x, int y) const { return pixels[size_t(y) * width + x]; }
  Pixel get(int x, int y) const { return x < 0 || y < 0 || x >= width || y >= height ? Pixel{} : at(x, y); }
};

struct Area {
  int x = 0, y = 0, width = 0, height = 0;
};

Picture readPicture(const std::filesystem::path& file);  // throws
void writePicture(const std::filesystem::path& file, const Picture& picture);
// Beside the file until it is whole; several threads and processes may write the same one.
void writeWhole(const std::filesystem::path& file, const std::function<void(const std::filesystem::path& fresh)>& write);

Picture drawSvg(const std::string& svg, int width, int height);  // its view box fills the picture

// Hand-set pixels drawn larger with clean edges.
Picture enlarge(const Picture& picture, float scale);
Picture resize(const Picture& picture, int width, int height);
Picture blur(const Picture& picture, float radius);
Picture cut(const Picture& picture, Area area);  // what lies outside is clear
void drawOver(Picture& ground, const Picture& picture, int x, int y);
Area inkArea(const Picture& picture);  // what isn't clear

}  // namespace zaro::pack
