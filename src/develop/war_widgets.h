// Widgets of the guild wars that no screen of the game shows, on a screen of their own.
#pragma once
#include "battle/hud/battle_end_layer.h"
#include "features/guildwar/war_data.h"
#include "shell/base_ui.h"

namespace zaro {

// The player's mines of the first war below each other. On its map a tap leads to their islands.
class RobMineLeftPanel : public MMNode {
 public:
  static constexpr Size kSize{230, 480};
  void ctor();
};

// The mines of an island to swipe through, six on a page.
class RobMinePage : public MMNode {
 public:
  static constexpr Size kSize{600, 300};
  void ctor(const Row& island, int mines);
};

// A guild that meets the boss; `kind` (1 to 3) chooses its pictures. It grows under the finger.
class SociatyBattleBossGuildItem : public MMNode {
 public:
  void ctor(int kind, std::function<void()> click);
  MMLabel& openLabel() { return *openLabel_; }

 private:
  Ref<MMLabel> openLabel_;
};

// The result of a fight that nobody has watched: who fought stands there with the experience that he has.
class GuildBattleResResultPanel : public BattleEndLayer {
 public:
  void ctor(bool won, const std::vector<int>& heroes, int angel, const DropList& drops);
};

class WarWidgetsUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
};

}  // namespace zaro
