// Tells that the player has reached a new level: what grew, and which features it opens.
#pragma once

#include "engine/label.h"
#include "proto/player.pb.h"
#include "qx/mm_node.h"
#include "tables/row.h"

namespace zaro {

// The panel has gone: the next new level can be shown.
inline constexpr Event<> Player_Upgrade_Event{"Player_Upgrade_Event"};

class MMPlayerUpgradePanel : public MMNode {
 public:
  static Ref<MMPlayerUpgradePanel> show(const proto::LevelUpNtf& record);
  void ctor(const proto::LevelUpNtf& record);

 protected:
  void onExit() override;

 private:
  void addChange(const char* titleKey, int before, int now);
  void addFeature(const char* titleKey, Label& names);
  Vec2 nextRow();
  void close();

  Ref<MMNode> panel_;
  bool closing_ = false;
  float top_ = 0;
  int rows_ = 0;
};

}  // namespace zaro
