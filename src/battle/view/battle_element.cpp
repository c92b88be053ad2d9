/*
 * Numbers the stage's elements as they are made and turns their height into drawing order, with
 * that number settling ties.
 */
#include "battle/view/battle_element.h"

#include <algorithm>

namespace zaro {

int BattleElement::nextGid() {
  static int last = 0;
  return ++last;
}

void sortByDepth(Node& elementContainer, int topOwner) {
  std::vector<BattleElement*> elements;
  for (auto& child : elementContainer.children())
    if (auto* element = dynamic_cast<BattleElement*>(child.get())) elements.push_back(element);
  std::sort(elements.begin(), elements.end(),
            [](auto* a, auto* b) { return a->y() != b->y() ? a->y() > b->y() : a->gid < b->gid; });
  int z = 0;
  for (auto* element : elements) {
    bool top = topOwner && element->getOwner() == topOwner;
    // Of three elements the lowest gets 3, or 100003 if it belongs to topOwner.
    element->setZOrder(++z + (top ? kPriorityMask : 0) + (element->ingoreZ ? 10000 : 0));
  }
}

}  // namespace zaro
