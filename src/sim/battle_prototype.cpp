/*
 * Turns rows of the game's tables into structs for spells, buffs, fighters and angels. The
 * constants are read at construction; everything else is read on first request and then kept in
 * one map per kind of lookup. A getter hands its key, a query and a reader to `kept`, which
 * returns the stored value or runs the query through `find` and lets the reader fill a new entry.
 * Lookups by node and level or by hero and quality store just an entry number and pass it on to
 * the getter by entry. Callers get pointers into the maps, so entries must not be erased or moved.
 */
#include "sim/battle_prototype.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "sim/battle_number.h"
#include "sim/rule_names.h"
#include "tables/sql_manager.h"

namespace zaro {

namespace {

// Cuts a number as it is read. It serves the columns that no Truncate method covers, such as
// damage_limit, energy and the buff arguments.
double decimals(const Row& row, const char* column) { return Truncate(row.number(column)); }

// Turns a list like "no_miss,no_crit" into the two matching bits. A word that is not listed here
// sets nothing and is not reported.
int effectFlags(const std::string& options, int type) {
  int flags = 0;
  for (auto& word : split(options, ",")) {
    if (word == "no_defence") flags |= EffectFlagNoDefence;
    if (word == "no_miss") flags |= EffectFlagNoMiss;
    if (word == "no_crit") flags |= EffectFlagNoCrit;
    if (word == "no_block") flags |= EffectFlagNoBlock;
    if (word == "no_tenacity") flags |= EffectFlagNoTenacity;
  }
  // Heals always land.
  if (type == EFFECT_HEAL) flags |= EffectFlagNoDefence | EffectFlagNoMiss | EffectFlagNoBlock | EffectFlagNoTenacity;
  // For a heal, no_crit is the one flag that still depends on the row.
  return flags;
}

// Reads one effect from either effect table, so both must offer these columns. `index` and `si`
// keep their defaults here; readSpell sets them once the effects are sorted.
BattleSpellInitiativeEffect readEffect(const Row& row) {
  BattleSpellInitiativeEffect effect;
  effect.entry = int(row.integer("entry"));
  effect.Type = int(row.integer("effect_type"));
  effect.target = int(row.integer("target"));
  effect.chance = row.number("chance");
  for (size_t i = 0; i < effect.args.size(); ++i) effect.args[i] = row.number("arg" + std::to_string(i));
  effect.speed = int(row.integer("speed"));
  effect.delay = int(row.integer("delay"));
  effect.interrupt = int(row.integer("interrupt"));
  effect.hit_rate_add = row.number("hit_rate_add");
  effect.crit_rate_add = row.number("crit_rate_add");
  effect.spell_damage_add_scale = row.number("spell_damage_add_scale");
  effect.spell_damage_add_value = row.number("spell_damage_add_value");
  effect.caster_level_add_scale = row.number("caster_level_add_scale");
  // Cut right here, because effect.Truncate() below leaves this field out.
  effect.damage_limit = decimals(row, "damage_limit");
  effect.live_by_giver = row.integer("live_by_giver") == 1;
  // Needs effect.Type, which must therefore be read before this line.
  effect.flags = effectFlags(row.text("options"), effect.Type);
  effect.animation_type = int(row.integer("animation_type"));
  effect.fly_effect_id = int(row.integer("fly_effect_id"));
  effect.hit_effect_id = int(row.integer("hit_effect_id"));
  effect.hit_voice_id = int(row.integer("hit_voice_id"));
  effect.Truncate();
  return effect;
}

UnitAttributes readAttributes(const Row& row) {
  UnitAttributes unit;
  // The list in the header pairs each column name with its member, so a new attribute needs an
  // entry there and no change here. The values are kept as read, without cutting.
  for (auto& it : kUnitAttributes) unit.*it.field = row.number(it.name);
  return unit;
}

}  // namespace

// Inside the struct the bare name Truncate finds this method, which takes no argument; hence the
// `zaro::` before the function that cuts a number.
void BattleSpellInitiativeEffect::Truncate() {
  for (double* number : {&chance, &hit_rate_add, &crit_rate_add, &spell_damage_add_scale, &spell_damage_add_value,
                         &caster_level_add_scale})
    *number = zaro::Truncate(*number);
  for (double& arg : args) arg = zaro::Truncate(arg);
}

// Covers chance alone: energy, speed and frequency are cut while they are read, and readEffect
// cuts the effects.
void BattleSpellInfo::Truncate() { chance = zaro::Truncate(chance); }

// Gives the first effect with that entry, or null. The pointer leads into `effects` and lasts as
// long as that vector stays unchanged.
const BattleSpellInitiativeEffect* BattleSpellInfo::getSieByEntry(int entry) const {
  for (auto& effect : effects)
    if (effect.entry == entry) return &effect;
  return nullptr;
}

std::vector<int> ParseSkillOrder(const std::string& text) {
  std::vector<int> order;
  auto pieces = split(text, ",");
  // A single piece is no order. The empty result sends the unit back to the frequency and offset
  // of its spells.
  if (pieces.size() < 2) return order;
  for (auto& piece : pieces) {
    // Compared in 64 bits before it is narrowed: 4294967298 would become 2 as a 32-bit int and
    // pass for a real slot.
    int64_t slot = toInt(piece);
    // With "2,3,1" the 2 and the 3 stay, while the 1 fails `slot > 1` and becomes the strike's
    // slot. The results later index a unit's spells, so each must be a valid slot.
    order.push_back(slot > 1 && slot < UNIT_SPELL_STRIKE_ENTRY ? int(slot) : UNIT_SPELL_STRIKE_ENTRY);
  }
  return order;
}

// Reads all constants at once, so GetVariables needs no query. Only a reference to the tables is
// kept, and later lookups still use it.
BattlePrototype::BattlePrototype(const SqlManager& tables) : tables_(tables) {
  auto read = [&](const char* key) {
    RowList rows;
    tables.getRecords("variables", "key", key, rows);
    return rows.empty() ? Row() : rows.front();
  };
  // A missing row is logged by its key and loading goes on with what the empty row yields.
  auto number = [&](const char* key) {
    Row row = read(key);
    if (!row) logError("the table variables has no row %s", key);
    return decimals(row, "value");
  };
  auto& it = variables_;
  it.att_para = number("ATT_PARA");
  it.def_para = number("DEF_PARA");
  it.block_damage_reduce = number("BLOCK_DAMAGE_REDUCE");
  it.crit_damage = number("CRIT_DAMAGE");
  it.hero_anger_normal_attack = number("HERO_ANGER_NORMAL_ATTACK");
  it.hero_anger_normal_attacked = number("HERO_ANGER_NORMAL_ATTACKED");
  it.hero_anger_normalskill_attack = number("HERO_ANGER_NORMALSKILL_ATTACK");
  it.hero_anger_kill_enemy = number("HERO_ANGER_KILL_ENEMY");
  it.hero_anger_hurt = number("HERO_ANGER_HURT");
  it.angel_anger_add_perround = number("ANGEL_ANGER_ADD_PERROUND");
  // These two rows go crosswise; every server reads them so.
  it.angel_anger_hero_normal_attack = number("ANGEL_ANGER_KILL_ENEMY");
  it.angel_anger_kill_enemy = number("ANGEL_ANGER_HERO_NORMAL_ATTACK");
  it.angel_anger_hero_cast_spell = number("ANGEL_ANGER_HERO_CAST_SPELL");
  it.angel_anger_normalskill_attack = number("ANGEL_ANGER_NORMALSKILL_ATTACK");
  auto limits = split(read("FINAL_DAMAGE_LIMIT").text("value"), ",");
  // Expects the lower and the upper bound, as in "0.9,1.1". With any other number of pieces both
  // keep their default of 1, and nothing is logged.
  if (limits.size() == 2) {
    it.final_damage_min = Truncate(toNumber(limits[0]));
    it.final_damage_max = Truncate(toNumber(limits[1]));
  }
}

// The first row that meets every condition.
Row BattlePrototype::find(const char* table, std::initializer_list<std::pair<const char*, int64_t>> conditions) const {
  // The two lists run in parallel: the value at each position belongs to the column at the same
  // position.
  std::vector<std::string> columns, values;
  for (auto& [column, value] : conditions) {
    columns.push_back(column);
    values.push_back(toText(value));
  }
  RowList rows;
  tables_.getRecords1(table, columns, values, rows);
  // An empty Row stands for no match; `kept` tests for it.
  return rows.empty() ? Row() : rows.front();
}

// What the cache holds under the key, or what its row tells; nothing for a missing row.
template <class T, class Find, class Read>
static const T* kept(std::unordered_map<int64_t, T>& cache, int64_t key, const Find& find, const Read& read) {
  auto known = cache.find(key);
  if (known != cache.end()) return &known->second;
  // A miss is not remembered, so asking again for a missing key queries the tables again.
  Row row = find();
  if (!row) return nullptr;
  // The entry is made in the map first and filled in place, since readSpell stores the spell's
  // address in its effects. Filling a local and copying it would leave them pointing at the dead
  // local. An unordered_map keeps the addresses of its elements when it grows.
  T& made = cache[key];
  read(row, made);
  return &made;
}

// Packs two ints into one key, the first in the upper half: (3, 2) gives 3 * 2^32 + 2 =
// 12884901890. The inner casts to uint32_t keep a negative `b` from filling the upper half with
// ones and so wiping out `a`.
static int64_t pairKey(int a, int b) { return int64_t(uint64_t(uint32_t(a)) << 32 | uint32_t(b)); }

const BattleSpellInfo* BattlePrototype::GetSpellInfo(int entry) {
  return kept(
      spells_, entry,
      [&] {
        return find("spell_info", {{"entry", entry}});
      },
      [&](const Row& row, BattleSpellInfo& spell) { readSpell(row, spell); });
}

// Goes by way of the entry, so a spell found by node and level is the same object that
// GetSpellInfo gives for its entry. The first request costs two queries, later ones none.
const BattleSpellInfo* BattlePrototype::GetSpellInfoByClassLevel(int node, int level) {
  auto* entry = kept(
      spellsByLevel_, pairKey(node, level),
      [&] {
        return find("spell_info", {{"node", node}, {"level", level}});
      },
      [](const Row& row, int& entry) { entry = int(row.integer("entry")); });
  return entry ? GetSpellInfo(*entry) : nullptr;
}

// Fills a spell that already lies in the cache, whose address the effects keep. A copy of the
// struct would have effects that still point at the original.
void BattlePrototype::readSpell(const Row& row, BattleSpellInfo& spell) const {
  spell.entry = int(row.integer("entry"));
  spell.node = int(row.integer("node"));
  spell.Type = int(row.integer("type"));
  spell.trigger = int(row.integer("trigger"));
  spell.energy = decimals(row, "energy");
  spell.wait = int(row.integer("wait"));
  spell.bar = int(row.integer("bar"));
  spell.aar = int(row.integer("aar"));
  spell.cast_style = int(row.integer("cast_style"));
  spell.speed = decimals(row, "speed");
  spell.frequency = decimals(row, "frequency");
  spell.offset = double(row.integer("offset"));
  // An offset of 0 means one full period. With a frequency of 3 the spell is first due in round 3,
  // then 6 and 9; an offset of 1 would make that 1, 4 and 7. The frequency must be read before
  // this.
  if (spell.offset == 0) spell.offset = spell.frequency;
  spell.chance = row.number("chance");
  spell.level = int(row.integer("level"));
  spell.next = int(row.integer("next"));
  spell.name = row.text("name");
  spell.icon = row.text("icon");
  spell.play_sound = row.text("play_sound");
  spell.hit_sound = row.text("hit_sound");
  spell.description1 = row.text("description1");
  spell.description2 = row.text("description2");
  spell.description3 = row.text("description3");
  spell.Truncate();

  // These three types take their effects from the initiative table, every other type from the
  // passive one.
  bool active = spell.Type == SPELL_TYPE_INITIATIVE || spell.Type == SPELL_TYPE_AUX || spell.Type == SPELL_TYPE_STRIKE;
  RowList rows;
  tables_.getRecords(active ? "spell_initiative_effect" : "spell_passive_effect", "spell", toText(spell.entry), rows);
  // Only traced: the spell is still kept and returned, with an empty list.
  if (rows.empty()) trace("spell %d of type %d has no effects", spell.entry, spell.Type);
  for (auto& effect : rows) spell.effects.push_back(readEffect(effect));
  // The order comes from the entries and not from the order of the rows; the stable sort leaves
  // rows with equal entries as the table gave them.
  std::stable_sort(spell.effects.begin(), spell.effects.end(), [](auto& a, auto& b) { return a.entry < b.entry; });
  // Must follow the sort, because `index` is the final position.
  for (size_t i = 0; i < spell.effects.size(); ++i) {
    spell.effects[i].index = int(i);
    spell.effects[i].si = &spell;
  }
}

const BattleBuffInfo* BattlePrototype::GetBuffInfo(int64_t entry) {
  return kept(
      buffs_, entry,
      [&] {
        return find("buff_info", {{"entry", entry}});
      },
      [](const Row& row, BattleBuffInfo& buff) {
        // Exactly 1 counts as true; a 2 reads as false.
        auto flag = [&](const char* column) { return row.integer(column) == 1; };
        buff.entry = row.integer("entry");
        buff.node = row.integer("node");
        buff.level = int(row.integer("level"));
        buff.per_stack = int(row.integer("per_stack"));
        buff.initial_stack = int(row.integer("initial_stack"));
        buff.max_stack = int(row.integer("max_stack"));
        buff.duration = int(row.integer("duration"));
        buff.debuff = flag("debuff");
        buff.control = flag("control");
        buff.can_cleanup = flag("can_cleanup");
        buff.live_by_giver = flag("live_by_giver");
        buff.hit_correct = flag("hit_correct");
        buff.Type = int(row.integer("effect_type"));
        // Here the columns are args0 to args5, while the effects of spells use arg0, arg1 and so
        // on.
        for (size_t i = 0; i < buff.args.size(); ++i)
          buff.args[i] = decimals(row, ("args" + std::to_string(i)).c_str());
        buff.damage_limit = decimals(row, "damage_limit");
        buff.displayid = int(row.integer("displayid"));
        buff.name = row.text("name");
        buff.quality = int(row.integer("quality"));
        buff.description = row.text("description");
      });
}

const BattleNpcInfo* BattlePrototype::GetNpcInfo(int64_t entry) {
  return kept(
      npcs_, entry,
      [&] {
        return find("npc_info", {{"entry", entry}});
      },
      [](const Row& row, BattleNpcInfo& npc) {
        npc.entry = int(row.integer("entry"));
        npc.name = row.text("name");
        npc.attack_type = int(row.integer("attack_type"));
        npc.head_icon_id = int(row.integer("head_icon_id"));
        // The column is read as a number and kept as text; for angels it is read as text directly.
        npc.image_id = toText(row.integer("image_id"));
        // Without this column the default zoom of 1 stays.
        if (row.has("image_zoom_rate")) npc.image_zoom_rate = row.number("image_zoom_rate");
        npc.initial_energy = int(row.integer("initial_energy"));
        npc.max_energy = int(row.integer("max_energy"));
        npc.vocation_id = int(row.integer("vocation_id"));
        npc.gender = int(row.integer("gender"));
        npc.roleType = int(row.integer("class"));
        npc.skill_order = ParseSkillOrder(row.text("skill_order"));
        npc.quality = int(row.integer("quality"));
        npc.star = int(row.integer("star"));
        npc.level = int(row.integer("level"));
        for (size_t i = 0; i < npc.skills.size(); ++i) npc.skills[i] = int(row.integer("skill" + std::to_string(i)));
        npc.normal_attack_skill = int(row.integer("normal_attack_skill"));
        npc.attributes = readAttributes(row);
      });
}

// Finds the hero's prototype for that quality and hands it to GetNpcInfo. Null if either row is
// missing.
const BattleNpcInfo* BattlePrototype::getHeroNpc(int hero, int quality) {
  auto* npc = kept(
      heroNpcs_, pairKey(hero, quality),
      [&] {
        return find("hero_quality", {{"hero", hero}, {"quality", quality}});
      },
      [](const Row& row, int& npc) { npc = int(row.integer("prototype")); });
  return npc ? GetNpcInfo(*npc) : nullptr;
}

// The reverse of getHeroNpc, over the same table. If several rows share a prototype, the first one
// found decides.
int BattlePrototype::getHeroOfNpc(int npc) {
  auto* hero = kept(
      heroesOfNpcs_, npc,
      [&] {
        return find("hero_quality", {{"prototype", npc}});
      },
      [](const Row& row, int& hero) { hero = int(row.integer("hero")); });
  // The fallback is not cached, so each call for an npc that is no hero's prototype queries again.
  return hero ? *hero : npc;
}

// Shared by both angel lookups, which is why it is a function and not a lambda.
static void readAngel(const Row& row, BattleAngelInfo& angel) {
  angel.entry = int(row.integer("entry"));
  angel.angel_entry = int(row.integer("angel_entry"));
  angel.star = int(row.integer("star"));
  angel.name = row.text("name");
  angel.attack_type = int(row.integer("attack_type"));
  angel.icon = int(row.integer("icon"));
  angel.image_id = row.text("image_id");
  if (row.has("image_zoom_rate")) angel.image_zoom_rate = row.number("image_zoom_rate");
  angel.initial_energy = int(row.integer("initial_energy"));
  angel.max_energy = int(row.integer("max_energy"));
  angel.quality = int(row.integer("quality"));
  angel.min_level = int(row.integer("min_level"));
  // Assigning the braces also sets the other slots to 0, so this has to come before the auras.
  angel.spells = {int(row.integer("spell0")), int(row.integer("spell1"))};
  // aura0 goes to slot 2 and aura5 to slot 7, so the array needs at least eight slots.
  for (int i = 0; i < 6; ++i) angel.spells[2 + i] = int(row.integer("aura" + std::to_string(i)));
}

const BattleAngelInfo* BattlePrototype::getAngel(int entry) {
  return kept(
      angels_, entry,
      [&] {
        return find("angel_info", {{"entry", entry}});
      },
      readAngel);
}

// Has its own cache of full structs, so an angel asked for both ways exists twice. Compare angels
// by entry, not by address.
const BattleAngelInfo* BattlePrototype::getAngel(int angel_entry, int star) {
  return kept(
      angelsByStar_, pairKey(angel_entry, star),
      [&] {
        return find("angel_info", {{"angel_entry", angel_entry}, {"star", star}});
      },
      readAngel);
}

}  // namespace zaro
