// Packed pictures, to be looked at.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

#include "engine/texture.h"
#include "programs/arguments.h"

namespace fs = std::filesystem;

// Walks through res/assets, keeps the .png and .jpg files whose path contains at least one of the
// words, and decodes and writes each again as PNG in the same subfolder of build/pictures. It
// exits with 1 when no picture matched.
constexpr char kHelp[] = R"(show-pictures WORD...
Writes the packed pictures whose path holds a word as PNG into build/pictures/.
)";

int main(int argc, char** argv) {
  zaro::Arguments arguments(argc, argv, kHelp);
  if (arguments.isOver()) arguments.refuse("a WORD of which pictures? --help tells");
  std::vector<std::string> words;
  while (!arguments.isOver()) words.push_back(arguments.take());
  int written = 0;
  for (auto& entry : fs::recursive_directory_iterator("res/assets")) {
    // The words are looked for in the path below res/assets, so the name of a folder selects the
    // pictures in it. Case matters.
    std::string path = entry.path().lexically_relative("res/assets");
    if (!path.ends_with(".png") && !path.ends_with(".jpg")) continue;
    if (std::ranges::none_of(words, [&](auto& word) { return path.find(word) != path.npos; })) continue;
    std::ifstream file(entry.path(), std::ios::binary);
    zaro::Image image = zaro::decodeImage(std::string(std::istreambuf_iterator<char>(file), {}));
    fs::path target = fs::path("build/pictures") / path;
    // What was ui/a.jpg is written as build/pictures/ui/a.png, since the bytes are PNG whatever
    // the source was.
    target.replace_extension(".png");
    fs::create_directories(target.parent_path());
    std::string png = zaro::encodePng(image);
    std::ofstream(target, std::ios::binary).write(png.data(), std::streamsize(png.size()));
    std::printf("%s  %dx%d\n", target.c_str(), image.width, image.height);
    ++written;
  }
  if (written) return 0;
  std::fputs("nothing has such a name\n", stderr);
  return 1;
}
