// The guild's mercenaries, one of whom the player hires for a line-up. Opens with MercenaryPickerOpen.
#pragma once
#include "proto/guild.pb.h"
#include "shell/base_ui.h"
#include "shell/open/mercenary_picker_open.h"

namespace zaro {

class SociatyRentLineRenderBox : public MMWidget {
 public:
  static constexpr Size kSize{300, 196};
  void ctor(const proto::Mercenary& hero, int index, std::function<void()> selected);
  void setSelected(bool selected);

 private:
  Ref<Node> frame_;
};

class SociatyRentLineUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void showHeroes(const proto::MercenariesRes& reply);
  void confirm();

  std::vector<proto::Mercenary> heroes_;
  int selected_ = -1;
  Ref<MMListView> list_;
};

}  // namespace zaro
