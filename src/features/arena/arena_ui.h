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
  void close() override;

 protected:
  void onEnter() override;
  Standing standing() override;
  void menuSelect(int index) override;
  void askForAttacks(MMSButton& button) override;
  void askForEnemies(MMSButton& button) override;
  void askToAttackNow(MMSButton& button) override;
  void refreshInfo() override;

 private:
  void showNews();  // reports that nobody has read
  const proto::ArenaJoinRes& shown() const { return before_ ? *before_ : **g_arenaData; }
  void attack(const proto::ArenaEnemy& enemy);
  void battleOverHdr(const proto::ArenaFightRes& fight);
  void showRanking();
  void showReports();

  ArenaOpen open_;
  std::optional<proto::ArenaJoinRes> before_;  // back from an attack, until the player has heard how it ended
  Ref<AbilityNum> ability_;
};

}  // namespace zaro
