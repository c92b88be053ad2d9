// Whoever stands on a stage must have every movement that a fight or the city asks for.
#include "engine/armature.h"
#include "fixture.h"

namespace zaro {

// Loads the figures found as JSON files under res/assets/avt and asks them for the movements and
// bones listed here. It then starts the attack and checks that the head stands at a believable
// height. Without that folder the test is skipped.
class FiguresTest : public EngineTest {};

TEST_F(FiguresTest, EveryPackedFigureHasItsMovementsAndPoints) {
  if (!std::filesystem::exists("res/assets/avt")) GTEST_SKIP() << "nothing is packed";
  for (auto& entry : std::filesystem::recursive_directory_iterator("res/assets/avt")) {
    if (entry.path().extension() != ".json") continue;
    std::string path = entry.path().string().substr(4);
    // The leading "res/" and the ending ".json" are cut off: "res/assets/avt/x.json" becomes
    // "assets/avt/x".
    auto figure = make<Armature>(path.substr(0, path.size() - 5));
    for (const char* movement : {"idle", "fidle", "move", "attack", "skill0", "skill1", "skill2", "skill3", "hit",
                                 "die", "win", "style", "weak", "defeat"})
      EXPECT_TRUE(figure->hasMovement(movement)) << path << " " << movement;
    for (const char* bone : {"head1", "center1", "trigger", "trigger1", "trigger2", "trigger3", "trigger4", "trigger5"})
      EXPECT_TRUE(figure->hasBone(bone)) << path << " " << bone;
    figure->play("attack", Armature::Loop::Once);
    float head = figure->bonePosition("head1").y;
    EXPECT_TRUE(head > 60 && head < 600) << path << " is " << head << " high";
  }
  EXPECT_EQ(loggedErrors(), 0);
}

}  // namespace zaro
