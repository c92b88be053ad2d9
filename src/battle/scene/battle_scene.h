// The scene in which every battle runs: figures walk from wave to wave over its stage (battle_stage.h), and the
// simulation moves them, one tick a frame. The kind of battle (battle_factory_base.h) decides what is fought and what
// follows; scripts (battle_sequence.h) frame each wave.
#pragma once
#include <memory>

#include "battle/scene/battle_factory_base.h"
#include "battle/scene/battle_script.h"
#include "battle/scene/battle_stage.h"
#include "battle/view/battle_view_bridge.h"
#include "engine/action.h"
#include "engine/sprite.h"

namespace zaro {

class BattleScene : public BattleStage {
 public:
  BattleScene();
  ~BattleScene() override;
  bool showsMainScreen() const override { return false; }

  const FightInput& data() const { return data_; }
  BattleFactoryBase& typeFactory() const { return *typeFactory_; }
  FightRun& fight() const { return *fight_; }                                    // the teams and their engine
  Battle* battle() const { return fight_ ? fight_->engine.battle() : nullptr; }  // of this wave, once it has begun
  BattleHud* battleUI() const { return battleUI_.get(); }
  BattleScriptManager& scriptManager() { return scriptManager_; }
  bool isFighting() const { return isFighting_; }
  bool isWaiting() const { return bool(nextArrow_); }  // for the player, between two waves

  // The stop button and the guide hold the fight; figures hold still as well if asked.
  void pauseFighting(bool withActions = false);
  void resumeFighting();
  bool isPaused() const { return fightPause_; }
  void holdInBackground(bool hold) { inBackground_ = hold; }
  void onAutoChange();  // the player has switched it

  float getLeftX() const override;

  // --- figures of the fight
  void initElements();                           // for everybody who has none yet
  BattleRole* addUnit(const FightGuest& guest);  // joins between two waves

  // --- the waves, for their scripts
  void onStartFight();
  void showNextArrow(bool show);
  void onTeamMove();  // the heroes walk to the next wave, which then begins
  void disposeBattleUI();

  // --- for figures and effects
  bool actionPause() const override { return actionPause_; }
  std::vector<DropRecord> getDropAwards(bool cleared, int roleType) override;
  void onOutDamChange(const BattleUnit& source, const BattleUnit& target, double damage) override;
  void onEnergyChange(const BattleUnit& unit) override;
  bool staysFallen(const BattleUnit& unit) const override;
  void showHeadIconEffect(const BattleUnit& unit, const std::string& text, Color color, float size) override;
  void onCall(const BattleUnit& summoned) override { initUnit(summoned); }
  void onExchange(const BattleUnit& leaving, const BattleUnit& unit) override;
  Vec2 bagPosition(const DropRecord& drop) const override;
  void showAddBag(const DropRecord& drop) override;

 protected:
  void init(const OpenArgs& data) override;
  void onExit() override;
  void update(float seconds) override;

 private:
  void giveUp(const std::string& why);
  void buildGround();
  void startWave();
  void tick();
  void updateCountDown();
  void onWaveOver();
  void showLastBlow();

  FightInput data_;
  std::unique_ptr<BattlePrototype> prototype_;
  std::unique_ptr<BattleFactoryBase> typeFactory_;
  std::unique_ptr<FightRun> fight_;
  BattleLog log_;
  BattleViewBridge bridge_{*this};
  BattleScriptManager scriptManager_;

  Ref<BattleHud> battleUI_;
  Ref<Node> nextArrow_, dusk_;
  float owedTicks_ = 0;
  bool fightPause_ = false, actionPause_ = false, isFighting_ = false, inBackground_ = false;
};

}  // namespace zaro
