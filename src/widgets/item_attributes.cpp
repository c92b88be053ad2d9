/*
 * Turns the attribute lines that g_attrManager yields for an item into scrolling text, as pairs of
 * name and value in ItemAttributes or as plain wrapped labels in addItemText.
 */
#include "widgets/item_attributes.h"

#include "tables/row.h"
#include "tables/row_kinds.h"
#include "widgets/gui_creator.h"

namespace zaro {

void RoleUIEquipItemAttrAddRender::ctor(const AttrLine& line, float fontSize) {
  constexpr float height = 30;
  auto name = createMMLabel(line.name, fontSize, {0, height / 2}, {.anchor = {0, 0.5f}, .color = C3_WHITE1});
  auto value = createMMLabel("+" + line.value, fontSize, {name->width() + 10, height / 2},
                             {.anchor = {0, 0.5f}, .color = C3_GREEN});
  addChild(name);
  addChild(value);
  // The width follows from the measured labels: a name 48 wide puts the value at 58, and a value
  // 60 wide makes the node 118 wide.
  setContentSize({value->x() + value->width(), height});
}

void ItemAttributes::ctor(Size size, float x, float y) { MMScrollPanel::ctor(x, y, size.width, size.height); }

void ItemAttributes::showItem(const Row& item) {
  // Without this the lines of the item shown before would stay above the new ones.
  clearListHdr();
  for (auto& line : g_attrManager->getItemAttributes(item)) addScrollNode(make<RoleUIEquipItemAttrAddRender>(line), 8);
}

void addItemText(MMScrollPanel& box, const Row& item, const char* equipmentText) {
  auto add = [&](const std::string& line, Color color) {
    // A text of "0" counts as no text, like an empty one, and adds no line.
    if (!line.empty() && line != "0") {
      box.addScrollNode(
          createMMLabel(line, 22, {}, {.dimensions = {box.width() - 2, 0}, .anchor = {0, 0}, .color = color}), 5);
    }
  };
  bool isWorn = item.integer("tag") == ItemTag::Equipment;
  add(item.text(isWorn ? equipmentText : "description0"), C3_WHITE2);
  if (!isWorn) return add(item.text("description1"), C3_GREEN);
  for (auto& line : g_attrManager->getItemAttributes(item)) add(line, C3_GREEN);
}

}  // namespace zaro
