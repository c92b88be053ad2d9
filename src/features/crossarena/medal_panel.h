// The player's medal with the stars towards the next one, and what each medal brings once.
#pragma once
#include "engine/scroll_view.h"
#include "features/crossarena/cross_arena.h"
#include "qx/mm_node.h"
#include "widgets/drop.h"
#include "widgets/gui_creator.h"

namespace zaro {

class KFArenaTopPanel : public MMNode {
 public:
  static constexpr Size kSize{330, 260};
  void ctor();
  void refreshStart(const Medal& medal);
  const Medal& medal() const { return medal_; }
  void playStar(const Medal& before, const Medal& now);  // a fight has won one

 private:
  static int needed(int level);  // stars that complete a level; 0 when the tables don't know it
  void drawStars(const Medal& medal, int count);
  void refreshLevel(int level);

  Medal medal_;  // on show
  Ref<Sprite> xz_;
  Ref<MMLabel> levelLable_;
  std::vector<Ref<Sprite>> starTab_;
};

// A page for each medal; the arrows beside them turn them.
class KFArenaXZPage : public MMNode {
 public:
  static constexpr Size kPage{429, 196}, kSize{kPage.width + 130, kPage.height};
  void ctor();
  void refreshPage(int medalLevel, uint32_t taken);  // turned to the first one that waits, or to the player's medal
  void update(int medalLevel, uint32_t taken);
  int getRewardNum() const;  // that can be taken now

 private:
  struct Page {
    int level = 0, dropId = 0;
    Ref<MMSButton> wood{};
    Ref<MMLabel> state{};
    Ref<MMDropGroup> drops{};
    Ref<Node> cell{};
  };
  bool isReady(const Page& page) const { return page.level <= medalLevel_ && !(taken_ >> (page.level - 1) & 1); }
  void refresh(Page& page);
  void take(Page& page);
  void onTurned(int page);

  std::vector<Page> pages_;
  Ref<PageView> view_;
  Ref<MMSButton> former_, later_;  // the arrows: grey at the ends
  int medalLevel_ = 1;
  uint32_t taken_ = 0;  // a bit for each level
};

}  // namespace zaro
