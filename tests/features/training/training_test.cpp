/*
 * Tests the training ground from the screen down to the numbers: slots, scrolls, fingers that tap
 * or rest, and experience gained over time. Most tests change the server's record of a player,
 * open the ground, touch it and compare what server and client hold afterwards. The client asks
 * for the ground only now and then, so a change made on the server while it is open needs played
 * time before the screen knows it. Level arithmetic and the counter for a resting finger are also
 * tested alone, without a game.
 */
#include "tables/training.h"

#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/find.h"
#include "engine/touch.h"
#include "features/training/hold_counter.h"
#include "features/training/train_cache.h"
#include "model/level_help.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/guild_state.pb.h"
#include "proto/training.pb.h"
#include "proto/training_state.pb.h"
#include "proto/unit_kind.h"
#include "server/game_server.h"
#include "server/player_store.h"
#include "shell/function_type.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {
namespace {

// The helpers read the server's side directly and touch the client's side by node name.
class TrainingTest : public GameTest {
 protected:
  server::Player& player() { return *server_->players().findByName("mid"); }
  // The reference points into the server's state, so it shows later changes. A slot that isn't
  // open has no entry, and the exception then fails the test.
  const proto::TrainSlot& slot(int train) {
    for (auto& slot : player().state<proto::TrainingState>().trains())
      if (slot.train() == train) return slot;
    throw std::runtime_error("not open");
  }
  // With several fingers at once.
  void finger(int finger, TouchPhase phase, const std::string& name) {
    // The touch lands in the middle of the first node found with that name. Each finger keeps its
    // own number, so that a second one can begin before the first has ended.
    auto found = findShown(name);
    ASSERT_FALSE(found.empty()) << name;
    engine_->touches().handle(finger, phase, found.front()->worldRect().center());
  }
  // Began and Ended arrive in the same frame, which makes the shortest tap there is. Only one
  // frame follows, so several calls can come before the first answer.
  void tapSlot(int train) {
    for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) finger(0, phase, "train_box_" + toText(train));
    frame();
  }
  // Logs in on the first call only. A test may therefore prepare the server's record first, and
  // may open the ground again later without a new login.
  void openGround() {
    if (!g_functionType) login("mid");
    g_functionType->openUIById(FunctionType::TRAIN_TYPE);
    play(1);
  }
};

TEST_F(TrainingTest, WhoHasHelpedIsToldOnceAlthoughTheLinkBroke) {
  for (std::string name : {"潮声使者", "二", "三", "四", "海风使者"}) {  // so that it takes a while
    proto::TrainLog& help = *player().state<proto::GuildLife>().add_news();
    help.set_trainer_name(name);
    help.set_trainee_refer_type(int(UnitKind::Hero));
    help.set_trainee_refer_id(player().record().heroes(0).entry());
  }
  login("mid");
  // The server has handed out the news, but the client never got this answer. The news must still
  // be shown after the link is back, and not a second time when the ground is opened anew.
  loseAnswer([] { g_functionType->openUIById(FunctionType::TRAIN_TYPE); });
  step("wait 海风使者");
  step("gone 海风使者");
  g_systemEventManager->closeAllUI();
  openGround();
  EXPECT_FALSE(isShown("潮声使者"));
}

TEST_F(TrainingTest, AnAnswerThatWasLostInTheEveningTellsOfTheMorning) {
  login("mid");
  // With this delay no answer arrives before the server stops, so the client's request is still
  // open when the nine hours pass.
  step("server delay 1000");
  openGround();
  step("server stop");
  engine_->clock().advance(9 * 3600);
  step("server delay 0");
  step("server start");
  play(5);
  auto levels = [] {
    std::vector<std::pair<int, int>> levels;
    for (auto& slot : g_trainCache->state->trains()) levels.emplace_back(slot.level(), slot.exp());
    return levels;
  };
  // What the client shows after the new connection must already be up to date: asking once more
  // changes neither level nor experience.
  auto told = levels();
  g_trainCache->state.ask();
  play(1);
  EXPECT_EQ(told, levels());
}

