// What the arenas' screens have in common: the player's own standing at the left, four opponents, a bar of five
// buttons. An arena says what stands there, and asks its server; whatever the server tells is drawn by refreshInfo.
#pragma once
#include "model/attack_limits.h"
#include "model/role_data.h"
#include "proto/asset_type.h"
#include "proto/change.h"
#include "services/language_manager.h"
#include "shell/base_ui.h"
#include "shell/shortage.h"
#include "widgets/alert_manager.h"
#include "widgets/arena/limit_panels.h"
#include "widgets/arena/other_player_panel.h"
#include "widgets/dialog.h"
#include "widgets/game_ui_tools.h"
#include "widgets/rank_row.h"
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
    std::string attacksCaption{}, cooldownCaption{};
    std::array<int, 5> buttons{1, 2, 3, 4, 5};  // pictures of the bar
    bool shots = false;                         // the cards are hit as they arrive
  };
  void ctor(const OpenArgs& data, const Look& look);

  // --- an arena's own
  struct Standing {
    int64_t rank = 0;
    AttackLimits limits;
    std::vector<Opponent> opponents;
  };
  virtual Standing standing() = 0;
  virtual void menuSelect(int index) = 0;
  virtual void askForAttacks(MMSButton& button) = 0;   // buys them
  virtual void askForEnemies(MMSButton& button) = 0;   // replaces the opponents
  virtual void askToAttackNow(MMSButton& button) = 0;  // clears the cool-down

  virtual bool hidesCards() const { return false; }  // something covers them

  virtual void refreshInfo();   // all that is known
  void enter(bool dealsCards);  // slides in
  void openPanel(const Ref<MMDialog>& panel);
  // `headings`: the pictures above the columns, but for their number.
  void openRanking(const std::vector<RankEntry>& entries, const std::string& headings,
                   std::function<void(int index, Node& row)> tapped);

  // A request that costs diamonds. What it changes is shown when the server has told it.
  template <class Reply>
  void order(MMSButton& button, const Message& request, int64_t price, const char* done) {
    if (!canPay(COST_CASH_TYPE, price)) return;
    spend<Reply>(button, request, this,
                 [done](const Reply&) { g_alertManager->floatMsg(getTxt(done), C3_VIP_YELLOW_LIGHT); });
  }

  Ref<Node> mainSp_, info_, cards_;  // the panel at the left has room for a line below the rank
  Ref<ChallengeTimesPanel> times_;
  Ref<CdPanel> cdPanel_;
  Ref<OtherPlayerPanel> otherPlayerPanel_;
  std::array<Ref<MMSBtnWithNum>, 5> menu_;

 private:
  void buildInfo(const Look& look);
  void buildMenu(const Look& look);

  Ref<MMLabel> rank_;
  Weak<RankPanel> ranking_;
};

// An opponent, made of any arena's message about a player: their fields have the same names.
template <class Player>
Opponent opponentOf(const Player& player, int64_t ability, std::function<void()> attack,
                    std::function<Ref<Node>()> lineUp) {
  return {.rank = player.rank(),
          .picture = ClientPlayer::getGroupHeadUrl(player.avatar(), player.avatar_type()),
          .name = player.nickname(),
          .level = player.level(),
          .ability = ability,
          .attack = std::move(attack),
          .lineUp = std::move(lineUp)};
}

}  // namespace zaro
