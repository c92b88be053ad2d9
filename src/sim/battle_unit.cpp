/*
 * Builds one fighter from what the server sent and from the tables, then answers for its spells,
 * attributes and combat rates. init checks the input, lets initHero or initAngel fill the raw
 * values and spell slots, and sets hp and energy after them; when it returns false the unit can be
 * half filled. Later reads go two ways: getValue gives the raw number, while getValueByType and
 * the spell field getters lay modifiers over it. The rates build on modified values, the damage
 * floor and a hero's damage cap on raw ones.
 */
#include "sim/battle_unit.h"

#include "base/log.h"
#include "base/text.h"
#include "sim/battle.h"

namespace zaro {

using K = UnitKey;

namespace {

// A NaN fails this comparison too, so it is refused along with infinities and huge numbers.
bool isSane(double number) { return std::fabs(number) <= 1e12; }

// Packs the node above a low byte that holds the field: node 3 and field 2 give 3 * 256 + 2 = 770,
// and removeSpell gets the node back as 770 >> 8 = 3. The unsigned cast keeps a negative node from
// spreading its sign into the upper bits.
int64_t spellField(int node, int field) { return int64_t(uint32_t(node)) << 8 | uint8_t(field); }

}  // namespace

BattleModifier& BattleModifiers::entry(int64_t id) {
  for (auto& it : list_)
    if (it.id == id) return it;
  return list_.emplace_back(BattleModifier{id});
}

void BattleModifiers::removeSpell(uint32_t node) {
  std::erase_if(list_, [&](auto& it) { return it.id >> 8 == node; });
}

BattleUnit::BattleUnit(int rid) {
  setValue(K::rid, rid);
  setValue(K::scale, 1);
}

// --- making

bool BattleUnit::init(const ServerFightUnit& fighter, BattlePrototype& prototype) {
  bool angel = isAngelFighter(fighter.type);
  int place = angel ? ANGEL_PLACE : fighter.position;
  // An angel has just been given ANGEL_PLACE, so the equality below can fail only for a hero that
  // claims the angel's place.
  bool sane = fighter.type >= 1 && fighter.type <= 4 && place >= 0 && place < TEAM_MAX_UNIT_SIZE &&
              angel == (place == ANGEL_PLACE) && fighter.level >= 0 && fighter.level <= 10000 &&
              isSane(fighter.hp.value_or(0)) && isSane(fighter.energy.value_or(0));
  if (fighter.unit)
    for (auto& it : kUnitAttributes) sane &= isSane((*fighter.unit).*it.field);
  if (!sane) {
    trace("a fighter with impossible values is refused: type %d, refer %d", fighter.type, fighter.refer);
    return false;
  }
  setValue(K::Type, angel ? FIGHT_UNIT_TYPE_ANGEL : FIGHT_UNIT_TYPE_HERO);
  setValue(K::serverType, fighter.type);
  setValue(K::place, place);
  if (!(angel ? initAngel(fighter, prototype) : initHero(fighter, prototype))) {
    trace("the tables lack a fighter or one of its spells: type %d, refer %d, quality %d, star %d", fighter.type,
          fighter.refer, fighter.quality, fighter.star);
    return false;
  }
  // Set after the tables are read, because a missing hp is filled from max_hp. An hp of 0 that was
  // sent is kept, since only an absent one is replaced; absent energy starts at 0.
  setValue(K::hp, fighter.hp.value_or(getValue(K::max_hp)));
  setValue(K::energy, fighter.energy.value_or(0));
  setValue(K::hire, fighter.hire);
  setValue(K::renter_id, double(fighter.renter_id));
  return true;
}

bool BattleUnit::initHero(const ServerFightUnit& fighter, BattlePrototype& prototype) {
  auto* row = fighter.type == FIGHTER_HERO ? prototype.getHeroNpc(fighter.refer, fighter.quality)
                                           : prototype.GetNpcInfo(fighter.refer);
  if (!row) return false;
  // An NPC hero without attributes of its own comes wholly from its row; the level, star, quality
  // and spells that were sent are ignored.
  if (fighter.type == FIGHTER_NPC_HERO && !fighter.unit) return initByNpcVO(*row, prototype);
  // For a key that both calls write, the later one wins: here the fighter's own attributes, in
  // initByNpcVO the columns of the row.
  initBaseHeroInfo(*row);
  if (fighter.unit) initByPropertyUnit(*fighter.unit);
  setValue(K::refer, fighter.refer);
  setValue(K::entry, fighter.type == FIGHTER_HERO ? fighter.refer : prototype.getHeroOfNpc(fighter.refer));
  setValue(K::ability, fighter.ability);
  setValue(K::level, fighter.level);
  setValue(K::star, fighter.star);
  setValue(K::quality, fighter.quality);
  setValue(K::exp, fighter.exp);
  return initSpells(fighter.spells, row->normal_attack_skill, prototype);
}

bool BattleUnit::initByNpcVO(const BattleNpcInfo& row, BattlePrototype& prototype) {
  isNpc = true;
  initByPropertyUnit(row.attributes);
  initBaseHeroInfo(row);
  setValue(K::refer, row.entry);
  setValue(K::entry, row.entry);
  setValue(K::quality, row.quality);
  setValue(K::star, row.star);
  setValue(K::level, row.level);
  return initSpells(row.skills, row.normal_attack_skill, prototype);
}

bool BattleUnit::initAngel(const ServerFightUnit& fighter, BattlePrototype& prototype) {
  auto* row = fighter.type == FIGHTER_ANGEL ? prototype.getAngel(fighter.refer, fighter.star)
                                            : prototype.getAngel(fighter.refer);
  if (!row) return false;
  setValue(K::prototype, row->entry);
  setValue(K::entry, row->entry);
  setValue(K::base_entry, row->angel_entry);
  name = row->name;
  display = row->image_id;
  setValue(K::damage_type, row->attack_type);
  setValue(K::head_icon_id, row->icon);
  setValue(K::initial_energy, row->initial_energy);
  setValue(K::max_energy, row->max_energy);
  setValue(K::quality, row->quality);
  setValue(K::gender, GENDER_WOMAN);
  setValue(K::vocation_id, VOCATION_FS);
  setValue(K::roleType, ROLE_TYPE_ANGEL);
  setValue(K::scale, row->image_zoom_rate);
  // Only an NPC angel without attributes of its own takes level, star and spells from its row.
  bool fromTable = fighter.type == FIGHTER_NPC_ANGEL && !fighter.unit;
  if (fighter.unit) initByPropertyUnit(*fighter.unit);
  setValue(K::refer, fighter.refer);
  setValue(K::level, fromTable ? row->min_level : fighter.level);
  setValue(K::star, fromTable ? row->star : fighter.star);
  setValue(K::ability, fighter.ability);
  setValue(K::exp, fighter.exp);
  // initSpells skips a strike of 0, so no separate strike is learnt; validate lets angels pass
  // without one.
  if (!initSpells(fromTable ? std::span<const int>(row->spells) : fighter.spells, 0, prototype)) return false;
  for (int slot = 3; slot <= UNIT_MAX_SPELL_SIZE; ++slot)
    if (spells[slot]) auras.push_back(spells[slot]->entry);
  return true;
}

void BattleUnit::initBaseHeroInfo(const BattleNpcInfo& row) {
  setValue(K::prototype, row.entry);
  setValue(K::base_entry, row.entry);
  name = row.name;
  display = row.image_id;
  setValue(K::damage_type, row.attack_type);
  setValue(K::head_icon_id, row.head_icon_id);
  setValue(K::initial_energy, row.initial_energy);
  setValue(K::max_energy, row.max_energy);
  setValue(K::vocation_id, row.vocation_id);
  setValue(K::gender, row.gender);
  setValue(K::roleType, row.roleType);
  setValue(K::scale, row.image_zoom_rate);
  skill_order = row.skill_order;
}

void BattleUnit::initByPropertyUnit(const UnitAttributes& unit) {
  for (auto& it : kUnitAttributes) setValue(it.key, unit.*it.field);
}

// The entries fill slots 1, 2, ...; the strike has its own.
bool BattleUnit::initSpells(std::span<const int> entries, int strike, BattlePrototype& prototype) {
  bool complete = true;
  // An entry of 0 or less leaves its slot empty but still uses up the position: 101, 0, 103 go to
  // slots 1 and 3. An unknown entry makes the result false, yet the remaining ones are still
  // looked up.
  auto learn = [&](size_t slot, int entry) {
    if (entry <= 0) return;
    spells[slot] = prototype.GetSpellInfo(entry);
    complete &= spells[slot] != nullptr;
  };
  for (size_t i = 0; i < entries.size() && i < UNIT_MAX_SPELL_SIZE; ++i) learn(i + 1, entries[i]);
  learn(UNIT_SPELL_STRIKE_ENTRY, strike);
  return complete;
}

std::string BattleUnit::validate() const {
  if (isAngel()) return "";
  if (getValue(K::max_hp) <= 0) return "Unit.validate: max_hp <= 0";
  if (!getNormalAttackSkill()) return "!!!!!!Unit.validate: AttackSkill == nil";
  return "";
}

// For the next fight; hp, energy, attributes and spells stay.
void BattleUnit::Reset() {
  // BattleTeam::RecoverHpEnergy caps hp at hp_limit, so the limit cleared here has to be set again
  // before recovery runs, or hp would drop to 0.
  for (K key : {K::hp_limit, K::strike_count, K::px, K::py, K::px0, K::py0, K::state, K::round, K::buffKey,
                K::cur_casting, K::out_damage, K::out_heal, K::pauseState})
    setValue(key, 0);
  init_buffs.clear();
  out_buffs.clear();
}

// The free function zaro::Truncate needs its qualifier below because this method hides it by name.
// A new attribute stays untouched until its key is added to the list.
void BattleUnit::Truncate() {
  for (K key : {K::energy,
                K::max_energy,
                K::initial_energy,
                K::hp,
                K::hp_limit,
                K::max_hp,
                K::power,
                K::defence,
                K::magic,
                K::magic_defence,
                K::agility,
                K::hit_base,
                K::duck_base,
                K::crit_base,
                K::crit_damage_base,
                K::block_base,
                K::block_factor_base,
                K::tenacity_base,
                K::spell_damage_add_scale,
                K::treat_damage_add_scale,
                K::hit_rate,
                K::duck_rate,
                K::crit_rate,
                K::crit_damage_rate,
                K::block_rate,
                K::tenacity_rate,
                K::hp_recovery,
                K::rage_recovery,
                K::lowest_damage})
    setValue(key, zaro::Truncate(getValue(key)));
}

void BattleUnit::ResetPos() {
  // The side has to be set before this is called; init sets only the place.
  auto [x, y] = homeSlot(side(), place());
  setValue(K::px, x);
  setValue(K::py, y);
  setValue(K::px0, x);
  setValue(K::py0, y);
}

std::string BattleUnit::ToSaveDetail() const { return toText(getValue(K::hp)) + "," + toText(getValue(K::energy)); }

void BattleUnit::AddClientBuff(const BattleClientBuff& buff) {
  // The arguments are type, scale and value, and a missing one reads as 0. A raw 200 with scale
  // 0.1 and value 5 becomes 200 * 1.1 + 5 = 225. That is written back, so the next buff builds on
  // 225 and the order matters.
  auto arg = [&](size_t i) { return i < buff.args.size() ? buff.args[i] : 0; };
  UnitKey key = typeToKey(int(arg(0)));
  if (key != K::Count) setValue(key, getValue(key) * (1 + arg(1)) + arg(2));
}
void BattleUnit::AddClientBuffs(const std::vector<BattleClientBuff>& buffs) {
  for (auto& buff : buffs) AddClientBuff(buff);
}

// Stores a snapshot of the raw attack for LowestHurt, so it has to run after the attributes are
// filled and again if they change.
void BattleUnit::setLowestDamage() { setValue(K::lowest_damage, LOWEST_DAMAGE_FACTOR * BaseEA()); }

// --- spells

const BattleSpellInfo* BattleUnit::getAngelMainAura() const {
  // A spell that triggers before the fight wins even over one in a higher slot; among equals the
  // highest slot wins. Null means that no slot from 3 upwards is filled.
  const BattleSpellInfo *last = nullptr, *beforeFight = nullptr;
  for (int slot = 3; slot <= UNIT_MAX_SPELL_SIZE; ++slot) {
    if (!spells[slot]) continue;
    last = spells[slot];
    if (last->trigger == SPELL_TRIGGER_BEFORE_FIGHT) beforeFight = last;
  }
  return beforeFight ? beforeFight : last;
}

const char* BattleUnit::getSkillAction(int entry) const {
  // The order decides when a spell sits in two slots: slot 5 comes first, so it is shown as an
  // attack.
  static constexpr std::pair<int, const char*> kActions[] = {
      {5, "attack"}, {1, "skill0"}, {2, "skill1"}, {3, "skill2"}, {4, "skill1"}};
  for (auto& [slot, action] : kActions)
    if (spells[slot] && spells[slot]->entry == entry) return action;
  return "attack";
}

double BattleUnit::getSiField(const BattleSpellInfo& spell, int field) const {
  return field == SI_CHANCE ? spell_additional.apply(spellField(spell.node, field), spell.chance) : 0;
}

double BattleUnit::getSieField(const BattleSpellInitiativeEffect& effect, int field, int index) const {
  double base = 0;
  switch (field) {
    case SIE_TARGET: base = effect.target; break;
    case SIE_CHANCE: base = effect.chance; break;
    case SIE_SPELL_DAMAGE_ADD_SCALE: base = effect.spell_damage_add_scale; break;
    case SIE_SPELL_DAMAGE_ADD_VALUE: base = effect.spell_damage_add_value; break;
    case SIE_HIT_RATE_ADD: base = effect.hit_rate_add; break;
    case SIE_CRIT_RATE_ADD: base = effect.crit_rate_add; break;
    case SIE_ARGS:
      if (index >= 0 && index < int(effect.args.size())) base = effect.args[size_t(index)];
      break;
    default: return 0;
  }
  // Adding the index gives each argument a modifier id of its own. It is added for the other
  // fields too, so they need an index of 0. An argument out of range has a base of 0 but can still
  // be modified.
  return spell_additional.apply(spellField(effect.si->node, field + index), base);
}

// --- attributes

double BattleUnit::getValueByType(int attribute) const {
  double value;
  // EA and ED come back through this method for the single attribute that damage_type selects. Its
  // modifiers are therefore already in the value when those of the combined attribute are applied
  // at the end.
  if (attribute == UNIT_ATTR_POWERMAGIC) {
    value = EA();
  } else if (attribute == UNIT_ATTR_DEFENCEALL) {
    value = ED(int(getValue(K::damage_type)));
  } else {
    K key = typeToKey(attribute);
    if (key == K::Count) trace("get err value type %d", attribute);
    value = key == K::Count ? 0 : getValue(key);
  }
  return additional.apply(attribute, value);
}

// Writes the raw value, so storing a result of getValueByType here would make its modifiers count
// twice at the next read.
void BattleUnit::setValueByType(int attribute, double value) {
  K key = typeToKey(attribute);
  if (key == K::Count) trace("err value type %d", attribute);
  else setValue(key, value);
}

double BattleUnit::EA() const {
  return getValueByType(getValue(K::damage_type) == DAMAGE_TYPE_POWER ? UNIT_ATTR_POWER : UNIT_ATTR_MAGIC);
}
double BattleUnit::BaseEA() const {
  return getValue(getValue(K::damage_type) == DAMAGE_TYPE_POWER ? K::power : K::magic);
}
double BattleUnit::ED(int damage_type) const {
  return getValueByType(damage_type == DAMAGE_TYPE_POWER ? UNIT_ATTR_DEFENCE : UNIT_ATTR_MAGIC_DEFENCE);
}

// The base part shrinks as the level rises, and the + 1 keeps the divisor at 1 for level 0. At
// level 10 with growth 36 the divisor is 361, so a base of 72.2 adds 0.2.
double BattleUnit::rate(int rateAttribute, int baseAttribute, int growth) const {
  return getValueByType(rateAttribute) + getValueByType(baseAttribute) / (getValue(K::level) * growth + 1);
}
double BattleUnit::HitRate() const { return rate(UNIT_ATTR_HIT_RATE, UNIT_ATTR_HIT_BASE, 36); }
double BattleUnit::DuckRate() const { return std::min(rate(UNIT_ATTR_DUCK_RATE, UNIT_ATTR_DUCK_BASE, 50), 0.5); }
double BattleUnit::CritRate() const { return rate(UNIT_ATTR_CRIT_RATE, UNIT_ATTR_CRIT_BASE, 36); }
double BattleUnit::CritDamageRate() const { return rate(UNIT_ATTR_CRIT_DAMAGE_RATE, UNIT_ATTR_CRIT_DAMAGE_BASE, 32); }
double BattleUnit::TenacityRate() const { return rate(UNIT_ATTR_TENACITY_RATE, UNIT_ATTR_TENACITY_BASE, 32); }
double BattleUnit::BlockRate() const {
  double value = rate(UNIT_ATTR_BLOCK_RATE, UNIT_ATTR_BLOCK_BASE, 36);
  // The logged value is the one before the cap, so it can exceed 0.8. The log may be null, but
  // battle must be set.
  if (battle->log) {
    battle->log->line(
        "this.get(UNIT_ATTR_BLOCK_RATE) + (this.get(UNIT_ATTR_BLOCK_BASE) / "
        "(float64(this.level)=%.6f,%.6f,%.6f,%.6f,%.6f,%.6f",
        {getValueByType(UNIT_ATTR_BLOCK_RATE), getValueByType(UNIT_ATTR_BLOCK_BASE), getValue(K::level), value,
         getValue(K::block_rate), getValue(K::block_base)});
  }
  return std::min(value, 0.8);
}

double BattleUnit::LowestHurt(double value, double factor) const {
  // With lowest_damage 30 and factor 0.5 the floor is 15, unless LOWEST_DAMAGE is higher; a value
  // of 9 is then raised to 15.
  double lowest = std::max(getValue(K::lowest_damage) * factor, double(LOWEST_DAMAGE));
  return value < lowest ? lowest : value;
}

double BattleUnit::CheckDamageLimit(double value, double limit, const BattleSpellInitiativeEffect* effect) const {
  // A hero's cap comes from the raw attack, an angel's from the spell's level: attack 200 with
  // limit 3 cuts 750 to 600, and level 10 with limit 50 gives 500. A limit of 0 or less means no
  // cap.
  double cap = 0;
  if (!isAngel()) cap = BaseEA() * limit;
  else if (effect) cap = effect->si->level * limit;
  if (!(limit > 0 && cap < value)) return value;
  if (effect && battle->log) {
    battle->log->line(
        "Unit.CheckDamageLimit:happened:unit=%.6f,BaseEA=%.6f,sie=%.6f,si=%.6f,si.level=%.6f,value=%.6f,"
        "damage_limit_value=%.6f,damage_limit=%.6f",
        {guid(), BaseEA(), effect->entry, effect->si->entry, effect->si->level, value, cap, limit});
  }
  return cap;
}

// Whoever called this unit shares in what it does.
void BattleUnit::AddDamageAndHeal(double damage, double heal) {
  // Each unit up the chain gets the full amounts and not a part: 100 damage by a called unit adds
  // 100 to it and 100 to its caller, so a sum over the team can count it twice. The chain must end
  // in a unit without a caller, or the loop would not stop.
  for (BattleUnit* unit = this; unit; unit = unit->unit_call ? unit->unit_call->caller : nullptr) {
    unit->addValue(K::out_damage, damage);
    unit->addValue(K::out_heal, heal);
  }
}

}  // namespace zaro