TEST_F(TrainingTest, ASlotIsOpenedFilledFedAndLeft) {
  openGround();
  step("drag train_box_2 0 300");
  play(1);
  step("tap open_TrainCell_event_4");
  step("tap 确定");
  play(1);
  EXPECT_EQ(slot(4).quality(), 1);
  step("tap selected_hero_click_4");
  play(1);
  int hero = g_roleData->sortHeroes().back()->entry;
  // The list doesn't show every hero at once. The last in order is tried first, then up to twelve
  // from the front, until one has a button that can be tapped.
  for (int i = 0; i < 12 && !isShown("train_pick_" + toText(hero)); ++i)
    hero = g_roleData->sortHeroes()[size_t(i)]->entry;
  step("tap train_pick_" + toText(hero));
  play(1);
  EXPECT_EQ(slot(4).refer_id(), hero);
  EXPECT_FALSE(isShown("btn_dialog_close"));
  int64_t scrolls = g_roleData->getItemNum(30000);
  step("tap train_item_30000");
  step("tap train_box_4");
  play(2);
  EXPECT_EQ(g_roleData->getItemNum(30000), scrolls - 1);
  // The first tap chose the scroll and this one lets it go; while a scroll is chosen, a tap on the
  // slot feeds the unit.
  step("tap train_item_30000");  // a tap on the unit opens the list again
  play(1);
  step("tap train_unit_4");
  play(1);
  step("tap btn_train_stop");
  play(1);
  EXPECT_EQ(slot(4).refer_id(), 0);
}

TEST_F(TrainingTest, TheLessonFindsAFreeSlotWhereverThatIs) {
  login("mid");  // two have units
  step("guide 11200");
  for (int tap = 0; tap < 5; ++tap) {
    step("wait GuideHand 5");
    play(1);
    step("tap GuideHand");
  }
  step("wait 天使也能训练 5");
}

TEST_F(TrainingTest, UnitsLearnWhileThePlayerIsElsewhere) {
  login("mid");
  int entry = slot(1).refer_id();
  // The pointer is kept while time passes, so the new level and experience must reach this same
  // object.
  ClientHero* hero = g_roleData->getHeroByEntry(entry);
  UnitLevel before{hero->level, hero->xp};
  play(130);  // two periods, without any screen
  EXPECT_NE((UnitLevel{hero->level, hero->xp}), before);
}

TEST_F(TrainingTest, AnHourBringsWhatItPromises) {
  openGround();
  proto::ServerHero& hero = *player().hero(slot(1).refer_id());
  // At level 40 with no experience, the value at the end is the whole gain, as long as the hero
  // doesn't rise a level on the way.
  hero.set_level(40);
  hero.set_xp(0);
  int quality = slot(1).quality();
  double promised =
      trainedInAnHour(server_->row("train_quality", "train", 1, "quality", quality),
                      server_->row("train_level_xp", "level", player().info().level(), "quality", quality), 60);
  step("clock 11:00");
  // Experience comes in periods, so the sum may miss the promise by two percent: for 5000
  // promised, by 100.
  EXPECT_NEAR(hero.xp(), promised, promised / 50);
}

TEST_F(TrainingTest, ScrollsAreBoughtInLots) {
  // All scrolls are taken away first, because tapping a kind that the player lacks is what opens
  // the purchase.
  player().payItem(30000, player().amount(ITEM_TYPE, 30000));
  openGround();
  int64_t diamonds = player().info().diamond();
  step("tap train_item_30000");
  step("wait btn_train_most");
  step("tap btn_train_most");
  step("tap btn_train_buy");
  play(1);
  // The largest lot is 100 scrolls at 5 diamonds each, which makes the 500 below.
  EXPECT_EQ(g_roleData->getItemNum(30000), 100);
  EXPECT_EQ(player().info().diamond(), diamonds - 500);
  tapSlot(1);  // they are chosen
  play(1);
  EXPECT_EQ(g_roleData->getItemNum(30000), 99);
}

TEST_F(TrainingTest, QuickTapsUseWhatIsThereAndWhatIsNeeded) {
  proto::ServerHero& hero = *player().hero(slot(1).refer_id());
  struct {
    int64_t scrolls;
    bool nearlyFull;
    int64_t left;
  } const cases[] = {{5, false, 2}, {2, false, 0}, {5, true, 4}};
  openGround();
  for (auto& wanted : cases) {
    SCOPED_TRACE(wanted.scrolls);
    int top = server_->units().highestLevel(player().info().level());
    hero.set_level(wanted.nearlyFull ? top : 1);
    hero.set_xp(0);
    if (wanted.nearlyFull) {
      // The huge gain stops at the highest level the player allows, with its experience full.
      // Taking 3000 off again leaves a gap that one scroll closes.
      player().growHero(hero, 1 << 30);
      hero.set_xp(hero.xp() - 3000);
    }
    player().payItem(30003, int(player().amount(ITEM_TYPE, 30003)));
    player().give(ITEM_TYPE, wanted.scrolls, 30003);
    play(61);  // the ground is asked for once a minute
    step("tap train_item_30003");
    // The three taps all come before the first answer, so the client has to count what it has
    // already sent.
    step("server delay 0.3");
    for (int i = 0; i < 3; ++i) tapSlot(1);
    finger(0, TouchPhase::Began, "train_box_1");  // and one that is down when the answers come
    play(1);
    step("server delay 0");
    // A cancelled touch is no tap. If it used a scroll, the first case would end with one left
    // instead of two.
    finger(0, TouchPhase::Cancelled, "train_box_1");
    play(1);
    EXPECT_EQ(player().amount(ITEM_TYPE, 30003), wanted.left);
    EXPECT_EQ(g_roleData->getItemNum(30003), wanted.left);
    // A second tap lets the scroll go, so that the tap in the next round chooses it again. When
    // none is left there is no choice to undo.
    if (wanted.left) step("tap train_item_30003");
  }
}

