// How smoothly long lists move.
#include <algorithm>
#include <cstdio>
#include <ctime>

#include "engine/director.h"
#include "engine/engine.h"
#include "programs/arguments.h"
#include "programs/scratch_folder.h"
#include "widgets/gui_creator.h"
#include "widgets/portrait.h"

using namespace zaro;

constexpr char kHelp[] = R"(bench-list
Milliseconds a frame of a list of 1,000 cells as screens build them: made one a frame, then flung from end to end.
Prints one figure a line: name value unit.
)";

int main(int argc, char** argv) {
  Arguments(argc, argv, kHelp).end();
  // Declared before the engine, so the folder is destroyed after the engine that writes into it.
  ScratchFolder home("bench-list");
  EngineOptions options;
  options.offscreen = options.virtualTime = true;
  options.sound = false;
  options.writableFolder = home.path;
  Engine engine(options);
  auto list = createListView(40, 40, 700, 640);
  list->setCellSize({700, 116});
  // Called with an index from 0 to 999. The faces repeat after ten cells, from 100000 to 109000,
  // while each cell has a label of its own, which counts from 1.
  list->load(1000, [](int index) {
    auto cell = make<MMNode>();
    cell->setContentSize({700, 110});
    cell->addChild(createScale9Sprite(g_load_ui + "angel_aura_panel_bg.png", {20, 20, 20, 20}, {700, 110}, {0, 0}));
    auto face = make<MMHeroItem>(HeroFace(100000 + 1000 * (index % 10), 21, 3));
    face->setScale(0.7f);
    face->setPosition(64, 55);
    cell->addChild(face);
    add_txt(26, "第" + std::to_string(index + 1) + "名", 200, 55, cell.get());
    add_btn(g_load_ui + "btn/btn_gold.png", "", 600, 55, cell.get(), "挑战");
    return cell;
  });
  engine.director().topNode().addChild(list);

  // The game thread's own work, without its waits for the driver (which may draw in software) and for other programs.
  auto worked = [] {
    timespec time;
    // This clock stands still while the thread sleeps or is blocked.
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
  };
  // Prints the mean and the worst, since a single long frame is a visible jerk that the mean
  // hides.
  auto measure = [&](const char* name, int frames) {
    double worst = 0, sum = 0;
    for (int i = 0; i < frames; ++i) {
      double start = worked();
      engine.frame(1 / 30.f);
      double own = worked() - start;
      worst = std::max(worst, own);
      sum += own;
    }
    std::printf("list_%s_mean %.2f ms\nlist_%s_worst %.2f ms\n", name, sum / frames, name, worst);
  };
  // At one cell a frame, these ten leave 990 cells to make, which the 991 frames below cover.
  for (int i = 0; i < 10; ++i) engine.frame(1 / 30.f);  // fonts and pictures are there now
  measure("making", 991);
  // Must come after the making, so that the end of the list exists. The 300 frames are ten seconds
  // of game time.
  list->scrollToPercent(100, 10, false);
  measure("scrolling", 300);
  // Takes the list off the stage while the engine still exists.
  engine.director().clear();
}
