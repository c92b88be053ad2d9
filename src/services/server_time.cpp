/*
 * Carries the last time that was set forward with the device's running clock, and derives dates,
 * weekdays and spans from seconds.
 */
#include "services/server_time.h"

#include <algorithm>
#include <ctime>

#include "engine/clock.h"
#include "engine/engine.h"

namespace zaro {

constexpr int64_t kFar = 1LL << 40;  // seconds, later than any real time

// Until the server has told its hours, the device's are the best guess.
ServerTimeManager::ServerTimeManager() { setTime(engine().clock().seconds(), engine().clock().localTime().tm_gmtoff); }

int64_t ServerTimeManager::getTime() const { return serverTime_ + (engine().clock().millis() - toldAt_) / 1000; }

void ServerTimeManager::setTime(int64_t seconds, std::optional<int64_t> offset) {
  // Refused before anything changes, so that serverTime_ and toldAt_ stay a pair.
  if (seconds < 0 || seconds > kFar) return;
  serverTime_ = seconds;
  toldAt_ = engine().clock().millis();
  if (offset) timeZoneOffset_ = *offset;
}

ServerTimeManager::Date ServerTimeManager::getDateBySec(int64_t seconds) const {
  // The zone is added by hand, since gmtime_r applies none. The clamp keeps a huge input from
  // overflowing the sum.
  std::time_t time = std::clamp(seconds, -kFar, kFar) + timeZoneOffset_ + timeDistrict_ * 3600;
  std::tm date{};
  gmtime_r(&time, &date);
  return {date.tm_year + 1900, date.tm_mon + 1, date.tm_mday,     date.tm_hour,
          date.tm_min,         date.tm_sec,     date.tm_wday + 1, date.tm_yday + 1};
}

int ServerTimeManager::getDay() const {
  int64_t time = getTime() + timeZoneOffset_;
  // Rounds down before 1970 too: -1 second is day -1. Day 0 was a Thursday, hence the 4 below, and
  // day -1 gives 3, Wednesday.
  int64_t days = time >= 0 ? time / 86400 : -((-time + 86399) / 86400);
  return int(((days + 4) % 7 + 7) % 7);
}

ServerTimeManager::Span ServerTimeManager::ChangeTime(int64_t seconds) {
  seconds = std::max<int64_t>(seconds, 0);
  return {seconds / 3600, seconds % 3600 / 60, seconds % 60};
}

}  // namespace zaro
