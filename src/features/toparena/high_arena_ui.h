// The top arena: three line-ups against another's three. Opens with a TopArenaOpen.
#pragma once
#include "features/toparena/clash_panel.h"
#include "features/toparena/defence_panel.h"
#include "features/toparena/top_arena.h"
#include "shell/arena_screen.h"

namespace zaro {

struct TopArenaOpen {
  std::shared_ptr<FightExtra> watched{};  // the ClashReplay that the player comes back from
};

class HighArenaUI : public ArenaScreen {
 public:
  void ctor(const OpenArgs& data);
  void show() override;

 protected:
  void onEnter() override;
  Standing standing() override;
  void menuSelect(int index) override;
  void askForAttacks(MMSButton& button) override;
  void askForEnemies(MMSButton& button) override;
  void askToAttackNow(MMSButton& button) override;
  bool hidesCards() const override { return clash_.get() != nullptr; }
  void refreshInfo() override;

 private:
  void showNews();  // coins wait
  void toggleDefence();
  void attack(const proto::TopArenaEnemy& enemy);
  void openClash(const Ref<ClashPanel>& panel);
  ClashActions clashActions();
  void showRanking();
  void showReports();
  void showRewards();

  TopArenaOpen open_;
  Ref<Node> best_;
  Ref<Node> defenceGlow_;
  Ref<DefencePanel> defencePanel_;
  Weak<ClashPanel> clash_;
};

}  // namespace zaro
