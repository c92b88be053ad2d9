// A unit's buffs: how they come, stack, change numbers and go.
#include "sim/battle_engine.h"
#include "sim/rule_names.h"

namespace zaro {

using K = UnitKey;
using Info = BattleBuffInfo;

// Only a buff marked live_by_giver depends on its provider, and without a provider it still counts
// as valid. An invalid buff can stay in the list until RemoveBuffsByProvider sweeps it out, so
// questions about effects have to ask this too.
bool BattleBuff::Valid() const { return !(bi->live_by_giver && provider && provider->died(false)); }

// --- questions

const BattleBuff* BattleUnit::IsControlled(const BattleSpellInfo* spell) const {
  for (auto* buff : buffs) {
    int type = buff->bi->Type;
    // EFF_CHENMO blocks just spells that are not strikes, so it needs a spell to judge: with a
    // null spell it doesn't count as control.
    bool controls = type == Info::EFF_XUANYUN || type == Info::EFF_BIANYANG ||
                    (type == Info::EFF_CHENMO && spell && spell->Type != SPELL_TYPE_STRIKE);
    if (controls && buff->Valid()) return buff;
  }
  return nullptr;
}

const BattleBuff* BattleUnit::firstValid(int type) const {
  for (auto* buff : buffs)
    if (buff->bi->Type == type && buff->Valid()) return buff;
  return nullptr;
}

const BattleBuff* BattleUnit::GetBuffByGuid(int guid) const {
  for (auto* buff : buffs)
    if (buff->guid == guid) return buff;
  return nullptr;
}

// Unlike firstValid, this also returns a buff whose giver is gone.
const BattleBuff* BattleUnit::firstBuff(int type) const {
  for (auto* buff : buffs)
    if (buff->bi->Type == type) return buff;
  return nullptr;
}

const BattleBuff* BattleUnit::getBuff(int64_t node) const {
  for (auto* buff : buffs)
    if (buff->bi->node == node) return buff;
  return nullptr;
}

const BattleBuff* BattleUnit::getBuffByClsAndArg0(int64_t node, int arg) const {
  // Node 1 is looked up by its first argument instead. The loop doesn't compare the node, so a
  // buff of another node with the same args[0] matches as well.
  if (node != 1) return getBuff(node);
  for (auto* buff : buffs)
    if (ToInt(buff->bi->args[0]) == arg) return buff;
  return nullptr;
}

// --- coming

void BattleUnit::AddBuff(const BattleBuffInfo& info, BattleUnit& provider, const BattleSpellInitiativeEffect* sie) {
  // A delegate never enters this unit's list; the battle takes it over, and none of the checks
  // below apply.
  if (info.Type == BUFF_TYPE_DELEGATE) return battle->AddBuff(info, *this);
  auto refuse = [&](const char* text, int size) { battle->bridge.showTextEffect(*this, {.key = text, .size = size}); };
  if (info.isControlDebuff()) {
    for (auto* buff : buffs) {
      auto& args = buff->bi->args;
      if (buff->bi->Type == Info::EFF_MIANYI) {
        int uses = ToUint8(args[0]);
        // An args[0] of 0 means unlimited refusals. With 2, the first control debuff raises count
        // to 1, and the second raises it to 2, which removes the buff but is still refused. The
        // return must follow at once, because the removal changes the list this loop walks.
        if (uses > 0 && ++buff->count >= uses) RemoveBuffByGuid(buff->guid);
        return refuse("x01028", 36);
      }
      // Each resisting buff makes its own draw with chance args[1] until one succeeds, so two of
      // them give two chances.
      if (buff->bi->Type == Info::EFF_SHUXING && ToUint8(args[0]) == RULE_RESISTS_CONTROL &&
          battle->algorithm.Happen(args[1]))
        return refuse("x01027", 36);
    }
  }
  if (provider.side() != side() && info.hit_correct) {
    double difference = provider.getValue(K::level) - getValue(K::level);
    // A giver 3 levels below a target of level 50 has 1 - 0.1 * 3 = 0.7; against a target above
    // level 80 it would be 1 - 0.15 * 3 = 0.55. The chance doesn't sink below 0.5, however large
    // the gap.
    double chance = 1 + (getValue(K::level) > 80 ? 0.15 : 0.1) * difference;
    if (chance < 0.5) chance = 0.5;
    if (!battle->algorithm.Happen(chance)) return refuse("x01029", 0);
  }
  stackBuff(info, provider, sie);
}

// Buffs of one node hold one level at a time: a lower level is dropped silently, a higher one
// replaces what is there, and an equal one stacks if max_stack allows more than one, else it
// replaces too.
void BattleUnit::stackBuff(const BattleBuffInfo& info, BattleUnit& provider, const BattleSpellInitiativeEffect* sie) {
  int there = int(std::count_if(buffs.begin(), buffs.end(), [&](auto* buff) { return buff->bi->node == info.node; }));
  int count = 1;
  if (there > 0) {
    int level = getBuff(info.node)->bi->level;
    if (level > info.level) return;
    // With per_stack 2, max_stack 5 and 4 there, min(2, 1) adds one. At 5 it adds none, and the
    // old ones keep their remaining duration. The first application gives a single buff whatever
    // per_stack says.
    if (level == info.level && info.max_stack > 1) count = std::min(info.per_stack, info.max_stack - there);
    else RemoveBuffByClass(info.node);
  }
  for (int n = 0; n < count; ++n) {
    BattleBuff& buff = *battle->newBuff();
    buff.guid = battle->Counter();
    // The buff keeps a pointer to info, not a copy, so info must outlive it. The same holds for
    // sie and the provider.
    buff.bi = &info;
    buff.duration = info.duration;
    buff.provider = &provider;
    buff.sie = sie;
    // This runs before the buff enters the list, so searches of buffs made while it takes effect
    // don't find the new one.
    onaddbuff(buff);
    if (battle->log) {
      battle->log->line("add buff %.6f (type=%.6f,i=%.6f,durtion=%.6f,stack=%.6f) for unit %.6f.",
                        {info.entry, info.Type, buff.i, buff.duration, n, guid()});
    }
    buffs.push_back(&buff);
    announce(K::buffKey, double(info.node));
  }
}

void BattleUnit::onaddbuff(BattleBuff& buff) {
  auto& args = buff.bi->args;
  BattleBridge& bridge = battle->bridge;
  switch (buff.bi->Type) {
    case Info::EFF_SHUXING: dealbuffOfType1(buff, BUFF_ADD); break;
    case Info::EFF_CHANGE_SPELL: dealbuffOfType100(buff, BUFF_ADD); break;
    case Info::EFF_MIANYI:
      // The loop walks a copy because each removal erases from buffs.
      for (auto* other : std::vector(buffs)) {
        if (!other->bi->isControlDebuff()) continue;
        RemoveBuffByGuid(other->guid);
        if (battle->log) battle->log->line("clean up debuff:%.6f", {other->bi->entry});
      }
      break;
    case Info::EFF_HUDUN: {
      double capacity = getValueByType(UNIT_ATTR_MAX_HP) * args[0] + args[1] + buff.provider->EA() * args[3];
      // capacity keeps the full size for a later strike back, while remain is what blows use up.
      // With 1000 maximum hp, args[0] 0.1, args[1] 50, EA 200 and args[3] 0.5 the size is 100 + 50
      // + 100 = 250, before the giver's own rule for shields changes it.
      buff.capacity = buff.remain = buff.provider->additional.apply(RULE_SHIELDS_GIVEN, capacity);
      if (battle->log) {
        battle->log->line("capacity=%.6f, buff.provider.EA()=%.6f,arg1=%.6f,arg3=%.6f",
                          {buff.capacity, buff.provider->EA(), args[1], args[3]});
      }
      break;
    }
    case Info::EFF_HUNLUAN:
      Interrupt(INTERRUPT_STATE_FORCE_AND_RESET);
      bridge.showSpecialEff(*this, "FF_chaos");
      break;
    case Info::EFF_XUANYUN:
      Interrupt(INTERRUPT_STATE_FORCE_AND_RESET);
      bridge.showSpecialEff(*this, "FF_stun");
      break;
    case Info::EFF_BIANYANG: Interrupt(INTERRUPT_STATE_FORCE_AND_RESET); break;
    case Info::EFF_CHENMO:
      bridge.showSpecialEff(*this, "FF_silent");
      Interrupt(INTERRUPT_STATE_FORCE_AND_RESET);
      break;
    case Info::EFF_ZHUOSHAO: bridge.showSpecialEff(*this, "FF_blazed"); break;
    case Info::EFF_LIUXUE: bridge.showSpecialEffNew(*this, "FF_bleeding", false, false); break;
    case Info::EFF_HP_ONCE: {
      double maximum = getValueByType(UNIT_ATTR_MAX_HP), hp = getValueByType(UNIT_ATTR_HP);
      double floor = maximum * args[2] + args[3];
      double change = maximum * args[0] + args[1];
      // A loss stops at the floor. With maximum 1000, hp 300, a change of -200 and a floor of 150,
      // the change becomes -150. If hp is already under the floor, floor - hp is positive and the
      // min turns it into 0, so the loss never becomes healing.
      if (change < 0 && hp + change < floor) change = std::min(floor - hp, 0.0);
      change = buff.provider->CheckDamageLimit(change, buff.bi->damage_limit, buff.sie);
      battle->engine.update(*this, UNIT_ATTR_HP, change, nullptr, nullptr, &buff);
      break;
    }
  }
  // The giver's buffs lengthen this one, and several add up. Only this buff's duration is changed,
  // as bi is shared with other buffs of the same kind.
  for (auto* lengthens : buff.provider->buffs) {
    auto& by = lengthens->bi->args;
    if (lengthens->bi->Type != Info::EFF_SHUXING) continue;
    if (ToUint8(by[0]) == RULE_LONGER_CONTROL && buff.bi->isControlDebuff()) buff.duration += ToUint8(by[3]);
    if (ToUint8(by[0]) == RULE_LONGER_BUFFS && buff.bi->node == ToUint32(by[1])) buff.duration += ToUint8(by[2]);
  }
}

// --- going

void BattleUnit::RemoveBuffByGuid(int guid) {
  auto found = std::find_if(buffs.begin(), buffs.end(), [&](auto* buff) { return buff->guid == guid; });
  // An unknown guid is ignored, which lets callers walk a copy of the list although some of its
  // buffs may have gone meanwhile.
  if (found == buffs.end()) return;
  BattleBuff& buff = **found;
  buffs.erase(found);
  announce(K::buffKey, -double(buff.bi->node));
  // Only these two types leave sums behind that must be taken back. The others act through their
  // presence in the list or acted once on arrival. Erasing drops just the pointer, so buff can
  // still be read here.
  if (buff.bi->Type == Info::EFF_SHUXING) dealbuffOfType1(buff, BUFF_REMOVE);
  if (buff.bi->Type == Info::EFF_CHANGE_SPELL) dealbuffOfType100(buff, BUFF_REMOVE);
  if (battle->log) {
    battle->log->line("remove buff %.6f (type=%.6f,i=%.6f,durtion=%.6f) for unit %.6f.",
                      {buff.bi->entry, buff.bi->Type, buff.i, buff.duration, this->guid()});
  }
}

void BattleUnit::RemoveBuffByClass(int64_t node) {
  for (auto* buff : std::vector(buffs))
    if (buff->bi->node == node) RemoveBuffByGuid(buff->guid);
}

void BattleUnit::RemoveAllBuffs() {
  for (auto* buff : std::vector(buffs)) RemoveBuffByGuid(buff->guid);
}

// What a unit loses while it waits for its revival: all that spells of the fight gave it.
void BattleUnit::RemoveAllNormalBuffs() {
  for (auto* buff : std::vector(buffs)) {
    // A buff without a spell effect behind it stays, as do those from the two triggers before the
    // fight.
    if (!buff->sie) continue;
    int trigger = buff->sie->si->trigger;
    if (trigger != SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION && trigger != SPELL_TRIGGER_BEFORE_FIGHT)
      RemoveBuffByGuid(buff->guid);
  }
}

// Everywhere on the field, buffs that lived by a giver who is gone.
void BattleUnit::RemoveBuffsByProvider() {
  for (int side : {SideAttacker, SideDefender}) {
    for (int place = 0; place < TEAM_MAX_UNIT_SIZE; ++place) {
      BattleUnit* unit = battle->team(side).at(place);
      if (!unit) continue;
      for (auto* buff : std::vector(unit->buffs)) {
        // This tests each buff on both sides, not just those of this unit, so it must run when the
        // giver already counts as dead.
        if (buff->Valid()) continue;
        if (battle->log) battle->log->line("RemoveBuffsByProvider:buff.class=,provider=,target=");
        unit->RemoveBuffByGuid(buff->guid);
      }
    }
  }
}

void BattleUnit::ClearBuffs(int kind, int count) {
  std::vector<BattleBuff*> candidates;
  for (auto* buff : buffs) {
    // Kind 1 takes both sorts, 2 those that are no debuffs, 3 the debuffs; can_cleanup is required
    // for each.
    if (buff->bi->can_cleanup && (kind == 1 || (kind == 2 && !buff->bi->debuff) || (kind == 3 && buff->bi->debuff)))
      candidates.push_back(buff);
  }
  // Sorting by node makes a draw independent of the order in which different buffs came; the
  // stable sort keeps equal nodes in list order.
  std::stable_sort(candidates.begin(), candidates.end(), [](auto* a, auto* b) { return a->bi->node < b->bi->node; });
  // A count of 0 clears all candidates without a draw.
  if (count == 0 || int(candidates.size()) <= count)
    for (auto* buff : candidates) RemoveBuffByGuid(buff->guid);
  // The draws are made even when everything is gone already.
  for (; count > 0 && !candidates.empty(); --count) {
    BattleBuff* buff = battle->algorithm.Sample(candidates);
    RemoveBuffByGuid(buff->guid);
    // A drawn buff leaves the candidates, so it can't be drawn twice: 5 candidates and count 2
    // make two draws, 2 candidates and count 3 also two.
    std::erase(candidates, buff);
  }
}

// --- what they change

void BattleUnit::putAdditional(int attribute, double scale, double value, int flag) {
  auto& entry = additional.entry(attribute);
  // flag gives the sign, so that removal takes back the same pair that adding put in.
  entry.scale += scale * flag;
  entry.value += value * flag;
  if (battle->log) {
    battle->log->line("delta: attr=%.6f, scale=%.6f, value=%.6f,flag=%.6f,unit=%.6f",
                      {attribute, scale, value, flag, guid()});
  }
}

void BattleUnit::dealbuffOfType1(BattleBuff& buff, int flag) {
  int attribute = ToUint8(buff.bi->args[0]);
  double scale = buff.bi->args[1], value = buff.bi->args[2];
  switch (attribute) {
    case UNIT_ATTR_MAX_HP:
      putAdditional(attribute, scale, value, flag);
      changeMaximumHp(buff, flag);
      break;
    case UNIT_ATTR_AGILITY:
      putAdditional(attribute, scale, value, flag);
      // The order of turns depends on agility, so the unit is placed anew after the sum has
      // changed.
      battle->war.arrange(*this);
      break;
    case UNIT_ATTR_DEFENCEALL:
      putAdditional(UNIT_ATTR_DEFENCE, scale, value, flag);
      putAdditional(UNIT_ATTR_MAGIC_DEFENCE, scale, value, flag);
      break;
    case UNIT_ATTR_POWERMAGIC:
      // The attribute is chosen again on removal, so damage_type has to be the same then as on
      // adding, or the sums don't cancel.
      putAdditional(getValue(K::damage_type) == DAMAGE_TYPE_POWER ? UNIT_ATTR_POWER : UNIT_ATTR_MAGIC, scale, value,
                    flag);
      break;
    case RULE_STRIKES_TWICE:
    case RULE_LONGER_CONTROL:
    case RULE_MORE_WHEN_HURT:
    case RULE_LESS_WHEN_HURT:
    case RULE_STRONGER_WHEN_HURT:
    case RULE_LONGER_BUFFS:
    case RULE_SHIELD_STRIKES_BACK: break;  // rules that read the buff itself
    // Most rules are summed under their own number just like attributes, and onbeforedamage looks
    // them up there.
    default: putAdditional(attribute, scale, value, flag);
  }
}

// Hp and its limit move with the maximum, without counting as damage or healing.
void BattleUnit::changeMaximumHp(BattleBuff& buff, int flag) {
  double limit = getValueByType(UNIT_ATTR_HP_LIMIT), hp = getValueByType(UNIT_ATTR_HP);
  // Removal reverses what was really applied, not what the arguments say.
  double limitChange = -buff.hpLimitChange, hpChange = -buff.hpChange;
  if (flag == BUFF_ADD) {
    // The base maximum counts here, without other buffs. With max_hp 1000 and args[1] 0.2 both
    // rise by 200; an EFF_HEALED_BY of 0.5 lets hp rise by only 100, and removal then takes 200
    // and 100.
    limitChange = hpChange = RoundX(getValue(K::max_hp) * buff.bi->args[1] + buff.bi->args[2]);
    if (hpChange > 0)
      if (auto* heals = firstBuff(Info::EFF_HEALED_BY)) hpChange *= heals->bi->args[0];
  }
  if (limit + limitChange <= 0) limitChange = LOWEST_HP - limit;
  // A dead unit isn't revived by a larger maximum, and a living one isn't killed by a smaller one:
  // hp 90 with a change of -100 gets -89 and stays at 1.
  if (died(false)) hpChange = 0;
  else if (hp + hpChange <= 0) hpChange = 1 - hp;
  if (limit + limitChange < hp + hpChange) hpChange = limit + limitChange - hp;
  setValueByType(UNIT_ATTR_HP, hp + hpChange);
  setValueByType(UNIT_ATTR_HP_LIMIT, limit + limitChange);
  if (flag == BUFF_ADD) {
    // Stored after the clamps above, since removal relies on the amounts that took effect.
    buff.hpLimitChange = limitChange;
    buff.hpChange = hpChange;
  }
  if (battle->log) {
    battle->log->line(flag == BUFF_ADD
                          ? "dealbuffOfType1:add max hp and hp (unit=%.6f,hp=%.6f,max_hp=%.6f,hp_value=%.6f,"
                            "hp_limit_value=%.6f)"
                          : "dealbuffOfType1:minus max hp and hp (unit=%.6f,hp=%.6f,max_hp=%.6f,hp_value=%.6f,"
                            "hp_limit_value=%.6f)",
                      {guid(), getValueByType(UNIT_ATTR_HP), getValueByType(UNIT_ATTR_MAX_HP), hpChange, limitChange});
  }
}

void BattleUnit::dealbuffOfType100(const BattleBuff& buff, int flag) {
  auto& args = buff.bi->args;
  uint32_t node = ToUint32(args[0]);
  int field = ToUint8(args[1]);
  bool replaces = field == SIE_TARGET || field == SIE_ARGS12;
  // A replaced field takes its value from args[5] with scale -1, while the other fields add up
  // args[2] and args[3].
  double scale = replaces ? -1 : args[2], value = replaces ? args[5] : args[3];
  // Spell and field share one key: node 5 and field 3 give 5 * 256 + 3 = 1283.
  int64_t id = int64_t(node) << 8 | field;
  if (!replaces) {
    auto& entry = spell_additional.entry(id);
    entry.scale += scale * flag;
    entry.value += value * flag;
  } else if (flag == BUFF_REMOVE) {
    // Servers forget every change of that spell here, not this one alone.
    if (spell_additional.find(id)) spell_additional.removeSpell(node);
  } else if (!spell_additional.find(id)) {  // the first replacement holds
    spell_additional.entry(id) = {id, scale, value};
  }
  if (battle->log) {
    battle->log->line("putSpellAdditional:class=%.6f,attr=%.6f,scale=%.6f,value=%.6f,flag=%.6f,unit=%.6f",
                      {node, field, scale, value, flag, guid()});
  }
}

}  // namespace zaro
