// Line-ups: six places for heroes (1 to 3 in front) and one for an angel. Saved ones are kept on the device, for each
// player and each use; LineData is the one that a screen is editing.
#pragma once
#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/ref.h"
#include "qx/event_manager.h"

namespace zaro {

struct LineUp {
  int angel = 0;  // entries; 0 is an empty place
  std::array<int, 6> heroes{};
};

// `lineType` is one of LineType (services/kinds.h).
void saveLayInfo(const std::string& lineType, const LineUp& lineUp);
LineUp readLayInfoFromFront(const std::string& lineType);
// The same, but a player's very first campaign line-up starts empty.
LineUp readLayInfo_line(const std::string& lineType);
int getLayFightAbility(const LineUp& lineUp);  // the power of the player's own heroes and angel in it

// A line-up screen was left or starts its fight: its line-up is about to be saved.
inline constexpr Event<std::string> WYL_LINE_BACK{"WYL_LINE_BACK"};  // with its line type
// The server is asked for the fight.
inline constexpr Event<> LINE_BEGIN_ENTER_FIGHT{"LINE_BEGIN_ENTER_FIGHT"};
// No fight came of it, or the player left the screen without one.
inline constexpr Event<> LINE_END_ENTER_FIGHT{"LINE_END_ENTER_FIGHT"};

// Hit points or energy that a fighter keeps from one fight to the next.
struct LineState {
  double value = 0, max = 0;
};

// How rested a fighter is where fights tire them. The activity that has such a rule derives its own.
struct LineActivity {
  virtual ~LineActivity() = default;
  int activity = 0;
  int full = 100, yellow = 70, red = 30;  // up to which value it shows yellow, and below which red
  bool isToldAtRest = false;              // the value is shown while the fighter recovers, too
  struct Recovery {
    int64_t left, whole;  // seconds; none left: it can fight
  };
  virtual Recovery getActivityCD() { return {0, 0}; }
};

// A hero or an angel that a line-up screen offers; the same object stands in the list and on its place.
struct LineUnit : RefCounted {
  void ctor() {}
  int entry = 0, quality = 0, star = 0, level = 0, ability = 0;

  bool hire = false;      // hired from another player
  int64_t renter_id = 0;  // who lends it
  // Marks of single uses of the line-up.
  std::optional<LineState> hp, angry;  // angry: energy
  bool recommand = false, isRest = false, isLevelLimit = false, isOtherDefence = false, isDead = false;
  std::shared_ptr<LineActivity> activityInfo;
};

class LineData {
 public:
  explicit LineData(std::string storeType) : storeType(std::move(storeType)) {}

  std::string storeType;                     // which saved line-up is edited
  std::array<Ref<LineUnit>, 7> rightHeroes;  // by place, from 1
  Ref<LineUnit> rightAngel;
  std::vector<Ref<LineUnit>> leftHeroes, leftAngels;  // offered, in the screen's order
  Ref<LineUnit> hired;                                // the mercenary who is offered before them

  void initLeftData(std::vector<Ref<LineUnit>> heroes, std::vector<Ref<LineUnit>> angels);
  void lineupHero(int place, const Ref<LineUnit>& hero);  // null empties the place
  void swapRightPoses(int a, int b);
  void lineupAngel(const Ref<LineUnit>& angel) { rightAngel = angel; }
  int isHeroUp(const LineUnit* hero) const;  // its place, 0 when it stands nowhere
  bool isAngelUp(const LineUnit* angel) const { return angel && rightAngel == angel; }
  void saveHireHero(const Ref<LineUnit>& hero);
  std::vector<Ref<LineUnit>> offeredHeroes() const;  // a mercenary who still waits, and the own ones

  LineUnit* getHeroByEntry(int entry) const;  // the hired one before the own
  LineUnit* getAngelByAngelEntry(int entry) const;

 private:
  std::map<int, Ref<LineUnit>> hired_;
};

// Records of what the player owns, for the lists of a line-up screen.
class ClientHero;
class ClientAngel;
Ref<LineUnit> createBaseHeroInfo(const ClientHero& hero);
Ref<LineUnit> createBaseAngelInfo(const ClientAngel& angel);

}  // namespace zaro
