// Scripts run in their order, end once, and are silent once they are let go.
#include <gtest/gtest.h>

#include <string>

#include "battle/scene/battle_script.h"

namespace zaro {
namespace {

// Ends when it is told to.
class Slow : public BaseScript {
 public:
  using BaseScript::complete;
  bool started = false;

 protected:
  // Doesn't call complete, so the script stays open until a test ends it.
  void exe() override { started = true; }
};

TEST(Script, AQueueRunsOneAfterTheOther) {
  std::string log;
  Ref<Slow> slow = new Slow();
  Ref<BaseQueueScript> queue = new BaseQueueScript();
  queue->addCall([&] { log += "a"; });
  queue->addCall([&] { log += "b"; });
  queue->addList(slow);
  queue->addCall([&] { log += "c"; });
  queue->start([&] { log += "."; });
  // Calls end at once, so start runs through both and halts at the slow one.
  EXPECT_EQ(log, "ab");
  slow->complete();
  // The second call must change nothing, or "c" and the final dot would come twice.
  slow->complete();
  EXPECT_EQ(log, "abc.");
}

TEST(Script, AParallelOneWaitsForTheLast) {
  int done = 0;
  Ref<Slow> first = new Slow(), second = new Slow();
  Ref<BaseParallelScript> all = new BaseParallelScript();
  for (const Ref<BaseScript>& script : {Ref<BaseScript>(first), Ref<BaseScript>(second)}) all->addList(script);
  // Ends as soon as it starts, and alone must not end the whole.
  all->addList(new CallScript([] {}));
  all->start([&] { ++done; });
  // Finishing out of order is fine; only the number still open matters.
  second->complete();
  EXPECT_EQ(done, 0);
  first->complete();
  EXPECT_EQ(done, 1);
  // With nothing to wait for, it ends within start.
  Ref<BaseParallelScript> empty = new BaseParallelScript();
  empty->start([&] { ++done; });
  EXPECT_EQ(done, 2);
}

TEST(Script, TheRunnerKeepsSequencesApart) {
  BattleScriptManager runner;
  Ref<Slow> first = new Slow(), second = new Slow(), third = new Slow();
  for (auto& script : {first, second, third}) runner.exeScript(script);
  EXPECT_TRUE(first->started && !second->started);
  first->complete();
  EXPECT_TRUE(second->started && !third->started);
  runner.dispose();
  // The script in progress may still end after dispose, but must not pull the next one in.
  second->complete();
  EXPECT_FALSE(third->started);
}

}  // namespace
}  // namespace zaro
