// Timers that belong to no node, and the per-frame heart of actions and updates.
#pragma once
#include <functional>
#include <memory>
#include <vector>

namespace zaro {

class Node;

// Holds a running timer and cancels it when it goes.
class Timer {
 public:
  Timer() = default;
  Timer(Timer&&) noexcept = default;
  Timer& operator=(Timer&& other) noexcept {
    cancel();
    entry_ = std::move(other.entry_);
    return *this;
  }
  ~Timer() { cancel(); }
  void cancel();
  bool isActive() const;

 private:
  friend class Scheduler;
  struct Entry {
    std::function<void()> call;
    double interval;
    double waited = 0;  // hours in steps of a frame: a float would lose them
    bool repeats;
    bool active = true;
  };
  std::shared_ptr<Entry> entry_;
};

class Scheduler {
 public:
  [[nodiscard]] Timer every(float seconds, std::function<void()> call);
  [[nodiscard]] Timer after(float seconds, std::function<void()> call);
  void later(float seconds, std::function<void()> call);  // once, and nobody will cancel it
  void nextFrame(std::function<void()> call) { callAfterFrameCount(std::move(call), 1); }
  void callAfterFrameCount(std::function<void()> call, int frames = 20);

  // How fast the game's time runs beside the clock's (2 = twice as fast): timers, actions and updates.
  float timeScale() const { return timeScale_; }
  void setTimeScale(float scale) { timeScale_ = scale; }

  void tick(float seconds);
  void clear();               // drops every timer and call, for the end of the process
  size_t timerCount() const;  // of those that still run

 private:
  Timer add(float seconds, std::function<void()> call, bool repeats);

  std::vector<std::shared_ptr<Timer::Entry>> timers_;
  struct FrameCall {
    std::function<void()> call;
    int frames;  // that are left
  };
  std::vector<FrameCall> frameCalls_;
  float timeScale_ = 1;
};

// The nodes that have actions or a per-frame update. Nodes sign in and out by themselves.
class ActionManager {
 public:
  static ActionManager& get();
  void tick(float seconds);

 private:
  friend class Node;
  struct Update {
    Node* node;
    int priority;
  };
  void addActions(Node* node);
  void addUpdate(Node* node, int priority);
  void remove(Node* node);
  void removeUpdate(Node* node);

  std::vector<Node*> nodes_;
  std::vector<Update> updates_;
};

}  // namespace zaro
