/*
 * Checks what a player may do with a stage and what it costs: sweeping, buying attempts, opening
 * star boxes, paying with tickets and finding the sources of an item. Most tests pick a stage won
 * with three stars, open its window, tap through it and compare the client's stage and role data
 * with the amounts noted before; some also look into the server's own record of the player.
 * Several delay or cut off the server's answer, to see that a thing is paid once and that the
 * client ends up with the right counts.
 */
#include "engine/button.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/find.h"
#include "features/campaign/des_sweep_panel.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/campaign.pb.h"
#include "proto/server_state.pb.h"
#include "services/data_manager.h"
#include "services/layer_manager.h"
#include "shell/item_sources.h"
#include "shell/open/level_open.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"
#include "tables/row_kinds.h"
#include "widgets/drop.h"

namespace zaro {
namespace {

class StageTest : public GameTest {
 protected:
  // The last stage of a kind that was won with three stars.
  static Stage& swept(int type) {
    // Each match replaces the one before, so the last one is left. The account needs at least one
    // stage of the kind with three stars, as the result is dereferenced without a check.
    Stage* found = nullptr;
    for (Stage* stage : g_levelManager->stagesOf(type))
      if (stage->star == 3) found = stage;
    return *found;
  }
  void open(const Stage& stage, DesType from = DesType::LEVEL) {
    g_systemEventManager->openUI(UI_LEVEL_DES, LevelDesOpen{.dstLevel = stage.entry, .desType = from});
    play(0.5f);
  }
  void close() {
    // Closes whatever window is on top, so one has to be open.
    g_systemEventManager->closeUI(g_systemEventManager->getFirstUI());
    play(0.5f);
  }
  // The server does what the button asks for, and the link breaks before anybody hears of it.
  void loseAnswer(const std::string& button, const std::function<bool(server::Player&)>& isDone) {
    server::Player& player = *server_->players().findByName("mid");
    // The delay holds the answer back while the request is carried out. The server's record is
    // checked before the stop, which proves that the request did arrive and that only the answer
    // is missing.
    server_->setDelay(1000);
    dynamic_cast<Button*>(findShown(button).at(0))->click();
    frame();
    server_->perform([&] { EXPECT_TRUE(isDone(player)) << button; });
    step("server stop");
    // Without this the restarted server would hold back its answers to the returning client as
    // well.
    server_->setDelay(0);
    step("server start");
    play(8);
  }
  static int64_t energy() { return g_roleData->player.energy; }
  static int64_t diamonds() { return g_roleData->player.diamond; }
};

TEST_F(StageTest, WhatMayBeDoneWithAStageFollowsLevelsStarsAndAttempts) {
  login("mid");
  auto& player = g_roleData->player;
  Stage &common = swept(LevelManager::Mode_Common), &elite = swept(LevelManager::Mode_Elite);
  Stage& next = *g_levelManager->getLevelByID(g_levelManager->getMaxLevel(LevelManager::Mode_Common));
  const int sweepLevel = LevelManager::getSweepUnlockLevel();
  const int sweepVip = LevelManager::getSweepUnlockVip();
  const int manyVip = LevelManager::getSweep_10_Vip();
  // The stage is held by reference, so a row changes the live stage. Each row sets all four values
  // again and takes nothing over from the row before.
  struct Case {
    Stage& stage;
    int star, used;
    int64_t level, vip;
    DesState state;
  };
  // Used up attempts count before missing stars: the elite stage with two stars gives NeedsStars
  // while one attempt is left, but UsedUp once the count has reached maxcount or gone past it.
  const Case cases[] = {
      {common, 3, 0, sweepLevel - 1, sweepVip - 1, DesState::NoSweepYet},
      {common, 3, 0, sweepLevel - 1, manyVip, DesState::SweepMany},  // the VIP level makes up for the other
      {common, 2, 0, 50, manyVip, DesState::NeedsStars},
      {common, 3, 0, 50, manyVip - 1, DesState::SweepOnce},
      {common, 3, 0, 50, manyVip, DesState::SweepMany},
      {next, 0, 0, next.info.integer("unlock_level") - 1, 0, DesState::Locked},
      {next, 0, 0, next.info.integer("unlock_level"), 0, DesState::NeedsStars},
      {elite, 2, elite.maxcount - 1, 50, manyVip, DesState::NeedsStars},
      {elite, 3, elite.maxcount - 1, 50, manyVip - 1, DesState::SweepOnce},
      {elite, 3, elite.maxcount, 50, manyVip, DesState::UsedUp},
      {elite, 2, elite.maxcount + 1, 50, manyVip, DesState::UsedUp},  // more than allowed is used up as well
  };
  for (auto& it : cases) {
    it.stage.star = it.star;
    it.stage.count = it.used;
    player.level = it.level;
    player.vip = it.vip;
    // Compared as numbers, with the row's index printed on failure. The same row is then asked for
    // a gold trial, which has to win over every other state.
    EXPECT_EQ(int(DesSweepPanel::getCurType(it.stage, DesType::LEVEL)), int(it.state)) << &it - cases;
    EXPECT_EQ(int(DesSweepPanel::getCurType(it.stage, DesType::GOLD_TRY)), int(DesState::GoldTrial)) << &it - cases;
  }
}

TEST_F(StageTest, ALockedStageOffersRewardsAsLongAsSomeWait) {
  login("mid");
  Stage& next = *g_levelManager->getLevelByID(g_levelManager->getMaxLevel(LevelManager::Mode_Common));
  // One level short of what the stage asks for, so it is locked.
  g_roleData->player.level = next.info.integer("unlock_level") - 1;
  open(next);
  step("wait btn_tasks");
  g_roleData->events.clear();  // all are taken
  // The window stays open and has to drop the button on this notice alone.
  qx_eventManager->dispatchEvent(TASK_REFRESH_NOTIFY);
  EXPECT_FALSE(isShown("btn_tasks"));
}

TEST_F(StageTest, SweepsArePaidOnceWhateverThePlayerDoesMeanwhile) {
  login("mid");
  Stage& stage = swept(LevelManager::Mode_Elite);
  // Noted before anything is swept; later checks count whole prices down from here.
  const int64_t price = stage.info.integer("energy"), before = energy();
  open(stage);
  // The delay keeps the first answer away while the next two taps fall. Of the three taps just one
  // may be charged, so the energy drops by one price and the count is 1.
  step("server delay 1");
  step("tap btn_sweep");
  step("tap btn_sweep");
  step("tap btn_sweep_10");
  step("wait 第1次扫荡");
  EXPECT_EQ(energy(), before - price);
  EXPECT_EQ(stage.count, 1);
  step("tap 5 5");  // the result stays until all of it is shown
  EXPECT_TRUE(isShown("SweepAlert"));
  step("wait btn_dialog_close");
  step("tap btn_dialog_close");
  step("tap btn_sweep");
  close();  // the answer comes to a screen that has gone
  play(3);
  // Two sweeps, two prices: the second answer has to be booked although its window was closed
  // before it came.
  EXPECT_EQ(energy(), before - 2 * price);
  EXPECT_EQ(stage.count, 2);
}

TEST_F(StageTest, NewAttemptsCostMoreEachTimeUntilNoneAreLeft) {
  login("mid");
  Stage& stage = swept(LevelManager::Mode_Elite);
  open(stage);
  step("tap btn_sweep_10");  // all that are left
  step("wait btn_dialog_close");
  step("tap btn_dialog_close");
  EXPECT_EQ(stage.count, stage.maxcount);
  step("tap btn_enter");
  step("wait 今日次数已用完");
  const int64_t before = diamonds();
  step("tap btn_buy_times");
  step("tap btn_cancel");
  // Asking for the price and declining must cost nothing.
  EXPECT_EQ(diamonds(), before);
  play(1);
  step("tap btn_buy_times");
  step("tap btn_ok");
  play(1);
  EXPECT_LT(diamonds(), before);
  // A purchase sets the used attempts back to zero and is itself counted in reset_count.
  EXPECT_EQ(stage.count, 0);
  EXPECT_EQ(stage.reset_count, 1);
  close();
  stage.count = stage.maxcount;
  // So many resets stand for a day on which no more can be bought. The stage is changed while its
  // window is closed, and the new window must refuse at once instead of asking with btn_ok.
  stage.reset_count = 1000;
  open(stage);
  step("tap btn_buy_times");
  step("wait 今日重置次数已用完");
  EXPECT_FALSE(isShown("btn_ok"));
}

TEST_F(StageTest, LostAnswersLeaveNoOldCountOrPrice) {
  login("mid");
  Stage& stage = swept(LevelManager::Mode_Elite);
  // Reads the server's record, while the checks on the stage itself read the client's. Both have
  // to agree after the link is back.
  auto recordOf = [&](server::Player& player) { return player.stage(stage.entry); };
  open(stage);
  loseAnswer("btn_sweep", [&](auto& player) { return recordOf(player)->count() == 1; });
  // The answer never came, so this count can only have been learned after the new connection.
  EXPECT_EQ(stage.count, 1);
  step("tap btn_sweep_10");  // the two that are left
  step("wait btn_dialog_close");
  step("tap btn_dialog_close");
  const int64_t before = diamonds();
  step("tap btn_buy_times");
  play(1);
  loseAnswer("btn_ok", [&](auto& player) { return recordOf(player)->reset_count() == 1; });
  // Exactly one price of 50 is gone: the purchase wasn't repeated after the break, and the client
  // knows of it.
  EXPECT_EQ(diamonds(), before - 50);
  EXPECT_EQ(stage.reset_count, 1);
  // With attempts back, the window offers the sweep again and no longer the purchase.
  EXPECT_FALSE(isShown("btn_buy_times"));
  step("wait btn_sweep");
  close();

  // The same loss for a chapter's star box; here the server has done its part once its record
  // holds a chapter.
  g_systemEventManager->openUI(UI_LEVEL_SELECT);
  play(1);
  step("tap level_box");
  play(1);
  loseAnswer("btn_ok", [](auto& player) { return player.record().chapters_size() > 0; });
  EXPECT_FALSE(isShown("btn_ok"));  // the box is open
}

TEST_F(StageTest, ANewDayBringsAttemptsToWhoLooksAtTheStage) {
  login("mid");
  Stage& stage = swept(LevelManager::Mode_Elite);
  open(stage);
  step("tap btn_sweep_10");
  step("wait btn_dialog_close");
  step("tap btn_dialog_close");
  const int64_t before = diamonds();
  step("tap btn_buy_times");
  // A whole day of 86400 seconds passes while the question is still open, and the 31 seconds after
  // it give the client time to notice.
  engine_->clock().advance(86400);
  play(31);
  step("tap btn_ok");  // the question still offers attempts, though the new day has brought some
  play(1);
  // Saying yes to the outdated question must buy nothing, because the new day has already set the
  // count to zero.
  EXPECT_EQ(diamonds(), before);
  EXPECT_EQ(stage.count, 0);
  step("wait btn_sweep");
}

TEST_F(StageTest, SweepingWithoutEnergyOrVipAsksForNothing) {
  login("mid");
  Stage& stage = swept(LevelManager::Mode_Common);
  g_roleData->player.vip = 0;
  // Taken before the client's energy is lowered to 1. That change never reaches the server, whose
  // record must still hold this amount at the end, which shows that no sweep was booked.
  const int64_t before = energy();
  open(stage);
  step("tap btn_sweep_10");
  step("wait VIP等级不足");
  step("tap btn_cancel");
  g_roleData->player.energy = 1;
  step("tap btn_sweep");
  play(2);
  EXPECT_FALSE(isShown("SweepAlert"));
  EXPECT_EQ(server_->players().findByName("mid")->info().energy(), before);
}

TEST_F(StageTest, AStarBoxIsOpenedOnceAlsoWhenItsWindowHasGone) {
  login("mid");
  g_systemEventManager->openUI(UI_LEVEL_SELECT);
  play(1);
  // Counts the common chapters whose box can be opened now; each comparison adds 0 or 1.
  auto ready = [] {
    int boxes = 0;
    for (Chapter* chapter : g_levelManager->chaptersOf(LevelManager::Mode_Common))
      boxes += g_levelManager->boxStatus(*chapter) == BoxStatus::Ready;
    return boxes;
  };
  const int boxes = ready();
  // One box is opened with its window left open, a second one with the window closed too early.
  ASSERT_GE(boxes, 2);
  const int64_t before = diamonds();
  step("tap level_box");
  play(0.5f);
  step("tap btn_ok");
  play(4);
  EXPECT_EQ(ready(), boxes - 1);
  const int64_t gain = diamonds() - before;
  EXPECT_GT(gain, 0);
  step("tap 确定");  // of the rewards
  play(1);
  EXPECT_FALSE(isShown("btn_ok"));  // there is nothing to open any more
  step("tap btn_dialog_close");
  play(0.5f);
  step("tap level_box");
  play(0.5f);
  // Holds the answer back until the window is closed. The box must still count as opened and its
  // diamonds must still arrive.
  step("server delay 1");
  step("tap btn_ok");
  close();
  play(3);
  EXPECT_EQ(ready(), boxes - 2);
  EXPECT_GT(diamonds(), before + gain);
}

TEST_F(StageTest, TicketsPayForSoulStonesUntilTheDayIsDone) {
  login("mid");
  constexpr int ticket = 1300;
  // A stage to sweep, and the hero whose stones it drops.
  Stage& stage = swept(LevelManager::Mode_Elite);
  // Goes through the ways to each hero's soul stones until one leads to this stage. The screen
  // lists stages by hero, so the right hero has to be tapped before the stage's row can be.
  std::string hero;
  for (auto& row : g_dataManager->getWholeTable("hero_info")) {
    for (auto& path : g_dataManager->getPathAry(row.integer("item"), ItemClass::SoulStone))
      if (path.stageVo.integer("entry") == stage.entry) hero = row.text("entry");
  }
  ASSERT_NE(hero, "");
  server::Player& player = *server_->players().findByName("mid");
  // Sweeps of this stage done today, as the client knows them; the lambda reads them anew at each
  // call.
  auto sweeps = [&] { return g_roleData->getLevelInfoByEntry(stage.entry)->clean_elite_count; };
  g_systemEventManager->openUI(UI_LEVEL_ITEM_SWEEP);
  play(3);
  step("tap hero_" + hero);
  play(1);
  const std::string row = "tap sweep_" + toText(stage.entry);
  step(row);
  step("tap 扫荡1次");
  step("wait btn_dialog_close");
  step("tap btn_dialog_close");
  EXPECT_EQ(sweeps(), 1);

  // Three are wanted, two are left for today: only these are paid.
  const int64_t before = player.amount(ITEM_TYPE, ticket);
  // The sweeps may drop tickets themselves, so winnings are added back: from 10 tickets, two
  // sweeps that drop one leave 10 - 2 + 1 = 9.
  int64_t won = 0;
  // Sent past the screen, to ask for more than the day still allows. One of the three sweeps is
  // already used, so the server may carry out two.
  proto::LevelItemCleanReq three;
  three.set_level_entry(stage.entry);
  three.set_amount(3);
  g_socketManager->request<proto::LevelItemCleanRes>(three, g_levelManager, [&](const proto::LevelItemCleanRes& reply) {
    EXPECT_EQ(reply.drops_size(), 2);
    // The screen didn't send this request, so its count has to be brought up to date here;
    // otherwise the row would still offer sweeps below.
    g_roleData->setLevelCleanTime(stage.entry, reply.level_clean_elite_count());
    for (auto& sweep : reply.drops()) {
      for (auto& drop : sweep.drop())
        if (drop.category() == ITEM_TYPE && drop.refer() == ticket) won += drop.amount();
    }
  });
  play(1);
  // The tickets are compared in the server's record and in the client's bag, which must not drift
  // apart.
  EXPECT_EQ(player.amount(ITEM_TYPE, ticket), before - 2 + won);
  EXPECT_EQ(g_roleData->getItemNum(ticket), before - 2 + won);
  step(row);
  step("wait 该关卡今日扫荡次数已用完");
  EXPECT_EQ(sweeps(), 3);
  EXPECT_EQ(player.state<proto::Account>().deeds().at(int(server::Deed::Elite)), 3) << "for the day's tasks";
}

TEST_F(StageTest, TheSourcesOfAnItemLeadToTheStagesThatCanBePlayed) {
  login("mid");
  Stage& elite = swept(LevelManager::Mode_Elite);
  // The first soul stone among the stage's visible drops, or 0 if it has none.
  auto stones = [](const Stage& stage) {
    for (auto& drop : DropList(int(stage.info.integer("visible_drops"))))
      if (g_dataManager->getItemData(drop.item_id).integer("class") == ItemClass::SoulStone) return drop.item_id;
    return 0;
  };
  // The list hangs directly in the layer without a screen around it, so no UI may be left once the
  // player has come back from a stage.
  auto sources = make<ItemSourceList>(Size{340, 400});
  g_LayerManager->uiLayer->addChild(sources, nullptr);
  auto show = [&](int item) {
    sources->showItem(item);
    play(0.5f);
  };
  show(stones(elite));
  step("wait 3/3");
  // Changed without any notice to the list, which still shows 3/3 and has to read the stage again
  // on return.
  elite.count = 1;
  step("tap ENTER_CHARATER_EVENT1");
  play(0.5f);
  step("tap baseUIBackBtn");
  step("wait 2/3");  // read again when the player comes back
  EXPECT_EQ(g_systemEventManager->getFirstUI(), nullptr);

  // The last elite stage is still out of reach: the list names the level it needs, and a tap gives
  // a reason instead of opening it.
  show(stones(*g_levelManager->stagesOf(LevelManager::Mode_Elite).back()));
  step("wait 级开放");
  step("tap ENTER_CHARATER_EVENT1");
  step("wait 请先通过前面的关卡");
  EXPECT_EQ(g_systemEventManager->getFirstUI(), nullptr);

  show(1300);  // no stage drops it
  step("wait 暂无获取途径");
}

}  // namespace
}  // namespace zaro
