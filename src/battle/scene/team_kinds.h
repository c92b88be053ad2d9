// Battles against teams that the server gives: the angel trial, the arenas, the guild wars.
#pragma once
#include "battle/scene/battle_factory_base.h"

namespace zaro {

// One floor of the angel trial: both sides begin as earlier fights have left them.
class BattleFactoryAngelTry : public BattleFactoryBase {
 public:
  explicit BattleFactoryAngelTry(const FightInput& fight) : BattleFactoryBase(fight, BorrowedStage::Tower) {
    allDrops.clear();
  }
  void requestResultHandle(const BattleEndData& end) override;
  const char* leaveQuestion() const override { return "x01011"; }
  void fillResult(BattleResultShow& show, const BattleEndData& end) const override;
  BattleExp experience() const override { return {}; }

 protected:
  BattleOptions createOptions() override;
};

// Against a player of another server; the fight may be watched again with what the player did.
class BattleFactoryKFArena : public BattleFactoryBase {
 public:
  explicit BattleFactoryKFArena(const FightInput& fight) : BattleFactoryBase(fight, BorrowedStage::Tower) {}
  void requestResultHandle(const BattleEndData& end) override;
  const char* leaveQuestion() const override { return "m00028"; }
  BattleExp experience() const override { return {}; }

 protected:
  BattleOptions createOptions() override;
  std::unique_ptr<Message> reportIfLeft() const override;  // who leaves has lost
};

// Shows a fight that the server has decided: arena, challenge, top arena, automatic mine fights. The record's end
// counts.
class BattleFactoryArena : public BattleFactoryBase {
 public:
  explicit BattleFactoryArena(const FightInput& fight) : BattleFactoryBase(fight, BorrowedStage::Arena) {
    if (data->isReporter) allDrops.clear();  // they were given the first time
  }
  std::pair<bool, int> fixResult(bool win, int score) override;
  bool canManual() const override { return false; }
  bool showEnergyFullTip() const override { return false; }
  const char* leaveQuestion() const override { return "x01030"; }
  void pauseShow() override;  // skips to the end
  BattleExpInfo toExpInfo(const BattleEndData& end) const override;
  BattleExp experience() const override;

 protected:
  BattleOptions createOptions() override;
};

// A mine or an event of a guild war, against a team or the monsters of a stage. What has fallen stays fallen, and the
// server's word counts.
class BattleFactoryGuild : public BattleFactoryBase {
 public:
  explicit BattleFactoryGuild(const FightInput& fight);
  WaveFight createFight() override;
  void requestResultHandle(const BattleEndData& end) override;
  const char* leaveQuestion() const override { return "leave_war_fight"; }
  BattleExp experience() const override { return {}; }

 protected:
  std::vector<FightWave> initDefenderList() override;
  BattleOptions createOptions() override;
  void onBeforeFight(BattleTeam& defenders) override;

 private:
  bool againstMonsters() const { return data->defenders.empty() && data->defenderLineTeams.empty(); }
  template <class Request, class Reply>
  void report(const BattleEndData& end);
};

// The boss of a guild war: what counts is the damage done to it in time, or until the player leaves.
class BattleFactoryGuildBoss : public BattleFactoryBase {
 public:
  using BattleFactoryBase::BattleFactoryBase;
  BattleUIStyle uiStyle() const override { return {.wave = false, .coins = false, .boxes = false, .damage = true}; }
  bool playsStory() const override { return true; }
  void onOutDamChange(const BattleUnit& source, const BattleUnit& target, double damage) override;
  void requestResultHandle(const BattleEndData& end) override;
  const char* leaveQuestion() const override { return "leave_boss_fight"; }
  void fillResult(BattleResultShow& show, const BattleEndData& end) const override;
  BattleExp experience() const override { return {}; }

 protected:
  std::vector<FightWave> initDefenderList() override;
  void onBeforeFight(BattleTeam& defenders) override;
  void onLeave() override { requestResultHandle({.left = true}); }
  std::unique_ptr<Message> reportIfLeft() const override;  // the damage done so far counts

 private:
  template <class Request>
  Request resultOf(bool left) const;
  template <class Request, class Reply>
  void report(const BattleEndData& end);

  int64_t damage_ = 0;
};

}  // namespace zaro
