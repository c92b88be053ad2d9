// One combatant: a hero, a monster, an angel or a summoned unit. Its values are a record that views watch by UnitKey.
#pragma once
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/property_vo.h"
#include "sim/battle_buff.h"

namespace zaro {

class Battle;
class BattleCasting;
class BattleEngine;
class BattlePrototype;
struct BattleClientBuff;
struct BattleEffect;
struct BattlePolicy;

// A fighter as a server, the player's record or a stage names it: what BattleEngine::newUnit takes.
struct ServerFightUnit {
  int type = FIGHTER_HERO;
  int refer = 0;     // by type: hero id, angel kind, npc_info entry, angel_info entry
  int position = 0;  // 1 to 6; an angel stands at 0 whatever this says
  int level = 0, star = 0, quality = 0, ability = 0, exp = 0;
  std::vector<int> spells;             // slots 1, 2, ...; an angel's two spells and then its six auras; 0 = none
  std::optional<UnitAttributes> unit;  // an npc without it: level, spells and attributes as in their table row
  std::optional<double> hp, energy;    // to start with, where the options save them; absent: full and none
  bool hire = false;
  int64_t renter_id = 0;
};

// Changes that buffs make to numbers: value x (1 + scale) + value. Kept under an id, or under spell class and field.
struct BattleModifier {
  int64_t id = 0;
  double scale = 0, value = 0;
};
class BattleModifiers {
 public:
  const BattleModifier* find(int64_t id) const {
    for (auto& it : list_)
      if (it.id == id) return &it;
    return nullptr;
  }
  BattleModifier& entry(int64_t id);
  double apply(int64_t id, double number) const {
    auto* it = find(id);
    return it ? number * (1 + it->scale) + it->value : number;
  }
  void removeSpell(uint32_t node);
  void clear() { list_.clear(); }

 private:
  std::vector<BattleModifier> list_;
};

// What ties a summoned unit, or another form of a unit, to the one that called it.
struct BttleUnitCall {
  BattleUnit* caller = nullptr;
  int Type = UNIT_CALL_NONE;
  int duration = 0, delay = 0;  // rounds granted, rounds left
  bool live_by_giver = false, cleanup = false;
};
struct BattleUnitCallArgs {
  int Type = UNIT_CALL_NONE;
  uint32_t npc = 0;                    // 0: the caller's own entry
  bool attr_dependence = false;        // its attributes are shares (`attr_rates`) of the caller's
  bool state_dependence = false;       // it begins with the caller's share of hp and energy
  std::array<double, 3> attr_rates{};  // for plain attributes, for what rates begin with, for rates
  int duration = 0;
  bool live_by_giver = false, cleanup = false;
};

class BattleUnit final : public PropertyVO<UnitKey> {
 public:
  explicit BattleUnit(int rid);

  // --- for everybody
  std::string name;
  std::string display;                                                   // id of its figure
  std::array<const BattleSpellInfo*, UNIT_MAX_SPELL_SIZE + 1> spells{};  // by slot, from 1; 5 is a hero's strike
  std::vector<int> auras;                                                // entries of an angel's auras, by slot
  std::optional<BttleUnitCall> unit_call;
  Battle* battle = nullptr;
  bool isNpc = false;
  bool isTemp = false;  // put on the stage by a story
  // In the order they came; each lives as long as the battle. Loops that may end some go over a copy.
  std::vector<BattleBuff*> buffs;

  int guid() const { return int(getValue(UnitKey::guid)); }
  int side() const { return int(getValue(UnitKey::side)); }
  int place() const { return int(getValue(UnitKey::place)); }
  bool isAngel() const { return getValue(UnitKey::Type) == FIGHT_UNIT_TYPE_ANGEL; }
  bool died(bool strict) const {  // strict: for good; else also while it waits for its revival
    double state = getValue(UnitKey::state);
    return state == UnitStateDeath || (!strict && state == UnitStateZombie);
  }
  bool isAlive() const { return !died(false); }
  bool isWeak() const { return IsDizziness(); }
  int Row() const { return place() > 3 ? 1 : 0; }
  int Col() const { return place() > 0 ? (place() - 1) % 3 : 1; }
  int OtherSide() const { return reverseSide(side()); }

  // An attribute by its id, with what buffs change about it.
  double getValueByType(int attribute) const;
  void setValueByType(int attribute, double value);

  const BattleSpellInfo* getNormalAttackSkill() const { return spells[UNIT_SPELL_STRIKE_ENTRY]; }
  const BattleSpellInfo* getAngelMainAura() const;
  const char* getSkillAction(int entry) const;  // the figure's animation for that spell

  // The first valid buff that keeps it from casting (that spell, or anything), that confuses it; null when free.
  const BattleBuff* IsControlled(const BattleSpellInfo* spell) const;
  const BattleBuff* IsConfused() const { return firstValid(BattleBuffInfo::EFF_HUNLUAN); }
  const BattleBuff* IsDizziness() const { return firstValid(BattleBuffInfo::EFF_XUANYUN); }
  const BattleBuff* IsMorph() const { return firstValid(BattleBuffInfo::EFF_BIANYANG); }
  const BattleBuff* getBuff(int64_t node) const;
  const BattleBuff* getBuffByClsAndArg0(int64_t node, int arg) const;
  const BattleBuff* GetBuffByGuid(int guid) const;

