// Battles against a stage of the tables: the campaign, and the trials and towers that are built like it.
#pragma once
#include "battle/scene/battle_factory_base.h"
#include "fights/gold_trial.h"
#include "services/config.h"

namespace zaro {

class BattleFactoryLevel : public BattleFactoryBase {
 public:
  explicit BattleFactoryLevel(const FightInput& fight);

  WaveFight createFight() override;
  bool playsStory() const override { return !data->played || g_config.ALWAYS_SHOW_STORY; }
  BattleUIStyle uiStyle() const override { return {}; }
  std::vector<DropRecord> getDropAwards(bool cleared, int roleType) override;
  void requestResultHandle(const BattleEndData& end) override;
  const char* leaveQuestion() const override { return "x01011"; }  // nothing: only results are charged
  std::string getBattleDescText() const override;

 protected:
  std::vector<FightWave> initDefenderList() override;

 private:
  void initDropInfo(const std::vector<FightWave>& waves);

  std::vector<DropList> dropPlan_;  // what the first, second, ... enemy to die leaves
  DropList lastDrops_;              // what the last one adds
  size_t dead_ = 0;
};

// Whatever happens, the damage done is paid in gold.
class BattleFactoryCoinTry : public BattleFactoryLevel {
 public:
  explicit BattleFactoryCoinTry(const FightInput& fight);

  BattleUIStyle uiStyle() const override { return {.wave = false, .boxes = false, .damage = true}; }
  bool showEndAction() const override { return false; }
  std::vector<DropRecord> getDropAwards(bool, int) override { return {}; }
  void onOutDamChange(const BattleUnit& source, const BattleUnit& target, double damage) override;
  void requestResultHandle(const BattleEndData& end) override;
  void fillResult(BattleResultShow& show, const BattleEndData& end) const override;

 protected:
  std::vector<FightWave> initDefenderList() override;
  void onBeforeFight(BattleTeam& defenders) override;

 private:
  GoldTrialRates rates_;
  int64_t damage_ = 0, coins_ = 0;
};

// One of the three groups on a floor of the tower.
class BattleFactoryGodPve : public BattleFactoryLevel {
 public:
  using BattleFactoryLevel::BattleFactoryLevel;
  BattleUIStyle uiStyle() const override { return {.boxes = false}; }  // its reward is drawn afterwards
  void requestResultHandle(const BattleEndData& end) override;

 protected:
  std::vector<FightWave> initDefenderList() override;
};

class BattleFactoryHeroTry : public BattleFactoryLevel {
 public:
  explicit BattleFactoryHeroTry(const FightInput& fight);
  BattleUIStyle uiStyle() const override { return {.boxes = false}; }
  void requestResultHandle(const BattleEndData& end) override;

 protected:
  BattleOptions createOptions() override;
  void onBeforeFight(BattleTeam& defenders) override;

 private:
  Row trial_;
};

}  // namespace zaro
