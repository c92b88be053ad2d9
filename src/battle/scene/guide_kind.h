// The first battle of every player: it always goes the same way, and stops to teach when somebody can cast for the
// first time.
#pragma once
#include "battle/scene/stage_kinds.h"
#include "fights/guide_fight.h"
#include "widgets/guide_points.h"

namespace zaro {

class BattleFactoryGuide : public BattleFactoryLevel {
 public:
  explicit BattleFactoryGuide(const FightInput& fight);

  bool playsStory() const override { return true; }
  std::vector<DropRecord> getDropAwards(bool, int) override { return {}; }
  void onHeroSpFull(Node& heroItem) override;
  void onAngelSpFull(Node& spellButton) override;
  void onEnergyChange(const BattleUnit& unit) override;
  void requestResultHandle(const BattleEndData& end) override;
  void quitFight() override;
  void keepResult(BattleEndData) override {}  // it has none

 protected:
  BattleOptions createOptions() override { return guideFightOptions(); }

 private:
  void teach(int step, std::initializer_list<int> points, Node& target);
  void onGuideContinue(int step, Node& target);

  int heroLessons_ = 0;
  const Node* lastTaught_ = nullptr;
  bool angelLesson_ = false, bossLesson_ = false;
};

}  // namespace zaro
