#include "features/angeltrial/floor_panel.h"

#include "services/language_manager.h"
#include "widgets/gui_creator.h"
#include "widgets/masks.h"

namespace zaro {

void FloorPanel::ctor(const char* title, std::function<void()> tappedBeside) {
  addChild(make<GameMaskPanel>(std::move(tappedBeside)), -2);
  title_ = add_img(g_load_ui + "angelTrain_buy_buff_panel_titleBg.png", "", 0, 302, this);
  title_->addChild(
      createMMLabel(getTxt(title), 34, {title_->width() / 2, title_->height() / 2}, {.color = C3_YELLOW_GOLD}));
}

}  // namespace zaro
