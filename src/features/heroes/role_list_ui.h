// All heroes of the game: those who can be summoned now, the player's own, and those whose soul stones are still
// missing. A tap opens an own hero, summons one, or tells where its stones are found. Tabs show one vocation.
#pragma once
#include <deque>
#include <vector>

#include "model/hero_order.h"
#include "shell/base_ui.h"
#include "widgets/mm_scroll_panel.h"

namespace zaro {

class RoleListRoleRender;

class RoleListUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onEnter() override;
  void update(float seconds) override;

 private:
  struct Line {
    std::vector<int> heroes;  // two; none is the line between the blocks
  };
  void addTabs();
  void updateTypeShow(int vocation);
  void addLine(const Line& line);
  void addGuidePoints();
  void openRoleUI(int entry);
  void onNewHero(const Ref<ClientHero>& hero);
  void onHeroChange(const HeroChange&) { refreshAll(); }
  void onItemChange(const ItemChange&) { refreshAll(); }
  void refreshAll();

  // In the order of the opening: who is there or can be called at once, and who can't.
  std::vector<int> ownAry, otherAry;
  std::deque<Line> waiting_;  // not made yet
  std::vector<Weak<RoleListRoleRender>> cells_;
  bool guided_ = false;
  size_t stale_ = 0;  // cells from here on show what was
  Ref<MMScrollPanel> grid_;
};

}  // namespace zaro
