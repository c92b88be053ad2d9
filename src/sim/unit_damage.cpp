// How buffs change what a unit deals and takes, and what follows from a blow: shields that break, energy, death.
#include "base/text.h"
#include "sim/battle_engine.h"
#include "sim/rule_names.h"

namespace zaro {

using K = UnitKey;
using Info = BattleBuffInfo;

// Whether one of the unit's attributes lies under the bound that a buff names.
bool BattleUnit::isUnderBound(const BattleBuffInfo& info) const {
  int attribute = ToUint8(info.args[0]);
  // For hp and energy a positive args[1] is a share of the maximum: at 0.3, 250 of 1000 lies under
  // it and exactly 300 does not. Otherwise args[2] is an absolute bound.
  if (info.args[1] > 0 && attribute == UNIT_ATTR_HP)
    return getValueByType(UNIT_ATTR_HP) / getValueByType(UNIT_ATTR_MAX_HP) < info.args[1];
  if (info.args[1] > 0 && attribute == UNIT_ATTR_ENERGY)
    return getValueByType(UNIT_ATTR_ENERGY) / getValueByType(UNIT_ATTR_MAX_ENERGY) < info.args[1];
  return getValueByType(attribute) < info.args[2];
}

double BattleUnit::lostHpShare() const {
  double maximum = getValueByType(UNIT_ATTR_MAX_HP);
  // Ranges from 0 at full hp upwards, 0.75 with 250 of 1000 left; a maximum of 0 gives 0 instead
  // of a division by zero.
  return maximum > 0 ? (maximum - getValueByType(UNIT_ATTR_HP)) / maximum : 0;
}

// A buff that lets no damage of this attacker through.
bool BattleUnit::isProtected(const BattleUnit& attacker) {
  BattleBridge& bridge = battle->bridge;
  // Asking has a cost: EFF_WUDI counts each blow it stops, so this may be called just once per
  // blow. The first buff that protects answers, and later ones aren't used up.
  for (auto* buff : buffs) {
    double kind = buff->bi->args[0], damageType = attacker.getValue(K::damage_type);
    if (buff->bi->Type == Info::EFF_WUDI && buff->count < ToInt(kind)) {
      ++buff->count;
      bridge.showTextEffect(*this, {.key = "x01032", .color = BattleText::Yellow});
      // With args[0] 3 the third blow is still stopped and then the buff goes. The return right
      // after keeps the loop from going on over a changed list.
      if (buff->count == kind) RemoveBuffByGuid(buff->guid);
      return true;
    }
    if (buff->bi->Type == Info::EFF_IMMUNE) {
      if (kind == DAMAGE_TYPE_POWER && damageType == DAMAGE_TYPE_POWER) {
        bridge.showSpecialEff(*this, "FF_physical_immune");
        return true;
      }
      if (kind == DAMAGE_TYPE_MAGIC && damageType == DAMAGE_TYPE_MAGIC) {
        bridge.showSpecialEff(*this, "FF_magic_immune");
        return true;
      }
      // An argument of 99 stops damage whatever the attacker's damage type.
      if (kind == 99) return true;
    }
    if (buff->bi->Type == Info::EFF_BIANYANG && kind == 0) return true;
  }
  return false;
}

void BattleUnit::onbeforedamage(BattleUnit& attacker, double& num, const BattleCasting* cast, const BattleBuff* buff) {
  if (isProtected(attacker)) {
    num = 0;
    return;
  }
  // num is negative for damage. Every rule adds to these two sums, so percentages add up instead
  // of multiplying: 0.2 and 0.3 make 0.5, not 0.56.
  double scale = 0, value = 0;
  auto more = [&](const BattleUnit& unit, int id) {
    if (auto* it = unit.additional.find(id)) {
      scale += it->scale;
      value += it->value;
    }
  };
  auto less = [&](const BattleUnit& unit, int id) {
    if (auto* it = unit.additional.find(id)) {
      scale -= it->scale;
      value -= it->value;
    }
  };

  for (auto* it : attacker.buffs) {
    auto& args = it->bi->args;
    if (it->bi->Type == Info::EFF_STRONG_UNDER && attacker.isUnderBound(*it->bi)) scale += args[3];
    // args[3] is the bonus at total loss: with 0.4 and three quarters of the hp gone it adds 0.3.
    if (it->bi->Type == Info::EFF_SHUXING && ToUint8(args[0]) == RULE_STRONGER_WHEN_HURT)
      scale += attacker.lostHpShare() * args[3];
  }
  // Poison, bleeding and fire are types 2 to 4.
  auto wound = [](int type) {
    // Maps the three wounding types to 0, 1 and 2 and the rest to -1. The rule numbers for these
    // wounds run in the same order, so the result serves as an offset to them.
    return type >= Info::EFF_DAMAGE && type <= Info::EFF_ZHUOSHAO ? type - Info::EFF_DAMAGE : -1;
  };
  // Flags rather than counts: a target with three poisons earns the attacker the bonus against the
  // poisoned once.
  std::array<bool, 3> carries{};
  for (auto* it : buffs) {
    auto& args = it->bi->args;
    int type = it->bi->Type;
    if (type == Info::EFF_WEAK_UNDER && isUnderBound(*it->bi)) scale += args[3];
    if (type == Info::EFF_SHUXING) {
      int rule = ToUint8(args[0]);
      if (rule == RULE_LESS_FROM_ANGELS && attacker.isAngel()) {
        scale -= args[2];
        value -= args[3];
      }
      if (rule == RULE_MORE_WHEN_HURT) scale += lostHpShare() * args[3];
      if (rule == RULE_LESS_WHEN_HURT) scale -= lostHpShare() * args[3];
    }
    if (wound(type) >= 0) carries[size_t(wound(type))] = true;
  }
  for (size_t i = 0; i < carries.size(); ++i)
    if (carries[i]) more(attacker, RULE_MORE_TO_POISONED + int(i));
  // This applies when the damage itself comes from a wounding buff, and it reads the target's own
  // sums, not the attacker's.
  if (buff && wound(buff->bi->Type) >= 0) more(*this, RULE_MORE_FROM_POISON + wound(buff->bi->Type));

  // Damage without a cast counts neither as spell nor as strike, so the rules for both are passed
  // over.
  bool bySpell = cast && cast->si->Type != SPELL_TYPE_STRIKE;
  more(attacker, RULE_MORE_DAMAGE);
  less(*this, RULE_LESS_DAMAGE);
  if (bySpell) {
    more(attacker, RULE_MORE_SPELL_DAMAGE);
    less(*this, RULE_LESS_SPELL_DAMAGE);
  }
  more(attacker, RULE_MORE_DAMAGE_2);
  less(*this, RULE_LESS_DAMAGE_2);
  if (bySpell) {
    more(attacker, RULE_MORE_SPELL_DAMAGE_2);
    less(*this, RULE_LESS_SPELL_DAMAGE_2);
  }
  if (cast && cast->si->Type == SPELL_TYPE_INITIATIVE) more(attacker, RULE_MORE_INITIATIVE_DAMAGE);
  if (cast && cast->si->Type == SPELL_TYPE_STRIKE) more(attacker, RULE_MORE_STRIKE_DAMAGE);
  if (getValue(K::gender) == GENDER_WOMAN) more(attacker, RULE_MORE_TO_WOMEN);
  if (getValue(K::gender) == GENDER_MAN) more(attacker, RULE_MORE_TO_MEN);
  if (attacker.getValue(K::gender) == GENDER_WOMAN) less(*this, RULE_LESS_FROM_WOMEN);
  if (attacker.getValue(K::gender) == GENDER_MAN) less(*this, RULE_LESS_FROM_MEN);
  // The vocations from VOCATION_ZS to VOCATION_SS are consecutive and match the rule numbers in
  // order; one outside that range earns no bonus.
  double vocation = getValue(K::vocation_id);
  if (vocation >= VOCATION_ZS && vocation <= VOCATION_SS)
    more(attacker, RULE_MORE_TO_WARRIORS + int(vocation) - VOCATION_ZS);

  // With num -200, scale 0.25 and value 10 the damage is 200 * 1.25 + 10 = 260, and num becomes
  // -260. If reductions push it below 0, num is 0, so damage can't turn into healing here.
  double damage = -num * (1 + scale) + value;
  num = damage < 0 ? 0 : -damage;

  if (!battle->log) return;
  battle->log->line("Unit.onbeforedamage,value=%.6f,scale=%.6f,add_value=%.6f", {num, scale, value});
  auto list = [&](const BattleUnit& unit, const char* who) {
    for (auto* it : unit.buffs) {
      battle->log->line(std::string("onbeforedamage:") + who +
                            "=%.6f,entry=%.6f,type=%.6f,provider=%.6f,args0=%.6f,args1=%.6f,args2=%.6f,args3=%.6f,"
                            "args4=%.6f,args5=%.6f",
                        {unit.guid(), it->bi->entry, it->bi->Type, it->provider->guid(), it->bi->args[0],
                         it->bi->args[1], it->bi->args[2], it->bi->args[3], it->bi->args[4], it->bi->args[5]});
    }
  };
  list(*this, "unit");
  list(attacker, "attacker");
}

void BattleUnit::onbeforeheal(double& num) const {
  num = additional.apply(RULE_HEALING_TAKEN, num);
  // Reduced healing ends at nothing and doesn't turn into a loss.
  if (num < 0) num = 0;
}

void BattleUnit::onbeforehit(int attribute, double& num) {
  BattleLog* log = battle->log;
  if (attribute == UNIT_ATTR_HP && num < 0) {
    double total = 0;
    // Buffs act in list order, each on what the earlier ones left of the blow.
    for (auto* buff : buffs) {
      auto& args = buff->bi->args;
      if (buff->bi->Type == Info::EFF_HUDUN && buff->remain > 0 && buff->Valid()) {
        if (log) {
          log->line("defender buff value=%.6f,buff.capacity=%.6f,buff.remain=%.6f,buff.bi.args[2]=%.6f",
                    {num, buff->capacity, buff->remain, args[2]});
        }
        double absorbed = std::min(buff->remain, -num);
        // An empty shield stays in the list for now; onafterhit finds it by its remain, lets it
        // strike back and removes it.
        buff->remain -= absorbed;
        total += absorbed;
        num += absorbed;
        // args[2] gives back a share of what was absorbed. A blow of 200 on a shield with 150 left
        // becomes -50, and with 0.2 another 30 comes back, leaving -20. If the shield absorbs the
        // whole blow, num ends above 0 and is treated as healing below.
        if (args[2] > 0) num += absorbed * args[2];
        if (log) log->line("defender buff value=%.6f", {num});
      } else if (buff->bi->Type == Info::EFF_SHUXING && ToInt(args[0]) == int(RULE_SOFTENS_HEAVY_BLOWS) &&
                 -num > args[3] * getValueByType(UNIT_ATTR_MAX_HP) + args[4]) {
        // Only a blow above the bound is softened. With maximum hp 1000 and args[3] 0.2 the bound
        // is 200, so a blow of 300 with args[1] 0.5 loses 150, while one of 200 passes whole.
        double reduction = -num * args[1] + args[2];
        if (log) {
          std::vector<std::string> all;
          for (double arg : args) all.push_back(toText(arg));
          log->line("Reduce %.4f damage (%.4f => %.4f) by buff #%d, args=([%s])",
                    {reduction, num, num + reduction, buff->bi->Type, join(all, " ")});
        }
        num += reduction;
      }
    }
    if (total > 0)
      battle->bridge.showTextEffect(*this, {.key = "x01014", .value = toText(std::floor(total)), .stacked = true});
  }
  // What follows concerns gains only; losses of hp or energy leave here.
  if (num <= 0) return;
  if (attribute == UNIT_ATTR_ENERGY && firstBuff(Info::EFF_NO_ENERGY)) num = 0;
  if (attribute == UNIT_ATTR_HP)
    if (auto* heals = firstBuff(Info::EFF_HEALED_BY)) num *= heals->bi->args[0];
}

void BattleUnit::onafterhit(int attribute, double num, BattleUnit* source) {
  BattleEngine& engine = battle->engine;
  // A copy, because removals and the strike back can change the list during the loop.
  for (auto* shield : std::vector(buffs)) {
    if (shield->bi->Type != Info::EFF_HUDUN || shield->remain > 0) continue;
    double capacity = std::exchange(shield->capacity, 0);  // strikes back once, even if the enemy's shield does too
    if (capacity > 0 && source && !source->isAngel()) {
      auto found = std::find_if(buffs.begin(), buffs.end(), [](auto* buff) {
        return buff->bi->Type == Info::EFF_SHUXING && ToInt(buff->bi->args[0]) == int(RULE_SHIELD_STRIKES_BACK);
      });
      if (found != buffs.end()) {
        auto& args = (*found)->bi->args;
        // The strike back counts the shield's full capacity: EA 200 with args[1] 0.5 and capacity
        // 250 with args[3] 0.4 make 100 + 100 = 200.
        double extra = shield->provider->EA() * args[1] + args[2] + capacity * args[3];
        if (extra < 0) extra = 0;
        if (battle->log)
          battle->log->line("defender buff destory:extra damage=%.6f,target=%.6f", {extra, source->guid()});
        engine.update(*source, UNIT_ATTR_HP, -extra, nullptr, nullptr, *found);
      }
    }
    RemoveBuffByGuid(shield->guid);
  }
  if (isAlive() && attribute == UNIT_ATTR_HP && num < 0 && source) {
    double maximum = getValueByType(UNIT_ATTR_MAX_HP);
    if (maximum > 0) {
      // Energy grows with the share of hp lost: 200 of 1000 with a factor of 0.5 and a maximum
      // energy of 100 gives 10. Damage without a source gives none.
      engine.update(*this, UNIT_ATTR_ENERGY,
                    -num / maximum * engine.variables.hero_anger_hurt * getValueByType(UNIT_ATTR_MAX_ENERGY));
    }
  }
  // Must come before the buffs are removed, since explode reads them.
  if (died(true)) explode();
  // died(false) also holds for a unit that waits for its revival, died(true) does not. The waiting
  // unit keeps some buffs, the other loses them all.
  if (!died(false)) return;
  setValueByType(UNIT_ATTR_ENERGY, 0);
  if (died(true)) RemoveAllBuffs();
  else RemoveAllNormalBuffs();
  Interrupt(INTERRUPT_STATE_FORCE);
  // From here on the unit counts as dead, which is what makes the buffs living by it invalid. The
  // two calls after it check died(true) themselves and do nothing for a unit that waits.
  RemoveBuffsByProvider();
  KillCalleeByProvider();
  KillMorphCaller();
  battle->ResetEffectTarget();
}

// A dead unit's buffs may hurt those who stood beside it.
void BattleUnit::explode() {
  // Indexed by the dead unit's place; 0 fills up a row and is skipped. Place 2, for example,
  // reaches 1, 3 and 5.
  static constexpr int ADJOIN_POSITIONS[TEAM_MAX_UNIT_SIZE][3] = {{0, 0, 0}, {2, 4, 0}, {1, 3, 5}, {2, 6, 0},
                                                                  {1, 5, 0}, {2, 4, 6}, {3, 5, 0}};
  for (auto* buff : std::vector(buffs)) {
    if (buff->bi->Type != Info::EFF_EXPLODE) continue;
    battle->bridge.showSpecialEffNew(*this, "se9100100", true, true);
    for (int beside : ADJOIN_POSITIONS[place()]) {
      BattleUnit* unit = beside ? battle->team(side()).at(beside) : nullptr;
      // Checked for each neighbour in turn, as an earlier blast may have led to its death.
      if (!unit || !unit->isAlive()) continue;
      auto& args = buff->bi->args;
      // The share is of the neighbour's present hp, not its maximum: hp 400, args[0] 0.25 and
      // args[1] 50 make 150.
      double damage = unit->getValueByType(UNIT_ATTR_HP) * args[0] + args[1];
      battle->engine.update(*unit, UNIT_ATTR_HP, damage < 0 ? 0 : -damage, nullptr, nullptr, buff);
    }
  }
}

// A buff may let the unit wait for its revival instead.
void BattleUnit::ondeath() {
  for (auto* buff : std::vector(buffs)) {
    auto& args = buff->bi->args;
    if (buff->bi->Type != Info::EFF_FUHUO) continue;
    // The buff is spent before the draw, so a failed chance uses it up too, and the next such buff
    // gets its try.
    RemoveBuffByGuid(buff->guid);
    if (!battle->algorithm.Happen(args[0])) continue;
    setValue(K::state, UnitStateZombie);
    setValueByType(UNIT_ATTR_ENERGY, 0);
    double hp = RoundX(getValueByType(UNIT_ATTR_MAX_HP) * args[2] + args[3]);
    // Without hp it waits for ever. Servers do the same, so it must stay so.
    if (hp > 0) {
      // The return leaves any further revival buffs unspent by this death.
      battle->ICU.push_back({this, hp, RoundX(args[4]), ToUint16(args[1])});
      return;
    }
  }
}

void BattleUnit::onkilled(BattleUnit& killer) {
  // A killer who is dead by now gains nothing, unless it is an angel.
  if (!killer.isAngel() && !killer.isAlive()) return;
  auto& gain = battle->engine.variables;
  double energy = killer.isAngel() ? gain.angel_anger_kill_enemy : gain.hero_anger_kill_enemy;
  // The option gets the usual amount and its result replaces it; a result of 0 still goes through
  // update but shows no text.
  if (battle->options.killEnergy) energy = battle->options.killEnergy(killer, energy);
  battle->engine.update(killer, UNIT_ATTR_ENERGY, energy);
  if (energy != 0)
    battle->bridge.showHeadIconEffect(killer, {.key = "x01018", .value = toText(energy), .color = BattleText::Yellow});
}

}  // namespace zaro
