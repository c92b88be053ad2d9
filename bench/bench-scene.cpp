// How long frames take.
#include <chrono>
#include <cstdio>
#include <random>

#include "engine/action.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "engine/label.h"
#include "engine/renderer.h"
#include "engine/sprite.h"
#include "programs/arguments.h"
#include "programs/local_game.h"
#include "programs/scratch_folder.h"

using namespace zaro;

constexpr char kHelp[] = R"(bench-scene
Milliseconds a frame, of the bare engine and of the game's scenes. Prints one figure a line: name value unit.
)";

// 2,000 moving sprites from 20 pictures and 100 labels that change every frame.
static void manySprites(Engine& engine) {
  Node& top = engine.director().topNode();
  // A fixed seed gives each run the same places and ways.
  std::minstd_rand random(1);
  std::vector<Ref<Texture>> pictures;
  for (int i = 0; i < 20; ++i) {
    Image image{64, 64, std::vector<uint8_t>(64 * 64 * 4, uint8_t(100 + i * 7))};
    pictures.push_back(engine.textures().create(image));
  }
  for (int i = 0; i < 2000; ++i) {
    // Pictures take turns, so two sprites added one after the other never share a texture.
    auto sprite = make<Sprite>(pictures[size_t(i) % 20]);
    sprite->setPosition(float(random() % 1280), float(random() % 720));
    Vec2 way{float(random() % 200) - 100, float(random() % 200) - 100};
    // There and back in two seconds, so a sprite never strays more than 100 from its start on
    // either axis, however long this runs.
    sprite->runAction(act::repeatForever(act::sequence({act::moveBy(1, way), act::moveBy(1, way * -1)})));
    top.addChild(sprite);
  }
  std::vector<Ref<Label>> labels;
  for (int i = 0; i < 100; ++i) {
    labels.push_back(make<Label>("0", 22.f));
    labels.back()->setOutline({0, 0, 0}, 2);
    labels.back()->setPosition(float(i % 10) * 120 + 80, float(i / 10) * 70 + 40);
    top.addChild(labels.back());
  }
  double own = 0, all = 0;
  constexpr int frames = 120;
  // Ten frames to warm up come first and are left out of the sums, so the averages divide by 120.
  for (int frame = 0; frame < frames + 10; ++frame) {
    auto start = std::chrono::steady_clock::now();
    // Inside the measured time on purpose: the new number gives every label another text to lay
    // out.
    for (auto& label : labels) label->setText("伤害" + std::to_string(frame * 37));
    engine.frame(1 / 30.f);
    double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    if (frame < 10) continue;  // glyphs are drawn once
    all += seconds;
    // What remains without submitting to the renderer and swapping is the engine's own work. Both
    // figures are read right after the frame they belong to.
    own += seconds - engine.renderer().submitSeconds() - engine.swapSeconds();
  }
  std::printf("sprites_frame %.2f ms\nsprites_own %.2f ms\nsprites_draw_calls %d calls\n", all / frames * 1000,
              own / frames * 1000, engine.renderer().drawCalls());
  // Clears the sprites and labels away, so they don't weigh on the game's scenes measured next.
  top.removeAllChildren();
}

int main(int argc, char** argv) {
  Arguments(argc, argv, kHelp).end();
  EngineOptions options;
  options.sound = false;
  ScratchFolder home("bench-scene");
  LocalGame game(home.path, options);
  manySprites(*game.engine);
  if (!game.login("mid")) return 1;
  for (const char* step :
       {"run 2", "measure city 3", "open 10230", "run 3", "measure map 3", "tap stage_16020", "wait btn_enter", "run 1",
        "tap btn_enter", "run 2", "tap btn_one", "run 1", "tap btn_fight", "run 6", "measure battle 6"}) {
    // Every step needs the screen that the steps before it led to, so the first failure ends the
    // run.
    if (std::string why = game.driver->step(step); !why.empty()) {
      std::fprintf(stderr, "%s: %s\n", step, why.c_str());
      return 1;
    }
  }
}
