// The arena: one line-up against another's. Opens with an ArenaOpen.
#pragma once
#include "features/arena/arena_data.h"
#include "shell/arena_screen.h"
#include "widgets/arena/ability_num.h"
#include "widgets/guide_points.h"

namespace zaro {

class ArenaUI : public ArenaScreen {
 public:
  void ctor(const OpenArgs& data);
  void show() override;
  void close() override;

 protected:
  void onEnter() override;
  std::vector<Opponent> opponents() const override;
  Ref<Node> lineUpTip(int index) const override;
  int64_t ownRank() const override { return g_arenaData->rank; }
  void attack(int index) override;
  void menuSelect(int index) override;
  void askForAttacks(MMSButton& button) override;
  void askForEnemies(MMSButton& button) override;
  void askToAttackNow(MMSButton& button) override;
  void refreshInfo() override;

 private:
  void onGuide(const GuideClick& click);
  void onPush(const proto::ChangeNotification&) { refreshInfo(); }  // another rank, or news
  void battleOverHdr();
  void showRanking();
  void showReports();

  ArenaOpen open_;
  Ref<AbilityNum> ability_;
};

}  // namespace zaro