TEST_F(TrainingTest, AScrollIsGivenWhereTheFingerStays) {
  openGround();
  step("tap train_item_30000");
  int64_t scrolls = player().amount(ITEM_TYPE, 30000);
  struct {
    const char* way;
    // A drift of 40 still counts as a tap, and one of 60 to the side or upwards has left the unit.
    // The cases share one running count, so their order matters.
    int64_t used;
  } const cases[] = {{"tap train_unit_1", 1},
                     {"drag train_unit_1 40 0", 1},
                     {"drag train_unit_1 60 0", 0},
                     {"drag train_unit_1 0 60", 0}};
  for (auto& wanted : cases) {
    SCOPED_TRACE(wanted.way);
    step(wanted.way);
    play(1);
    scrolls -= wanted.used;
    EXPECT_EQ(player().amount(ITEM_TYPE, 30000), scrolls);
  }
}

TEST_F(TrainingTest, TheLastLevelTakesNoScrolls) {
  // Player and hero both stand at the top level, so there is neither a next level nor a player's
  // level still to reach.
  player().info().set_level(server_->units().topLevel());
  proto::ServerHero& hero = *player().hero(slot(1).refer_id());
  hero.set_level(server_->units().topLevel());
  hero.set_xp(0);
  openGround();
  int64_t scrolls = player().amount(ITEM_TYPE, 30003);
  step("tap train_item_30003");
  tapSlot(1);
  play(1);
  EXPECT_EQ(player().amount(ITEM_TYPE, 30003), scrolls);
  // The request goes past the screen, to show that the server refuses by itself and doesn't rely
  // on the client.
  proto::TrainItemReq request;  // a client that thinks otherwise
  request.set_train(1);
  request.set_item(30003);
  request.set_amount(1);
  int refused = 0;
  g_socketManager->request<proto::TrainItemRes>(
      request, g_trainCache, [](auto&) {}, [&](auto& failure) { refused = failure.status; }, {.ownErrors = true});
  play(1);
  EXPECT_NE(refused, 0);
}

TEST_F(TrainingTest, FingersDontDisturbEachOther) {
  openGround();
  int64_t common = player().amount(ITEM_TYPE, 30000), better = player().amount(ITEM_TYPE, 30001);
  step("tap train_item_30000");
  finger(0, TouchPhase::Began, "train_box_1");
  play(2.5f);  // it rests, and uses more and more
  finger(1, TouchPhase::Began, "train_box_2");
  finger(1, TouchPhase::Ended, "train_box_2");
  play(0.2f);
  finger(1, TouchPhase::Began, "train_item_30001");
  finger(1, TouchPhase::Ended, "train_item_30001");
  play(1);
  // The second finger has chosen another scroll by now, which ends the count of the first one.
  // Letting the first finger go must neither use more of the old kind nor begin with the new one.
  int64_t used = common - player().amount(ITEM_TYPE, 30000);
  EXPECT_GT(used, 3);
  finger(0, TouchPhase::Ended, "train_box_1");
  play(2);
  EXPECT_EQ(common - player().amount(ITEM_TYPE, 30000), used);
  EXPECT_EQ(player().amount(ITEM_TYPE, 30001), better);
}

