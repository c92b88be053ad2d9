// The choice between the arenas.
#pragma once
#include "shell/base_ui.h"
#include "widgets/mode_carousel.h"

namespace zaro {

class ArenaTypeSelectUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void show() override;  // back from an arena

 protected:
  void onEnter() override;

 private:
  void showNews();  // reports and rewards that wait

  Ref<TryTypeSelectBasePanel> panel_;
};

}  // namespace zaro
