/*
 * Checks which tasks are listed and in what order, how they are handed in, and how hints, guide
 * and server changes act on them. Some tests put made-up records into g_roleData->events and read
 * getTaskRows and getReadyNum; the others tap through the task window and look at the role data
 * afterwards. Made-up records are known to the client alone, so those tests compare lists or
 * follow a task to its feature, but hand none of them in.
 */
#include <algorithm>

#include "engine/find.h"
#include "features/tasks/task_update_hint.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/arena_state.pb.h"
#include "proto/login.pb.h"
#include "proto/record.pb.h"
#include "services/layer_manager.h"
#include "shell/function_type.h"
#include "shell/guide/guide.h"
#include "shell/open/level_open.h"
#include "shell/open/tasks_open.h"
#include "shell/rpg_game.h"
#include "support/game_test.h"
#include "widgets/mm_alert.h"

namespace zaro {
namespace {

class TasksTest : public GameTest {
 protected:
  static ClientEvent task(int entry, int done, int progress = 0) {
    proto::TaskRecord record;
    record.set_entry(entry);
    record.set_done(done);
    record.set_cur_progress(progress);
    return ClientEvent(record);
  }
  // Keeps the order of getTaskRows, so that one comparison checks both the choice of rows and
  // their sequence.
  static std::vector<int> entries(TaskCatalog catalog, const TaskFilter& filter = {}) {
    std::vector<int> result;
    for (auto& row : getTaskRows(catalog, filter)) result.push_back(row.entry);
    return result;
  }
};

TEST_F(TasksTest, EachChainShowsWhatCanBeHandedInAndTheseRowsComeFirst) {
  login("mid");
  g_roleData->player.vip = 0;
  // Chains 100 (open and done), 110 (done), 120 (open), 180 (VIP, done), 901 (nobility, done).
  g_roleData->events = {task(10921, 0), task(10925, 1), task(11012, 1),   task(11021, 0),
                        task(11080, 1), task(20001, 1), task(10050, 0, 2)};
  // Chain 100 is shown by 10925, which is done, while the open 10921 stays out. The done rows go
  // by entry, and the open 11021 comes last although 20001 is the higher number.
  EXPECT_EQ(entries(TaskCatalog::Achievement), (std::vector{10925, 11012, 20001, 11021}));
  EXPECT_EQ(entries(TaskCatalog::Daily), std::vector{10050});
  // The four are 10925, 11012, 11080 and 20001. The VIP task counts even at vip 0, when its row is
  // hidden, and the row appears as soon as vip is 1.
  EXPECT_EQ(getReadyNum(TaskCatalog::Achievement), 4) << "counts what the list keeps off as well";
  g_roleData->player.vip = 1;
  EXPECT_EQ(entries(TaskCatalog::Achievement), (std::vector{10925, 11012, 11080, 20001, 11021}));
  EXPECT_EQ(entries(TaskCatalog::Achievement, {.group = TaskGroup::Kind}),
            (std::vector{10925, 11012, 11080, 20001, 11021}));
  EXPECT_EQ(getTaskProgress(task(10050, 0, 2)), "2/3");
}

TEST_F(TasksTest, ATaskIsHandedInOnceAndTheNextOfItsChainFollows) {
  login("mid");
  ASSERT_TRUE(g_functionType->openUIById(FunctionType::TASK_TYPE));
  play(0.5f);
  step("tap 成就");
  play(1);
  auto before = getTaskRows(TaskCatalog::Achievement);
  ASSERT_TRUE(!before.empty() && before[0].done);
  int64_t diamonds = g_roleData->player.diamond;
  int ready = getReadyNum(TaskCatalog::Achievement);
  step("tap BTN_" + std::to_string(before[0].entry));
  play(0.5f);
  step("tap BTN_" + std::to_string(before[0].entry));  // while the row leaves
  // The second tap hits a row whose task is already handed in. It must not reach the player as a
  // message that nothing was found.
  step("gone 未找到该内容 0.3");
  play(3);
  EXPECT_GT(g_roleData->player.diamond, diamonds);
  EXPECT_EQ(g_roleData->getTaskData(before[0].entry), nullptr);
  // Not always one less: the next task of the chain may itself be done already, and then the
  // number stays the same.
  EXPECT_LE(getReadyNum(TaskCatalog::Achievement), ready);
  auto after = getTaskRows(TaskCatalog::Achievement);
  ASSERT_FALSE(after.empty());
  EXPECT_NE(after[0].entry, before[0].entry);
  step("wait BTN_" + std::to_string(after[0].entry));
}

TEST_F(TasksTest, TheyOpenWhereTheTaskStandsThatIsMeant) {
  constexpr int gift = 20002;
  login("mid");
  g_functionType->openUIById(FunctionType::TASK_TYPE, TaskOpen{gift});
  play(1);
  step("tap BTN_" + std::to_string(gift));
  play(1);
  // Either the task is gone or it has begun anew under the same entry; in both cases nothing is
  // left to hand in. No tab is tapped on the way, so TaskOpen has to bring the right one up.
  EXPECT_TRUE(!g_roleData->getTaskData(gift) || !g_roleData->getTaskData(gift)->done);
}

TEST_F(TasksTest, TheGuideLeadsToARewardThoughItsUsualOneIsTaken) {
  login("early");
  std::erase_if(g_roleData->events, [](auto& task) { return task.entry == 10920; });
  // Counted after the usual task was taken out, so the one that is missing at the end was handed
  // in through the guide.
  int before = getReadyNum(TaskCatalog::Achievement);
  g_guide->start(10400);
  for (int tap = 0; tap < 2; ++tap) {
    step("wait GuideHand");
    play(2);
    step("tap GuideHand");
  }
  play(2);
  EXPECT_EQ(getReadyNum(TaskCatalog::Achievement), before - 1);
}

TEST_F(TasksTest, AnOpenTaskLeadsToItsFeatureAndBack) {
  login("mid");
  g_roleData->events = {task(10921, 0), task(10050, 0)};
  g_functionType->openUIById(FunctionType::TASK_TYPE);
  play(1);
  step("tap 成就");
  step("tap BTN_10921");
  play(1);
  EXPECT_EQ(g_RPGGame->getFirstUI()->modelName, UI_LEVEL_DES);
  step("tap baseUIBackBtn");
  play(1);
  EXPECT_EQ(g_RPGGame->getFirstUI()->modelName, UI_TASK);
}

TEST_F(TasksTest, HintsComeOneAfterTheOtherAndWaitForOpenBoxes) {
  login("mid");
  g_LayerManager->alertLayer->addChild(make<TaskUpdateHint>(), nullptr);
  auto change = [](int entry) { qx_eventManager->dispatchEvent(INFO_TASK_CHANGE, {.entry = entry}); };
  // Held in an optional so that it can be ended in the middle of the test: hints wait as long as
  // it lives, and reset() lets them go.
  std::optional<OpenBox> box(std::in_place);
  int first = getTaskRows(TaskCatalog::Achievement)[0].entry;
  change(first);
  change(10050);  // not one that is announced
  play(2);
  EXPECT_FALSE(isShown("新任务"));
  box.reset();
  step("wait 新任务 2");
  play(1);
  step("tap BTN_" + std::to_string(first));
  step("wait 确定");
  EXPECT_EQ(g_roleData->getTaskData(first), nullptr);
  play(2);
  // Two changes were reported but only one hint may come, since 10050 isn't announced.
  EXPECT_FALSE(isShown("新任务"));
}

TEST_F(TasksTest, WhatIsDoneStaysSoWhenItGoesOn) {
  login("mid");
  constexpr int kAmongTheFirst200 = 11060;
  // At 201 the task is open, at 150 it is done, and the further climb to 138 must leave it done.
  for (int rank : {201, 150, 138}) {
    server_->perform([&] { server_->players().findByName("mid")->state<proto::ArenaState>().set_best_rank(rank); });
    // Sent by hand, so that the client hears of the new rank now and not at its next regular
    // heartbeat.
    g_socketManager->sendMsg(proto::HeartbeatReq());
    play(1);
    EXPECT_EQ(g_roleData->getTaskData(kAmongTheFirst200)->done, rank <= 200) << rank;
  }
}

TEST_F(TasksTest, AMealComesWithItsHour) {
  login("mid");
  step("clock 11:59");
  g_functionType->openUIById(FunctionType::TASK_TYPE);
  step("wait 午间加餐");
  EXPECT_FALSE(isShown("BTN_10580"));
  // The meal is listed before its time, but without its button. A minute is left until twelve, so
  // 130 seconds give it room to appear.
  step("wait BTN_10580 130");
}

}  // namespace
}  // namespace zaro
