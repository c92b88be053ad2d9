// What happens around a unit's actions, and how its buffs change what it deals and takes.
#include "base/text.h"
#include "sim/battle_engine.h"
#include "sim/rule_names.h"

namespace zaro {

using K = UnitKey;
using Info = BattleBuffInfo;

// Hooks that a unit answers when a cast, a blow, healing, a death or the end of its turn concerns
// it. They look through the unit's buffs by type and read chances, shares and amounts from the
// buff's args. Changes of hp and energy go out through engine.update, further casts through
// engine.Action. Amounts are signed: a negative num on hp is damage, a positive one healing.
// onbeforedamage, onbeforeheal and onbeforehit rewrite num in place, while onafterhit settles what
// follows: broken shields, energy for pain and death. The hooks share buffs, strike_count and
// cur_casting.
const BattleBuff* BattleUnit::firstBuff(int type) const {
  for (auto* buff : buffs)
    if (buff->bi->Type == type) return buff;
  return nullptr;
}

// The cast is looked up by the number in cur_casting, and when none is found nothing happens.
// oncast passes the normal state, a death in onafterhit the forced one.
void BattleUnit::Interrupt(int state) {
  if (auto* cast = battle->getCast(int(getValue(K::cur_casting)))) cast->Interrupt(state);
}

// --- spells that others set off

static constexpr BattlePolicy kParasitic{.flags = BattlePolicy::PolicyFlagParasitic};
// round_spell is set here because the replacement takes the place of the unit's own strike, while
// a parasitic spell only accompanies another cast.
static constexpr BattlePolicy kReplacing{.round_spell = true, .flags = BattlePolicy::PolicyFlagParasitic};

// Whether the strike that is due, or was made last, is one of those that the spell waits for.
bool BattleUnit::isStrikeFor(const BattleSpellInfo& spell) const {
  if (spell.frequency == 0) return true;
  int frequency = ToUint16(spell.frequency);
  // The count holds the strikes already made, hence the 1 for the one in hand: with a frequency of
  // 3 and a count of 2, the third strike is due. The test for more than 0 also keeps the remainder
  // from dividing by zero.
  return frequency > 0 && (getIntValue(K::strike_count) + 1) % frequency == 0;
}

// A spell cast in place of the strike.
bool BattleUnit::TriggerReplace(const BattleSpellInfo& spell, const BattlePolicy* policy) {
  // Only strikes can be replaced, and what replaces them is of type AUX, so a replacement is never
  // replaced in turn. A null policy passes as the unit's own round, but one without round_spell is
  // turned down.
  if (spell.Type != SPELL_TYPE_STRIKE || (policy && !policy->round_spell) || IsConfused()) return false;
  // Higher slots go first. A spell that Action refuses leaves the chance to the next lower slot,
  // and false at the end means that the strike was not replaced.
  for (int slot = HERO_MAX_SPELL_SIZE; slot >= 2; --slot) {
    auto* aux = spells[slot];
    if (!aux || aux->Type != SPELL_TYPE_AUX || aux->trigger != SPELL_TRIGGER_BY_STRIKE_REPLACE || !isStrikeFor(*aux))
      continue;
    if (battle->log)
      battle->log->line("replace cast: entry=%.6f trigger=%.6f when=%.6f", {aux->entry, aux->trigger, spell.Type});
    if (battle->engine.Action(*aux, *this, &kReplacing)) return true;
  }
  return false;
}

// Spells that ride along with a cast in the making.
std::vector<Ref<BattleCasting>> BattleUnit::TriggerNoAction(const BattleCasting& cast) {
  std::vector<Ref<BattleCasting>> riding;
  if (IsConfused()) return riding;
  // Every due spell is cast here, not just the first, and the casts that come of it are handed
  // back to the caller from the highest slot to the lowest.
  for (int slot = UNIT_MAX_SPELL_SIZE; slot >= 2; --slot) {
    auto* aux = spells[slot];
    if (!aux || aux->Type != SPELL_TYPE_AUX) continue;
    // The spell before the fight rides on the main spell alone. Comparing the entries also keeps
    // the main spell from riding on itself, and without a main_spell it is not due.
    bool due = false;
    if (aux->trigger == SPELL_TRIGGER_BY_INITIATIVE_NO_ACTION) due = cast.si->Type == SPELL_TYPE_INITIATIVE;
    else if (aux->trigger == SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION)
      due = main_spell && aux->entry != main_spell->entry && cast.si->entry == main_spell->entry;
    else if (aux->trigger == SPELL_TRIGGER_BY_STRIKE_NO_ACTION)
      due = cast.si->Type == SPELL_TYPE_STRIKE && cast.isRoundSpell() && isStrikeFor(*aux);
    if (!due) continue;
    if (battle->log)
      battle->log->line("parasitic cast no action: entry=%.6f trigger=%.6f, when=%.6f",
                        {aux->entry, aux->trigger, cast.si->Type});
    // A cast that could not be made is left out, so riding holds no empty references.
    if (auto made = battle->engine.Action(*aux, *this, &kParasitic)) riding.push_back(std::move(made));
  }
  return riding;
}

// A spell that follows a cast.
void BattleUnit::TriggerWithAction(const BattleCasting& cast) {
  if (IsConfused()) return;
  for (int slot = HERO_MAX_SPELL_SIZE; slot >= 2; --slot) {
    auto* aux = spells[slot];
    if (!aux || aux->Type != SPELL_TYPE_AUX) continue;
    bool due = false;
    if (aux->trigger == SPELL_TRIGGER_BY_INITIATIVE_ACTION) due = cast.si->Type == SPELL_TYPE_INITIATIVE;
    else if (aux->trigger == SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION) due = cast.si->trigger == SPELL_TRIGGER_BEFORE_FIGHT;
    else if (aux->trigger == SPELL_TRIGGER_BY_STRIKE_ACTION)
      due = cast.si->Type == SPELL_TYPE_STRIKE && cast.isRoundSpell() && isStrikeFor(*aux);
    if (!due) continue;
    if (battle->log)
      battle->log->line("parasitic cast with action: entry=%.6f trigger=%.6f, when=%.6f",
                        {aux->entry, aux->trigger, cast.si->Type});
    // One follower is enough: the first that Action accepts ends the search, while a refused one
    // lets the lower slots try.
    if (battle->engine.Action(*aux, *this, &kParasitic)) return;
  }
}

// --- actions and turns

void BattleUnit::onfire() {
  for (auto* buff : BuffList(buffs)) {
    // The type is tested before the chance, so Happen is asked only for buffs that can use it.
    // Each such buff has its own try, and several may pay out.
    if (buff->bi->Type != Info::EFF_SPELL_SP_ADD || !battle->algorithm.Happen(buff->bi->args[0])) continue;
    // The gain is a share of the maximum, not of the present energy: 0.1 of 1000 gives 100.
    double gain = buff->bi->args[1] * getValueByType(UNIT_ATTR_MAX_ENERGY);
    battle->engine.update(*this, UNIT_ATTR_ENERGY, gain, nullptr, nullptr, buff);
  }
}

// An effect of a cast has reached this unit.
void BattleUnit::oncast(BattleUnit& caster, const BattleEffect& effect, const BattleCasting& cast) {
  // This stands before the check of the type because spells other than strikes can interrupt as
  // well.
  if (effect.sie->interrupt == 1) Interrupt(INTERRUPT_STATE_NORMAL);
  if (cast.si->Type != SPELL_TYPE_STRIKE) return;
  for (auto* buff : BuffList(buffs)) {
    // Only a strike is answered, and at most once. A buff whose chance fails leaves the next one
    // its own try.
    if (buff->bi->Type != Info::EFF_FANJI || !battle->algorithm.Happen(buff->bi->args[0])) continue;
    auto* strike = getNormalAttackSkill();
    if (!strike) continue;
    BattlePolicy policy{&caster, buff->bi->args[1], 0, false, BattlePolicy::PolicyFlagRetaliate};
    battle->engine.Action(*strike, *this, &policy);
    return;
  }
}

void BattleUnit::onaftercast(const BattleCasting& cast) {
  if (isAngel()) return;
  BattleEngine& engine = battle->engine;
  auto& gain = engine.variables;
  // The angel's place may be empty, so a null unit is passed over.
  auto give = [&](BattleUnit* unit, double energy) {
    if (unit) engine.update(*unit, UNIT_ATTR_ENERGY, energy);
  };
  bool ownStrike = cast.si->Type == SPELL_TYPE_STRIKE && cast.isRoundSpell();
  // A cast that hit nobody brings no energy, and neither does one outside the unit's round. A
  // strike pays its targets, the striker and the angel, an AUX spell the caster and the angel, an
  // initiative spell the angel alone.
  if (cast.isRoundSpell() && !cast.hit_targets.empty()) {
    BattleUnit* angel = battle->team(side()).at(ANGEL_PLACE);
    if (cast.si->Type == SPELL_TYPE_STRIKE) {
      for (auto* unit : cast.hit_targets) give(unit, gain.hero_anger_normal_attacked);
      give(this, gain.hero_anger_normal_attack);
      give(angel, gain.angel_anger_hero_normal_attack);
    } else if (cast.si->Type == SPELL_TYPE_AUX) {
      give(this, gain.hero_anger_normalskill_attack);
      give(angel, gain.angel_anger_normalskill_attack);
    } else if (cast.si->Type == SPELL_TYPE_INITIATIVE) {
      give(angel, gain.angel_anger_hero_cast_spell);
    }
  }
  if (ownStrike) addValue(K::strike_count, 1);
  TriggerWithAction(cast);
  if (!ownStrike) return;
  for (auto* buff : BuffList(buffs)) {
    auto& args = buff->bi->args;
    if (buff->bi->Type != Info::EFF_SHUXING || ToUint8(args[0]) != RULE_STRIKES_TWICE ||
        !battle->algorithm.Happen(args[1]))
      continue;
    // The same spell goes out again with the buff's own numbers. It is not marked as a round
    // spell, so that it does not pass for another strike of the unit's own and repeat itself
    // without end.
    BattlePolicy policy{nullptr, args[2], args[3], false, BattlePolicy::PolicyFlagReHit};
    engine.Action(*cast.si, *this, &policy);
    if (battle->log) battle->log->line("repeate strike launched");
    return;
  }
}

void BattleUnit::onafteraction(const BattleCasting& cast) {
  // Another cast may have taken over cur_casting by now, so it is cleared only while it still
  // names this one.
  if (getValue(K::cur_casting) == cast.guid) setValue(K::cur_casting, 0);
}

// Its turn is over: buffs act and run out.
void BattleUnit::onafterround() {
  BattleEngine& engine = battle->engine;
  if (unit_call) {
    --unit_call->delay;
    if (battle->log)
      battle->log->line("Unit.onafterround:unit=%s,unit.unit_call.duration=%s,unit.unit_call.delay=%s",
                        {guid(), unit_call->duration, unit_call->delay});
  }
  // The loop walks a BuffList and not buffs itself, because RemoveBuffByGuid below changes buffs
  // on the way.
  for (auto* buff : BuffList(buffs)) {
    auto& args = buff->bi->args;
    int type = buff->bi->Type;
    if (type == Info::EFF_DAMAGE || type == Info::EFF_LIUXUE || type == Info::EFF_ZHUOSHAO || type == Info::EFF_HEAL) {
      // At least 1, so that a buff without a period acts every round and the remainder has a
      // divisor.
      int period = std::max<int>(ToUint8(args[5]), 1);
      if (buff->i % period == 0) {
        // k counts the periods gone by and makes the effect grow. With a period of 2 and i at 4, k
        // is 2; a base of 100 with args[3] at 0.1 and args[4] at 5 becomes 100 * 1.2 + 10 = 130.
        int k = buff->i / period;
        double amount = getValueByType(UNIT_ATTR_MAX_HP) * args[0] + args[1] + buff->provider->EA() * args[2];
        amount = amount * (1 + k * args[3]) + k * args[4];
        amount = buff->provider->CheckDamageLimit(amount, buff->bi->damage_limit, buff->sie);
        // Without this floor a negative amount would turn damage into healing, or healing into
        // damage, once the sign is set below.
        if (amount < 0) amount = 0;
        engine.update(*this, UNIT_ATTR_HP, type == Info::EFF_HEAL ? amount : -amount, nullptr, nullptr, buff);
      }
    } else if (type == Info::EFF_NUQI) {
      // Unlike above, a period of 0 means here that the buff gives nothing.
      int period = ToUint8(args[1]);
      if (period > 0 && buff->i % period == 0)
        battle->showEnergy(*this, engine.update(*this, UNIT_ATTR_ENERGY, args[0], nullptr, nullptr, buff));
    }
    // Counted after the effect, so a buff that starts at 0 with a duration of 3 acts at 0, 1 and 2
    // and is then removed.
    ++buff->i;
    if (battle->log)
      battle->log->line("onafterround: check buff #%.6f,class=%.6f,type=%.6f,i=%.6f,duration=%.6f,unit=%.6f",
                        {buff->bi->entry, buff->bi->node, type, buff->i, buff->duration, guid()});
    if (buff->i >= buff->duration) RemoveBuffByGuid(buff->guid);
    battle->CheckDone();
  }
}

// --- damage and healing

// Whether one of the unit's attributes lies under the bound that a buff names.
bool BattleUnit::isUnderBound(const BattleBuffInfo& info) const {
  // With args[1] above 0, hp and energy are measured as a share of their maximum: 300 of 1000 hp
  // lies under a bound of 0.5. Otherwise the plain value is compared with args[2]. A value equal
  // to the bound is not under it.
  int attribute = ToUint8(info.args[0]);
  if (info.args[1] > 0 && attribute == UNIT_ATTR_HP)
    return getValueByType(UNIT_ATTR_HP) / getValueByType(UNIT_ATTR_MAX_HP) < info.args[1];
  if (info.args[1] > 0 && attribute == UNIT_ATTR_ENERGY)
    return getValueByType(UNIT_ATTR_ENERGY) / getValueByType(UNIT_ATTR_MAX_ENERGY) < info.args[1];
  return getValueByType(attribute) < info.args[2];
}

// From 0 at full hp upwards: 700 left of 1000 gives 0.3. Without a maximum it is 0, which also
// avoids the division.
double BattleUnit::lostHpShare() const {
  double maximum = getValueByType(UNIT_ATTR_MAX_HP);
  return maximum > 0 ? (maximum - getValueByType(UNIT_ATTR_HP)) / maximum : 0;
}

// A buff that lets no damage of this attacker through.
bool BattleUnit::isProtected(const BattleUnit& attacker) {
  BattleBridge& bridge = battle->bridge;
  // The first buff that applies decides, so their order matters. Asking is not free: it can use up
  // a charge, so this must be called once for each blow.
  for (auto* buff : buffs) {
    double kind = buff->bi->args[0], damageType = attacker.getValue(K::damage_type);
    // args[0] is the number of blows held off. With 2, the first raises count to 1, the second to
    // 2 and removes the buff.
    if (buff->bi->Type == Info::EFF_WUDI && buff->count < ToInt(kind)) {
      ++buff->count;
      bridge.showTextEffect(*this, {.key = "x01032", .color = BattleText::Yellow});
      // Removing from the list being walked is possible only because the function returns right
      // after.
      if (buff->count == kind) RemoveBuffByGuid(buff->guid);
      return true;
    }
    if (buff->bi->Type == Info::EFF_IMMUNE) {
      if (kind == 1 && damageType == DAMAGE_TYPE_POWER) {
        bridge.showSpecialEff(*this, "FF_physical_immune");
        return true;
      }
      if (kind == 2 && damageType == DAMAGE_TYPE_MAGIC) {
        bridge.showSpecialEff(*this, "FF_magic_immune");
        return true;
      }
      if (kind == 99) return true;
    }
    if (buff->bi->Type == Info::EFF_BIANYANG && kind == 0) return true;
  }
  return false;
}

void BattleUnit::onbeforedamage(BattleUnit& attacker, double& num, const BattleCasting* cast, const BattleBuff* buff) {
  // Protection comes before all sums: the blow becomes 0 whatever the bonuses would have been.
  if (isProtected(attacker)) {
    num = 0;
    return;
  }
  // All bonuses and reductions are added up in these two and applied once at the end, so the order
  // of the rules below does not change the result.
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
    if (it->bi->Type == Info::EFF_SHUXING && ToUint8(args[0]) == RULE_STRONGER_WHEN_HURT)
      scale += attacker.lostHpShare() * args[3];
  }
  // Poison, bleeding and fire are types 2 to 4.
  auto wound = [](int type) {
    // Gives 0 to 2 for the three wounds and -1 for other types. The result is added to rule
    // numbers below, so those rules must follow each other in the same order as the buff types.
    return type >= Info::EFF_DAMAGE && type <= Info::EFF_ZHUOSHAO ? type - Info::EFF_DAMAGE : -1;
  };
  // Flags instead of a count: two bleeding buffs on the unit raise the attacker's bonus only once.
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
  // Here the wound itself deals the damage, and the bonus is the victim's own.
  if (buff && wound(buff->bi->Type) >= 0) more(*this, RULE_MORE_FROM_POISON + wound(buff->bi->Type));

