// Whom a target code reaches; docs/battle-tables.md lists the codes. The order of the list and the draws are binding.
#include "sim/battle_engine.h"

namespace zaro {

using K = UnitKey;
using Units = std::vector<BattleUnit*>;

namespace {

// Units are ranked by two values and then by place, which never ties. `ranked` sorts by itself, since std::sort may run
// astray when an absurd table makes one of the values no number (NaN).
struct Ranked {
  BattleUnit* unit;
  double first, second;

  bool before(const Ranked& other) const {
    if (first != other.first) return first < other.first;
    if (second != other.second) return second < other.second;
    return unit->place() < other.unit->place();
  }
};

template <class First, class Second>
Units ranked(const Units& units, First first, Second second) {
  std::vector<Ranked> list;
  for (auto* unit : units) {
    // Both values are worked out once per unit, not at every comparison.
    Ranked it{unit, first(*unit), second(*unit)};
    list.push_back(it);
    size_t at = list.size() - 1;
    // Moves larger entries up until the new one fits. The loop ends at index 0 at the latest,
    // whatever `before` answers.
    for (; at > 0 && it.before(list[at - 1]); --at) list[at] = list[at - 1];
    list[at] = it;
  }
  Units sorted;
  for (auto& it : list) sorted.push_back(it.unit);
  return sorted;
}
template <class First>
Units ranked(const Units& units, First first) {
  // With equal second values, ties in the first go straight to the place.
  return ranked(units, first, [](auto&) { return 0.0; });
}

Units firstOf(Units units, size_t count) {
  if (units.size() > count) units.resize(count);
  return units;
}
// Keeps the order: the last 2 of A, B, C are B, C, so the highest ranked still comes last.
Units lastOf(Units units, size_t count) {
  if (units.size() > count) units.erase(units.begin(), units.end() - long(count));
  return units;
}

template <class Test>
Units where(const Units& units, Test test) {
  Units found;
  std::copy_if(units.begin(), units.end(), std::back_inserter(found), test);
  return found;
}
Units ofRow(const Units& units, int row) {
  return where(units, [&](auto* unit) { return unit->Row() == row; });
}
Units ofCol(const Units& units, int col) {
  return where(units, [&](auto* unit) { return unit->Col() == col; });
}
// That row or column; where nobody lives there, the first that has somebody.
Units rowOr(const Units& units, int row) {
  // Rows are 0 and 1, so 1 - row is the other one.
  Units found = ofRow(units, row);
  return found.empty() ? ofRow(units, 1 - row) : found;
}
Units colOr(const Units& units, int col) {
  Units found = ofCol(units, col);
  // Tries the columns from 0 upward, not the nearest one.
  for (int other = 0; found.empty() && other < 3; ++other) found = ofCol(units, other);
  return found;
}

// So many different units, drawn one after the other. The last one left is drawn as well: each draw uses up a random
// number, and all servers count them.
Units randomOf(Units units, size_t count, BattleAlthm& algorithm) {
  Units picked;
  // Ends early when the units run out, so fewer than `count` may come back, in the order drawn.
  while (picked.size() < count && !units.empty()) {
    picked.push_back(algorithm.Sample(units));
    std::erase(units, picked.back());
  }
  return picked;
}

}  // namespace

// The thousands choose the side and the rest the range: 1105 is range 105 on the other side, 2104
// is range 104 on the unit's own. Any thousands but 2 mean the other side. False for an unknown
// range.
bool Battle::Select(double code, const BattleUnit& unit, Units& chosen) {
  int range = int(std::fmod(ToInt(code), 1000));
  return aim(range, ToInt(code / 1000) == 2 ? unit.side() : unit.OtherSide(), unit, chosen);
}

bool Battle::aim(int range, int side, const BattleUnit& unit, Units& chosen) {
  BattleTeam& team = this->team(side);
  Units all;
  // Collects the living in ascending place. This order carries into the draws and into every list
  // that isn't ranked.
  for (int place = 1; place < TEAM_MAX_UNIT_SIZE; ++place)
    if (auto* it = team.at(place); it && it->isAlive()) all.push_back(it);

  auto hp = [](auto& it) { return it.getValueByType(UNIT_ATTR_HP); };
  auto hpShare = [](auto& it) { return it.getValueByType(UNIT_ATTR_HP) / it.getValueByType(UNIT_ATTR_MAX_HP); };
  // Negated, so that an ascending ranking puts the most energy first.
  auto energyDown = [](auto& it) { return -it.getValueByType(UNIT_ATTR_ENERGY); };
  // Takes the first unit that passes the test, otherwise the backup target. If there is neither,
  // `chosen` stays as it was.
  auto opposite = [&](auto test) {
    auto found = std::find_if(all.begin(), all.end(), test);
    BattleUnit* target = found != all.end() ? *found : backupTargetRelative(side, unit.place());
    if (target) chosen = {target};
  };
  // The hundreds digit is the number of targets in many codes: 250 gives 2, 390 gives 3.
  size_t count = size_t(range / 100);

  switch (range) {
    case 104:
      // On the other side this is the unit at the same place. On its own side it is the unit
      // itself, unless that is an angel or dead.
      if (side != unit.side()) opposite([&](auto* it) { return it->place() == unit.place(); });
      else if (!unit.isAngel() && unit.isAlive()) chosen = {const_cast<BattleUnit*>(&unit)};
      break;
    case 105:
    case 106: opposite([&](auto* it) { return it->Row() == range - 105 && it->Col() == unit.Col(); }); break;

    case 111: chosen = randomOf(rowOr(all, 0), 1, algorithm); break;
    case 113: chosen = randomOf(rowOr(all, 1), 1, algorithm); break;
    // The other row is used only when the front is empty: a front with one living unit gives one
    // target, not two.
    case 211: chosen = randomOf(rowOr(all, 0), 2, algorithm); break;
    case 121:
    case 122:
    case 123: chosen = randomOf(colOr(all, range - 121), 1, algorithm); break;
    case 191: count = size_t(algorithm.Intn(3)) + 1; [[fallthrough]];
    case 190:
    case 290:
    // When everyone fits, nobody is drawn, no random number is used up and the order is by place.
    case 390: chosen = all.size() > count ? randomOf(all, count, algorithm) : all; break;

    case 220:
    case 310: {
      // Empty columns or rows are left out, so the draw always hits somebody. Each line that is
      // left is one item of the draw, however many units it has.
      std::vector<Units> lines;
      for (int i = 0; i < (range == 220 ? 3 : 2); ++i)
        if (Units line = range == 220 ? ofCol(all, i) : ofRow(all, i); !line.empty()) lines.push_back(line);
      if (!lines.empty()) chosen = algorithm.Sample(lines);
      break;
    }
    case 224:
    case 324: chosen = colOr(all, unit.Col()); break;
    case 321:
    case 322:
    case 323: chosen = colOr(all, range - 321); break;
    case 311: chosen = rowOr(all, 0); break;
    case 313: chosen = rowOr(all, 1); break;
    case 314: chosen = rowOr(all, unit.Row()); break;
    case 999: chosen = all; break;

    case 150:
    case 250:
    // Lowest share of hp first; at equal shares the smaller hp. 50 of 200 comes before 100 of 400,
    // both being 0.25.
    case 350: chosen = firstOf(ranked(all, hpShare, hp), count); break;
    case 151:
    case 251:
    case 351: chosen = lastOf(ranked(all, hpShare, hp), count); break;
    case 152:
    case 252:
    case 352:
      // The same ranking, but filled up by repeating the last unit: code 352 with only A and B
      // alive gives A, B, B.
      chosen = firstOf(ranked(all, hpShare, hp), count);
      while (!chosen.empty() && chosen.size() < count) chosen.push_back(chosen.back());
      break;
    case 160:
    case 260:
    case 360: chosen = firstOf(ranked(all, [](auto& it) { return -it.EA(); }), count); break;
    // The most hp in the front row, or in the back row when the front is empty.
    case 170: chosen = firstOf(ranked(rowOr(all, 0), [&](auto& it) { return -hp(it); }), 1); break;
    case 180:
    case 280:
    case 380: chosen = firstOf(ranked(all, energyDown), count); break;
    case 181:
    case 281:
    // The ranking runs from most to least energy, so its end holds those with the least.
    case 381: chosen = lastOf(ranked(all, energyDown), count); break;
    case 182:
    case 282:
    case 382: chosen = firstOf(ranked(rowOr(all, 1), energyDown), count); break;
    // `chosen` is untouched here, so the caller can tell an unknown code from one that reached
    // nobody.
    default: return false;
  }
  return true;
}

// Code 1105 aims at the front unit in the caller's own column, then at the backup target. Null
// when neither is found.
BattleUnit* BattleEngine::aim(const BattleUnit& caster) const {
  constexpr double kStrikeTarget = 1105;  // the usual target code of strikes
  std::vector<BattleUnit*> chosen;
  battle_->Select(kStrikeTarget, caster, chosen);
  return chosen.empty() ? nullptr : chosen.front();
}

BattleUnit* Battle::backupTargetRelative(int side, int place, const BattleUnit* skip) {
  // The front row first, in each row the nearest column.
  static constexpr int BACKUP_TARGET_POSITIONS[3][6] = {{1, 2, 3, 4, 5, 6}, {2, 1, 3, 5, 4, 6}, {3, 2, 1, 6, 5, 4}};
  // Place 5 gives (5 - 1) % 3 = 1, the middle column, so the places are tried as 2, 1, 3, 5, 4, 6.
  // An angel counts as standing in the middle.
  for (int other : BACKUP_TARGET_POSITIONS[place == ANGEL_PLACE ? 1 : (place - 1) % 3]) {
    BattleUnit* unit = team(side).at(other);
    if (unit && unit != skip && unit->isAlive()) return unit;
  }
  return nullptr;
}

}  // namespace zaro
