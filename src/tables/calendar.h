// The game's calendar. Its days begin at five in the morning, and with them whatever goes on for days: activities,
// festivals, seasons, times of double rewards.
#pragma once
#include <cstdint>

namespace zaro {

class GameDay {
 public:
  static constexpr int64_t kLength = 86400;

  // The day that a moment belongs to, in seconds since 1970; `timeZone`: the server's, in seconds.
  GameDay(int64_t time, int64_t timeZone) : dawn_(5 * 3600 - timeZone) {
    int64_t passed = time - dawn_;
    number_ = passed / kLength - (passed % kLength < 0);
  }

  int64_t number() const { return number_; }  // since 1970
  int64_t begins() const { return number_ * kLength + dawn_; }
  int64_t ends() const { return begins() + kLength; }
  int weekday() const { return int((number_ % 7 + 11) % 7); }  // 0 is Sunday; 1970 began on a Thursday
  int64_t week() const { return (number_ + 3) / 7; }           // since 1970, from Monday on

  // What goes on for so many days and then begins anew, of which this day is a part.
  struct Period {
    int64_t number, begins, ends;
  };
  Period period(int64_t days) const {
    int64_t number = number_ / days, begins = number * days * kLength + dawn_;
    return {number, begins, begins + days * kLength};
  }
  // Today, or the next day of that name.
  Period next(int weekday) const {
    int64_t wait = (weekday - this->weekday() + 7) % 7, begins = this->begins() + wait * kLength;
    return {number_ + wait, begins, begins + kLength};
  }

 private:
  int64_t dawn_, number_;
};

}  // namespace zaro
