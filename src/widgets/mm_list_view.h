// A scrolling list: a cell for each item, in rows from the top down.
//
//   auto list = createListView(40, 60, 600, 480);
//   list->setCellSize({600, 120});
//   list->reloadByData(mails, [this](const Mail& mail, int index) { return make<MailCell>(mail); });
//
// Cells are made one a frame, those in view first, so that a long list never holds up the game. Items count from 0.
#pragma once
#include <functional>
#include <vector>

#include "engine/scroll_view.h"

namespace zaro {

class MMListView : public ScrollView {
 public:
  void ctor(Size size = {}) { ScrollView::ctor(size); }

  void setRowNum(int cellsInARow) { mRowNum_ = std::max(cellsInARow, 1); }
  void setCellSize(Size size) { mCellSize_ = size; }  // without one, the first cell's own size counts
  Size getCellSize() const { return mCellSize_; }

  // The list keeps a copy of the items. A maker that returns null leaves its place empty.
  template <class Items, class Maker>
  void reloadByData(Items items, Maker make, bool oneByOne = true) {
    int count = int(std::size(items));
    load(
        count,
        [items = std::move(items), make = std::move(make)](int index) -> Ref<Node> {
          return make(items[index], index);
        },
        oneByOne);
  }
  void load(int count, std::function<Ref<Node>(int index)> make, bool oneByOne = true);

  int count() const { return int(slots_.size()); }
  Node* cell(int index) const;  // null where none was made yet
  Node* needCell(int index);    // makes it now
  template <class T>
  T* cell(int index) const {
    return dynamic_cast<T*>(cell(index));
  }
  void showCell(int index, float seconds = 0);  // scrolls until it is in view

  void appendCell(const Ref<Node>& cell);
  void removeCell(const std::vector<int>& indexes);  // they fade, then the others close up
  void removeAllCell();

  void onLoadComplete(std::function<void()> handler) { loaded_ = std::move(handler); }
  void onAddChildComplete(std::function<void(Node& cell, int index)> handler) { added_ = std::move(handler); }

 protected:
  struct Slot {
    int item;  // what the maker knows it by
    Ref<Node> cell;
    bool made = false;
  };
  void layout();
  std::vector<Slot> slots_;

 private:
  void place(int index);
  void makeNext();
  int nextToMake() const;

  std::function<Ref<Node>(int)> make_;
  std::function<void()> loaded_;
  std::function<void(Node&, int)> added_;
  Size mCellSize_;
  int mRowNum_ = 1;
};

}  // namespace zaro
