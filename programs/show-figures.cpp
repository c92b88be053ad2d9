// Pictures of how everybody looks on the stage, and of all effects.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "engine/armature.h"
#include "engine/director.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/label.h"
#include "engine/particles.h"
#include "engine/sprite.h"
#include "engine/texture.h"
#include "programs/arguments.h"

namespace zaro {
namespace fs = std::filesystem;

constexpr char kHelp[] = R"(show-figures [--paintings] [WORD...]
Draws the packed figures, effects and particles whose path holds a word, or whose line in data/figures/figures.csv does,
into build/gallery/, a row each. Figures are shown in the middle of each movement; with one match, moment by moment.
With --paintings each stands once beside the painting of the same person.
)";

// Fills pages of 1280x720 and saves each as a numbered PNG. down_ is the distance from the top
// edge to the present row, while positions on the stage count upwards, hence the many 720 - down_.
// It keeps a reference to the engine, which must outlive it.
class Gallery {
 public:
  explicit Gallery(Engine& engine) : engine_(engine) { turnPage(); }
  ~Gallery() {
    // Saves the last, partly filled page. Row and column are both 0 right after turnPage(), so an
    // untouched page leaves no file.
    if (row_ || column_) shot();
  }

  void beginRow(const std::string& name, float height) {
    if (column_) {
      // Moves on by the height of the row before, which is why height_ is replaced only further
      // down. A row that got no figure takes no room, and the next one starts in its place.
      down_ += height_;
      ++row_;
    }
    // Rows of 143 fit five times, to 715; the sixth would reach 858 and opens a new page.
    if (down_ + height > 720) {
      shot();
      turnPage();
    }
    height_ = height;
    column_ = 0;
    // Without a slash rfind() gives npos, and adding 1 wraps to 0, so the whole name is shown.
    label(name.substr(name.rfind('/') + 1), 4, 720 - down_ - 12, 18);
  }
  void add(const std::string& path, const std::string& movement, float moment, float step, float scale, float ground) {
    // The spare pixel is for rounding, as ten columns of 128 fill the 1280 exactly. What doesn't
    // fit goes on below in a line of the same height, without a label.
    if ((float(column_) + 1) * step > 1281) {
      down_ += height_;
      ++row_;
      column_ = 0;
      if (down_ + height_ > 721) {
        shot();
        turnPage();
      }
    }
    auto figure = make<Armature>(path);
    // Ground is the part of the row's height above the feet: with 143 and 0.88 the figure stands
    // about 126 below the row's top.
    float x = (float(column_++) + 0.5f) * step, y = 720 - down_ - height_ * ground;
    figure->setPosition(x, y);
    figure->setScale(scale);
    top().addChild(figure);
    // Moment is a fraction of the movement, turned into a frame at 30 a second: half of a movement
    // of 2 seconds is frame 30.
    figure->showFrame(movement, int(figure->movementSeconds(movement) * 30 * moment));
  }
  // A figure beside the painting of the same person, three in a row.
  void compare(const std::string& path) {
    constexpr float kStep = 426, kHeight = 360;
    std::string id = path.substr(path.rfind('/') + 1);
    // beginRow() sets column_ back to 0, so the fourth figure starts a new row. Two rows of 360
    // fill a page, which makes six pairs.
    if (column_ == 3 || !column_) beginRow("", kHeight);
    float x = float(column_++) * kStep;
    auto painting = make<Sprite>("assets/img/half/" + id + ".png");
    painting->setAnchor({0, 0});
    painting->setPosition(x, 720 - down_ - kHeight);
    // Scales the painting to the height of the row, whatever the size of its file.
    painting->setScale(kHeight / painting->height());
    top().addChild(painting);
    auto figure = make<Armature>(path);
    figure->setPosition(x + 345, 720 - down_ - kHeight + 12);
    top().addChild(figure);
    figure->showFrame("idle", 0);
    label(id, x + 4, 720 - down_ - 10, 14);
  }
  // A page of its own, after some seconds of play.
  void showParticles(const std::string& file) {
    // Saves the figures or rows begun so far, since particles get a page to themselves.
    if (row_ || column_) {
      shot();
      turnPage();
    }
    auto particles = make<ParticleSystem>(file);
    if (file.find("Snow") == std::string::npos) particles->setPosition(640, 360);
    else particles->setPosition(200, 0);
    top().addChild(particles);
    label(file, 4, 708, 18);
    // Ten seconds of play, without the time that would really take.
    for (int i = 0; i < 300; ++i) engine_.frame(1 / 30.f, false);
    shot();
    turnPage();
  }
  void label(const std::string& text, float x, float y, float size) {
    auto label = make<Label>(text, size);
    label->setAnchor({0, 0.5f});
    label->setPosition(x, y);
    // Keeps the text above figures that are added after it.
    label->setZOrder(100);
    top().addChild(label);
  }

