/*
 * Tests artifacts from three sides: by taps on the client's pages, by requests sent straight to
 * the server, and by the lookups in ArtifactDataHelp. The tests by taps note amounts, gold or the
 * heroes' strength first and compare them after each action. Those that skip the screen build the
 * messages themselves, because they ask for things such as smelting a worn artifact and need no
 * page for it. Answers arrive only while the game runs, so a play or a wait has to stand between a
 * request and the check of its effect.
 */
#include "features/artifacts/artifact_data_help.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/artifacts_state.pb.h"
#include "server/game_server.h"
#include "server/player_store.h"
#include "shell/function_type.h"
#include "shell/open/artifacts_open.h"
#include "shell/rpg_game.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class ArtifactsTest : public GameTest {
 protected:
  void open(const std::string& player) {
    login(player);
    ASSERT_TRUE(g_functionType->openUIById(FunctionType::ARTIFACT_TYPE));
    play(1.5f);
  }
  // Adds up the ability of all the client's heroes, so a gain counts whichever hero it reaches.
  static int64_t power() {
    int64_t sum = 0;
    for (auto& hero : g_roleData->heroes) sum += hero->ability;
    return sum;
  }
};

TEST_F(ArtifactsTest, WearingFeedingAndAdvancingStrengthenAllHeroes) {
  open("mid");
  int64_t before = power();
  // Moves the mark along after each comparison, so each step must add strength of its own and
  // can't live on the gain of an earlier one.
  auto stronger = [&](const char* after) {
    EXPECT_GT(power(), before) << after;
    before = power();
  };
  step("tap artifact_slot_7");  // empty: the bag offers what fits
  step("wait btn_equip");
  step("tap btn_equip");
  step("wait artifact_slot_1");
  play(2);
  stronger("wearing an eighth part of the set");

  step("tap artifact_slot_1");
  step("wait food_1402");
  int64_t gold = g_roleData->player.gold;
  for (int i = 0; i < 4; ++i) step("tap food_1402");
  step("tap btn_feed");
  play(2);
  // Four potions of 5000 experience make 20000 points, which cost 40000 gold.
  EXPECT_EQ(g_roleData->player.gold, gold - 20000 * 2) << "two for each point of experience";
  stronger("feeding");

  step("tap 进阶");
  step("tap btn_advance");
  step("wait btn_ok");
  play(1);
  step("tap btn_ok");
  step("gone btn_ok");
  stronger("advancing");
  step("tap baseUIBackBtn");
  step("wait artifact_slot_1");
  EXPECT_EQ(g_RPGGame->getFirstUI()->modelName, UI_ARTIFACT);
}

TEST_F(ArtifactsTest, TheBagClosesAlthoughTheAnswerToWearingIsLost) {
  open("mid");
  step("tap artifact_slot_7");
  step("wait btn_equip");
  loseAnswer([this] { step("tap btn_equip"); });
  // With the answer lost the bag closes later than usual, hence the longer limit.
  step("gone btn_equip 20");
  step("wait artifact_slot_1");
}

TEST_F(ArtifactsTest, FoodThatWouldBeLostIsRefused) {
  open("max");
  int64_t potions = g_roleData->getItemNum(1402);
  step("tap artifact_slot_1");
  step("wait food_1402");
  step("press food_1402 180");  // on and on, as far as the last level takes it
  int64_t asked = 0;
  // Adds up what each level from 40 to the top still asks for; the sum fits an artifact that
  // stands at 40 without any progress.
  for (int level = 40; level < ArtifactDataHelp::getTopLevel(); ++level) asked += ArtifactDataHelp::getMaxExp(level, 5);
  // Rounds up to whole potions of 5000: if 12000 points were missing, 16999 / 5000 gives 3. The
  // hand stays on the potion far longer, but the number chosen has to stop there.
  step("wait " + toText((asked + 4999) / 5000) + "/" + toText(potions));
}

TEST_F(ArtifactsTest, PiecesBecomeAnArtifactAndTheFurnaceGivesBackWhatItPromised) {
  open("mid");
  step("tap btn_artifact_bag");
  play(1);
  step("tap 碎片");
  play(0.5f);
  step("tap artifact_650750");
  int64_t pieces = g_roleData->getItemNum(650750), made = g_roleData->getItemNum(650700);
  step("tap btn_compose");
  step("wait 确定");
  // One artifact takes 35 pieces. Both counts are compared with those from before the tap, so the
  // account may own some already.
  EXPECT_EQ(g_roleData->getItemNum(650750), pieces - 35);
  EXPECT_EQ(g_roleData->getItemNum(650700), made + 1);
  play(2);
  step("tap 确定");
  play(0.5f);
  // The selection must have survived the first composing, as the artifact isn't tapped again.
  step("tap btn_compose");  // another one of the same
  step("wait 确定");
  EXPECT_EQ(g_roleData->getItemNum(650700), made + 2);
  play(2);
  step("tap 确定");
  play(0.5f);
  step("tap baseUIBackBtn");
  play(0.5f);

  step("tap btn_artifact_smelt");
  play(1);
  int64_t points = g_roleData->player.artifact_smelt;
  step("tap btn_auto_fill");
  play(1);
  step("tap btn_smelt");
  step("wait 恭喜获得");
  EXPECT_GT(g_roleData->player.artifact_smelt, points);
  play(3);
  step("tap 确定");
}

