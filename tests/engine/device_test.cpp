// What a phone does to the game that runs on it.
#include <SDL2/SDL.h>

#include "engine/key_value_store.h"
#include "engine/label.h"
#include "engine/platform.h"
#include "engine/sprite.h"
#include "fixture.h"

namespace zaro {

// Plays the part of the phone: it puts SDL events into the queue, replaces the GL context, and
// looks at pixels, touches and the settings file. tell() sends events that carry nothing but their
// type, while touches are built by hand because they need a position.
class DeviceTest : public EngineTest {
 protected:
  DeviceTest() : EngineTest(true) {}
  static void tell(uint32_t type) {
    SDL_Event event{};
    event.type = type;
    SDL_PushEvent(&event);
  }
};

TEST_F(DeviceTest, ALostContextChangesNoPixel) {
  auto small = make<Sprite>(picture("small.png", 90, 60, 0xC04040));
  auto large = make<Sprite>(picture("large.png", 700, 60, 0x4060C0));
  auto label = make<Label>("英雄 Zaro", 40.f);
  float y = 200;
  for (Node* node :
       {static_cast<Node*>(small.get()), static_cast<Node*>(large.get()), static_cast<Node*>(label.get())}) {
    node->setPosition(600, y += 100);
    top().addChild(node);
  }
  auto before = engine_.screenshot().pixels;
  // An empty screen would also be the same before and after, so the first picture must hold more
  // than one value.
  EXPECT_NE(before, std::vector<uint8_t>(before.size(), before[0]));

  SDL_Window* window = SDL_GL_GetCurrentWindow();
  SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
  SDL_GL_CreateContext(window);
  // The new context has none of the old textures, so the engine must hear of the change before it
  // draws the next frame.
  tell(SDL_RENDER_DEVICE_RESET);
  engine_.frame(1 / 30.f);
  EXPECT_TRUE(engine_.screenshot().pixels == before);
}

TEST_F(DeviceTest, WhatLiesBesideTheDesignIsShownAndHearsNothing) {
  engine_.setDesignSize({1000, 720});  // of 1280
  engine_.director().setSurroundings(make<ColorRect>(Size{140, 720}, Color{200, 0, 0}));
  // Reaches from -500 to 1500, beyond both edges of the design. The strips beside it are (1280 -
  // 1000) / 2 = 140 wide, so a touch at 0.05 * 1280 = 64 falls into the left one and must not
  // reach this node.
  auto wide = make<ColorRect>(Size{2000, 720}, Color{0, 0, 200});
  wide->setPosition(-500, 0);
  int touches = 0;
  wide->setTouchHandler([&](TouchPhase, Vec2) {
    ++touches;
    return false;
  });
  top().addChild(wide);
  auto touchAt = [&](float part) {
    SDL_Event event{};
    event.type = SDL_FINGERDOWN;
    event.tfinger.x = part;
    event.tfinger.y = 0.5f;
    SDL_PushEvent(&event);
    engine_.frame(1 / 30.f);
    return touches;
  };
  EXPECT_EQ(touchAt(0.05f), 0);
  EXPECT_EQ(touchAt(0.5f), 1);
  Image image = engine_.screenshot();
  auto redAt = [&](int x) { return int(image.pixels[(size_t(360) * 1280 + size_t(x)) * 4]); };
  EXPECT_EQ(redAt(70), 200);
  EXPECT_EQ(redAt(640), 0);
}

TEST_F(DeviceTest, WhatIsKeptIsOnTheDiskBeforeTheGameSleeps) {
  engine_.store().setString("sound", "off");
  int told = 0;
  engine_.platform().listen([&](AppEvent) { ++told; });
  tell(SDL_APP_DIDENTERBACKGROUND);  // no frame follows
  EXPECT_EQ(KeyValueStore(path("settings.db")).getString("sound"), "off");
  tell(SDL_APP_DIDENTERBACKGROUND);
  tell(SDL_APP_WILLENTERFOREGROUND);
  // Three events were sent after listening began, but the second report of the background changes
  // nothing and isn't passed on.
  EXPECT_EQ(told, 2);
}

}  // namespace zaro