  // Damage without a cast, such as that of a buff, counts neither as a spell nor as a strike.
  bool bySpell = cast && cast->si->Type != SPELL_TYPE_STRIKE;
  more(attacker, RULE_MORE_DAMAGE);
  less(*this, RULE_LESS_DAMAGE);
  if (bySpell) {
    more(attacker, RULE_MORE_SPELL_DAMAGE);
    less(*this, RULE_LESS_SPELL_DAMAGE);
  }
  // The second set goes into the same sums: 0.1 here and 0.1 above make a factor of 1.2, not 1.21.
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
  double vocation = getValue(K::vocation_id);
  if (vocation >= VOCATION_ZS && vocation <= VOCATION_SS)
    more(attacker, RULE_MORE_TO_WARRIORS + int(vocation) - VOCATION_ZS);

  // The sign is turned for the sum and turned back afterwards. With num at -200, scale at 0.25 and
  // value at -30, damage is 200 * 1.25 - 30 = 220 and num becomes -220. Reductions can bring it
  // down to 0 but never make it healing.
  double damage = -num * (1 + scale) + value;
  num = damage < 0 ? 0 : -damage;

  if (!battle->log) return;
  battle->log->line("Unit.onbeforedamage,value=%.6f,scale=%.6f,add_value=%.6f", {num, scale, value});
  auto list = [&](const BattleUnit& unit, const char* who) {
    for (auto* it : unit.buffs)
      battle->log->line(std::string("onbeforedamage:") + who +
                            "=%.6f,entry=%.6f,type=%.6f,provider=%.6f,args0=%.6f,args1=%.6f,args2=%.6f,args3=%.6f,"
                            "args4=%.6f,args5=%.6f",
                        {unit.guid(), it->bi->entry, it->bi->Type, it->provider->guid(), it->bi->args[0],
                         it->bi->args[1], it->bi->args[2], it->bi->args[3], it->bi->args[4], it->bi->args[5]});
  };
  list(*this, "unit");
  list(attacker, "attacker");
}

