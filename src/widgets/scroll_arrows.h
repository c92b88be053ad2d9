// Arrows that lead to what lies at the left and at the right.
#pragma once
#include <array>
#include <functional>
#include <string>

#include "engine/scroll_view.h"
#include "widgets/mm_button.h"

namespace zaro {

// Beside a list that scrolls sideways, each for as long as there is more on its side. A tap turns the page. The list
// has its place on a screen already; `apart` is from its edge to the middle of the arrow.
void addScrollArrows(ScrollView& list, float apart = 24);

struct TurnArrows {
  std::string former, later;  // their names
  float left, right, y;
};
// Two that blink, to the hero before and the next one: `turn` hears -1 or 1.
std::array<Ref<MMSButton>, 2> addTurnArrows(Node& screen, const TurnArrows& arrows,
                                            const std::function<void(int step)>& turn);

}  // namespace zaro
