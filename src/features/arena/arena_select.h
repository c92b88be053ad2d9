// The choice between the arenas.
#pragma once
#include "shell/base_ui.h"
#include "widgets/mode_carousel.h"

namespace zaro {

namespace proto {
class ChangeNotification;
}

class ArenaTypeSelectUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onEnter() override;

 private:
  void showNews();  // reports and rewards that wait
  void onNews(const proto::ChangeNotification&) { showNews(); }

  Ref<TryTypeSelectBasePanel> panel_;
};

}  // namespace zaro
