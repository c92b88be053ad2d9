// What one effect of a spell looks like between its release and its hits. Which pieces there are and how they move
// stands in skill_looks.cpp, by the effect's animation_type.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "battle/view/battle_element.h"
#include "battle/view/battle_host.h"
#include "battle/view/skill_looks.h"
#include "engine/armature.h"
#include "engine/progress.h"
#include "sim/battle_casting.h"
#include "sim/battle_unit.h"

namespace zaro {

// One piece of a spell on the stage. It holds still while its cast does, and comes forward with its caster.
class BattleSieMovie : public BattleElement {
 public:
  void ctor(BattleHost& host, const BattleCasting& cast);
  void show(const std::string& effect, bool loop, std::function<void()> onDone = {});  // played once, it goes
  void showPicture(const std::string& picture);
  void onShake(const std::string& label) { host_->shakeByLabel(label); }  // for movies that mark their blows
  Node& body() { return *body_; }
  bool goesOn = false;  // even while its cast is held back
  int getOwner() const override { return owner_; }

 protected:
  void update(float seconds) override;
  void onEnter() override { scheduleUpdate(); }

 private:
  BattleHost* host_ = nullptr;
  Ref<const BattleCasting> cast_;
  Ref<Node> body_;
  Ref<Armature> armature_;
  int owner_ = 0;
};

class BattleSkillEffect : public BattleElement {
 public:
  void ctor(BattleHost& host, const BattleCasting& cast, const BattleCasting::SieHits& hits);
  void onUpdate(float time, float total);  // milliseconds of the cast's flight; its hits tell when they land
  void onCompleteHandle();                 // that is over; what still flies goes on by itself
  void onCancelFx(const BattleEffect& fx);

 protected:
  void update(float seconds) override;
  void onExit() override;

 private:
  struct Hit {
    const BattleEffect* fx;
    Ref<const BattleUnit> target;  // pieces may outlast the battle
    bool shown = false, landed = false;
  };
  struct Piece {
    const SkillLook* look;
    const BattleEffect* fx;
    Ref<BattleSieMovie> movie;  // once it has begun
    Ref<MotionStreak> trail;
    Vec2 from;
    bool gone = false;
  };

  bool has(SkillLook::Flag flag) const;
  void start(SkillLook::When when, const BattleEffect& fx);
  void begin(Piece& piece);
  void end(Piece& piece);
  void move(Piece& piece);
  void moveAll();
  void land(Hit& hit, bool strikes);
  void playHitEff(const BattleEffect& fx);
  void playFlySound() const;
  void shower();
  void dash(const BattleEffect& fx);
  void hideCaster(bool hidden);

  BattleRole* roleOf(const BattleUnit& unit) const { return host_->getRoleByRid(int(unit.getValue(UnitKey::rid))); }
  BattleRole* caster() const { return roleOf(*context_); }
  float towards(const BattleEffect& fx) const { return fx.target->side() == SideAttacker ? -1 : 1; }
  Vec2 spot(SkillLook::Spot where, Vec2 offset, const BattleEffect& fx) const;
  Vec2 getFixPosition() const;
  std::string effectName(const Piece& piece) const;
  void showOnce(const std::string& effect, Vec2 at, const BattleEffect& fx);

  BattleHost* host_ = nullptr;
  Ref<const BattleCasting> cast_;
  Ref<const BattleUnit> context_;
  const BattleSpellInitiativeEffect* sie_ = nullptr;
  std::span<const SkillLook> looks_;
  std::vector<Hit> hits_;
  std::vector<Piece> pieces_;
  std::vector<int> lanes_;  // that have their piece
  Vec2 chain_;              // where the last beam leads
  const BattleEffect* dashed_ = nullptr;
  float time_ = 0, total_ = 0;  // milliseconds
  float soundedAt_ = -1;        // pieces that begin together sound once
  bool completed_ = false, hidden_ = false;
};

// A light where a spell is made, for those that have one.
void createBarEffect(BattleHost& host, const BattleCasting& cast, const BattleSpellInitiativeEffect& effect);

}  // namespace zaro