 private:
  Node& top() { return engine_.director().topNode(); }
  void turnPage() {
    top().removeAllChildren();
    engine_.frame(0, false);
    top().addChild(make<ColorRect>(Size{1280, 720}, Color{84, 108, 78}));
    down_ = 0;
    row_ = 0;
    column_ = 0;
  }
  void shot() {
    // A frame of no length brings the page up to date without moving the poses on.
    engine_.frame(0, true);
    std::string file = "build/gallery/" + std::to_string(++pages_) + ".png";
    engine_.files().write(file, encodePng(engine_.screenshot()));
    std::puts(file.c_str());
  }

  Engine& engine_;
  float down_ = 0, height_ = 0;
  int row_ = 0, column_ = 0, pages_ = 0;
};

// Figures are files named after an id; a word may also be what they look like.
static void addFiguresThatLookLike(std::vector<std::string>& words) {
  // Collected apart, because adding to words while looping over it would invalidate the loop. A
  // line "123,knight" that holds a wanted word adds "/123.", whose slash and dot keep it from
  // matching 1234.
  std::vector<std::string> ids;
  std::ifstream figures("data/figures/figures.csv");
  for (std::string line; std::getline(figures, line);) {
    for (auto& word : words) {
      if (!line.starts_with("#") && line.find(word) != std::string::npos)
        ids.push_back("/" + line.substr(0, line.find(',')) + ".");
    }
  }
  words.insert(words.end(), ids.begin(), ids.end());
}

static int run(Arguments arguments) {
  bool compares = false;
  std::vector<std::string> words;
  while (!arguments.isOver()) {
    if (arguments.takes("--paintings")) compares = true;
    else words.push_back(arguments.take());
  }
  // With no words given none are added either, and the empty list then means everything.
  addFiguresThatLookLike(words);
  EngineOptions options;
  options.offscreen = options.virtualTime = true;
  options.sound = false;
  options.writableFolder = "build/gallery/.files";
  // Must come before the engine is made, whose writable folder lies inside the gallery.
  fs::remove_all("build/gallery");
  Engine engine(options);

  std::vector<std::string> paths, particles;
  auto wanted = [&](const std::string& path) {
    return words.empty() ||
           std::any_of(words.begin(), words.end(), [&](auto& word) { return path.find(word) != std::string::npos; });
  };
  for (auto& entry : fs::recursive_directory_iterator("res/assets")) {
    // Cuts off "res/", since the engine is given paths that begin with "assets/".
    std::string path = entry.path().string().substr(4);
    if (!path.ends_with(".json") || !wanted(path)) continue;
    // Particles keep their ending. For the rest the condition itself cuts off ".json" before it
    // looks for a PNG of the same name; without one the file is passed over. The words were
    // matched earlier, while the dot was still there.
    if (path.find("/particles/") != std::string::npos) particles.push_back(path);
    else if (path.resize(path.size() - 5); fs::exists("res/" + path + ".png")) paths.push_back(path);
  }
  // A directory is listed in no particular order.
  std::sort(paths.begin(), paths.end());
  if (paths.empty() && particles.empty()) {
    std::fputs("nothing has such a name\n", stderr);
    return 1;
  }

  // Declared after the engine, so its destructor can still draw and save the last page.
  Gallery gallery(engine);
  for (auto& file : particles) gallery.showParticles(file);
  const char* movements[] = {"idle",   "fidle", "move", "attack", "skill0", "skill1", "skill2",
                             "skill3", "hit",   "die",  "win",    "style",  "weak",   "defeat"};
  for (auto& path : paths) {
    if (compares) {
      if (fs::exists("res/assets/img/half/" + path.substr(path.rfind('/') + 1) + ".png")) gallery.compare(path);
      continue;
    }
    bool isFigure = path.find("/avt/") != std::string::npos;
    if (isFigure && paths.size() == 1) {
      for (const char* movement : movements) {
        gallery.beginRow(movement, 180);
        // Ten moments from 0 to about 0.99: dividing by 9.1 instead of 9 stops just short of the
        // movement's end.
        for (int i = 0; i < 10; ++i) gallery.add(path, movement, float(i) / 9.1f, 128, 0.9f, 0.85f);
      }
    } else if (isFigure) {
      gallery.beginRow(path, 143);
      // Fourteen movements at 91 each take 1274, so a figure's row fits on one line.
      for (const char* movement : movements) gallery.add(path, movement, 0.5f, 91, 0.72f, 0.88f);
    } else {
      bool alone = paths.size() == 1;
      for (const char* movement : {"play", "body", "effect", "effect1", "effect2", "effect3", "die"}) {
        // Effects have some of these movements at most; the figure made here serves just to ask.
        if (!make<Armature>(path)->hasMovement(movement)) continue;
        gallery.beginRow(path + " " + movement, alone ? 360 : 180);
        // The 0.3 keeps clear of both ends: six moments run from 0.05 to about 0.88. An effect
        // alone takes two lines of three, otherwise seven share one line.
        for (int i = 0, count = alone ? 6 : 7; i < count; ++i)
          gallery.add(path, movement, (float(i) + 0.3f) / float(count), alone ? 426 : 182, alone ? 0.8f : 1, 0.5f);
      }
    }
  }
  return 0;
}

}  // namespace zaro

int main(int count, char** words) { return zaro::run({count, words, zaro::kHelp}); }
