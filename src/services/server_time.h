// The game's one clock: the server's time in whole seconds, carried on here between the server's answers.
#pragma once
#include <cstdint>
#include <optional>

#include "services/services.h"
#include "tables/calendar.h"

namespace zaro {

class ServerTimeManager {
 public:
  ServerTimeManager();

  int64_t getTime() const;
  void setTime(int64_t seconds, std::optional<int64_t> timeZoneOffset = {});

  struct Date {
    int year, month, day, hour, min, sec;
    int wday;  // 1 is Sunday
    int yday;
  };
  Date getDate() const { return getDateBySec(getTime()); }
  Date getDateBySec(int64_t seconds) const;
  void setDistrict(int hours) { timeDistrict_ = hours; }  // added to dates; errorToCorrectTime takes them off again
  int64_t errorToCorrectTime(int64_t seconds) const { return seconds - timeDistrict_ * 3600; }
  int getDay() const;                                             // 0 is Sunday; by the date, from midnight on
  GameDay today() const { return {getTime(), timeZoneOffset_}; }  // the game's days begin at 05:00

  struct Span {
    int64_t hour, minute, sec;
  };
  static Span ChangeTime(int64_t seconds);

 private:
  int64_t serverTime_ = 0, toldAt_ = 0;  // what the server said, and when by this device's clock
  int64_t timeZoneOffset_ = 0, timeDistrict_ = 0;
};

}  // namespace zaro
