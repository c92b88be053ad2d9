// What a layout file can't name by itself: text fields in the place of pictures, and tables that ask for their cells.
#pragma once
#include <functional>
#include <string>

#include "develop/layout_layer.h"
#include "widgets/gui_creator.h"

namespace zaro {

// Puts a text field in the place of a stretching picture, which becomes its ground. A label gives placeholder, size and
// colour. Null, and nothing changes, when the node is no such picture.
Ref<TextField> addEditboxToNode(Node* sprite, const Label* label = nullptr);

// The same in a node of its own, which tells what becomes of the field.
class CCBEditbox : public MMNode {
 public:
  using Handler = std::function<void()>;
  TextField* createWithScale9Sprite(Node* sprite, const Label* label = nullptr);
  void setOnAcquireFocusHandler(Handler handler) { focused_ = std::move(handler); }
  void setOnLoseFocusHandler(Handler handler) { left_ = std::move(handler); }
  void setOnTextChangedHandler(Handler handler) { changed_ = std::move(handler); }
  void setOnReturnKeyHandler(Handler handler) { returned_ = std::move(handler); }

 private:
  Handler focused_, left_, changed_, returned_;
};

// What a table asks for and tells, cell by cell. Without handlers it has no cells.
class CCBTableEventHandler : public MMNode {
 public:
  using Handler = std::function<void(int index)>;
  void setCellSize(Size size) { cellSize_ = size; }
  void setNumberOfCellHandler(std::function<int()> handler) { numberOfCells_ = std::move(handler); }
  void setCellAtIndexHandler(std::function<Ref<Node>(int index)> handler) { cellAtIndex_ = std::move(handler); }
  void setCellTouchedHandler(Handler handler) { cellTouched_ = std::move(handler); }
  void setCellTouchBeginHandler(std::function<bool(int index)> handler) {
    touchBegin_ = std::move(handler);
  }                                                                                 // claims it
  void setCellTouchEndHandler(Handler handler) { touchEnd_ = std::move(handler); }  // wherever the finger is by then
  void setCellHighlightHandler(std::function<void(int index, bool on)> handler) { highlight_ = std::move(handler); }
  void setCellRecycleHandler(std::function<void(Node& cell)> handler) { recycle_ = std::move(handler); }  // it goes now

  void fill(MMListView& list);

 private:
  void listen(Node& cell, int index);

  Size cellSize_{320, 30};
  std::function<int()> numberOfCells_;
  std::function<Ref<Node>(int)> cellAtIndex_;
  std::function<bool(int)> touchBegin_;
  Handler cellTouched_, touchEnd_;
  std::function<void(int, bool)> highlight_;
  std::function<void(Node&)> recycle_;
};

// Asks for its cells one by one, whenever reloadData is called.
class CCBTableView : public CCBTableEventHandler {
 public:
  MMListView* createCCBTableView(Size size);
  void reloadData() {
    if (list_) fill(*list_);
  }

 private:
  Ref<MMListView> list_;
};

// Cells that are layouts of their own, with the layers' hooks.
using CCBTableViewCellEx = CCSNormalLayerBase;
using CCBTableViewCellQX = CCSNormalLayerBase;

}  // namespace zaro
