// The hero screen: one hero with its painting, its figure and its stars, and in three tabs what it wears, what it can
// and what it is. Everything that makes a hero stronger starts here. Opens with a RoleOpen.
#pragma once
#include <vector>

#include "features/heroes/role_panels.h"
#include "model/role_data.h"
#include "shell/base_ui.h"
#include "widgets/mm_tab_group.h"

namespace zaro {

class EquipListPanel;
class MainSceneRoleBox;
class RoleUIAbountEquipPanel;

class RoleUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  enum Tab { Equipment = 1, Skills, Attributes };

  void showHero(const Ref<ClientHero>& hero);
  void addFigure();
  void addTabs();
  void addArrows();
  void showLeftPanel(int tab);
  void showCard();
  void showPaintingAlone(bool alone);
  void onPaintingOpened() { showPaintingAlone(true); }
  void onPaintingClosed() { showPaintingAlone(false); }
  void swapEquipList();
  void openItem(int item, int slot = 0);
  void openSoulSources();
  void step(int by);
  void refresh();

  void onHeroChange(const HeroChange& change);
  void onBaseChange(const HeroChange& change);
  void onItemChange(const ItemChange&) { refresh(); }
  void onPlayerChange(const FieldChanges&) { refresh(); }
  void floatGains(const std::vector<std::string>& gains);

  std::vector<Ref<ClientHero>> order_;  // as the arrows go through them
  Ref<RoleUICtr> roleCtr;
  int curTabIndex = Equipment;
  // What the hero was like before its last change.
  struct Standing {
    int star = 0, quality = 0, ability = 0;
    std::array<int, 4> spells{};
  } before_;

  Ref<MMNode> page_;            // 1280 x 720 in the middle of the window
  Ref<MMNode> content_, over_;  // all that belongs to one hero: on the page, and what has opened over it
  Ref<MMSTabGroup> tabGroup;
  Weak<MainSceneRoleBox> _roleAvt;
  Ref<RoleUIInfoPanel> roleUIInfoPanel;
  Ref<RoleUpStarPanel> roleUpStarPanel;
  Ref<RoleLeftBasePanel> curLeftPanel;
  Ref<MMNode> cardPlace_;
  Weak<EquipListPanel> equipListPanel;
  Ref<MMSButton> equipListBtn;
  Weak<RoleUIAbountEquipPanel> about_;
  bool listShown_ = false;
};

}  // namespace zaro
