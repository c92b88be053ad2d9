// The arena: the player's own standing, four opponents to attack, and the ways to defence, shop, ranking, reports and
// score rewards. Opens with an ArenaOpen.
#pragma once
#include "features/arena/arena_data.h"
#include "shell/base_ui.h"
#include "widgets/arena/ability_num.h"
#include "widgets/arena/limit_panels.h"
#include "widgets/arena/other_player_panel.h"
#include "widgets/dialog.h"
#include "widgets/game_ui_tools.h"
#include "widgets/guide_points.h"

namespace zaro {

class ArenaUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void show() override;   // a screen above it has closed
  void close() override;

 protected:
  void onEnter() override;

 private:
  enum Menu { Defence = 1, Shop, Ranking, Reports, Rewards };
  void buildInfo();
  void buildMenu();
  void menuSelect(int index);
  void onGuide(const GuideClick& click);
  void onPlayerChange(const FieldChanges&) { refreshInfo(); }
  void onRank(const proto::ChangeNotification&) { refreshInfo(); }

  void openPanel(const Ref<MMDialog>& panel);
  void refreshAll();
  void refreshInfo();  // rank, power, attacks left, coins, the mark on the rewards
  void refreshRecieveHdr();  // other opponents have come
  void attack(int index);
  void battleOverHdr();
  void buyAttacks(MMSButton& button);
  void clearCooldown(MMSButton& button);
  void refreshEnemies(MMSButton& button);
  void showRanking();
  void showReports();

  ArenaOpen open_;
  Ref<Node> mainSp_;
  Ref<MMLabel> rank_;
  Ref<AbilityNum> ability_;
  Ref<CostNode> coins_;
  Ref<ChallengeTimesPanel> times_;
  Ref<CdPanel> cdPanel_;
  Ref<OtherPlayerPanel> otherPlayerPanel_;
  std::array<Ref<MMSBtnWithNum>, 5> menu_;
};

}  // namespace zaro
