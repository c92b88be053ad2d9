// Draws everything the engine can draw into build/gallery/engine.png, and checks a few pixels of it.
#include "engine/action.h"
#include "engine/button.h"
#include "engine/clip.h"
#include "engine/label.h"
#include "engine/progress.h"
#include "engine/renderer.h"
#include "engine/rich_text.h"
#include "engine/sprite.h"
#include "fixture.h"

namespace zaro {

// Puts many kinds of nodes on one stage, writes the result as a picture for people to look at, and
// checks some points whose colour follows from the layout. show() places a node and hands it back
// for further settings, and pixel() reads a point of the screenshot. The second test looks closely
// at clipping, with pictures that are upright, mirrored or turned.
class GalleryTest : public EngineTest {
 protected:
  GalleryTest() : EngineTest(true) {}

  template <class T, class... Args>
  Ref<T> show(float x, float y, Args&&... args) {
    auto node = make<T>(std::forward<Args>(args)...);
    node->setPosition(x, y);
    // The stage holds the node from here on, so callers may drop the returned reference.
    top().addChild(node);
    return node;
  }
  static uint32_t pixel(const Image& image, int x, int y) {
    // Rows of the image run from the top, while y counts from the bottom as in the scene. Alpha is
    // left out of the result, which reads as 0xRRGGBB.
    const uint8_t* p = &image.pixels[(size_t(image.height - 1 - y) * image.width + x) * 4];
    return uint32_t(p[0]) << 16 | uint32_t(p[1]) << 8 | p[2];
  }
};

TEST_F(GalleryTest, EverythingIsDrawn) {
  std::string red = picture("red.png", 100, 60, 0xC04040), blue = picture("blue.png", 64, 64, 0x4060C0);
  show<ColorRect>(0, 0, Size{1280, 720}, Color{30, 40, 60});
  show<Sprite>(100, 640, red);
  show<Sprite>(250, 640, red)->setRotation(30);
  show<Sprite>(400, 640, red)->setGrey(true);
  show<Sprite>(550, 640, red)->setScale(-1.2f, 0.7f);
  show<Sprite>(700, 640, red)->setOpacity(100);
  show<Sprite>(850, 640, red)->setColor({120, 255, 120});
  show<Sprite>(1000, 640, red)->setAdditive(true);
  show<Scale9Sprite>(200, 520, red, Scale9Sprite::Margins{10, 10, 10, 10})->setContentSize({320, 90});
  auto label = show<Label>(200, 520, "中文标签 Label 123", 28.f);
  label->setOutline({56, 26, 10}, 2);
  auto wrapped = show<Label>(
      560, 500, "一段较长的说明文字，会在指定的宽度内自动换行，标点不会出现在行首。English words stay whole.", 22.f);
  wrapped->setBox({300, 0});
  auto button = show<Button>(860, 520, red);
  button->setMargins({10, 10, 10, 10});
  button->setContentSize({220, 70});
  button->setTitle("主要按钮");
  auto disabled = show<Button>(1110, 520, red);
  disabled->setTitle("灰");
  disabled->setEnabled(false);
  show<ProgressBar>(100, 400, red)->setPercent(60);
  show<ProgressBar>(250, 400, red, ProgressBar::From::Bottom)->setPercent(40);
  show<RadialProgress>(400, 400, blue)->setPercent(70);
  auto reversed = show<RadialProgress>(500, 400, blue);
  reversed->setReversed(true);
  reversed->setPercent(30);
  // Shows x 600 to 650 and y 360 to 440. The picture is centred on the clip's origin and covers y
  // 330 to 390, so (640, 370) shows it, while (640, 350) lies on the picture but below the clip.
  auto clip = show<ClipRect>(600, 360, Rect{0, 0, 50, 80});
  clip->addChild(make<Sprite>(red));
  auto shape = make<Label>("英雄", 70.f);
  shape->setPosition(0, 0);
  auto mask = show<ClipMask>(780, 400, shape, 0.3f);
  mask->addChild(make<Sprite>(red));
  auto inverted = show<ClipMask>(960, 400, make<Label>("雄", 50.f), 0.3f);
  inverted->setInverted(true);
  inverted->addChild(make<Sprite>(red));
  show<RichText>(100, 240,
                 std::vector<RichPart>{{.text = "获得"},
                                       {.text = "传说之剑", .color = {255, 98, 4}},
                                       {.picture = blue, .scale = 0.4f},
                                       {.text = "×3，可在背包中查看并使用这件装备"}},
                 320.f);
  // Takes the button as it is now, so its margins, size and title have to be set before.
  auto still = RenderTexture::capture(*button, button->contentSize());
  show<Sprite>(560, 260, still);
  auto streak = show<MotionStreak>(700, 220, 5.f, 4.f, 16.f, Color{255, 200, 80}, "");
  for (int i = 0; i < 20; ++i) streak->addPoint({float(i) * 12, std::sin(float(i) / 3) * 40});

  engine_.frame(1 / 30.f);
  Image image = engine_.screenshot();
  // The stream below creates the file but not its folders.
  std::filesystem::create_directories("build/gallery");
  std::string png = encodePng(image);
  std::ofstream("build/gallery/engine.png", std::ios::binary).write(png.data(), std::streamsize(png.size()));

  EXPECT_EQ(loggedErrors(), 0);
  EXPECT_EQ(pixel(image, 5, 5), 0x1E283Cu);
  // The grey sprite begins at x = 350 and has a border six wide, so 356 is the first column of its
  // reddish inside. Red and blue can be equal there only if the colour was taken out.
  uint32_t grey = pixel(image, 356, 640);
  EXPECT_EQ(grey >> 16, grey & 255);
  EXPECT_NE(pixel(image, 640, 370), 0x1E283Cu) << "inside the clip";
  EXPECT_EQ(pixel(image, 640, 350), 0x1E283Cu) << "outside the clip";
  // More than twenty nodes are shown, so this holds only if many of them are drawn together.
  EXPECT_LT(engine_.renderer().drawCalls(), 12);
}

// A clip leaves the part of a picture that lies in it where it is, whichever way the picture is turned.
TEST_F(GalleryTest, AClipCutsPicturesWhereTheyAre) {
  Image halves{2, 64, {}};
  for (int i = 0; i < 2 * 64; ++i)
    for (int part : {i < 64 ? 255 : 0, 0, i < 64 ? 0 : 255, 255}) halves.pixels.push_back(uint8_t(part));
  auto texture = engine_.textures().create(halves);
  struct {
    float scaleY, rotation;
    // The colour expected at the bottom: blue when upright, red when mirrored or turned half
    // round. At 179 degrees the colours are those of 180, but the sides are no longer parallel to
    // the clip.
    uint32_t seen;
  } cases[] = {{1, 0, 0x0000FF}, {-1, 0, 0xFF0000}, {1, 180, 0xFF0000}, {1, 179, 0xFF0000}};
  for (int i = 0; auto& [scaleY, rotation, seen] : cases) {
    // The clip shows y 268 to 288 and the picture covers about 268 to 332, so 275 lies in both and
    // 300 only in the picture. Scaled to a width of 40, neighbours 100 apart don't touch.
    auto clip = show<ClipRect>(100.f * float(++i), 300, Rect{-50, -32, 100, 20});  // the lowest third
    auto sprite = make<Sprite>(texture);
    sprite->setScale(20, scaleY);
    sprite->setRotation(rotation);
    clip->addChild(sprite);
  }
  engine_.frame(1 / 30.f);
  Image image = engine_.screenshot();
  for (int i = 0; auto& one : cases) {
    int x = 100 * ++i;
    EXPECT_EQ(pixel(image, x, 275), one.seen) << i;
    EXPECT_EQ(pixel(image, x, 300), 0u) << i << " outside the clip";
  }
}

}  // namespace zaro
