// The angel trial: the tower with its climber, and over it what the player holds and the panels of the floors' events.
#pragma once
#include <memory>
#include <optional>

#include "features/angeltrial/battle_select_panel.h"
#include "features/angeltrial/owned_buffs.h"
#include "features/angeltrial/tower_panel.h"
#include "model/fight_end.h"
#include "model/role_data.h"
#include "shell/base_ui.h"
#include "widgets/dialog.h"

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
  void onTold();
  // The tower waits for as long as the result is kept by anybody: what was won is shown first.
  std::shared_ptr<void> pause();
  void endTrial();

  void buildBar();
  void refreshBar();
  void onPlayer(const FieldChanges&) { refreshBar(); }
  void showDouble(bool on);
  void onDoubleChange(const proto::ChangeNotification& change);

  void setOut(const Row& floor);
  void askForEvent();
  void arrive();
  void meet();
  void openTreasure(const proto::TriggerAngeltrialsEventRes& event);
  void openBattle(const proto::TriggerAngeltrialsEventRes& event);
  void openShop(const proto::TriggerAngeltrialsEventRes& event);
  using EventNews = std::function<void(const proto::TriggerAngeltrialsEventRes&)>;
  void showPanel(const Ref<MMNode>& panel, std::function<void()> back, EventNews news);
  void closePanel();

  static void openLine(const TrialChoice& choice);

  Ref<AngelTrainTowerPanel> tower_;
  Ref<AngelTrainWishShowPanel> buffs_;
  Ref<MMLabel> points_;
  std::vector<Ref<ResIconNum>> assets_;
  Ref<Node> doubleTip_;
  std::weak_ptr<void> pause_;
  bool isOver_ = false;  // the player is told that a new trial has begun

  Row floor_;  // whose event the climber goes to
  bool arrived_ = false;
  std::optional<proto::TriggerAngeltrialsEventRes> event_;
  Ref<MMNode> panel_;  // of the event
  std::function<void()> panelBack_;
  EventNews panelNews_;
  Weak<MMDialog> dialog_;  // asks whether to pass the floor without a fight
};

}  // namespace zaro
