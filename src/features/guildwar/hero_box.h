// A bottle found on the map gives one hero or angel new strength for further fights. The most tired come first.
#pragma once
#include "features/guildwar/war_ways.h"
#include "features/lineup/line_coin.h"
#include "shell/base_ui.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

class HeroBoxWindow : public BaseUI {
 public:
  void ctor(const OpenArgs& data);  // a HeroBoxOpen

 private:
  void updateViewWithType(UnitKind kind);
  void drink(const Ref<LineUnit>& unit, UnitKind kind, LineCoin& coin);

  HeroBoxOpen open_;
  Ref<MMListView> listView;
  Ref<MMSTabGroup> tabs_;
};

}  // namespace zaro
