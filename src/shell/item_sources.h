// Where an item comes from: the campaign stages that drop it. A tap on one opens its detail, from where the player
// comes back here.
//
//   auto sources = make<ItemSourceList>(Size{340, 242});
//   sources->showItem(item);
#pragma once
#include "services/data_manager.h"
#include "services/kinds.h"
#include "widgets/mm_label.h"
#include "widgets/mm_list_view.h"

namespace zaro {

class ItemSourceList : public MMNode {
 public:
  void ctor(Size size);
  void showItem(int item, DesType from = DesType::EQUIP);

 private:
  Ref<MMListView> rows_;
  Ref<MMLabel> none_;
};

// One line of it, for lists that show more than that; `from` is where the stage's detail leads back to.
Ref<Node> createSourceRow(const DataManager::ItemPath& path, int index, float width, DesType from);

}  // namespace zaro
