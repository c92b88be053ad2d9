// What figures and effects need of the scene that they play in. The battle scene implements it and outlives them all.
#pragma once
#include <string>
#include <vector>

#include "engine/node.h"
#include "widgets/drop.h"
#include "widgets/shaker.h"

namespace zaro {

class BattleRole;
class BattleUnit;

class BattleHost {
 public:
  // The stage, which the camera moves: figures and effects sorted by depth, above them numbers and texts.
  virtual Node& elementContainer() = 0;
  virtual Node& effectContainer() = 0;
  virtual Node& uiContainer() = 0;  // stays where it is; drops fly there
  // Where the camera has put the stage, whatever a shake adds.
  virtual Vec2 camera() const = 0;

  virtual BattleRole* getRoleByRid(int rid) = 0;  // null once it has gone
  virtual bool actionPause() const = 0;           // figures and effects hold still

  // On the stage, as the camera stands now. The angel's place is 0 (line-ups call it 8).
  static constexpr float xGridOff = 170;
  Vec2 getStartPosition(int side, int place, bool ignoreCamera = false) const;
  Vec2 getCenterPosition(bool ignoreCamera = false) const;
  Vec2 getSideCenterPosition(int side, bool ignoreCamera = false) const;

  virtual void shake(const ShakeStyle&) {}
  void shakeByLabel(const std::string& label = "shake1");  // up to "shake3", each longer and stronger
  virtual void showRedMask() {}
  virtual void onCastPriChange(const std::vector<int>& /*rids*/) {}  // whose casts have the stage; the last stands out
  virtual void onRoleMove(float /*dx*/) {}                           // a figure that leads the camera has gone so far
  virtual void onRoleRemove(BattleRole&) {}                          // it is going

  virtual void onCall(const BattleUnit& /*summoned*/) {}  // it needs a figure

  // What the kind of battle decides.
  virtual std::vector<DropRecord> getDropAwards(bool /*cleared*/, int /*roleType*/) { return {}; }
  virtual void onOutDamChange(const BattleUnit& /*source*/, const BattleUnit& /*target*/, double /*damage*/) {}
  virtual void onEnergyChange(const BattleUnit&) {}
  virtual bool staysFallen(const BattleUnit&) const { return false; }  // lies there to the end instead of fading

  // What the HUD shows.
  virtual void showHeadIconEffect(const BattleUnit&, const std::string& /*text*/, Color, float /*size*/) {}
  virtual void onExchange(const BattleUnit& /*leaving*/, const BattleUnit& /*taking its place*/) {}
  virtual Vec2 bagPosition(const DropRecord& drop) const;  // in uiContainer
  virtual void showAddBag(const DropRecord&) {}            // it has arrived there

 protected:
  ~BattleHost() = default;
};

}  // namespace zaro
