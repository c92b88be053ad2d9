// What the arenas' screens have in common: the player's own standing at the left, four opponents, a bar of five
// buttons. An arena says what stands there, and asks its server.
#pragma once
#include "model/attack_limits.h"
#include "proto/change.h"
#include "services/language_manager.h"
#include "shell/base_ui.h"
#include "widgets/alert_manager.h"
#include "widgets/arena/limit_panels.h"
#include "widgets/arena/other_player_panel.h"
#include "widgets/dialog.h"
#include "widgets/game_ui_tools.h"
#include "widgets/spend.h"

namespace zaro {

class ArenaScreen : public BaseUI {
 public:
  void show() override;  // a screen above it has closed

 protected:
  enum Menu { Defence = 1, Shop, Ranking, Reports, Rewards };
  struct Look {
    std::string title, shade;
    int coins = 0;  // the arena's currency
    std::string attacksCaption{};
    std::array<int, 5> buttons{1, 2, 3, 4, 5};  // pictures of the bar
    bool shots = false;                         // the cards are hit as they arrive
  };
  void ctor(const OpenArgs& data, const Look& look, AttackLimits& limits);

  // --- an arena's own
  virtual std::vector<Opponent> opponents() const = 0;
  virtual Ref<Node> lineUpTip(int index) const = 0;
  virtual int64_t ownRank() const = 0;
  virtual void attack(int index) = 0;
  virtual void menuSelect(int index) = 0;
  virtual void askForAttacks(MMSButton& button) = 0;   // buys them
  virtual void askForEnemies(MMSButton& button) = 0;   // others
  virtual void askToAttackNow(MMSButton& button) = 0;  // clears the cool-down

  virtual void refreshInfo();   // all numbers
  void refreshRecieveHdr();     // other opponents have come
  void enter(bool dealsCards);  // slides in
  void openPanel(const Ref<MMDialog>& panel);

  // A paid request. What it changes is told and shown.
  template <class Reply, class Request>
  void order(MMSButton& button, const Request& request, const char* done,
             std::function<void(const Reply&)> change = {}) {
    spend<Reply>(button, request, this, [this, done, change = std::move(change)](const Reply& reply) {
      g_alertManager->floatMsg(getTxt(done), C3_VIP_YELLOW_LIGHT);
      if (change) change(reply);
      refreshInfo();
    });
  }

  AttackLimits* limits_ = nullptr;
  Ref<Node> mainSp_, info_, cards_;  // the panel at the left has room for a line below the rank
  Ref<ChallengeTimesPanel> times_;
  Ref<CdPanel> cdPanel_;
  Ref<OtherPlayerPanel> otherPlayerPanel_;
  std::array<Ref<MMSBtnWithNum>, 5> menu_;

 private:
  void buildInfo(const Look& look);
  void buildMenu(const Look& look);
  void onPlayerChange(const FieldChanges&) { refreshInfo(); }

  Ref<MMLabel> rank_;
  Ref<CostNode> coins_;
};

}  // namespace zaro
