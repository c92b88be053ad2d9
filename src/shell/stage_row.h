// A stage of the campaign as a line of a list: its picture, its name, and what the list says about it.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/sprite.h"
#include "qx/mm_node.h"
#include "services/colors.h"
#include "tables/row.h"

namespace zaro {

// A village or a castle; and of an elite stage one whose lord looks out of the courtyard.
Ref<Sprite> createStageBuilding(const Row& stage, bool snow = false);

// What keeps the player from a stage: as lists note it, and as he hears it when he tries all the same. Without
// `byLevel` he may look at one that is only too hard for his level.
struct StageBar {
  std::string note, reason;
};
std::optional<StageBar> stageBar(const Row& stage, bool byLevel);

class StageRow : public MMNode {
 public:
  static constexpr float kHeight = 111;
  // `chapter` stands below the name. Without a click the row can't be pressed.
  void ctor(const Row& stage, float width, const std::string& name, std::function<void()> click,
            const std::string& chapter = "");

  struct Note {
    std::string text{};
    Color color = C3_WHITE;
  };
  // In place of what it said before.
  void say(const Note& state, const Note& count);
  void say(const Note& state) { say(state, {}); }

 private:
  Ref<Node> notes_;
};

}  // namespace zaro
