/*
 * Tells the time since the start and the time of day, both from the same count of passed seconds,
 * which is either measured or, with virtual time, added up by advance().
 */
#include "engine/clock.h"

#include <chrono>

namespace zaro {

// Goes on while the device sleeps.
static double steady() {
#ifdef CLOCK_BOOTTIME
  constexpr clockid_t kind = CLOCK_BOOTTIME;
#else
  constexpr clockid_t kind = CLOCK_MONOTONIC;  // Apple's counts sleep
#endif
  timespec time{};
  clock_gettime(kind, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

Clock::Clock(bool virtualTime)
    : virtual_(virtualTime),
      start_(std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count()) {
  // If steady() reads 500 now and 503.2 later, -500 + 503.2 makes millis() 3200.
  if (!virtual_) passed_ = -steady();
}

int64_t Clock::millis() const { return int64_t((virtual_ ? passed_ : passed_ + steady()) * 1000 + 0.5); }
double Clock::now() const { return start_ + (virtual_ ? passed_ : passed_ + steady()); }

std::tm Clock::localTime() const {
  std::time_t time = std::time_t(now());
  std::tm result{};
  localtime_r(&time, &result);
  return result;
}

}  // namespace zaro
