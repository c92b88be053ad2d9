/*
 * Keeps the fighting units sorted by who acts first and picks the next unit and spell.
 * BattleRound::Current asks three sources in turn: the record being replayed, the player's wishes,
 * and the automatic order over `battle_.war.list`. A recorded operation is checked against the
 * state of the battle before it is used up; one that doesn't fit ends the replay, and the battle
 * goes on in automatic mode. `available` holds the conditions for casting that all three sources
 * share.
 */
#include "sim/battle_round.h"

#include "sim/battle_engine.h"
#include "sim/rule_names.h"

namespace zaro {

using K = UnitKey;

// --- the order

// Whether the unit acts before a member that came earlier.
static bool isAhead(const BattleUnit& unit, const BattleUnit& member) {
  // Positive when the newcomer has more of it. The strict comparisons below put a newcomer behind
  // its equals.
  auto compare = [&](K key) { return unit.getValue(key) - member.getValue(key); };
  if (double type = compare(K::Type); type != 0) return type > 0;
  if (!unit.isAngel()) return compare(K::agility) > 0;
  double level = compare(K::level);
  return level != 0 ? level > 0 : compare(K::star) > 0;
}

// Inserts before the first member that the unit is ahead of: with agilities 90, 70, 70 a new 80
// becomes second and a new 70 last. This relies on the list being sorted already. `enter` runs
// before the unit is in the list.
bool BattleGroup::join(BattleUnit& unit) {
  if (unit.died(false)) return false;
  unit.battle->enter(unit);
  list.insert(std::find_if(list.begin(), list.end(), [&](auto* member) { return isAhead(unit, *member); }), &unit);
  return true;
}

// False if the unit isn't in the list. `exit` runs after the unit has been taken out.
bool BattleGroup::leave(BattleUnit& unit) {
  auto found = std::find(list.begin(), list.end(), &unit);
  if (found == list.end()) return false;
  list.erase(found);
  unit.battle->exit(unit);
  return true;
}

// The test for death must come first: otherwise a dead unit would be taken out and join would
// refuse to put it back. A move also runs exit and enter, and places the unit behind its equals.
bool BattleGroup::arrange(BattleUnit& unit) { return !unit.died(false) && leave(unit) && join(unit); }

// --- the turn

bool BattleRound::available(const BattleSpellInfo& spell, BattleUnit& unit) const {
  switch (spell.Type) {
    case SPELL_TYPE_INITIATIVE:
      if (unit.getValue(K::energy) < spell.energy || !battle_.attackers || !battle_.defenders) return false;
      break;
    case SPELL_TYPE_AUX:
      if (!unit.skill_order.empty()) {
        // Goes by the unit's own round counter: with the order 2, 3, 5 and a counter of 4, 4 % 3 =
        // 1 picks slot 3.
        auto turn = size_t(unit.getIntValue(K::round)) % unit.skill_order.size();
        auto* due = unit.spells[size_t(unit.skill_order[turn])];
        if (!due || due->entry != spell.entry) return false;
      } else {
        // Goes by the battle's round. The test for `since < 0` is needed: in round 1 with offset 4
        // and frequency 3, fmod(-3, 3) equals 0 and the spell would come too early.
        double since = round - ToInt(spell.offset);
        if (spell.trigger != SPELL_TRIGGER_ROUND || spell.frequency <= 0 || since < 0 ||
            std::fmod(since, spell.frequency) != 0)
          return false;
      }
      break;
    case SPELL_TYPE_STRIKE: break;
    default: return false;
  }
  // Confusion and control stop spells but not the strike.
  if (spell.Type != SPELL_TYPE_STRIKE && (unit.IsConfused() || unit.IsControlled(&spell))) return false;
  // A call needs room.
  return std::none_of(
             spell.effects.begin(), spell.effects.end(),
             [](auto& effect) { return effect.Type == EFFECT_SUMMON_ALIKE || effect.Type == EFFECT_SUMMON; }) ||
         battle_.team(unit.side()).GetIdlePlaceForCaller(UNIT_CALL_TYPE_CALL, unit) >= 0;
}

// A unit has at most one wish; asking again changes nothing until the first is taken. The pointers
// are kept, so unit and spell must outlive the wish.
void BattleRound::manualSi(const BattleUnit& unit, const BattleSpellInfo& spell) {
  if (!hasManualSi(unit)) clientList_.push_back({&unit, &spell});
}

bool BattleRound::hasManualSi(const BattleUnit& unit) const {
  return std::any_of(clientList_.begin(), clientList_.end(), [&](auto& wish) { return wish.unit == &unit; });
}

// Whoever was called acts for the turns that he was given.
static bool canAct(const BattleUnit& unit) { return !unit.unit_call || unit.unit_call->delay > 0; }

// What the player asked for first. A wish that can't be met now is dropped.
BattleRound::Turn BattleRound::takeManual() {
  if (battle_.local_mode != MODE_LOCAL_MANUAL || clientList_.empty()) return {};
  // The order of the units decides, not the order in which the player asked. A unit that can't act
  // now keeps its wish.
  for (auto* unit : battle_.war.list) {
    if (!canAct(*unit) || !unit->getValue(K::manual)) continue;
    auto wish = std::find_if(clientList_.begin(), clientList_.end(), [&](auto& it) { return it.unit == unit; });
    if (wish == clientList_.end()) continue;
    // Copied out first, since the erase invalidates `wish`.
    auto* spell = wish->spell;
    clientList_.erase(wish);
    if (available(*spell, *unit)) return {unit, spell};
  }
  return {};
}

// Who acts by himself.
BattleRound::Turn BattleRound::nextInOrder() const {
  bool byHand = battle_.local_mode == MODE_LOCAL_MANUAL;
  // First pass: the spell in slot 1 of any unit, whether or not it has had its turn this round. An
  // angel uses slot 1 or 2, depending on whether randNum is even or odd.
  for (auto* unit : battle_.war.list) {
    if (!canAct(*unit) || (byHand && unit->getValue(K::manual))) continue;
    auto* spell = unit->spells[unit->isAngel() ? size_t(battle_.randNum % 2 + 1) : 1];
    if (spell && available(*spell, *unit)) return {unit, spell};
  }

  // Second pass: the first hero whose own counter is still behind the round. Slots 4, 3 and 2 are
  // tried in that order, then the strike, which needs no check.
  for (auto* unit : battle_.war.list) {
    if (!canAct(*unit) || unit->isAngel() || unit->getIntValue(K::round) >= round) continue;
    for (size_t slot : {4, 3, 2})
      if (unit->spells[slot] && available(*unit->spells[slot], *unit)) return {unit, unit->spells[slot]};
    if (auto* strike = unit->getNormalAttackSkill()) return {unit, strike};
  }
  return {};
}

// --- replay

// The next operation of the record, if it is of that kind and this tick's.
const BattleOp* BattleRound::due(int flag) {
  // Only peeks; the caller shifts the operation off once it has accepted it.
  auto* op = battle_.with_reporter ? commander_.Peek() : nullptr;
  if (op && op->Tick() < battle_.ticks) endReplay("an operation of the record was never reached");
  // with_reporter is read again because endReplay may just have cleared it.
  return battle_.with_reporter && op && op->Flag() == flag && op->Tick() == battle_.ticks ? op : nullptr;
}

void BattleRound::endReplay(std::string reason) {
  battle_.with_reporter = false;
  battle_.local_mode = MODE_LOCAL_AUTO;
  if (battle_.log) battle_.log->line("Round.Current,fight check fail,%s", {reason});
  // Moves the text away, so the log line has to come first.
  battle_.replayError = std::move(reason);
}

// Whether it is the player who decides when the unit casts this.
bool BattleRound::byHand(const BattleUnit& unit, const BattleSpellInfo& spell) const {
  return spell.Type == SPELL_TYPE_INITIATIVE && battle_.local_mode == MODE_LOCAL_MANUAL && unit.getValue(K::manual);
}

// A record decides what the player decided. All else that it names must be what comes next anyway, or it could let one
// side act again and again.
BattleRound::Turn BattleRound::currentOfPreOp(const BattleOp& op) {
  // The empty turn makes Current choose live within the same call.
  auto refuse = [&](const char* reason) {
    endReplay(
        BattleLog::format("invalid op:%s:spell,guid,tick=%d,%d,%d", {reason, op.Spell() - 1, op.GUID(), op.Tick()}));
    return Turn{};
  };
  auto& units = battle_.war.list;
  auto unit = std::find_if(units.begin(), units.end(), [&](auto* it) { return it->guid() == op.GUID(); });
  auto* spell = unit == units.end() ? nullptr : (*unit)->spells[size_t(op.Spell())];
  if (!spell || op.Tick() >= battle_.max_tick) return refuse("invalid op seq");
  // A cast by hand only has to be possible. Anything else must match nextInOrder in both unit and
  // spell.
  if (byHand(**unit, *spell)) {
    if (!canAct(**unit) || !available(*spell, **unit)) return refuse("available false");
  } else {
    Turn next = nextInOrder();
    // An empty turn differs in its unit already, so its null spell is not touched.
    if (next.unit != *unit || next.spell->entry != spell->entry) return refuse("not its turn");
  }
  if (!battle_.engine.CheckCanAction(*spell, **unit)) return refuse("CheckCanAction false");
  commander_.Shift();
  return {*unit, spell};
}

BattleRound::Turn BattleRound::Current() {
  if (auto* op = due(OP_FLAG_SPELL))
    if (Turn turn = currentOfPreOp(*op); turn.unit) return turn;
  Turn wished = takeManual();
  return wished.unit ? wished : nextInOrder();
}

// A recorded switch takes effect in exactly its tick. An unknown mode fails the battle and leaves
// the mode as it was.
int BattleRound::currentLocalMode() {
  if (auto* op = due(OP_FLAG_LOCAL_MODE)) {
    int mode = op->LocalMode();
    if (mode != MODE_LOCAL_AUTO && mode != MODE_LOCAL_MANUAL) {
      battle_.fail("invalid op seq");
      return battle_.local_mode;
    }
    commander_.Shift();
    return mode;
  }
  // The exchange takes the player's switch and clears it, so it works once. During a replay or
  // outside the manual global mode it stays waiting.
  if (battle_.global_mode == MODE_GLOBAL_MANUAL && isAuto_ && !battle_.with_reporter)
    return *std::exchange(isAuto_, std::nullopt) ? MODE_LOCAL_AUTO : MODE_LOCAL_MANUAL;
  return battle_.local_mode;
}

}  // namespace zaro
