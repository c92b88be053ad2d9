/*
 * Moves the rows of a list with short animations. A change first alters slots_, then either
 * layout() puts the rows in place at once or closeUp() lets them glide there. Removing and
 * replacing wait until slideAway() has moved the old row out, and touch slots_ after that.
 */
#include "widgets/mm_task_list_view.h"

#include <algorithm>

#include "engine/action.h"

namespace zaro {

int MMTaskListView::indexOf(const Node& cell) const {
  auto slot = std::ranges::find(slots_, &cell, [](auto& slot) { return slot.cell.get(); });
  return slot == slots_.end() ? -1 : int(slot - slots_.begin());
}

// The rows glide from where they are to where they belong.
void MMTaskListView::closeUp(float seconds) {
  std::vector<float> before;
  const float tall = inner().height();
  for (auto& slot : slots_) before.push_back(slot.cell ? slot.cell->y() : 0);
  layout();
  for (size_t i = 0; i < slots_.size(); ++i) {
    Node* cell = slots_[i].cell.get();
    // Places count from the content's lower end, so the change in height is added: a row at 300 in
    // a content of 500 starts from 200 when that shrinks to 400, still 200 below the top.
    float from = before[i] + inner().height() - tall;
    if (!cell || from == cell->y()) continue;
    Vec2 place = cell->position();
    cell->setY(from);
    cell->runAction(act::moveTo(seconds, place));
  }
}

void MMTaskListView::slideAway(int index, std::function<void(Node&)> done) {
  Node* cell = this->cell(index);
  if (!cell) return;
  cell->runAction(act::sequence({act::moveBy(0.5f, {-cell->width(), 0}), act::call([cell, done = std::move(done)] {
                                   // Keeps the cell alive while done takes it out of the list and
                                   // its parent.
                                   Ref<Node> last(cell);
                                   done(*cell);
                                 })}));
}

void MMTaskListView::removeCellByIndex(int index, std::function<void()> done) {
  slideAway(index, [this, done = std::move(done)](Node& cell) {
    // Looked up only now, since other rows may have come or gone during the slide.
    slots_.erase(slots_.begin() + indexOf(cell));
    cell.removeFromParent();
    closeUp(0.5f);
    if (done) inner().performWithDelay(done, 0.5f);  // unless other rows come meanwhile
  });
}

void MMTaskListView::insertCell(const Ref<Node>& cell, int index) {
  appendCell(cell);
  changeCellPos(count() - 1, index);
}

void MMTaskListView::replaceCellByIndex(int index, std::function<Ref<Node>()> make) {
  slideAway(index, [this, make = std::move(make)](Node& cell) {
    Slot& slot = slots_[size_t(indexOf(cell))];
    cell.removeFromParent();
    slot.cell = make();
    if (slot.cell) inner().addChild(slot.cell);
    layout();
  });
}

void MMTaskListView::reorder(int from, int to) {
  // Rotating keeps the order of the others: A B C D from 0 to 2 gives B C A D, from 2 to 0 gives C
  // A B D.
  auto row = slots_.begin() + from, place = slots_.begin() + to;
  if (from < to) std::rotate(row, row + 1, place + 1);
  else std::rotate(place, row, row + 1);
}

void MMTaskListView::changeCellPos(int from, int to) {
  reorder(from, to);
  layout();
}

void MMTaskListView::changeCellPos2(int from, int to) {
  reorder(from, to);
  closeUp(1);
}

}  // namespace zaro
