// show-pictures WORD...: writes the packed pictures whose path holds a word as PNG into build/pictures/.
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "engine/texture.h"

namespace fs = std::filesystem;

int main(int argc, char** argv) {
  int written = 0;
  for (auto& entry : fs::recursive_directory_iterator("res/assets")) {
    std::string path = entry.path().lexically_relative("res/assets");
    if (!path.ends_with(".png") && !path.ends_with(".jpg")) continue;
    bool wanted = false;
    for (int i = 1; i < argc; ++i) wanted |= path.find(argv[i]) != std::string::npos;
    if (!wanted) continue;
    std::ifstream file(entry.path(), std::ios::binary);
    zaro::Image image = zaro::decodeImage(std::string(std::istreambuf_iterator<char>(file), {}));
    fs::path target = fs::path("build/pictures") / path;
    target.replace_extension(".png");
    fs::create_directories(target.parent_path());
    std::string png = zaro::encodePng(image);
    std::ofstream(target, std::ios::binary).write(png.data(), std::streamsize(png.size()));
    std::printf("%s  %dx%d\n", target.c_str(), image.width, image.height);
    ++written;
  }
  return written ? 0 : 1;
}
