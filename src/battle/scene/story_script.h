// Plays what a stage's story has for one moment: commands with their times, from assets/story/Story_<id>.json. Figures
// walk on, talk and fade, the camera moves, the ground shakes. Done when the last command is.
#pragma once
#include <string>
#include <vector>

#include "battle/scene/battle_script.h"

namespace zaro {

class BattleScene;

class StoryScript : public BaseParallelScript {
 public:
  enum Moment { BeforeWave, AfterWin, AfterLoss };
  StoryScript(BattleScene& scene, int wave, Moment moment) : scene_(scene), wave_(wave), moment_(moment) {}

 protected:
  void exe() override;
  void complete() override;

 private:
  std::function<void()> clear_;  // takes the story's own figures from the stage
  BattleScene& scene_;
  int wave_;
  Moment moment_;
};

}  // namespace zaro
