// The player's own mines, in a panel that slides in from the left edge of a war's map; with the records of who attacked
// them, and the war's help.
#pragma once
#include "features/guildwar/war_data.h"
#include "services/layer_manager.h"
#include "widgets/mm_button.h"

namespace zaro {

class MMLabel;
class MMListView;

// Show this island on the map.
inline constexpr Event<int> SOCIATYBATTLE_MYISLANDINFO_SHOWISLAND{"SOCIATYBATTLE_MYISLANDINFO_SHOWISLAND"};
// Show it and go in: the player may gather there.
inline constexpr Event<int> show_open_mine{"show_open_mine"};

class SociatyBattleMyIslandPanel : public MMNode {
 public:
  void ctor(War war);
  void show(const Owner& scene);  // closed, at the window's left edge
  void onTogglePanel();
  bool close();    // false when it isn't open
  void refresh();  // asks what the player holds now
  void showHelp();
  bool showsRecords() const { return records_ && records_->isShown(); }
  bool touchHits(Vec2 world) const override {
    return MMNode::touchHits(world) || MMNode::touchHits(world - Vec2{behind_, 0});
  }

 protected:
  void visit(Renderer& renderer, const DrawState& parent) override;

 private:
  using Rows = std::vector<std::function<Ref<Node>()>>;
  void updateList(const proto::WarOwnMinesRes& reply);
  void updateList2(const proto::WarOwnMinesRes2& reply);
  void showRows(const Rows& rows);
  void showRecords();
  void updateRedPoints();
  void onNewPrize(const proto::WarPrizeNtf& news);
  void onAttacked(const proto::WarAttackedNtf& news);

  War war_ = War::First;
  Ref<MMListView> list_;
  Ref<MMSButton> btnToggle, btnShowRecord;
  Ref<MMLabel> awardTime;
  Weak<Node> records_;
  bool toggleOn = false, newRecords_ = false;
  float behind_ = 0;  // its picture, which slides; the panel is there at once, so no button passes under a finger
};

}  // namespace zaro
