/*
 * Runs what is due in a frame: counted calls and timers in Scheduler, actions and node updates in
 * ActionManager. Callbacks may add or remove entries while the lists are being walked. Removal
 * therefore only marks an entry or empties its slot, and the tick clears these out after its loop.
 * New entries go to the end.
 */
#include "engine/scheduler.h"

#include <algorithm>

#include "engine/engine.h"
#include "engine/node.h"

namespace zaro {

void Timer::cancel() {
  if (!entry_) return;
  // The scheduler shares the entry until its next tick, so the call is dropped here to free what
  // it captured at once.
  entry_->active = false;
  entry_->call = nullptr;
  entry_ = nullptr;
}

bool Timer::isActive() const { return entry_ && entry_->active; }

Timer Scheduler::add(float seconds, std::function<void()> call, bool repeats) {
  Timer timer;
  timer.entry_ = std::make_shared<Timer::Entry>();
  timer.entry_->call = std::move(call);
  timer.entry_->interval = seconds;
  timer.entry_->repeats = repeats;
  timers_.push_back(timer.entry_);
  return timer;
}

Timer Scheduler::every(float seconds, std::function<void()> call) { return add(seconds, std::move(call), true); }
Timer Scheduler::after(float seconds, std::function<void()> call) { return add(seconds, std::move(call), false); }

void Scheduler::later(float seconds, std::function<void()> call) {
  // Lets go of the entry before the temporary Timer dies, whose destructor would otherwise cancel
  // it. The list keeps it alive.
  add(seconds, std::move(call), false).entry_.reset();
}

void Scheduler::callAfterFrameCount(std::function<void()> call, int frames) {
  if (call) frameCalls_.push_back({std::move(call), frames});
}

void Scheduler::tick(float seconds) {
  // The list is emptied first, so calls added by a call wait for the next tick.
  for (auto& [call, frames] : std::exchange(frameCalls_, {})) {
    if (--frames <= 0) engine().guard(call);
    else frameCalls_.push_back({std::move(call), frames});
  }
  // Timers started by a timer begin with the next frame.
  for (size_t i = 0, count = timers_.size(); i < count && i < timers_.size(); ++i) {
    // A share of its own, because the call may grow the list or clear it.
    std::shared_ptr<Timer::Entry> timer = timers_[i];
    if (!timer->active) continue;
    timer->waited += seconds;
    if (timer->waited + 1e-5 < timer->interval) continue;
    // Carries the rest over, but no more than one interval. With an interval of 1 and 3.5 waited,
    // 1 stays: one call now, one in the next tick, and the others are lost.
    timer->waited = std::min(timer->waited - timer->interval, timer->interval);
    auto call = timer->call;  // the call may cancel its own timer
    if (!timer->repeats) timer->active = false;
    engine().guard(call);
    if (!timer->active) timer->call = nullptr;
  }
  std::erase_if(timers_, [](auto& timer) { return !timer->active; });
}

size_t Scheduler::timerCount() const {
  return size_t(std::count_if(timers_.begin(), timers_.end(), [](auto& timer) { return timer->active; }));
}

void Scheduler::clear() {
  timers_.clear();
  frameCalls_.clear();
}

ActionManager& ActionManager::get() {
  static ActionManager manager;
  return manager;
}

void ActionManager::tick(float seconds) {
  for (size_t i = 0, count = nodes_.size(); i < count; ++i) {
    if (!nodes_[i] || !nodes_[i]->running_ || nodes_[i]->paused_) continue;
    // Keeps the node alive if its own actions remove it from the tree.
    Ref<Node> node(nodes_[i]);
    node->stepActions(seconds);
  }
  size_t kept = 0;
  for (Node* node : nodes_) {
    if (!node) continue;
    if (node->actions_.empty()) {
      node->actionSlot_ = -1;
    } else {
      // remove() finds a node by its slot, so the number must follow each move.
      node->actionSlot_ = int(kept);
      nodes_[kept++] = node;
    }
  }
  nodes_.resize(kept);

  // Nodes that sign in meanwhile have their first turn after the others; who signs in during that, in the next frame.
  std::ranges::stable_sort(updates_, {}, &Update::priority);
  // Not reset between the rounds, so the second takes up just what the first has added.
  size_t i = 0;
  for (int round = 0; round < 2; ++round) {
    for (size_t count = updates_.size(); i < count; ++i) {
      if (!updates_[i].node || !updates_[i].node->running_) continue;
      Ref<Node> node(updates_[i].node);
      engine().guard([&] { node->update(seconds); });
    }
  }
  std::erase_if(updates_, [](const Update& update) { return !update.node; });
}

void ActionManager::addActions(Node* node) {
  if (node->actionSlot_ >= 0) return;
  node->actionSlot_ = int(nodes_.size());
  nodes_.push_back(node);
}

void ActionManager::addUpdate(Node* node, int priority) {
  // A node already listed keeps its single entry, and a new priority counts from the next sort.
  auto known = std::ranges::find(updates_, node, &Update::node);
  if (known == updates_.end()) updates_.push_back({node, priority});
  else known->priority = priority;
}

void ActionManager::remove(Node* node) {
  if (node->actionSlot_ >= 0) nodes_[node->actionSlot_] = nullptr;
  node->actionSlot_ = -1;
}

void ActionManager::removeUpdate(Node* node) {
  for (Update& update : updates_)
    if (update.node == node) update.node = nullptr;
}

}  // namespace zaro
