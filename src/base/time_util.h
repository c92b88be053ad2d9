// Tells the log how much processor time something takes: `TimeUtil timed;`, to the end of its scope.
#pragma once
#include <ctime>

#include "base/log.h"

namespace zaro {

class TimeUtil {
 public:
  TimeUtil() { start(); }
  ~TimeUtil() {
    finish();
    show();
  }
  void start() { trace("开始时间：%.3f", start_ = now()); }
  void finish() { trace("结束时间：%.3f", finish_ = now()); }
  void show() const { trace("总共花费时间：%.3f", finish_ - start_); }

 private:
  static double now() { return double(std::clock()) / CLOCKS_PER_SEC; }
  double start_ = 0, finish_ = 0;
};

}  // namespace zaro