// The box stands in front of all screens, and waits there.
TEST_F(TrainingTest, AnOldQuestionBuysNothing) {
  openGround();
  int64_t diamonds = g_roleData->player.diamond;
  step("tap train_btn_upgrade_7");
  step("wait 确定");
  g_systemEventManager->closeAllUI();
  play(1);
  // The screen is gone, so its question has to go as well, and slot 7 stays at quality 1.
  ASSERT_FALSE(isShown("train_btn_upgrade_7"));
  step("gone 确定 2");
  play(1);
  EXPECT_EQ(slot(7).quality(), 1);
  g_functionType->openUIById(FunctionType::TRAIN_TYPE);
  play(1);
  step("tap train_btn_upgrade_7");
  server_->perform([&] { const_cast<proto::TrainSlot&>(slot(7)).set_quality(2); });  // as after an answer that was lost
  // The client asks for the ground again within this time and finds the slot already raised. The
  // open question must then vanish: a yes to it would pay for a step the player never saw.
  play(61);
  step("gone 确定 2");
  play(1);
  EXPECT_EQ(slot(7).quality(), 2);
  EXPECT_EQ(g_roleData->player.diamond, diamonds);
}

TEST_F(TrainingTest, LevelsComeAndGoWithExperience) {
  login("mid");
  LevelHelp help(UnitKind::Hero, 100000, 10);
  // These are the amounts that lead from each level to the next; what is left over carries on.
  // From level 8, eight + nine + 3 leads to level 10 with 3.
  int64_t eight = help.getNeeded(8), nine = help.getNeeded(9), ten = help.getNeeded(10);
  struct {
    UnitLevel before;
    int64_t gained;
    UnitLevel after;
  } const cases[] = {
      {{8, 5}, 10, {8, 15}}, {{8, 5}, eight, {9, 5}}, {{8, 0}, eight + nine + 3, {10, 3}}, {{9, nine - 1}, 1, {10, 0}}};
  for (auto& wanted : cases) {
    EXPECT_EQ(help.getFutureExp(wanted.before, wanted.gained), wanted.after);
    // The way back must be exact, also across levels: {9, 5} less eight is {8, 5} again.
    EXPECT_EQ(help.getOrgExp(wanted.after, wanted.gained), wanted.before);
  }
  // The last argument of LevelHelp caps the level at 10. Experience beyond that is cut to one
  // below the next level, and only this exact value counts as full.
  UnitLevel full{10, ten - 1};  // no hero rises above the player
  EXPECT_EQ(help.getFutureExp({9, 0}, nine + 10 * ten), full);
  EXPECT_TRUE(help.isFull(full));
  EXPECT_FALSE(help.isFull({10, ten - 2}));
}

TEST(HoldCounter, UsesMoreAndMore) {
  // Returns the frames needed to reach a total, going on from where the counter stands. Don't ask
  // for more than it holds: an empty counter uses nothing, and the loop wouldn't end.
  auto framesUntil = [](HoldCounter& counter, int64_t used) {
    int frames = 0;
    while (counter.used() < used) {
      ++frames;
      counter.step();
    }
    return frames;
  };
  HoldCounter rare(1000, false);
  // The pause shrinks by a frame each time: six uses six frames apart, five at five, four at four,
  // then 3 * 3 + 2 * 2 + 1 * 1. From 21 on it uses one in every frame, so 400 takes 379 more.
  EXPECT_EQ(framesUntil(rare, 6), 36);
  EXPECT_EQ(framesUntil(rare, 11), 25);
  EXPECT_EQ(framesUntil(rare, 15), 16);
  EXPECT_EQ(framesUntil(rare, 21), 9 + 4 + 1);
  EXPECT_EQ(framesUntil(rare, 400), 379);
  // With true as the second argument the steps grow as well: two at a time after 101 and three
  // after 201, until the stock of 250 is empty.
  HoldCounter common(250, true);
  framesUntil(common, 101);
  EXPECT_EQ(common.step(), 2);
  framesUntil(common, 201);
  EXPECT_EQ(common.step(), 3);
  framesUntil(common, 250);
  EXPECT_TRUE(common.isEmpty());
  EXPECT_EQ(common.step(), 0);
}

TEST_F(TrainingTest, ANewVipLevelOffersTheNextSlotAtOnce) {
  login("mid");
  auto setVip = [this](int vip) {
    server_->perform([&] { player().info().set_vip(vip); });
    play(31);  // the next heartbeat tells it
  };
  // The list is dragged before each look, because slot 6 lies further along and a node out of
  // sight doesn't count as shown.
  auto isOffered = [this](int slot) {
    step("drag train_box_2 0 300");
    play(1);
    return isShown("open_TrainCell_event_" + toText(slot));
  };
  setVip(0);
  g_functionType->openUIById(FunctionType::TRAIN_TYPE);
  play(1);
  ASSERT_FALSE(isOffered(6));
  // The ground stays open here, so the new slot has to appear without the screen being opened
  // again.
  setVip(2);
  EXPECT_TRUE(isOffered(6));
}

}  // namespace
}  // namespace zaro
