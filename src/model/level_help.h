// How far heroes and angels can rise, and what experience does to their level. Experience begins at 0 on every level; a
// unit that may not rise stops one point short of the next.
//
//   LevelHelp help(UnitKind::Hero, hero.entry);
//   UnitLevel then = help.getFutureExp({hero.level, hero.xp}, 5000);
#pragma once
#include <cstdint>
#include <string>

#include "proto/unit_kind.h"

namespace zaro {

struct UnitLevel {
  int level = 0;
  int64_t exp = 0;
  friend bool operator==(const UnitLevel&, const UnitLevel&) = default;
};

class LevelHelp {
 public:
  // A unit of another player is held back by that player's level.
  LevelHelp(UnitKind kind, int entry, int playerLevel = 0);

  bool checkLevel(int level) const { return level <= most_; }  // may the unit be there?
  const char* column() const;                                  // of xp_for_level, that tells what a level needs
  int64_t getNeeded(int level) const;                          // the experience that completes a level; 0 at the last
  bool isFull(UnitLevel unit) const { return unit.level >= most_ && unit.exp >= getNeeded(unit.level) - 1; }
  UnitLevel getFutureExp(UnitLevel now, int64_t gained) const;
  UnitLevel getOrgExp(UnitLevel now, int64_t gained) const;  // before it gained so much

 private:
  UnitKind kind_;
  int64_t most_;
};

// "120/500"; a level that needs nothing is the last one, and says so.
std::string levelProgress(int64_t exp, int64_t needed);

}  // namespace zaro
