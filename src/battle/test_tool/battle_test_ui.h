// For developers: does the client fight as the server does? Runs recorded fights and random stages without a display
// and compares, computes or shows a single record, or shows one record after the other.
#pragma once
#include <fstream>

#include "battle/scene/battle_factory_base.h"
#include "proto/battle_test.pb.h"
#include "services/services.h"
#include "shell/base_ui.h"
#include "shell/basic_scene.h"
#include "tables/sql_manager.h"

namespace zaro {

class BattleTestUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);  // a BattleTestOpen

  void startTest();         // players' fights, until it is stopped
  void testMainLineCopy();  // random stages, one a frame, until one disagrees
  void onLoopReport();
  void rebuildReport(int64_t id);  // leaves its battle log
  void report(int64_t id);         // shows it
  // Computes a stage's fight again from the line that it left in its log.
  proto::StageTestReq reportLevel(const std::string& line);
  void testRole();  // shows any hero's figure
  void stopTest();

  int notMatchNum() const { return notMatchNum_; }
  int totalTestNum() const { return totalTestNum_; }

 protected:
  void update(float seconds) override;
  void onBackHandler() override { onCloseHandler(); }

 private:
  struct TestRun {
    std::string log{};
    std::vector<std::vector<uint32_t>> commands{};  // of each wave
    std::function<void(Battle&)> onTick{};
  };
  // Fights without a display. With a name for the log, the fight is written down under it.
  proto::StageTestReq testFight(const FightInput& fight, const TestRun& test);
  void requrestTest();
  static void onPveTickProgress(Battle& battle);
  void onGetMes(const proto::FightRecordRes& record);
  void compared(bool agrees, int64_t id, bool inFile);
  void clear();
  void askRecord(int64_t id, std::function<void(const proto::FightRecordRes&)> done);
  void showFight(const proto::FightRecordRes& record, bool loop);
  void getServerAttackerData();
  void testStage();

  BattlePrototype prototype_{*g_SqlManager};
  BattleLog log_;
  std::ofstream battleFile_;
  Ref<MMLabel> countTxt_, listTxt_;
  Ref<MMTextField> recordId_;
  Ref<Node> role_;
  int allTotalNum_ = 0, totalTestNum_ = 0, notMatchNum_ = 0;

  Timer testSchedule_;
  std::vector<int> stages_;  // for the stage tests; none while they don't run
  Timer attackerWait_;
  std::optional<proto::FightRecordRes> pveAttacker_;
  int levelIndex_ = 0;
};

// An empty scene, to see what the others leave behind.
class TestScene : public BasicScene {
 protected:
  void init(const OpenArgs& data) override;
};

}  // namespace zaro