TEST_F(ArtifactsTest, TheSourcesHearOfPiecesThatComeMeanwhile) {
  open("mid");
  for (const char* taps : {"btn_artifact_bag", "套装", "artifact_610100", "btn_sources"}) {
    step(std::string("tap ") + taps);
    play(1);
  }
  server::Player& player = *server_->players().find(g_roleData->player.id);
  int64_t pieces = player.amount(ITEM_TYPE, 610150);
  // Takes every piece away, so the shortage shown is the full need of 40. Giving the same amount
  // back must change the text while the dialog stays open.
  server_->perform([&] { player.payItem(610150, pieces); });
  step("wait 碎片不足 40");
  server_->perform([&] { player.give(ITEM_TYPE, pieces, 610150); });
  step("gone 碎片不足 40");
}

TEST_F(ArtifactsTest, TheServerSmeltsNothingThatIsWorn) {
  login("mid");
  proto::ArtifactsRes worn;
  struct : EventTarget {
  } asker;
  g_socketManager->request<proto::ArtifactsRes>(proto::ArtifactsReq(), &asker,
                                                [&](const proto::ArtifactsRes& reply) { worn = reply; });
  play(0.5f);
  // Checked before equiped(0) is used below, which needs at least one entry.
  ASSERT_EQ(worn.equiped_size(), 6);
  int status = 0;
  proto::ArtifactSmeltReq smelt;
  smelt.mutable_food()->add_afs(worn.equiped(0).id());
  // The success handler is left empty; a refusal shows in status, which stays 0 unless the failure
  // handler runs.
  g_socketManager->request<proto::ArtifactSmeltRes>(smelt, &asker, {},
                                                    [&](const RequestFailure& failure) { status = failure.status; });
  play(0.5f);
  EXPECT_NE(status, 0);
}

TEST_F(ArtifactsTest, WhatIsSmeltedOrFedIsGone) {
  login("mid");
  // Refers to the server's own list, not a copy, so its size at the end shows what the two
  // messages did.
  auto& own = *server_->players().findByName("mid")->state<proto::ArtifactState>().mutable_artifacts();
  ASSERT_GE(own.size(), 3);
  const int before = own.size();
  proto::ArtifactSmeltReq smelt;
  proto::ArtifactFeedReq feed;
  server_->perform([&] {
    // Nothing may be worn here, since the server refuses to smelt what is. The three ids are
    // picked in the same go, before either message can remove an entry and shift the others.
    for (auto& artifact : own) artifact.set_equiped(false);
    smelt.mutable_food()->add_afs(own[0].id());
    feed.set_id(own[1].id());
    feed.mutable_food()->add_afs(own[2].id());
  });
  g_socketManager->sendMsg(smelt);
  g_socketManager->sendMsg(feed);
  play(0.5f);
  // The smelted artifact and the one used as food are gone; the one that was fed stays.
  EXPECT_EQ(own.size(), before - 2);
}

TEST_F(ArtifactsTest, SetsAndLaterAttributesFollowTheTables) {
  login("mid");
  // Gives the present percentage, the advance at which the next one begins, and that next
  // percentage. At 0 that is nothing yet, then 10 from advance 3; at 12 the 30 is final, and zeros
  // say that nothing follows.
  auto percent = [](int advance) {
    auto now = ArtifactDataHelp::getPrecentByAdvance(advance);
    return std::tuple(now.curNum, now.nextAdv, now.nextNum);
  };
  EXPECT_EQ(percent(0), std::tuple(0, 3, 10));
  EXPECT_EQ(percent(3), std::tuple(10, 6, 20));
  EXPECT_EQ(percent(12), std::tuple(30, 0, 0));
  auto later = ArtifactDataHelp::getArtifactBaseInfo(610102);
  ASSERT_EQ(later.size(), 1);
  EXPECT_EQ(later[0].active, 3);
  // An empty list means that no further attribute is waiting: at advance 5 the first artifact has
  // none left, the second still has one.
  EXPECT_TRUE(ArtifactDataHelp::getNextActiveInfo(610101, 5).empty());
  EXPECT_EQ(ArtifactDataHelp::getNextActiveInfo(610102, 5).size(), 1);
}

}  // namespace
}  // namespace zaro
