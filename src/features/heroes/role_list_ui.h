// All heroes of the game: those who can be summoned now, the player's own, and those whose soul stones are still
// missing. A tap opens an own hero, summons one, or tells where its stones are found. Tabs show one vocation.
#pragma once
#include <map>
#include <vector>

#include "model/hero_order.h"
#include "shell/base_ui.h"
#include "widgets/mm_list_view.h"

namespace zaro {

class RoleListRoleRender;

class RoleListUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void show() override;

 protected:
  void onEnter() override;

 private:
  void updateTypeShow(int vocation);
  static void popIn(Node& cell, size_t number);
  RoleListRoleRender* cellOf(int entry) const;
  void addGuidePoints();
  int whoToDress(int places) const;
  void openRoleUI(int entry);
  void onNewHero(const Ref<ClientHero>&) { refresh(); }
  void onHeroChange(const HeroChange&) { refresh(); }
  void onItemChange(const ItemChange&) { refresh(); }
  void refresh();

  // In the order of the opening: who is there or can be called at once, and who can't.
  std::vector<int> ownAry, otherAry;
  std::map<int, Ref<Node>> cells_;  // by hero; once made, for every tab
  Ref<MMListView> list_;
};

}  // namespace zaro
