/*
 * Turns stretching pictures into text fields and fills list views through handlers. A control
 * takes the place of the node it is made from, and the handlers are looked up when an event or a
 * reload comes, so they can be set or changed until then.
 */
#include "develop/layout_controls.h"

namespace zaro {

constexpr int kMostAtOnce = 150;  // a longer table comes cell by cell

Ref<TextField> addEditboxToNode(Node* sprite, const Label* label) {
  auto* ground = dynamic_cast<Scale9Sprite*>(sprite);
  if (!ground || !ground->parent()) return nullptr;
  // Held here because removeFromParent() could otherwise drop the last reference to the picture.
  Ref<Node> parent(ground->parent()), picture(ground);
  auto field = make<TextField>(ground->contentSize(), label ? label->fontSize() : 24.f);
  field->setAnchor(ground->anchor());
  field->setPosition(ground->position());
  field->setName(ground->name());
  ground->removeFromParent();
  ground->setAnchor(0, 0);
  ground->setPosition(0, 0);
  // The field bears the name now; a search by name must not find the picture.
  ground->setName("");
  field->addChild(picture, -1);
  if (label) {
    field->setPlaceholder(label->text());
    field->label().setColor(label->color());
  }
  parent->addChild(field);
  return field;
}

TextField* CCBEditbox::createWithScale9Sprite(Node* sprite, const Label* label) {
  // Taken before the swap, since afterwards the picture's parent is the field.
  Ref<Node> place(sprite ? sprite->parent() : nullptr);
  auto field = addEditboxToNode(sprite, label);
  if (!field) return nullptr;
  field->removeFromParent();
  addChild(field);
  place->addChild(Ref<Node>(this));
  field->onEvent([this](TextField::Event event) {
    Handler* handlers[] = {&focused_, &left_, &changed_, &changed_, &returned_};
    if (auto handler = *handlers[int(event)]) handler();
  });
  return field.get();
}

void CCBTableEventHandler::fill(MMListView& list) {
  // Old cells are recycled first, while the list still has them.
  for (int i = 0; recycle_ && i < list.count(); ++i)
    if (Node* cell = list.cell(i)) recycle_(*cell);
  list.setCellSize(cellSize_);
  int count = numberOfCells_ ? numberOfCells_() : 0;
  auto make = [this](int index) -> Ref<Node> {
    Ref<Node> cell = cellAtIndex_ ? cellAtIndex_(index) : nullptr;
    if (cell) listen(*cell, index);
    return cell;
  };
  list.load(count, make, count > kMostAtOnce);
}

void CCBTableEventHandler::listen(Node& cell, int index) {
  if (!cellTouched_ && !touchBegin_ && !touchEnd_ && !highlight_) return;
  // A refused beginning ends the touch before any highlight. Otherwise the end comes as highlight
  // off, touchEnd_, then cellTouched_ if the finger is still on the cell.
  cell.setTouchHandler([this, index, &cell](TouchPhase phase, Vec2 world) {
    if (phase == TouchPhase::Moved) return true;
    if (phase == TouchPhase::Began && touchBegin_ && !touchBegin_(index)) return false;
    if (highlight_) highlight_(index, phase == TouchPhase::Began);
    if (phase != TouchPhase::Began && touchEnd_) touchEnd_(index);
    if (phase == TouchPhase::Ended && cell.touchHits(world) && cellTouched_) cellTouched_(index);
    return true;
  });
}

MMListView* CCBTableView::createCCBTableView(Size size) {
  if (list_) list_->removeFromParent();
  setContentSize(size);
  list_ = createListView(0, 0, size.width, size.height);
  addChild(list_);
  reloadData();
  return list_.get();
}

}  // namespace zaro
