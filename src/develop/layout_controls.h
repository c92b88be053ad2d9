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

// Asks for its cells one by one, whenever reloadData is called.
class CCBTableView : public MMNode {
 public:
  void setCellSize(Size size) { cellSize_ = size; }
  void setNumberOfCellHandler(std::function<int()> handler) { numberOfCells_ = std::move(handler); }
  void setCellAtIndexHandler(std::function<Ref<Node>(int index)> handler) { cellAtIndex_ = std::move(handler); }
  void setCellTouchedHandler(std::function<void(int index)> handler) { cellTouched_ = std::move(handler); }
  void setCellHighlightHandler(std::function<void(int index, bool on)> handler) { highlight_ = std::move(handler); }

  MMListView* createCCBTableView(Size size);
  void reloadData();

 private:
  void listen(Node& cell, int index);

  Size cellSize_{320, 30};
  std::function<int()> numberOfCells_;
  std::function<Ref<Node>(int)> cellAtIndex_;
  std::function<void(int)> cellTouched_;
  std::function<void(int, bool)> highlight_;
  Ref<MMListView> list_;
};

// A cell that is a layout of its own.
using CCBTableViewCellEx = CCSNormalLayerBase;

}  // namespace zaro
