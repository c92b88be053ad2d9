// The renderer draws things together, in another order than they come, and cuts them itself: nothing of it may be seen.
#include <random>

#include "engine/clip.h"
#include "engine/renderer.h"
#include "engine/sprite.h"
#include "fixture.h"

namespace zaro {

// Renders scenes offscreen and judges them by their pixels. The large test builds one random scene
// twice from the same seed: once so that the renderer may join what it draws, and once with Border
// nodes in between and masks in place of clip rectangles. Both images must agree. The smaller
// tests put a single clip or mask on the stage through drawn(), which clears the stage first, and
// look at one point inside and one outside.
class DrawingTest : public EngineTest {
 protected:
  DrawingTest() : EngineTest(true) {}

  Image drawn(const Ref<Node>& node) {
    top().removeAllChildren();
    top().addChild(node);
    return engine_.screenshot();
  }
  static uint8_t red(const Image& image, int x, int y) {  // y from the bottom
    return image.pixels[(size_t(image.height - 1 - y) * size_t(image.width) + size_t(x)) * 4];
  }
};

// Sends what came before it to the display.
class Border : public Node {
 public:
  void ctor() { other_ = make<ShaderProgram>("", ""); }

 protected:
  void draw(Renderer& renderer, const DrawState&) override {
    // Changing the shader ends what has been gathered so far, and changing back leaves the state
    // as it was for the next node. Nothing is drawn here.
    renderer.setShader(other_.get());
    renderer.setShader(nullptr);
  }

 private:
  Ref<ShaderProgram> other_;
};

TEST_F(DrawingTest, WhatIsDrawnTogetherLooksAsIfDrawnOneByOne) {
  std::vector<Ref<Texture>> pictures;
  for (int i = 0; i < 6; ++i) {
    Image image{16, 16, {}};
    for (int at = 0; at < 16 * 16; ++at) {
      // Red tells the picture, green the row and blue the column, so a wrong texture, a shift or a
      // mirrored copy changes the colour. Even pictures are slightly transparent, which makes the
      // order of drawing visible.
      for (int part : {40 * i, 10 * (at / 16), 10 * (at % 16), i % 2 ? 255 : 240})
        image.pixels.push_back(uint8_t(part));
    }
    pictures.push_back(engine_.textures().create(image, i < 4));
  }
  // Clips as they are, or as masks of the same shape.
  auto scene = [&](unsigned seed, int things, bool oneByOne) {
    // Both versions must draw the same numbers in the same order, so no call of random() may
    // depend on oneByOne.
    std::minstd_rand random(seed);
    auto upTo = [&](int most) { return float(random() % unsigned(most)); };
    auto all = make<Node>();
    // The root and up to six clips. A clip may be put into an earlier one, so clips also nest.
    std::vector<Node*> places{all.get()};
    for (int i = 0; i < things; ++i) {
      Node& place = *places[random() % places.size()];
      Ref<Node> thing;
      if (i % 9 == 4 && places.size() < 7) {
        Rect area{upTo(400), upTo(300), 100 + upTo(500), 100 + upTo(300)};
        auto shape = make<ColorRect>(Size{area.width, area.height}, Color{});
        shape->setPosition(area.x, area.y);
        thing = oneByOne ? Ref<Node>(make<ClipMask>(shape)) : make<ClipRect>(area);
        places.push_back(thing.get());
        if (random() % 2) {
          // Mirrors the clip about x = 500: what lies at 100 inside it appears at 1000 - 100 =
          // 900.
          thing->setScale(-1, 1);
          thing->setPosition(1000, 0);
        }
      } else {
        thing = i % 5 == 0
                    ? Ref<Node>(make<ColorRect>(Size{upTo(90), upTo(90)}, Color{uint8_t(random()), 90, 20}, 180.f))
                    : make<Sprite>(pictures[random() % pictures.size()]);
        thing->setPosition(upTo(1000), upTo(700));
        thing->setScale(float(random() % 9) - 4, 1 + upTo(4));
        if (random() % 4 == 0) thing->setRotation(90 * upTo(4));
        thing->setAdditive(random() % 5 == 0);
      }
      // In the scene of 9000 things a border comes before every fortieth, which keeps the number
      // of separate draws down.
      if (oneByOne && (things < 1000 || i % 40 == 0)) place.addChild(make<Border>());
      place.addChild(thing);
    }
    return all;
  };
  for (auto [seed, things] : {std::pair{1u, 60}, {2u, 200}, {3u, 400}, {4u, 9000}}) {
    Image together = drawn(scene(seed, things, false));
    if (things < 1000) {
      // Must be asked before the second scene is drawn, since the count belongs to the joined one.
      EXPECT_LT(engine_.renderer().drawCalls(), things / 2);
    }
    Image apart = drawn(scene(seed, things, true));
    size_t different = 0;
    // Differences of up to 8 in a channel pass as rounding.
    for (size_t i = 0; i < apart.pixels.size(); ++i) different += std::abs(together.pixels[i] - apart.pixels[i]) > 8;
    EXPECT_EQ(different, 0u) << things;
  }
}

TEST_F(DrawingTest, AMaskCutsWhateverLightItStandsIn) {
  auto masked = make<ClipMask>(make<ColorRect>(Size{50, 50}, Color{}));
  masked->setAdditive(true);
  masked->addChild(make<ColorRect>(Size{100, 100}, Color{200, 0, 0}));
  Image image = drawn(masked);
  EXPECT_EQ(red(image, 25, 25), 200);
  EXPECT_EQ(red(image, 75, 75), 0);
}

TEST_F(DrawingTest, AnInvertedClipShowsWhatLiesOutside) {
  auto mask = make<ClipMask>(make<ColorRect>(Size{50, 50}, Color{}));
  // The same square as the mask's shape, so both kinds of clip must give the same two answers.
  auto area = make<ClipRect>(Rect{0, 0, 50, 50});
  mask->setInverted(true);
  area->setInverted(true);
  for (const Ref<Node>& clip : {Ref<Node>(mask), Ref<Node>(area)}) {
    clip->addChild(make<ColorRect>(Size{100, 100}, Color{200, 0, 0}));
    Image image = drawn(clip);
    EXPECT_EQ(red(image, 25, 25), 0);
    EXPECT_EQ(red(image, 75, 75), 200);
  }
}

TEST_F(DrawingTest, AStillPictureIsMaskedToo) {
  auto masked = make<ClipMask>(make<ColorRect>(Size{50, 50}, Color{}));
  masked->addChild(make<ColorRect>(Size{100, 100}, Color{200, 0, 0}));
  auto still = make<Sprite>(RenderTexture::capture(*masked, {100, 100}));
  // A sprite is centred on its position, so at (50, 50) the picture of 100 by 100 covers 0 to 100
  // and its points keep their coordinates.
  still->setPosition(50, 50);
  Image image = drawn(still);
  EXPECT_EQ(red(image, 25, 25), 200);
  EXPECT_EQ(red(image, 75, 75), 0);
}

}  // namespace zaro
