// One use of one spell by one unit: the caster runs to its place, winds up, releases hits that fly and land, rests and
// walks home. Views watch its state by CastKey.
#pragma once
#include <optional>
#include <vector>

#include "base/property_vo.h"
#include "sim/battle_prototype.h"

namespace zaro {

class Battle;
class BattleUnit;

// Why a cast was made, when it isn't a unit's plain turn.
struct BattlePolicy {
  static constexpr int PolicyFlagRetaliate = 1, PolicyFlagConfusion = 2, PolicyFlagParasitic = 4, PolicyFlagReHit = 8;
  BattleUnit* target = nullptr;
  double scale = 0, value = 0;  // base damage x (1 + scale) + value
  bool round_spell = false;     // counts as the unit's own turn
  int flags = 0;
};

// One hit on its way. Lives as long as its cast.
struct BattleEffect {
  const BattleSpellInitiativeEffect* sie = nullptr;
  BattleUnit* target = nullptr;
  BattleUnit* from = nullptr;
  int i = 0;        // its repetition
  int delay = 0;    // ticks until it lands
  int journey = 0;  // the delay it was made with
  int hide = 0;     // ticks at the start during which it isn't seen
  int progress = 0;
  int flags = 0;
  int outcome = 0;      // of an effect that has several
  bool pending = true;  // neither landed nor cancelled
  bool block = false;
  int gid = 0;

  double hideTime() const { return delayToTime(hide); }
  double showTime() const { return delayToTime(journey) - hideTime(); }
  double getRate() const;  // the share of its way that is done
  bool isVisible() const { return progress >= hide; }
};

class BattleCasting final : public PropertyVO<CastKey> {
 public:
  // --- for everybody
  int guid = 0;
  BattleUnit* context = nullptr;  // the caster
  const BattleSpellInfo* si = nullptr;
  std::optional<BattlePolicy> policy;
  BattleUnit* mark = nullptr;  // the main target
  int delay = 0;               // ticks left in the current state
  int curJurney = 0;           // its length, for views
  std::vector<BattleUnit*> targets, hit_targets;
  const BattleEffect* cancelFx = nullptr;  // the hit cancelled last

  int state() const { return int(getValue(CastKey::state)); }
  bool isRoundSpell() const { return !policy || policy->round_spell; }

  // The hits by the effect they come from, from the release on.
  struct SieHits {
    const BattleSpellInitiativeEffect* sie;
    std::vector<const BattleEffect*> hits;
  };
  std::vector<SieHits> getEffectsSplitBySie() const;

  // --- for the battle
  BattleCasting(Battle& battle, const BattleSpellInfo& si, BattleUnit& caster, const BattlePolicy* policy);
  void start();  // chooses its targets and sets the caster moving
  void Update();
  void onPause() { setValue(CastKey::pause, 1); }
  void Interrupt(int kind);
  void AddTarget(BattleUnit& unit);
  void AddHitTarget(BattleUnit& unit);
  bool isRiding() const;  // only lends its effects to the cast it rides on
  std::vector<BattleEffect>& hits() { return hits_; }

 private:
  using Units = std::vector<BattleUnit*>;
  // The targets of one effect. Where it repeats with new targets, a group for each repetition; a single group serves
  // all.
  struct Chosen {
    std::vector<Units> groups;
    int repetitions = 1;
    Units& group(int repetition) { return groups[groups.size() == 1 ? 0 : size_t(repetition)]; }
  };

  void enter(int state, int ticks);
  bool countDown();
  int travel(double x1, double y1, double x2, double y2, double speed) const;
  void Select(const BattleSpellInitiativeEffect& effect);
  void fork();
  void cast(const BattleSpellInitiativeEffect& effect, Chosen& chosen);
  void land();
  void afterLanding();
  void Reset();
  void CalCurPosition();
  void cancelHits();
  void leave();
  GridPoint destination() const;
  void logState(const char* format) const;

  Battle& battle_;
  std::vector<const BattleSpellInitiativeEffect*> sies_;  // its own, then those of spells that ride along
  std::vector<Chosen> targets_group_;                     // for each of them
  Units recent_;                                          // whom the effect chosen last reaches
  std::vector<BattleEffect> hits_;
  int wait_ = 0, journey_ = 0, interrupt_state_ = INTERRUPT_STATE_NONE;
};

}  // namespace zaro
