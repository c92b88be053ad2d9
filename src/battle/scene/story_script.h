// Plays what a stage's story has for one moment: commands with their times, from assets/story/Story_<id>.json. Figures
// walk on, talk and fade, the camera moves, the ground shakes. Done when the last command is.
#pragma once
#include <memory>
#include <nlohmann/json_fwd.hpp>

#include "battle/scene/battle_script.h"
#include "qx/event_manager.h"

namespace zaro {

class BattleScene;

// Ends the story that plays: everybody stands in his place, also those whom it was still to bring.
inline constexpr Event<> PASS_STORY{"PASS_STORY"};

class StoryScript : public BaseParallelScript, public EventTarget {
 public:
  enum Moment { BeforeWave, AfterWin, AfterLoss };
  StoryScript(BattleScene& scene, int wave, Moment moment);
  bool isEmpty() const;  // nobody has anything to say then

 protected:
  void exe() override;
  void complete() override;

 private:
  void pass();

  std::function<void()> clear_;     // takes the story's own figures from the stage
  std::function<void()> bringAll_;  // who joins the fight does so now
  BattleScene& scene_;
  std::shared_ptr<const nlohmann::json> commands_;
};

}  // namespace zaro
