// The scene in which every battle runs: a stage as wide as its waves, figures that walk from one to the next, and the
// simulation that moves them, one tick a frame. The kind of battle (battle_factory_base.h) decides what is fought and
// what follows; scripts (battle_sequence.h) frame each wave.
#pragma once
#include <memory>

#include "battle/scene/battle_factory_base.h"
#include "battle/scene/battle_script.h"
#include "battle/view/battle_role.h"
#include "battle/view/battle_view_bridge.h"
#include "engine/action.h"
#include "engine/sprite.h"
#include "shell/basic_scene.h"

namespace zaro {

class BattleScene : public BasicScene, public BattleHost {
 public:
  BattleScene();
  ~BattleScene() override;
  void ctor();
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
  void holdInBackground(bool hold) { inBackground_ = hold; }
  void onAutoChange();  // the player has switched it

  // --- the stage
  float getLeftX() const;  // where this wave's part of the stage begins
  float focusAt(Vec2 point, std::function<void()> done = {}, float speed = 0);  // seconds that the camera takes
  Vec2 focus() const { return focus_; }
  void stopFocus();
  void stopShake() { shaker_.stopShake(); }
  Vec2 placeOf(int side, int place) const { return getStartPosition(side, place, true) + Vec2{getLeftX(), 0}; }

  // --- figures
  void initElements();                               // for everybody who has none yet
  BattleRole& initUnit(const BattleUnit& unit);      // at its place
  BattleRole& addUnit(const Ref<BattleUnit>& unit);  // joins between two waves
  const std::vector<Ref<BattleRole>>& roleList() const { return roleList_; }
  std::vector<Ref<BattleRole>> rolesOf(int side) const;
  BattleRole* getRoleBySideAndPos(int side, int place) const;
  BattleRole* getAngelBySide(int side) const { return getRoleBySideAndPos(side, ANGEL_PLACE); }
  std::vector<Ref<BattleRole>> getSideAliveRoleList(int side, bool withAngel = false) const;
  // "npc0" and "npc10" are the angels, "npc1" to "npc6" and "npc11" to "npc16" the heroes who are there, in order;
  // other names are given by the story.
  BattleRole* getRoleByStoryId(const std::string& id) const;
  void clearRoles();
  void clearCalled();  // whom spells have summoned: they live as long as their wave

  // --- the waves, for their scripts
  void onStartFight();
  void showNextArrow(bool show);
  void onTeamMove();  // the heroes walk to the next wave, which then begins
  void disposeBattleUI();

  // --- for figures and effects
  Node& elementContainer() override { return *elements_; }
  Node& effectContainer() override { return *effects_; }
  Node& uiContainer() override { return *ui_; }
  Vec2 camera() const override;
  BattleRole* getRoleByRid(int rid) override;
  bool actionPause() const override { return actionPause_; }
  void shake(const ShakeStyle& style) override { shaker_.shake(stage_.get(), style); }
  void showRedMask() override;
  void onCastPriChange(const std::vector<int>& rids) override;
  void onRoleMove(float dx) override;
  void onRoleRemove(BattleRole& role) override;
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
  BattleRole* findRole(const std::function<bool(const BattleRole&)>& fits) const;

  FightInput data_;
  std::unique_ptr<BattlePrototype> prototype_;
  std::unique_ptr<BattleFactoryBase> typeFactory_;
  std::unique_ptr<FightRun> fight_;
  BattleLog log_;
  BattleViewBridge bridge_{*this};
  BattleScriptManager scriptManager_;

  // The camera moves root_, shakes move stage_ around it, lens_ brings both nearer.
  Ref<Node> lens_, stage_, root_, ground_, elements_, effects_, ui_, uiEffects_;
  Ref<BattleHud> battleUI_;
  Ref<Node> nextArrow_, mask_, redMask_, dusk_;
  std::vector<Ref<BattleRole>> roleList_;
  std::vector<int> topIds_;
  Shaker shaker_;
  Vec2 focus_;
  Ref<Action> cameraMove_;
  Size stageSize_;
  float owedTicks_ = 0;
  bool fightPause_ = false, actionPause_ = false, isFighting_ = false, inBackground_ = false;
};

}  // namespace zaro
