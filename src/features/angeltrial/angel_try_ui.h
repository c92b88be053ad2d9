// The angel trial: the tower with its climber, and over it what the player holds and the panels of the floors' events.
#pragma once
#include <optional>

#include "features/angeltrial/battle_select_panel.h"
#include "features/angeltrial/owned_buffs.h"
#include "features/angeltrial/tower_panel.h"
#include "model/fight_end.h"
#include "model/role_data.h"
#include "shell/base_ui.h"

namespace zaro {

struct AngelTryOpen {
  std::optional<FightEnd> fight;  // the player comes back from it
  bool showRank = false;
};

class AngelTryUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onBackHandler() override;

 private:
  void comeBack(const FightEnd& end);
  void buildBar();
  void refreshBar();
  void onPlayer(const FieldChanges&) { refreshBar(); }

  // The event opens when the climber has arrived and the server has told, whichever comes last.
  void setOut(const Row& floor);
  void askForEvent();
  void arrive();
  void meet();
  void openTreasure(const proto::TriggerAngeltrialsEventRes& event);
  void openBattle(const proto::TriggerAngeltrialsEventRes& event);
  void openShop(const proto::TriggerAngeltrialsEventRes& event);
  void onRefused(int status);
  void finishFloor(int newLevel);
  void showPanel(const Ref<MMNode>& panel, std::function<void()> back);
  void closePanel();

  void openLine(const TrialChoice& choice, MMSButton& button);
  void openRank();
  void showRank(const proto::AngeltrialsRankRes& reply);

  Ref<AngelTrainTowerPanel> tower_;
  Ref<AngelTrainWishShowPanel> buffs_;
  Ref<MMLabel> points_;
  std::vector<Ref<ResIconNum>> assets_;
  Ref<Node> doubleTip_;
  Row floor_;  // whose event the climber goes to
  bool arrived_ = false;
  std::optional<proto::TriggerAngeltrialsEventRes> event_;
  Ref<MMNode> panel_;
  std::function<void()> panelBack_;
};

}  // namespace zaro
