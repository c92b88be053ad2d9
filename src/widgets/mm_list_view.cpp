/*
 * Places cells in a grid inside a scrolling node and makes them when they are due. load gives
 * every item an empty slot, then either makes all the cells or starts an action that makes one a
 * frame. needCell is the way from the maker to a cell, and its mark keeps an item from being made
 * twice. layout sizes the inner node and then places the existing cells, as place counts down from
 * that height.
 */
#include "widgets/mm_list_view.h"

#include <algorithm>

#include "engine/action.h"

namespace zaro {

static constexpr float kTopGap = 10;
static constexpr ActionTag kMaking;  // makes cells

void MMListView::load(int count, std::function<Ref<Node>(int)> make, bool oneByOne) {
  removeAllCell();
  make_ = std::move(make);
  for (int i = 0; i < count; ++i) slots_.push_back({i, nullptr});
  if (slots_.empty()) return;
  // layout multiplies by the cell size, so it has to be known before. The first cell is placed too
  // early here, and layout places it again.
  if (mCellSize_.width <= 0) {
    if (Node* first = needCell(0)) mCellSize_ = first->contentSize();
  }
  layout();
  jumpToTop();
  if (oneByOne) {  // an action without an end is called once a frame
    inner().runAction(act::follow(1e9f, [this](float) { makeNext(); }))->setTag(kMaking);
    return;
  }
  // The parameter hides the method, hence `this`.
  for (int i = 0; i < this->count(); ++i) needCell(i);
  // Called through a copy, so that a handler may set another one without destroying itself while
  // it runs.
  if (auto loaded = loaded_) loaded();
}

// A list that scrolls sideways fills its columns from the top down, with mRowNum_ cells in each.
void MMListView::layout() {
  // Rounds up: 7 cells with 3 in a line need 3 lines.
  int lines = (count() + mRowNum_ - 1) / mRowNum_;
  bool sideways = direction() == Direction::Horizontal;
  setInnerSize(sideways ? Size{float(lines) * mCellSize_.width + kTopGap, height()}
                        : Size{width(), float(lines) * mCellSize_.height + kTopGap});
  setBounceEnabled(sideways ? inner().width() > width() : inner().height() > height());
  for (int i = 0; i < count(); ++i) place(i);
}

void MMListView::place(int index) {
  Node* cell = slots_[size_t(index)].cell.get();
  if (!cell) return;
  int line = index / mRowNum_, inLine = index % mRowNum_;
  bool sideways = direction() == Direction::Horizontal;
  float left = sideways ? kTopGap + float(line) * mCellSize_.width : float(inLine) * mCellSize_.width;
  float bottom = sideways ? inner().height() - float(inLine + 1) * mCellSize_.height
                          : inner().height() - kTopGap - float(line + 1) * mCellSize_.height;
  cell->setPosition(left + cell->anchor().x * cell->width(), bottom + cell->anchor().y * cell->height());
}

// Searches the lines in view first, then the whole list from the start; -1 means that all are
// made.
int MMListView::nextToMake() const {
  auto open = [&](int index) { return !slots_[size_t(index)].made; };
  bool sideways = direction() == Direction::Horizontal;
  // At least 1, since a cell size of 0 would divide by zero below.
  float step = std::max(sideways ? mCellSize_.width : mCellSize_.height, 1.f);
  // How much is scrolled out before the window: an inner height of 1010 at y = -310 in a window of
  // 400 hides 300. With cells 100 high in single rows, indexes 3 to 7 come first.
  float hidden = sideways ? -inner().x() : inner().height() + inner().y() - height();
  int first = std::clamp(int(hidden / step), 0, count()) * mRowNum_;
  int last = std::min(count(), int((hidden + (sideways ? width() : height())) / step + 1) * mRowNum_);
  for (int i = first; i < last; ++i)
    if (open(i)) return i;
  for (int i = 0; i < count(); ++i)
    if (open(i)) return i;
  return -1;
}

void MMListView::makeNext() {
  int next = nextToMake();
  if (next >= 0) {
    needCell(next);
    return;
  }
  inner().stopActionByTag(kMaking);
  if (auto loaded = loaded_) loaded();
}

Node* MMListView::needCell(int index) {
  if (index < 0 || index >= count()) return nullptr;
  Slot& slot = slots_[size_t(index)];
  if (slot.made) return slot.cell.get();
  // Marked before the maker runs, so a maker that returns null is not asked again each frame.
  slot.made = true;
  Ref<Node> cell = make_ ? make_(slot.item) : nullptr;
  if (!cell) return nullptr;
  slot.cell = cell;
  inner().addChild(cell);
  place(index);
  if (auto added = added_) added(*cell, index);
  return cell.get();
}

Node* MMListView::cell(int index) const {
  return index >= 0 && index < count() ? slots_[size_t(index)].cell.get() : nullptr;
}

void MMListView::showCell(int index, float seconds) {
  bool sideways = direction() == Direction::Horizontal;
  float window = sideways ? width() : height(), cell = sideways ? mCellSize_.width : mCellSize_.height;
  float room = (sideways ? inner().width() : inner().height()) - window;
  if (index < 0 || index >= count() || room <= 0) return;
  float start = kTopGap + float(index / mRowNum_) * cell;
  // Aims at the cell in the middle of the window: index 10, cells of 100, a window of 400 and an
  // inner height of 2010 give (1010 - 150) / 1610, about 53 percent.
  scrollToPercent((start - (window - cell) / 2) / room * 100, seconds);
}

void MMListView::appendCell(const Ref<Node>& cell) {
  if (!cell) return;
  if (mCellSize_.width <= 0) mCellSize_ = cell->contentSize();
  // Already made and unknown to the maker, so nextToMake passes over it.
  slots_.push_back({-1, cell, true});
  inner().addChild(cell);
  layout();
  if (auto added = added_) added(*cell, count() - 1);
}

void MMListView::removeCell(const std::vector<int>& indexes) {
  std::vector<Ref<Node>> fading;
  size_t before = slots_.size();
  int index = 0;
  // The counter runs over the slots as they were, so all indexes refer to the list before the
  // removal; duplicates do no harm. count() drops at once, while the nodes are still fading.
  std::erase_if(slots_, [&](Slot& slot) {
    bool goes = std::find(indexes.begin(), indexes.end(), index++) != indexes.end();
    if (goes && slot.cell) fading.push_back(slot.cell);
    return goes;
  });
  if (slots_.size() == before) return;
  for (auto& cell : fading) cell->runAction(act::sequence({act::fadeOut(0.3f), act::removeSelf()}));
  // Waits as long as the fade lasts, so that the others do not move over cells still visible.
  inner().runAction(act::sequence({act::delay(0.3f), act::call([this] { layout(); })}));
}

void MMListView::removeAllCell() {
  // Ends the making of cells and any layout still waiting from removeCell.
  inner().stopAllActions();
  stop();
  inner().removeAllChildren();
  slots_.clear();
  layout();
}

}  // namespace zaro
