// The top arena: three line-ups against another's three. Opens with a TopArenaOpen.
#pragma once
#include "features/toparena/clash_panel.h"
#include "features/toparena/defence_panel.h"
#include "shell/arena_screen.h"

namespace zaro {

struct TopArenaOpen {
  proto::TopArenaRes state{};
  std::shared_ptr<FightExtra> watched{};  // the ClashReplay that the player comes back from
};

class HighArenaUI : public ArenaScreen {
 public:
  void ctor(const OpenArgs& data);
  void show() override;

 protected:
  void onEnter() override;
  std::vector<Opponent> opponents() const override;
  Ref<Node> lineUpTip(int index) const override { return make<LineUpTip>(enemy_[size_t(index)]); }
  int64_t ownRank() const override { return rank_; }
  void attack(int index) override;
  void menuSelect(int index) override;
  void askForAttacks(MMSButton& button) override;
  void askForEnemies(MMSButton& button) override;
  void askToAttackNow(MMSButton& button) override;
  void refreshInfo() override;

 private:
  void toggleDefence();
  void openClash(const Ref<ClashPanel>& panel);
  ClashActions clashActions();
  void onFought(const proto::TopArenaFightRes& reply);
  void showRanking();
  void showReports();
  void showRewards();

  TopArenaOpen open_;
  AttackLimits state_{.arena = "TOP_ARENA"};
  int64_t rank_ = 0, maxRank_ = 0;
  std::vector<proto::TopArenaEnemy> enemy_;
  Ref<MMLabel> best_;
  Ref<Node> defenceGlow_;
  Ref<DefencePanel> defencePanel_;
  Weak<ClashPanel> clash_;
};

}  // namespace zaro
