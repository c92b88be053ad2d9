// The way from other threads to the game thread. Threads that may outlive the engine hold on to this.
#pragma once
#include <atomic>
#include <functional>
#include <mutex>
#include <vector>

namespace zaro {

class Mailbox {
 public:
  void post(std::function<void()> call) {
    std::lock_guard lock(mutex_);
    if (open_) calls_.push_back(std::move(call));
  }
  std::vector<std::function<void()>> take() {
    std::lock_guard lock(mutex_);
    return std::exchange(calls_, {});
  }
  void close() {
    std::vector<std::function<void()>> dropped;
    std::lock_guard lock(mutex_);
    open_ = false;
    dropped.swap(calls_);
  }
  void beginWork() { ++underWay_; }
  void endWork() { --underWay_; }
  bool isWorking() {
    if (underWay_ > 0) return true;
    std::lock_guard lock(mutex_);
    return !calls_.empty();
  }

 private:
  std::mutex mutex_;
  std::vector<std::function<void()>> calls_;
  std::atomic<int> underWay_{0};
  bool open_ = true;
};

}  // namespace zaro
