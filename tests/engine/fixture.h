// An engine without a visible window, in a folder of its own.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "base/log.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/texture.h"

namespace zaro {

class EngineTest : public testing::Test {
 protected:
  explicit EngineTest(bool video = false, bool sound = false) : engine_(options(video, sound)) { resetLoggedErrors(); }
  ~EngineTest() override { engine_.director().clear(); }

  static EngineOptions options(bool video, bool sound) {
    EngineOptions options;
    options.video = video;
    options.offscreen = options.virtualTime = true;
    options.sound = sound;
    options.writableFolder = folder();
    return options;
  }
  // Empty for each test, and gone with the last.
  static const std::filesystem::path& folder() {
    static const struct Folder {
      std::filesystem::path path = std::filesystem::temp_directory_path() / ("zaro-test-" + std::to_string(getpid()));
      ~Folder() { std::filesystem::remove_all(path); }
    } own;
    std::filesystem::remove_all(own.path);
    return own.path;
  }

  void play(float seconds) {
    for (float passed = 0; passed < seconds - 0.001f; passed += 1 / 30.f) engine_.frame(1 / 30.f, false);
  }
  // Until nothing is under way outside the game thread.
  void settle() {
    while (engine_.isWorking()) engine_.pump();
  }
  std::string path(const std::string& name) { return engine_.files().writableFolder() + name; }
  void put(const std::string& name, std::string_view bytes) { engine_.files().write(path(name), bytes); }
  Node& top() { return engine_.director().topNode(); }

  // A picture of stripes with a border, to see how parts of it are drawn.
  std::string picture(const std::string& name, int width, int height, uint32_t rgb) {
    Image image{width, height, std::vector<uint8_t>(size_t(width) * height * 4, 255)};
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) {
        uint8_t* p = &image.pixels[(size_t(y) * width + x) * 4];
        bool border = x < 6 || y < 6 || x >= width - 6 || y >= height - 6;
        uint8_t stripe = border ? 0 : (x / 8 % 2 ? 40 : 0);
        for (int i = 0; i < 3; ++i) p[i] = uint8_t(std::max(0, int(rgb >> (16 - 8 * i) & 255) - stripe));
        if (border) {
          p[0] = p[1] = 240;
          p[2] = 160;
        }
      }
    }
    put(name, encodePng(image));
    return path(name);
  }

  Engine engine_;
};

}  // namespace zaro
