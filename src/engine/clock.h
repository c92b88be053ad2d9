// The one source of time. With virtual time it moves by frames only, so that an hour of play runs in seconds.
#pragma once
#include <cstdint>
#include <ctime>

namespace zaro {

class Clock {
 public:
  explicit Clock(bool virtualTime);

  int64_t millis() const;  // since the start, never goes back
  double now() const;      // seconds since 1970, the device's idea of them
  int64_t seconds() const { return int64_t(now()); }
  std::tm localTime() const;

  bool isVirtual() const { return virtual_; }
  void advance(double seconds) { passed_ += seconds; }  // virtual time only
  void setNow(double seconds) { start_ = seconds - passed_; }

 private:
  bool virtual_;
  double start_;
  double passed_ = 0;
};

}  // namespace zaro
