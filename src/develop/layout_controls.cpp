#include "develop/layout_controls.h"

namespace zaro {

constexpr int kMostAtOnce = 150;  // a longer table comes cell by cell

Ref<TextField> addEditboxToNode(Node* sprite, const Label* label) {
  auto* ground = dynamic_cast<Scale9Sprite*>(sprite);
  if (!ground || !ground->parent()) return nullptr;
  Ref<Node> parent(ground->parent()), picture(ground);
  auto field = make<TextField>(ground->contentSize(), label ? label->fontSize() : 24.f);
  field->setAnchor(ground->anchor());
  field->setPosition(ground->position());
  field->setName(ground->name());
  ground->removeFromParent();
  ground->setAnchor(0, 0);
  ground->setPosition(0, 0);
  ground->setName("");
  field->addChild(picture, -1);
  if (label) {
    field->setPlaceholder(label->text());
    field->label().setColor(label->color());
  }
  parent->addChild(field);
  return field;
}

MMListView* CCBTableView::createCCBTableView(Size size) {
  if (list_) list_->removeFromParent();
  setContentSize(size);
  list_ = createListView(0, 0, size.width, size.height);
  addChild(list_);
  reloadData();
  return list_.get();
}

void CCBTableView::reloadData() {
  if (!list_) return;
  list_->setCellSize(cellSize_);
  int count = numberOfCells_ ? numberOfCells_() : 0;
  auto make = [this](int index) -> Ref<Node> {
    Ref<Node> cell = cellAtIndex_ ? cellAtIndex_(index) : nullptr;
    if (cell) listen(*cell, index);
    return cell;
  };
  list_->load(count, make, count > kMostAtOnce);
}

void CCBTableView::listen(Node& cell, int index) {
  if (!cellTouched_ && !highlight_) return;
  cell.setTouchHandler([this, index, &cell](TouchPhase phase, Vec2 world) {
    if (phase != TouchPhase::Moved && highlight_) highlight_(index, phase == TouchPhase::Began);
    if (phase == TouchPhase::Ended && cell.touchHits(world) && cellTouched_) cellTouched_(index);
    return true;
  });
}

}  // namespace zaro
