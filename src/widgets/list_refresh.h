// New items for a list that somebody looks at: he stays at the same place, and what is in view is there at once.
#pragma once
#include "widgets/mm_list_view.h"

namespace zaro {

template <class Items, class Maker>
void refreshList(MMListView& list, Items items, Maker make) {
  float below = list.inner().height() + list.inner().y();
  list.reloadByData(std::move(items), std::move(make));
  list.setOffset({0, below - list.inner().height()});
  float row = std::max(list.getCellSize().height, 1.f);
  int first = int((list.inner().height() + list.inner().y() - list.height()) / row);
  for (int i = 0; i <= int(list.height() / row) + 1; ++i) list.needCell(first + i);
}

}  // namespace zaro
