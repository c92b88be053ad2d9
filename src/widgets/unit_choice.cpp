/*
 * Lays out the window for choosing a unit and the cells of its list. A derived window calls
 * addList and fills it with UnitCells, whose fixed size the list's columns rely on.
 */
#include "widgets/unit_choice.h"

#include "base/text.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

void UnitChoice::ctor(const std::string& title) { MMDialog::ctor({960, 640}, title); }

Ref<MMListView> UnitChoice::addList() {
  // Two cells of 440 and 8 to spare make 888, which fits the window's 960 from 36 on.
  auto list = createListView(36, 28, 2 * UnitCell::kSize.width + 8, height() - 116);
  list->setCellSize(UnitCell::kSize);
  list->setRowNum(2);
  addChild(list);
  return list;
}

void UnitCell::ctor(const Ref<Node>& portrait, const std::string& badge, const std::string& name, Color color,
                    int level, const std::string& buttonName) {
  setContentSize(kSize);
  // Added first, so that portrait and texts lie on top of it.
  button_ = createButton(g_load_ui + "zaro_rolePanelUI/HeroListPanelBg1.png", "", {kSize.width / 2, kSize.height / 2},
                         buttonName);
  button_->setMargins({30, 30, 30, 30});
  button_->setContentSize({kSize.width - 8, kSize.height - 8});
  button_->setPressScale(1.01f);
  addChild(button_);
  portrait->setPosition(84, kSize.height / 2);
  addChild(portrait);
  add_img(badge, "", kMore.x + 17, 124, this)->setScale(0.55f);
  add_txt(26, name, kMore.x + 42, 124, this, {.anchor = {0, 0.5f}, .color = color, .maxWidth = 210});
  auto caption = add_txt(22, getTxt("m00313"), kMore.x, 86, this, {.anchor = {0, 0.5f}, .color = C3_WHITE2});
  // Starts where the caption ends, whatever its length in the current language.
  add_txt(22, toText(level), kMore.x + caption->width() + 10, 86, this, {.anchor = {0, 0.5f}});
}

}  // namespace zaro
