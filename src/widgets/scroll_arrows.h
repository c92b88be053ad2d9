// Arrows beside a list that scrolls sideways, each for as long as there is more on its side. A tap turns the page.
#pragma once
#include "engine/scroll_view.h"

namespace zaro {

// For a list that has its place on a screen. `apart`: from the list's edge to the middle of the arrow.
void addScrollArrows(ScrollView& list, float apart = 24);

}  // namespace zaro
