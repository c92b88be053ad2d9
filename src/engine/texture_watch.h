// What the texture cache holds, for those who look for memory.
#pragma once
#include <string>
#include <vector>

namespace zaro {

struct HeldTexture {
  std::string path;
  int width, height;
  bool isUsed;  // something shows it, or may soon
};
std::vector<HeldTexture> heldTextures();

// Whether the log tells of each texture that is let go because nobody uses it.
void showTextureLog(bool show);

}  // namespace zaro
