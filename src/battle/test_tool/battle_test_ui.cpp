/*
 * Finds out whether fights computed here agree with the server's. Two loops feed testFight, which
 * runs a fight without a display and sums it up: one asks for recorded fights on a timer and
 * compares them on the spot, the other makes random stage fights from update and lets the server
 * judge the sums. Both end in compared, which keeps the counters and the list of ids that
 * disagree. Single records are fetched through askRecord and are either computed with a log or
 * shown as a real battle, which closes this window. Whatever starts a loop or asks for a record
 * calls stopTest first, so the loops don't run side by side.
 */
#include "battle/test_tool/battle_test_ui.h"

#include "base/log.h"
#include "battle/scene/battle_type_factory.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "fights/fight_sum.h"
#include "model/role_data.h"
#include "proto/battle.pb.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "services/lists.h"
#include "services/server_time.h"
#include "services/time_text.h"
#include "shell/open/battle_test_open.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "tables/row_kinds.h"
#include "widgets/armature_box.h"

namespace zaro {
namespace {

// The timer doesn't wait for answers, so several requests of startTest can be open at once.
constexpr float kAskEvery = 0.05f;
// Both count tests, not time: the fight cache is emptied when the overall count reaches 200, 400
// and so on, and a new team is asked for after stage tests 300, 600 and so on.
constexpr int kClearEvery = 200, kNewTeamEvery = 300;  // tests
constexpr RequestOptions kBehind{.noWait = true, .ownErrors = true};

std::string folder() { return engine().files().writableFolder(); }
std::string logName(int test) { return "__" + std::to_string(test); }

// initByReporterData has to come first, as isReporter is worked out from the fight type that it
// reads from the record.
FightInput getFightData(const proto::FightRecordRes& record) {
  auto fight = std::make_shared<FightData>();
  fight->initByReporterData(record);
  fight->run = FightData::Run::Log;
  fight->isReporter = FightType::isManual(fight->fightType);  // the others went by themselves
  return fight;
}

}  // namespace

void BattleTestUI::ctor(const OpenArgs& data) {
  BaseUI::ctor(data, {.background = "roleUIGetEquipBigBg",
                      .backgroundSize = {525, 570},
                      .backButton = true,
                      .closeButton = false,
                      .showResources = true,
                      .resources = {true, true, false, true, false}});
  auto button = [this](const std::string& name, const std::string& caption, float x, float y,
                       std::function<void()> click) {
    add_btn(g_load_ui + "btn_green.png", name, x, y, this, caption, 22)->setOnClickHandlerWithSound(std::move(click));
  };
  // The captions read, in order: arena batch, stage batch, arena display batch, stop all, clear,
  // random hero.
  button("start_test", "竞技场批量", 96, 510, [this] { startTest(); });
  button("mainline", "关卡批量", 262, 510, [this] { testMainLineCopy(); });
  button("start_test2", "竞技场\n显示批量", 428, 510, [this] { onLoopReport(); });
  button("stop_test", "全部停止", 96, 440, [this] { stopTest(); });
  button("clear_test", "清空", 262, 440, [this] { clear(); });
  button("test_role", "随机角色", 428, 370, [this] { testRole(); });
  countTxt_ = add_txt(30, "0/1", 428, 440, this, {.maxWidth = 160});
  listTxt_ = add_txt(24, "", 30, 395, this, {.dimensions = {310, 280}, .anchor = {0, 1}});

  addChild(createScale9Sprite(g_load_ui + "group_info_inputBg.png", {14, 14, 14, 14}, {160, 56}, {0, 0.5f}));
  // back() is the frame added just above, so it must be placed before another child follows.
  children().back()->setPosition(20, 62);
  recordId_ = createMMTextField(22, "输入战报编号", {34, 62}, 6, {0, 0.5f}, {140, 56});
  recordId_->setName("editor_send");
  addChild(recordId_);
  button("re_build", "重现战报", 262, 62, [this] { rebuildReport(toInt(recordId_->text())); });
  button("re_build2", "重播战报", 428, 62, [this] { report(toInt(recordId_->text())); });

  // Opening an ofstream this way empties the file, so it holds the mismatches of the latest
  // opening of this window only.
  battleFile_.open(folder() + "fight_not_match_list.txt");
  battleFile_ << "------------------" << getDateStr(g_timeManager->getTime(), true) << "-----------------";
  // update runs from now on but does nothing until there are both stages and a team.
  scheduleUpdate();
  // Opened from the display loop, the window asks for the next record at once.
  if (data.getOr<BattleTestOpen>().isLoopFight) onLoopReport();
}

// Ends both loops: the cancelled timer also makes late answers of the record test be ignored, and
// without stages update stands still. A stage result already sent is still counted when its answer
// comes.
void BattleTestUI::stopTest() {
  testSchedule_.cancel();
  stages_.clear();
}

// --- running and comparing

proto::StageTestReq BattleTestUI::testFight(const FightInput& fight, const TestRun& test) {
  proto::StageTestReq sum;
  auto kind = createFactoryByType(fight);
  // A fight type without a factory gives an empty sum.
  if (!kind) return sum;
  WaveFight waves = kind->createFight();
  // The caller's commands, one list for each wave, replace those of the prepared fight, even when
  // there are none.
  waves.commands = test.commands;
  FightRun run(prototype_, std::move(waves));
  bool logged = log_.battleLogFile = !test.log.empty();
  // log_ is shared by the tests, so it is attached only for a named one. It must be open before
  // sumUp runs the fight and closed after it.
  if (logged) {
    log_.open(folder(), test.log);
    run.engine.log = &log_;
  }
  std::string why = sumUp(run, sum, test.onTick);
  // A failure is only traced; the caller still gets the sum as far as it was filled.
  if (!why.empty()) trace("a test fight failed: %s", why.c_str());
  if (logged) log_.close();
  return sum;
}

// Now and then a hero who can casts, as players let them.
void BattleTestUI::onPveTickProgress(Battle& battle) {
  constexpr int kSeldom = 40;
  // Passes one tick in 40 on average, and then only the first attacker in slot order with enough
  // energy for spell 1 casts, so there is at most one cast a tick.
  if (battle.done || randomBetween(1, kSeldom) > 1) return;
  for (auto& unit : battle.team(SideAttacker).units) {
    if (unit && unit->spells[1] && unit->getValue(UnitKey::energy) >= unit->spells[1]->energy)
      return battle.manualSi(*unit, *unit->spells[1]);
  }
}

void BattleTestUI::onGetMes(const proto::FightRecordRes& record) {
  proto::StageTestReq own = testFight(getFightData(record), {});
  // Without any wave an empty list stands in, as ops(0) needs at least one entry. Only the first
  // wave is compared, because the record holds a single list.
  const auto& ops = own.ops().empty() ? proto::WaveOps() : own.ops(0);
  // Result and stars alone could agree by chance; equal ticks and commands show that the fight
  // also took the same course.
  bool agrees = own.ticks() == record.ticks() && own.fight_result() == record.fight_result() &&
                own.score() == record.fight_score() && std::ranges::equal(ops.op(), record.op());
  compared(agrees, record.reporter_id(), true);
  if (agrees) return;
  // Each pair gives the value computed here first and the record's second.
  trace("!!!  ERR recordDataNotMatch %lld: ticks %d, %d; won %d, %d; stars %d, %d",
        static_cast<long long>(record.reporter_id()), own.ticks(), record.ticks(), own.fight_result(),
        record.fight_result(), own.score(), record.fight_score());
  proto::FightRecordCheckReq report;
  report.set_check_status(proto::FightRecordCheckReq::DIFFERS);
  report.set_reporter_id(record.reporter_id());
  g_socketManager->sendMsg(report, kBehind);
}

// allTotalNum_ counts since the window opened, the other two since the last clear. A display of
// 2/50/400 means 2 mismatches in the 50 tests since then, and 400 tests overall.
void BattleTestUI::compared(bool agrees, int64_t id, bool inFile) {
  ++allTotalNum_;
  ++totalTestNum_;
  if (!agrees) {
    ++notMatchNum_;
    listTxt_->setText(listTxt_->text() + toText(id) + "," + (totalTestNum_ % 8 ? "" : "\n"));
    // Only record tests ask for this, since a record's id can be looked up again, while a stage
    // test's id is just a count within this window. The flush keeps the entry even if a later test
    // brings the program down.
    if (inFile) battleFile_ << "\nindex=" << totalTestNum_ << ",recordId=" << id << std::flush;
  }
  countTxt_->setText(format("%d/%d/%d", notMatchNum_, totalTestNum_, allTotalNum_));
}

void BattleTestUI::clear() {
  // allTotalNum_ stays as it is, so the rhythm in which requrestTest empties the cache isn't
  // disturbed.
  notMatchNum_ = totalTestNum_ = 0;
  countTxt_->setText("0/0");
  listTxt_->setText("");
}

void BattleTestUI::startTest() {
  stopTest();
  testSchedule_ = engine().scheduler().every(kAskEvery, [this] { requrestTest(); });
}

void BattleTestUI::requrestTest() {
  g_socketManager->request<proto::FightTestRes>(
      proto::FightTestReq(), this,
      [this](const proto::FightTestRes& reply) {
        // Answers to requests sent before a stop can still arrive; without this test they would be
        // counted after it.
        if (!testSchedule_.isActive()) return;
        onGetMes(reply.record());
        if (allTotalNum_ % kClearEvery == 0) g_dataManager->clearFightCache();
      },
      {}, kBehind);
}

// --- stages

void BattleTestUI::testMainLineCopy() {
  // Also empties stages_; otherwise a second start would add each stage again.
  stopTest();
  FightType::setAuto(FightType::MAIN_LINE_COPY, g_roleData->player.username, false);
  for (auto& stage : g_dataManager->getWholeTable("stage_info")) {
    int64_t type = g_dataManager->getRow("chapter_info", stage.integer("chapter"), "entry").integer("type");
    // Stages of other chapter types are left out of the tests.
    if (type == kCommonChapters || type == kEliteChapters) stages_.push_back(int(stage.integer("entry")));
  }
  getServerAttackerData();
}

// The tests wait for it; without an answer the last team goes on.
void BattleTestUI::getServerAttackerData() {
  constexpr float kPatience = 6;
  // Taking the team away makes update pause. It goes on with the new team, or with the old one
  // after a failure or when the patience runs out. On the first call there is no old team, so
  // without an answer the tests don't begin.
  auto before = std::exchange(pveAttacker_, std::nullopt);
  attackerWait_ = engine().scheduler().after(kPatience, [this, before] {
    if (!pveAttacker_) pveAttacker_ = before;
  });
  g_socketManager->request<proto::FightTestRes>(
      proto::FightTestTeamReq(), this, [this](const proto::FightTestRes& reply) { pveAttacker_ = reply.record(); },
      [this, before](const RequestFailure&) { pveAttacker_ = before; }, kBehind);
}

void BattleTestUI::update(float) {
  if (!stages_.empty() && pveAttacker_) testStage();
}

void BattleTestUI::testStage() {
  // The number names the log and travels as front_reporter_id, so the answer can be matched to its
  // log.
  int test = ++levelIndex_;
  auto fight = std::make_shared<FightData>();
  fight->initByReporterData(*pveAttacker_);
  // Set after the record has been read, as the record brings its own type. Its attackers then
  // fight a stage instead of their recorded opponent.
  fight->fightType = FightType::MAIN_LINE_COPY;
  // Both bounds can be drawn, hence the size less 1. update makes sure that the list isn't empty.
  fight->levelEntry = stages_[size_t(randomBetween(0, int(stages_.size()) - 1))];
  Row stage = g_dataManager->getRow("stage_info", fight->levelEntry, "entry");
  proto::StageTestReq result = testFight(fight, {.log = logName(test), .onTick = onPveTickProgress});
  result.set_reporter_id(pveAttacker_->reporter_id());
  result.set_front_reporter_id(test);
  result.set_fight_type(fight->fightType);
  result.set_level(fight->levelEntry);
  *result.mutable_urandom() = pveAttacker_->urandom();
  for (const char* column : {"group0", "group1", "group2"}) {
    // Groups are sent only for waves that were fought. A fight lost in the first wave has one ops
    // entry, so group0 goes along and the other two don't, even if the stage has them.
    if (int group = int(stage.integer(column)); group > 0 && result.npc_group_size() < result.ops_size())
      result.add_npc_group(group);
  }
  g_socketManager->request<proto::StageTestRes>(
      result, this,
      [this](const proto::StageTestRes& reply) {
        bool agrees = reply.check_status() == 0;
        compared(agrees, reply.front_reporter_id(), false);
        if (agrees) {
          // The log of test 7 is fightResult___7.txt. It goes when the server agrees; a mismatch
          // keeps it for study and ends the loop.
          engine().files().remove(folder() + "fightResult_" + logName(int(reply.front_reporter_id())) + ".txt");
        } else {
          stopTest();
        }
      },
      {}, kBehind);
  // This empties pveAttacker_, so no further stage is tested until a team is there again.
  if (test % kNewTeamEvery == 0) getServerAttackerData();
}

// --- single records

void BattleTestUI::askRecord(int64_t id, std::function<void(const proto::FightRecordRes&)> done) {
  stopTest();
  proto::FightRecordReq request;
  request.set_reporter_id(id);
  g_socketManager->request<proto::FightRecordRes>(request, this, std::move(done),
                                                  [](const RequestFailure&) { trace("重播战报失败"); });
}

void BattleTestUI::rebuildReport(int64_t id) {
  askRecord(id, [this](const proto::FightRecordRes& record) {
    // The sum is dropped; what counts is the log, named after the record.
    testFight(getFightData(record), {.log = toText(record.reporter_id())});
  });
}

void BattleTestUI::report(int64_t id) {
  askRecord(id, [this](const proto::FightRecordRes& record) { showFight(record, false); });
}

// BattleFactoryLevel::getBattleDescText wrote it.
proto::StageTestReq BattleTestUI::reportLevel(const std::string& line) {
  auto parts = split(line, "|");
  // A line looks like "101|0,3;2,15|7,9|4,8;5": stage 101, angel 3, hero 15 at place 2, random
  // numbers 7 and 9, commands 4 and 8 in the first wave and 5 in the second. Any other number of
  // parts gives an empty sum.
  if (parts.size() != 4) return {};
  auto numbers = [](const std::string& text) {
    std::vector<uint32_t> list;
    // An empty text gives an empty list, so a wave without commands still takes its place among
    // the waves.
    if (!text.empty())
      for (auto& piece : split(text, ",")) list.push_back(uint32_t(toInt(piece)));
    return list;
  };
  auto fight = std::make_shared<FightData>();
  fight->fightType = FightType::MAIN_LINE_COPY;
  fight->levelEntry = int(toInt(parts[0]));
  for (auto& piece : split(parts[1], ";")) {
    auto fighter = numbers(piece);
    if (fighter.size() != 2) continue;
    int place = int(fighter[0]), entry = int(fighter[1]);
    // Place 0 stands for the angel. A hero that the player doesn't have is left out without a
    // word, and the fight is then computed with a smaller team.
    if (!place) fight->attacker.push_back({.info = OwnAngel{entry}, .pos = kAngelSlot});
    else if (auto* hero = g_roleData->getHeroByEntry(entry))
      fight->attacker.push_back({.info = Ref<ClientHero>(hero), .pos = place});
  }
  fight->randoms = numbers(parts[2]);
  TestRun test;
  for (auto& wave : split(parts[3], ";")) test.commands.push_back(numbers(wave));
  return testFight(fight, test);
}

void BattleTestUI::testRole() {
  // Only one figure is shown at a time. The draw below needs at least one hero.
  if (role_) role_->removeFromParent();
  auto& heroes = g_roleData->heroes;
  int entry = heroes[size_t(randomBetween(0, int(heroes.size()) - 1))]->entry;
  role_ = createArmature("avt/hero1/" + toText(entry));
  role_->setPosition(430, 130);
  addChild(role_);
}

void BattleTestUI::onLoopReport() {
  stopTest();
  g_socketManager->request<proto::FightTestRes>(
      proto::FightTestReq(), this, [this](const proto::FightTestRes& reply) { showFight(reply.record(), true); }, {},
      kBehind);
}

void BattleTestUI::showFight(const proto::FightRecordRes& record, bool loop) {
  FightInput fight = getFightData(record);
  if (loop) fight->run = FightData::Run::LogLoop;
  // The window closes before the battle opens, so everything after this uses only the local fight
  // and the global manager, nothing of the window.
  onCloseHandler();
  g_systemEventManager->openFight(fight);
}

// --- the empty scene

void TestScene::init(const OpenArgs&) {
  // The handler captures nothing, so it doesn't depend on this scene while it opens the next.
  add_btn(g_load_ui + "btn_green.png", "return_test", 281, 367, this, getTxt("c00276"), 24)
      ->setOnClickHandlerWithSound([] { g_systemEventManager->openScene(SCENE_MAIN); });
  onInitComplete();
}

}  // namespace zaro
