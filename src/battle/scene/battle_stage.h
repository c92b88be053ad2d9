// Where a battle takes place: the layers of a stage as wide as its waves, the camera over it, and the figures on it.
#pragma once
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "battle/view/battle_host.h"
#include "battle/view/battle_role.h"
#include "shell/basic_scene.h"

namespace zaro {

class Action;
class Sprite;

class BattleStage : public BasicScene, public BattleHost {
 public:
  void ctor();

  virtual float getLeftX() const = 0;  // where this wave's part of the stage begins
  Vec2 placeOf(int side, int place) const { return getStartPosition(side, place, true) + Vec2{getLeftX(), 0}; }

  // --- the camera
  float focusAt(Vec2 point, std::function<void()> done = {}, float speed = 0);  // seconds that it takes
  Vec2 focus() const { return focus_; }
  void stopFocus();
  void stopShake() { shaker_.stopShake(); }

  // --- figures
  BattleRole& initUnit(const BattleUnit& unit);  // at its place
  const std::vector<Ref<BattleRole>>& roleList() const { return roleList_; }
  std::vector<Ref<BattleRole>> rolesOf(int side) const;
  BattleRole* getRoleBySideAndPos(int side, int place) const;
  BattleRole* getAngelBySide(int side) const { return getRoleBySideAndPos(side, ANGEL_PLACE); }
  std::vector<Ref<BattleRole>> getSideAliveRoleList(int side, bool withAngel = false) const;
  // "npc0" and "npc10" are the angels, "npc1" to "npc6" and "npc11" to "npc16" the heroes who are there, in order;
  // other names are given by the story.
  BattleRole* getRoleByStoryId(const std::string& id) const;
  void clearRoles(int side = 0);  // of one side, or all
  void showAllRoles(bool show, const std::set<int>& exceptGuids = {});
  void MMDumpRoles(const std::string& title) const;  // who is there, in the log
  void clearCalled();                                // whom spells have summoned: they live as long as their wave

  // --- for figures and effects
  Node& elementContainer() override { return *elements_; }
  Node& effectContainer() override { return *effects_; }
  Node& uiContainer() override { return *ui_; }
  Vec2 camera() const override { return root_->position(); }
  BattleRole* getRoleByRid(int rid) override;
  void shake(const ShakeStyle& style) override { shaker_.shake(stage_.get(), style); }
  void showRedMask() override;
  void onCastPriChange(const std::vector<int>& rids) override;
  void onRoleMove(float dx) override { focusAt(focus_ + Vec2{dx, 0}); }
  void onRoleRemove(BattleRole& role) override { std::erase(roleList_, &role); }

 protected:
  void onExit() override;
  void update(float seconds) override;  // who stands lower stands in front

  void setStageSize(Size size) { stageSize_ = size; }
  void zoom(float nearer, float seconds, float back);  // towards the middle, and back
  Node& ground() { return *ground_; }

 private:
  BattleRole* findRole(const std::function<bool(const BattleRole&)>& fits) const;

  // The camera moves root_, shakes move stage_ around it, lens_ brings both nearer.
  Ref<Node> lens_, stage_, root_, ground_, elements_, effects_, ui_;
  Ref<Node> mask_, redMask_;
  std::vector<Ref<BattleRole>> roleList_;
  std::vector<int> topIds_;
  Shaker shaker_;
  Vec2 focus_;
  Ref<Action> cameraMove_;
  Size stageSize_;
};

}  // namespace zaro
