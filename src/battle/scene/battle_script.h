// The steps that frame the fighting: figures walk in, a story plays, the winners cheer. A script does one thing,
// perhaps over time, and says once that it is done. A queue runs scripts one after the other, a parallel script all at
// once.
#pragma once
#include <deque>
#include <functional>
#include <vector>

#include "base/ref.h"

namespace zaro {

class BaseScript : public RefCounted {
 public:
  // May be done before this returns. A script that is let go earlier never calls `done`.
  void start(std::function<void()> done);
  virtual void dispose() { done_ = nullptr; }

 protected:
  virtual void exe() = 0;
  virtual void complete();

 private:
  std::function<void()> done_;
};

// A step that is done at once.
class CallScript : public BaseScript {
 public:
  explicit CallScript(std::function<void()> call) : call_(std::move(call)) {}

 protected:
  void exe() override {
    call_();
    complete();
  }

 private:
  std::function<void()> call_;
};

class BaseQueueScript : public BaseScript {
 public:
  void addList(const Ref<BaseScript>& script) { exeList_.push_back(script); }
  void addCall(std::function<void()> call) { addList(new CallScript(std::move(call))); }
  void dispose() override;

 protected:
  void exe() override { exeNext(); }

 private:
  void exeNext();

  std::deque<Ref<BaseScript>> exeList_;
  Ref<BaseScript> curScript_;
};

class BaseParallelScript : public BaseScript {
 public:
  void addList(const Ref<BaseScript>& script) { exeList_.push_back(script); }
  void dispose() override;

 protected:
  void exe() override;
  void disposeAll();  // of those that it runs

 private:
  std::vector<Ref<BaseScript>> exeList_;
  size_t open_ = 0;
};

// Runs whole sequences one after the other.
class BattleScriptManager {
 public:
  ~BattleScriptManager() { dispose(); }
  void exeScript(const Ref<BaseScript>& script);
  void dispose();  // whatever still runs or waits will never be done

 private:
  void exe();

  std::deque<Ref<BaseScript>> scriptList_;
  Ref<BaseScript> running_;
};

}  // namespace zaro
