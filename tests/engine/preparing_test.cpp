// Pictures and letters that other threads make ready, and what becomes of them when nobody shows them any more.
#include "engine/preparing.h"

#include <zstd.h>

#include <cstring>

#include "base/picture_file.h"
#include "engine/label.h"
#include "engine/sprite.h"
#include "fixture.h"

namespace zaro {

// Follows pictures and letters from their preparation on other threads to their removal, by way of
// the texture's page and the count of texture bytes. The last test needs no threads: it decodes a
// small packed picture whose bytes it builds itself.
class PreparingTest : public EngineTest {
 protected:
  PreparingTest() : EngineTest(true) {}
};

TEST_F(PreparingTest, APictureHasItsSizeAtOnceAndItsPixelsInTheNextFrame) {
  auto sprite = make<Sprite>(picture("a.png", 700, 60, 0xC04040));
  EXPECT_EQ(sprite->width(), 700);
  EXPECT_EQ(sprite->texture()->page(), nullptr);
  // Waits for the prepared pixels here, so the test doesn't depend on how fast the other threads
  // are.
  Preparing::get().finish();
  EXPECT_NE(sprite->texture()->page(), nullptr);
}

TEST_F(PreparingTest, WhatNothingShowsIsLetGo) {
  engine_.frame(1 / 30.f);  // the renderer has a white one of its own
  size_t before = textureBytes();
  for (int i = 0; i < 3; ++i) {
    auto sprite = make<Sprite>(picture("b" + std::to_string(i) + ".png", 600, 600, 0x4060C0));
    auto label = make<Label>("文字", 20.f + float(i));
    top().addChild(label);
    engine_.screenshot();
    EXPECT_GT(textureBytes(), before + 600 * 600 * 4);
    label->removeFromParent();
  }
  // Removed nodes live to the end of a frame, so one must pass before the last label lets go of
  // its letters.
  engine_.frame(1 / 30.f);
  removeUnused();
  EXPECT_EQ(textureBytes(), before);
}

TEST_F(PreparingTest, PackedRowsAreAddedUp) {
  PictureHead head{.width = 1, .height = 3, .form = PictureHead::Rows};
  // Each row holds the differences from the one above, channel by channel and modulo 256: 10 + 1 =
  // 11, then 11 + 255 = 266, which becomes 10.
  const uint8_t rows[] = {10, 20, 30, 255, 1, 2, 3, 0, 255, 0, 0, 0};
  std::string bytes(reinterpret_cast<char*>(&head), sizeof head), pressed(ZSTD_compressBound(sizeof rows), '\0');
  pressed.resize(ZSTD_compress(pressed.data(), pressed.size(), rows, sizeof rows, 3));
  Image image = decodeImage(bytes + pressed);
  EXPECT_EQ(image.pixels, (std::vector<uint8_t>{10, 20, 30, 255, 11, 22, 33, 255, 10, 22, 33, 255}));
  EXPECT_FALSE(decodeImage(bytes + pressed.substr(0, 5))) << "cut off";
  head.width = head.height = 65535;
  // bytes holds a copy of the header, so the new size has to be written into it.
  std::memcpy(bytes.data(), &head, sizeof head);
  EXPECT_FALSE(decodeImage(bytes + pressed)) << "too large";
}

}  // namespace zaro