void BattleUnit::onbeforeheal(double& num) const {
  num = additional.apply(RULE_HEALING_TAKEN, num);
  if (num < 0) num = 0;
}

void BattleUnit::onbeforehit(int attribute, double& num) {
  BattleLog* log = battle->log;
  if (attribute == UNIT_ATTR_HP && num < 0) {
    double total = 0;
    for (auto* buff : buffs) {
      auto& args = buff->bi->args;
      if (buff->bi->Type == Info::EFF_HUDUN && buff->remain > 0 && buff->Valid()) {
        if (log)
          log->line("defender buff value=%.6f,buff.capacity=%.6f,buff.remain=%.6f,buff.bi.args[2]=%.6f",
                    {num, buff->capacity, buff->remain, args[2]});
        // A shield takes no more than it has left. At -100 with 60 remaining it absorbs 60, and
        // the next buff in the list sees only what is left of the blow.
        double absorbed = std::min(buff->remain, -num);
        buff->remain -= absorbed;
        total += absorbed;
        num += absorbed;
        // Part of what was absorbed is given back on top: in that case args[2] at 0.5 adds 30 and
        // turns -40 into -10.
        if (args[2] > 0) num += absorbed * args[2];
        if (log) log->line("defender buff value=%.6f", {num});
      } else if (buff->bi->Type == Info::EFF_SHUXING && ToInt(args[0]) == int(RULE_SOFTENS_HEAVY_BLOWS) &&
                 -num > args[3] * getValueByType(UNIT_ATTR_MAX_HP) + args[4]) {
        // The threshold is tested against the blow as the buffs before it left it. A blow of -500
        // with args[1] at 0.3 and args[2] at 20 loses 170 and ends at -330.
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
  if (num <= 0) return;
  if (attribute == UNIT_ATTR_ENERGY && firstBuff(Info::EFF_NO_ENERGY)) num = 0;
  // Only the first such buff counts; further ones do not multiply the healing again.
  if (attribute == UNIT_ATTR_HP)
    if (auto* heals = firstBuff(Info::EFF_HEALED_BY)) num *= heals->bi->args[0];
}

void BattleUnit::onafterhit(int attribute, double num, BattleUnit* source) {
  BattleEngine& engine = battle->engine;
  for (auto* shield : BuffList(buffs)) {
    if (shield->bi->Type != Info::EFF_HUDUN || shield->remain > 0) continue;
    double capacity = std::exchange(shield->capacity, 0);  // it strikes back once, however the blow returns
    // Only a shield that had a capacity strikes back, and never at an angel. With or without an
    // answer, the empty shield is removed below.
    if (capacity > 0 && source && !source->isAngel()) {
      auto found = std::find_if(buffs.begin(), buffs.end(), [](auto* buff) {
        return buff->bi->Type == Info::EFF_SHUXING && ToInt(buff->bi->args[0]) == int(RULE_SHIELD_STRIKES_BACK);
      });
      if (found != buffs.end()) {
        auto& args = (*found)->bi->args;
        // An EA of 400 with args of 0.5, 20 and 0.1 and a capacity of 1000 makes 200 + 20 + 100 =
        // 320.
        double extra = shield->provider->EA() * args[1] + args[2] + capacity * args[3];
        if (extra < 0) extra = 0;
        if (battle->log)
          battle->log->line("defender buff destory:extra damage=%.6f,target=%.6f", {extra, source->guid()});
        engine.update(*source, UNIT_ATTR_HP, -extra, nullptr, nullptr, *found);
      }
    }
    RemoveBuffByGuid(shield->guid);
  }
  // Pain brings energy in proportion to the hp lost: 200 of 1000 hp, a rate of 0.5 and a maximum
  // energy of 1000 give 100. Damage without a source brings none.
  if (isAlive() && attribute == UNIT_ATTR_HP && num < 0 && source) {
    double maximum = getValueByType(UNIT_ATTR_MAX_HP);
    if (maximum > 0)
      engine.update(*this, UNIT_ATTR_ENERGY,
                    -num / maximum * engine.variables.hero_anger_hurt * getValueByType(UNIT_ATTR_MAX_ENERGY));
  }
  // This must come before the buffs are cleared below, for explode looks for its buffs in that
  // list.
  if (died(true)) explode();
  if (!died(false)) return;
  setValueByType(UNIT_ATTR_ENERGY, 0);
  if (died(true)) RemoveAllBuffs();
  else RemoveAllNormalBuffs();
  Interrupt(INTERRUPT_STATE_FORCE);
  RemoveBuffsByProvider();
  KillCalleeByProvider();
  KillMorphCaller();
  battle->ResetEffectTarget();
}

// A dead unit's buffs may hurt those who stood beside it.
void BattleUnit::explode() {
  // Indexed by the dead unit's place, with 0 filling the unused cells. Place 2 has 1, 3 and 5
  // beside it, as in two rows of three.
  static constexpr int ADJOIN_POSITIONS[TEAM_MAX_UNIT_SIZE][3] = {{0, 0, 0}, {2, 4, 0}, {1, 3, 5}, {2, 6, 0},
                                                                  {1, 5, 0}, {2, 4, 6}, {3, 5, 0}};
  for (auto* buff : BuffList(buffs)) {
    if (buff->bi->Type != Info::EFF_EXPLODE) continue;
    battle->bridge.showSpecialEffNew(*this, "se9100100", true, true);
    for (int beside : ADJOIN_POSITIONS[place()]) {
      BattleUnit* unit = beside ? battle->team(side()).at(beside) : nullptr;
      if (!unit || !unit->isAlive()) continue;
      // The share is taken from the neighbour's present hp, not its maximum: 800 hp with args of
      // 0.25 and 50 loses 250.
      double damage = unit->getValueByType(UNIT_ATTR_HP) * buff->bi->args[0] + buff->bi->args[1];
      battle->engine.update(*unit, UNIT_ATTR_HP, damage < 0 ? 0 : -damage, nullptr, nullptr, buff);
    }
  }
}

// A buff may let it wait for its revival instead.
void BattleUnit::ondeath() {
  for (auto* buff : BuffList(buffs)) {
    auto& args = buff->bi->args;
    if (buff->bi->Type != Info::EFF_FUHUO) continue;
    // Removed before the chance is tried, so a failed revival uses up its buff too, and the next
    // one gets its own try.
    RemoveBuffByGuid(buff->guid);
    if (!battle->algorithm.Happen(args[0])) continue;
    setValue(K::state, UnitStateZombie);
    setValueByType(UNIT_ATTR_ENERGY, 0);
    // A maximum of 2000 with args[2] at 0.3 and args[3] at 50 brings the unit back with 650 hp.
    double hp = RoundX(getValueByType(UNIT_ATTR_MAX_HP) * args[2] + args[3]);
    // Without hp it waits for ever. Servers do the same, so it must stay so.
    if (hp > 0) {
      battle->ICU.push_back({this, hp, RoundX(args[4]), ToUint16(args[1])});
      return;
    }
  }
}

void BattleUnit::onkilled(BattleUnit& killer) {
  // A hero that died in the meantime earns nothing; an angel is not asked whether it is alive.
  if (!killer.isAngel() && !killer.isAlive()) return;
  auto& gain = battle->engine.variables;
  double energy = killer.isAngel() ? gain.angel_anger_kill_enemy : gain.hero_anger_kill_enemy;
  // The option, when set, has the last word: it gets the usual energy and its result replaces it,
  // in the text shown as well.
  if (battle->options.killEnergy) energy = battle->options.killEnergy(killer, energy);
  battle->engine.update(killer, UNIT_ATTR_ENERGY, energy);
  if (energy != 0)
    battle->bridge.showHeadIconEffect(killer, {.key = "x01018", .value = toText(energy), .color = BattleText::Yellow});
}

}  // namespace zaro
