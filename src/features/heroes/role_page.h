// What the hero screen shows of one hero; the next one gets a page of his own.
#pragma once
#include "features/heroes/role_panels.h"
#include "model/role_data.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

class EquipListPanel;
class MMCardGroup;
class MainSceneRoleBox;
class RoleUIAbountEquipPanel;

class RolePage : public MMNode {
 public:
  static constexpr Size kSize{1280, 720};
  enum Tab { Equipment = 1, Skills, Attributes };
  struct View {  // what the player looks at, from hero to hero
    int tab = Equipment;
    bool list = false;
  };
  // The arrows to the heroes before and behind him stay the same ones, so that quick taps lead on and on.
  void ctor(const Ref<ClientHero>& hero, View view, const Ref<Node>& arrows);
  const ClientHero& hero() const { return roleCtr->hero(); }
  View view() const { return {curTabIndex, listShown_}; }

 private:
  void addFigure();
  void addTabs();
  void showLeftPanel(int tab);
  void showCard();
  void showPaintingAlone(bool alone);
  void onPaintingOpened() { showPaintingAlone(true); }
  void onPaintingClosed() { showPaintingAlone(false); }
  void swapEquipList(bool atOnce = false);
  void openItem(int item, int slot = 0);
  void openSoulSources();
  void refresh();

  void onHeroChange(const HeroChange& change);
  void onBaseChange(const HeroChange& change);
  void onItemChange(const ItemChange&) { refresh(); }
  void onPlayerChange(const FieldChanges&) { refresh(); }
  void floatGains(const std::vector<std::string>& gains);

  Ref<RoleUICtr> roleCtr;
  int curTabIndex = Equipment;
  // What the hero was like before its last change.
  struct Standing {
    int star = 0, quality = 0, ability = 0;
    std::array<int, 4> spells{};
  } before_;

  Ref<MMNode> content_, over_;  // what he has and is, and what has opened over it
  Ref<MMSTabGroup> tabGroup;
  Weak<MainSceneRoleBox> _roleAvt;
  Ref<RoleUIInfoPanel> roleUIInfoPanel;
  Ref<RoleUpStarPanel> roleUpStarPanel;
  Ref<RoleLeftBasePanel> curLeftPanel;
  Ref<MMNode> cardPlace_;
  Weak<MMCardGroup> card_;
  Weak<EquipListPanel> equipListPanel;
  Ref<MMSButton> equipListBtn;
  Weak<RoleUIAbountEquipPanel> about_;
  bool listShown_ = false;
};

}  // namespace zaro
