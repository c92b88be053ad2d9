/*
 * Worker threads take jobs from two queues and leave the follow-up calls in `done_`, which
 * `finish` runs on its caller's thread. `mutex_` guards the queues, `done_`, `open_` and
 * `ending_`, and is let go while a job or a follow-up runs.
 */
#include "engine/preparing.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "engine/armature.h"
#include "engine/audio.h"
#include "engine/engine.h"
#include "engine/texture.h"

namespace zaro {

static Preparing* current = nullptr;

Preparing& Preparing::get() { return *current; }

Preparing::Preparing() {
  current = this;
  // An unknown number of cores is reported as 0 and gives two threads; eight cores give four.
  unsigned count = std::clamp(std::thread::hardware_concurrency(), 3u, 5u) - 1;
  for (unsigned i = 0; i < count; ++i) threads_.emplace_back([this] { run(); });
}

Preparing::~Preparing() {
  {
    std::lock_guard lock(mutex_);
    ending_ = true;
  }
  wake_.notify_all();
  // A running job still locks the mutex and adds to `done_`, so clearing has to wait for the join.
  for (auto& thread : threads_) thread.join();
  // Dropped here, on the game thread, since what they hold belongs to it.
  soon_.clear();
  later_.clear();
  done_.clear();
  current = nullptr;
}

void Preparing::run() {
  std::unique_lock lock(mutex_);
  for (;;) {
    wake_.wait(lock, [this] { return ending_ || !soon_.empty() || !later_.empty(); });
    if (ending_) return;
    auto& from = soon_.empty() ? later_ : soon_;
    auto job = std::move(from.front());
    from.pop_front();
    lock.unlock();
    job();
    lock.lock();
  }
}

void Preparing::add(std::function<void()> work, std::function<void()> done, bool soon) {
  engine().beginWork();
  std::lock_guard lock(mutex_);
  open_ += soon;
  (soon ? soon_ : later_).push_back([this, work = std::move(work), done = std::move(done), soon]() mutable {
    work();
    std::lock_guard lock(mutex_);
    // Done under the same lock as the count below, so that `finish` can't find `open_` at 0 while
    // a result is missing.
    done_.push_back(std::move(done));
    open_ -= soon;
    ready_.notify_all();
  });
  wake_.notify_one();
}

void Preparing::finish(double seconds) {
  if (collect) collect();
  auto limit = std::chrono::steady_clock::now() + std::chrono::microseconds(int64_t(seconds * 1e6));
  std::unique_lock lock(mutex_);
  for (;;) {
    while (!done_.empty()) {
      // Taken out and unlocked, since a call may itself use `add`, which locks the same mutex.
      auto calls = std::exchange(done_, {});
      lock.unlock();
      for (auto& call : calls) {
        engine().guard(call);
        engine().endWork();  // only now, so that scripted play meets what the call does in the same frame each time
      }
      calls.clear();
      lock.lock();
    }
    // With 0 seconds it takes in what is ready and doesn't wait.
    if (!open_ || std::chrono::steady_clock::now() >= limit) return;
    ready_.wait_until(lock, limit);
  }
}

void removeUnused() {
  Armature::removeUnused();
  Preparing::get().removeLetters();
  engine().textures().removeUnused();
  engine().audio().removeUnused();
}

}  // namespace zaro
