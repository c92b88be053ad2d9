// Plays every figure of the packed resources, and draws them into build/gallery/ to be looked at.
#include <algorithm>
#include <map>

#include "engine/action.h"
#include "engine/armature.h"
#include "engine/label.h"
#include "engine/sprite.h"
#include "fixture.h"

namespace zaro {

class FiguresTest : public EngineTest {
 protected:
  FiguresTest() : EngineTest(true) {}

  static std::vector<std::string> armatures(const std::string& folder) {
    std::vector<std::string> found;
    if (std::filesystem::exists("res/" + folder))
      for (auto& entry : std::filesystem::recursive_directory_iterator("res/" + folder))
        if (entry.path().extension() == ".json") found.push_back(entry.path().string().substr(4, entry.path().string().size() - 9));
    std::sort(found.begin(), found.end());
    return found;
  }

  void shot(const std::string& name) {
    engine_.frame(0, true);
    std::filesystem::create_directories("build/gallery");
    engine_.files().write("build/gallery/" + name + ".png", encodePng(engine_.screenshot()));
    top().removeAllChildren();
    engine_.frame(0, false);
  }
  void ground() { top().addChild(make<ColorRect>(Size{1280, 720}, Color{106, 138, 85})); }
};

TEST_F(FiguresTest, EveryFigureHasItsMovements) {
  const char* movements[] = {"idle", "fidle", "move", "attack", "skill0", "skill1", "skill2", "skill3", "hit", "die", "win", "style", "weak", "defeat"};
  const char* bones[] = {"head1", "center1", "trigger", "trigger1", "trigger5"};
  std::map<std::string, int> pages;
  for (const char* folder : {"assets/avt/hero1", "assets/avt/angel1"}) {
    int row = 0, page = 0;
    auto figures = armatures(folder);
    for (auto& path : figures) {
      if (row == 0) ground();
      int column = 0;
      for (const char* movement : movements) {
        auto figure = make<Armature>(path);
        EXPECT_TRUE(figure->hasMovement(movement)) << path << " " << movement;
        for (const char* bone : bones) EXPECT_TRUE(figure->hasBone(bone)) << path << " " << bone;
        figure->setPosition(46 + column++ * 91, 720 - 128 - row * 143);
        figure->setScale(0.72f);
        top().addChild(figure);
        figure->play(movement, Armature::Loop::Once);
        figure->showFrame(movement, int(figure->movementSeconds(movement) * 30 * 0.5f));
      }
      auto name = make<Label>(path.substr(path.rfind('/') + 1), 18.f);
      name->setPosition(60, 720 - 14 - row * 143);
      top().addChild(name);
      if (++row == 5 || path == figures.back()) {
        shot(std::string(folder).substr(11) + "-" + std::to_string(page++));
        row = 0;
      }
    }
  }
}

}  // namespace zaro
