// The rules of runes, as far as screens need them: each hero has five, which open with his level and grow by being fed.
#pragma once
#include <string>
#include <vector>

#include "model/client_hero.h"
#include "model/records.h"
#include "tables/runes.h"

namespace zaro {

inline constexpr int kRuneSlots = 5;

// One rune of a hero, as it is now.
struct RuneInfo {
  RuneInfo() = default;
  RuneInfo(const ClientHero& hero, int idx);

  int idx = 0;
  int curLevel = 0;
  int64_t runeExp = 0;   // within that level
  int maxLevel = 0;      // that the hero's level allows
  int maxRuneLevel = 0;  // of its kind
  int runeUnLockLv = 0;  // the hero's level that opens it
  bool isLocked = false;
  std::string icon;  // a picture of assets/img/icon/rune/
  std::string name;  // of the attribute that it raises

  int64_t need(int level) const { return levels_.need(level); }
  int64_t value(int level) const;  // what it gives at a level
  bool isFull() const { return runeExp >= need(curLevel) && need(curLevel) > 0; }
  LevelGain gain(int64_t exp) const { return levels_.gain(curLevel, runeExp, exp); }  // what food would bring
  int64_t goldCost(const LevelGain& gain) const { return levels_.gold(curLevel, gain); }
  int64_t diamondCost() const { return levels_.diamonds(curLevel, runeExp); }  // of what is missing to the next level

  // Why it can't grow now: the top has been reached, or a higher hero level opens more.
  std::string limitText() const;

 private:
  RuneLevels levels_;
};

struct RuneDataHelp {
  static std::vector<RuneInfo> getHeroRuneList(const ClientHero& hero);
  static std::vector<Ref<ClientHero>> sortHeroData();  // the player's heroes, the highest level first
  static bool isUsable(const ClientStock& stock);      // whether it can be fed
  // Rune stones only suit some levels of a rune.
  static bool suits(const Row& item, int level);
};

}  // namespace zaro
