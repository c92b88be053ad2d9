// What an item gives to who wears it, a line for each attribute; and all that can be said of an item.
//
//   auto attributes = make<ItemAttributes>(Size{342, 280});
//   attributes->showItem(g_dataManager->getItemData(item));
#pragma once
#include "model/attr_manager.h"
#include "qx/mm_node.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

// "力量 +120". 30 high, as wide as its text; its position is its lower left corner.
class RoleUIEquipItemAttrAddRender : public MMNode {
 public:
  void ctor(const AttrLine& line, float fontSize = 24);
};

class ItemAttributes : public MMScrollPanel {
 public:
  void ctor(Size size, float x = 0, float y = 0);
  void showItem(const Row& item);
};

// The item's own words, then what it gives or what else there is to know. Equipment has two texts: `equipmentText` is
// the column of the one to take.
void addItemText(MMScrollPanel& box, const Row& item, const char* equipmentText);

}  // namespace zaro