  // --- for tools that keep a unit between fights, or change it before one
  std::string ToSaveDetail() const;                  // "hp,energy"; BattleTeam::FromSaveDetail reads it
  void AddClientBuff(const BattleClientBuff& buff);  // raises the base attribute that it names
  void AddClientBuffs(const std::vector<BattleClientBuff>& buffs);

  // --- making (BattleEngine::newUnit and summons)
  bool init(const ServerFightUnit& fighter, BattlePrototype& prototype);
  bool initByNpcVO(const BattleNpcInfo& row, BattlePrototype& prototype);

  // --- for the battle
  std::vector<int> skill_order;
  std::vector<const BattleBuffInfo*> init_buffs;
  std::vector<BattleBuffInfo*> out_buffs;
  BattleModifiers additional, spell_additional;
  const BattleSpellInfo* main_spell = nullptr;  // cast before the fight
  BattleUnit* killer = nullptr;

  void Reset();
  void Truncate();
  std::string validate() const;
  void ResetPos();
  void setLowestDamage();

  double EA() const;      // attack
  double BaseEA() const;  // attack without buffs
  double ED(int damage_type) const;
  double HitRate() const;
  double DuckRate() const;
  double CritRate() const;
  double CritDamageRate() const;
  double TenacityRate() const;
  double BlockRate() const;
  double LowestHurt(double value, double factor) const;
  double getSiField(const BattleSpellInfo& spell, int field) const;
  double getSieField(const BattleSpellInitiativeEffect& effect, int field, int index = 0) const;
  double CheckDamageLimit(double value, double limit, const BattleSpellInitiativeEffect* effect) const;
  void AddDamageAndHeal(double damage, double heal);

  void AddBuff(const BattleBuffInfo& info, BattleUnit& provider, const BattleSpellInitiativeEffect* sie);
  void RemoveBuffByGuid(int guid);
  void RemoveBuffByClass(int64_t node);
  void RemoveAllBuffs();
  void RemoveAllNormalBuffs();
  void RemoveBuffsByProvider();
  void ClearBuffs(int kind, int count);

  bool TriggerReplace(const BattleSpellInfo& spell, const BattlePolicy* policy);
  std::vector<Ref<BattleCasting>> TriggerNoAction(const BattleCasting& cast);
  void onfire();
  void oncast(BattleUnit& caster, const BattleEffect& effect, const BattleCasting& cast);
  void onaftercast(const BattleCasting& cast);
  void onafteraction(const BattleCasting& cast);
  void onafterround();
  void onbeforedamage(BattleUnit& attacker, double& num, const BattleCasting* cast, const BattleBuff* buff);
  void onbeforeheal(double& num) const;
  void onbeforehit(int attribute, double& num);
  void onafterhit(int attribute, double num, BattleUnit* source);
  void ondeath();
  void onkilled(BattleUnit& killer);
  void Interrupt(int state);
  void RemoveEffectsByTarget();  // its cast no longer hits itself: for rules that spare the caster

  Ref<BattleUnit> NewCallee(const BattleUnitCallArgs& args);
  void KillSelf();
  void KillCalleeByProvider();
  void KillMorphCaller();
  void ClearCalleeSelf();
  void RemoveCalleeByProvider();
  void RemoveCalleeSelf();
  int GetCallerId() const { return unit_call && unit_call->caller ? unit_call->caller->guid() : 0; }
  int GetCallType() const { return unit_call ? unit_call->Type : UNIT_CALL_NONE; }

 private:
  bool initHero(const ServerFightUnit& fighter, BattlePrototype& prototype);
  bool initAngel(const ServerFightUnit& fighter, BattlePrototype& prototype);
  void initBaseHeroInfo(const BattleNpcInfo& row);
  void initByPropertyUnit(const UnitAttributes& unit);
  bool initSpells(std::span<const int> entries, int strike, BattlePrototype& prototype);
  double rate(int rateAttribute, int baseAttribute, int growth) const;
  void stackBuff(const BattleBuffInfo& info, BattleUnit& provider, const BattleSpellInitiativeEffect* sie);
  void onaddbuff(BattleBuff& buff);
  void dealbuffOfType1(BattleBuff& buff, int flag);
  void dealbuffOfType100(const BattleBuff& buff, int flag);
  void putAdditional(int attribute, double scale, double value, int flag);
  void changeMaximumHp(BattleBuff& buff, int flag);
  const BattleBuff* firstBuff(int type) const;
  const BattleBuff* firstValid(int type) const;
  bool isStrikeFor(const BattleSpellInfo& spell) const;
  void TriggerWithAction(const BattleCasting& cast);
  bool isUnderBound(const BattleBuffInfo& info) const;
  double lostHpShare() const;
  bool isProtected(const BattleUnit& attacker);
  void explode();
  void takeOver(BattleUnit& from);
  void followShare(const BattleUnit& other);
};

}  // namespace zaro
