// Which features of the main screen have news: a red point, or a badge for what the player's level has just opened.
#pragma once
#include <cstdint>
#include <map>
#include <span>

#include "qx/event_manager.h"

namespace zaro {

// The marks of a feature changed; the buttons that stand for it look again.
inline constexpr Event<int> BUTTON_MARK_CHANGED{"BUTTON_MARK_CHANGED"};

bool hasDoubleDrops(int function);  // the server doubles its rewards now

class GameUIData {
 public:
  void setBtnAlertHdr(int function, bool alert);
  void setBtnNewHdr(int function, bool isNew);
  void setDoubleSeen(int function);  // the player knows of its double rewards, today
  bool isDoubleSeen(int function) const;
  bool checkIsShowAlert(std::span<const int> functions) const;
  bool checkIsShowNew(std::span<const int> functions) const;
  void checkAndSetIsOpenNew(int level);  // after a level-up

 private:
  struct Marks {
    bool alert = false;
    int64_t doubleSeen = 0;  // the day
  };
  std::map<int, Marks> marks_;
};

}  // namespace zaro
