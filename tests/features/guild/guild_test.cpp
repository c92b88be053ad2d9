/*
 * Plays guild life through its windows and checks the outcome on the screen, in the client's
 * g_roleData and, where needed, in the server's own state. A test logs in a ready player, opens
 * the hall or one of its windows, and waits for a button before it taps it. Amounts are read just
 * before the step that should change them, so the expectations hold whatever the player owned at
 * first. Situations that would take too long to reach are written into the server's state before
 * the client asks for them.
 */
#include "engine/find.h"
#include "features/guild/own_guild.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/asset_type.h"
#include "proto/login.pb.h"
#include "proto/training_state.pb.h"
#include "proto/unit_kind.h"
#include "server/guilds.h"
#include "server/world.h"
#include "shell/function_type.h"
#include "shell/open/guild_open.h"
#include "shell/open/mercenary_picker_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"

namespace zaro {
namespace {

class GuildTest : public GameTest {
 protected:
  // Needs a logged-in member whose guild has room for the banquet. The hall is entered first and
  // the window opened from there. The last wait makes sure that the banquet has really begun; its
  // window stays open, and a caller who wants to be elsewhere has to leave it.
  void holdBanquet() {
    g_functionType->openUIById(FunctionType::FRACTION_TYPE);
    step("wait build_14000");
    play(2);
    g_systemEventManager->openUI(UI_SOCIATY_PARTY, 1);
    step("wait btn_party_1");
    step("tap btn_party_1");
    step("tap 确定");
    step("wait jiangliao");
  }
};

// The ready player "mid" is a simple member, "max" a president.
TEST_F(GuildTest, WhoLeavesAGuildCanFoundOneAndLeadsIt) {
  login("mid");
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait build_10000");
  play(2);
  step("tap 公会大厅");
  step("wait btn_leave");
  EXPECT_FALSE(isShown("btn_applications"));
  step("tap btn_leave");
  step("tap 确定");
  step("gone build_10000");
  EXPECT_EQ(g_roleData->player.guild_id, 0);
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_MAIN);

  // Read after leaving, so that only the cost of founding is measured.
  int64_t diamonds = g_roleData->player.diamond;
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait btn_apply");
  play(1);
  step("tap btn_create");
  play(1);
  step("tap btn_ok");  // a guild without a name isn't founded
  play(1);
  step("type input_name 夜航船");
  step("tap btn_ok");
  step("wait build_10000");
  // The attempt without a name has cost nothing: 300 are paid once, not twice.
  EXPECT_EQ(g_roleData->player.diamond, diamonds - 300);
  play(2);
  step("tap 公会大厅");
  step("wait 夜航船");
  step("wait btn_applications");
  // Others hear his call.
  step("tap btn_recruit");
  step("clock 10:10");
  // The founder alone makes 1 of 32, so this text disappears as soon as somebody has joined.
  step("gone 成员：1/32 5");
  play(1);
  step("open 55001");
  step("wait btn_help_0");
}

TEST_F(GuildTest, TheOldGuildsRedPointsGoWithIt) {
  login("max");
  play(2);
  auto& points = g_roleData->btnDataManager;
  // Set by hand, so that a point of the guild war has to go out along with those that the player
  // brings from login.
  points.updateBtnDataHdr(RedPointOf::GuildWarMine, 1);
  EXPECT_TRUE(points.get(RedPointOf::GuildApplications));
  EXPECT_TRUE(points.get(RedPointOf::RedPackets));
  g_functionType->openUIByIdNotCheck(Sociaty_Main_Hall);
  step("wait btn_leave");
  step("tap btn_leave");
  step("tap 确定");
  play(2);
  EXPECT_FALSE(points.isShowGuildRedPoint());
  EXPECT_FALSE(points.get(RedPointOf::RedPackets));
}

TEST_F(GuildTest, APresidentAcceptsPromotesAndRemoves) {
  login("max");
  g_functionType->openUIByIdNotCheck(Sociaty_Main_Hall);
  step("wait btn_applications");
  play(1);
  step("tap btn_applications");
  play(1);
  size_t waiting = findShown("btn_accept").size();
  step("tap btn_accept");
  play(1);
  // Only a list that has grown fails here; its exact length isn't asked for.
  EXPECT_LE(findShown("btn_accept").size(), waiting);
  step("tap btn_members");
  play(1);
  step("tap 副会长");
  play(1);
  step("tap btn_demote");
  step("tap 确定");
  step("wait 降职成功");
  // The first one lost the title when he was demoted, so the same words now find somebody else.
  step("tap 副会长");  // the other one
  play(1);
  size_t officers = findShown("副会长").size();
  step("tap btn_kick");
  step("tap 确定");
  step("wait 踢出成功");
  play(1);
  EXPECT_EQ(findShown("副会长").size(), officers - 1);
}

TEST_F(GuildTest, APresidentReachesTheLastMember) {
  login("max");
  g_functionType->openUIByIdNotCheck(Sociaty_Main_Hall);
  step("wait btn_applications");
  play(1);
  step("drag 副会长 0 900");
  play(2);
  auto& members = g_guild->guild().member();
  // The member with the lowest level is taken for the one at the end of the list, which the drag
  // has brought into view.
  auto last = std::min_element(members.begin(), members.end(), [](auto& a, auto& b) { return a.level() < b.level(); });
  step("tap " + last->name());
  play(1);
  step("tap btn_kick");
  step("tap 确定");
  step("wait 踢出成功");
}

TEST_F(GuildTest, APresidentHandsOverToWhomHePromoted) {
  login("max");
  auto& guild = *server::guildOf(*server_, *server_->players().find(g_roleData->player.id));
  // The name is kept because it finds him through all three decisions, while his title changes
  // with each. The guild must have at least two officers.
  std::string member = "tap " + server_->players().find(guild.officers(1))->info().nickname();
  g_functionType->openUIByIdNotCheck(Sociaty_Main_Hall);
  step("wait btn_applications");
  play(1);
  auto decide = [&](const std::string& button, const std::string& done) {
    step(member);
    play(1);
    step("tap " + button);
    step("tap 确定");
    step("wait " + done);
    play(1);
  };
  // He is an officer at first, so he has to be demoted before he can be promoted. The handover
  // comes last, for after it the player has no more right to decide.
  decide("btn_demote", "降职成功");
  decide("btn_promote", "升职成功");
  decide("btn_transfer", "转让成功");
  EXPECT_FALSE(isShown("btn_applications"));
  step(member);  // a simple member has nobody to decide about
  play(1);
  EXPECT_FALSE(isShown("btn_kick"));
}

TEST_F(GuildTest, TheGuildsActivityGivesEachAwardOnce) {
  login("max");
  g_functionType->openUIByIdNotCheck(Sociaty_Main_Hall);
  step("wait btn_awards");
  play(1);
  step("tap btn_awards");
  play(1);
  step("tap btn_claim_1");
  play(3);
  step("tap 确定");
  play(1);
  EXPECT_FALSE(isShown("btn_claim_1"));
  step("tap btn_dialog_close");
  // Closing and opening again shows whether the award was really recorded or its button merely
  // hidden.
  step("tap btn_awards");  // opened anew it is still taken
  play(1);
  EXPECT_FALSE(isShown("btn_claim_1"));
  // Taking one award leaves the others to be taken.
  EXPECT_TRUE(isShown("btn_claim_0"));
}

TEST_F(GuildTest, ADonationTeachesTheGuildAndEndsWithTheDaysLimit) {
  login("mid");
  // A reference, so it follows each answer of the server; the amounts to compare with are copied
  // anew in every round.
  const ClientPlayer& player = g_roleData->player;
  g_functionType->openUIByIdNotCheck(Sociaty_Research);
  play(1);
  step("tap research_10000");
  step("tap btn_donate_1");
  play(1);
  // Three donations are allowed: 150 diamonds and 600 nobility in all. The fourth tap is answered
  // with a refusal instead of the question whether to pay.
  for (int i = 0; i < 3; ++i) {
    int64_t diamonds = player.diamond, nobility = player.nobility_exp;
    step("tap btn_diamonds");
    step("tap 确定");
    play(2);
    EXPECT_EQ(player.diamond, diamonds - 50);
    EXPECT_EQ(player.nobility_exp, nobility + 200);
  }
  step("tap btn_diamonds");
  step("wait 今日该类捐献次数已用完");
}

TEST_F(GuildTest, ABanquetIsHeldAndDrawsGuests) {
  login("mid");
  int64_t diamonds = g_roleData->player.diamond;
  holdBanquet();
  EXPECT_EQ(g_roleData->player.diamond, diamonds - 60);
  size_t free = findShown("btn_invite").size();
  EXPECT_EQ(free, 5u);
  step("tap jiangliao");
  step("tap 确定");
  play(1);
  // The banquet costs 60 and the dish 20, together 80 since the start.
  EXPECT_EQ(g_roleData->player.diamond, diamonds - 60 - 20);
  // The host's own dish takes up one of the five free places.
  EXPECT_EQ(findShown("btn_invite").size(), free - 1);
  int64_t energy = g_roleData->player.energy;
  play(1800);  // when its time is up, everybody has eaten
  step("wait 举办宴会");
  play(1);
  EXPECT_GT(g_roleData->player.energy, energy + 30);
}

TEST_F(GuildTest, AMemberIsHelpedToTrainOnceADay) {
  login("mid");
  g_functionType->openUIByIdNotCheck(Sociaty_Train);
  step("wait btn_help_0");
  play(1);
  int64_t gold = g_roleData->player.gold;
  step("tap btn_help_0");
  step("wait train_slot_1");
  step("tap train_slot_1");
  play(1);
  EXPECT_GT(g_roleData->player.gold, gold);
  // The same slot again: the help already given today is refused with a message.
  step("tap train_slot_1");
  step("wait 今天已经帮助过这位成员了");
  step("tap baseUIBackBtn");
  play(1);
  // Without this check front() would be called on an empty list if the label were missing.
  ASSERT_TRUE(isShown("c00252"));
  EXPECT_EQ(findShown("c00252").front()->shownText(), "4");  // helps left
}

TEST_F(GuildTest, HelpGoesToWhoCanStillLearn) {
  login("mid");
  int full = g_roleData->heroes[0]->entry, pupil = g_roleData->heroes[1]->entry;
  server_->perform([&] {
    auto& mid = *server_->players().find(g_roleData->player.id);
    auto& slots = *mid.state<proto::TrainingState>().mutable_trains();
    slots.Clear();
    for (int hero : {full, pupil}) {
      auto& slot = *slots.Add();
      // The size already counts the slot just added, so the slots are numbered 1 and 2.
      slot.set_train(slots.size());
      slot.set_refer_type(int(UnitKind::Hero));
      slot.set_refer_id(hero);
      slot.set_quality(1);
    }
    // So much experience leaves the first hero nothing to learn, while the second, set to level
    // 10, still has room.
    mid.growHero(*mid.hero(full), 1'000'000'000);
    mid.hero(pupil)->set_level(10);
    // Old news must go, so that the one entry expected below can only come from this help.
    mid.state<proto::GuildLife>().clear_news();
  });
  g_functionType->openUIByIdNotCheck(Sociaty_Train);
  step("wait btn_help_0");
  play(1);
  step("tap btn_help_0");
  step("wait train_slot_1");
  step("tap train_slot_1");
  play(1);
  auto& news = server_->players().find(g_roleData->player.id)->state<proto::GuildLife>().news();
  ASSERT_EQ(news.size(), 1);
  // The hero in the first slot is full, so the help has gone to the one in the second.
  EXPECT_EQ(news[0].trainee_refer_id(), pupil);
}

TEST_F(GuildTest, TheLatestHelpShowsAlthoughTheLogIsFull) {
  login("mid");
  auto& helps = *server_->players().find(g_roleData->player.id)->state<proto::GuildLife>().mutable_helps();
  g_functionType->openUIByIdNotCheck(Sociaty_Train);
  step("wait " + helps[0].trainer_name());
  // Overwriting an entry keeps the log at its full length, so the newcomer can't be recognised by
  // a longer list. With the present time it becomes the latest, although it stands first.
  helps[0].set_trainer_name("海风使者");  // in place of the oldest
  helps[0].set_train_time(server_->now());
  g_guild->help.ask();
  step("wait 海风使者");
}

TEST_F(GuildTest, AHeroServesInTheCampAndAnotherIsHired) {
  login("mid");
  g_functionType->openUIByIdNotCheck(Sociaty_Camp);
  step("wait btn_send");
  play(1);
  step("tap btn_send");
  play(1);
  step("tap camp_choose_1");
  step("tap 确定");
  play(1);
  // With a second hero sent out there is no free place left, so the button for sending is gone.
  EXPECT_FALSE(isShown("btn_send"));
  ASSERT_EQ(findShown("btn_recall").size(), 2u);
  step("tap btn_recall#1");  // the new one stays for half an hour at least
  step("wait 英雄派出满30分钟后才可召回");
  int64_t gold = g_roleData->player.gold;
  // The number after # chooses among buttons of the same name; this is the hero who was in the
  // camp before the test.
  step("tap btn_recall#2");
  step("tap 确定");
  play(1);
  EXPECT_GT(g_roleData->player.gold, gold);
  step("tap baseUIBackBtn");

  // Filled by the callback when the hire is complete. It must be checked before it is used, since
  // it stays empty if nothing was hired.
  Ref<LineUnit> hired;
  g_systemEventManager->openUI(
      UI_SOCIATY_RENTLINE,
      MercenaryPickerOpen{.selectedCompleteFun = [&](const Ref<LineUnit>& unit) { hired = unit; }});
  step("wait rent_hero_1");
  play(1);
  step("tap rent_hero_1");
  step("tap btn_hire");
  ASSERT_TRUE(hired);
  EXPECT_TRUE(hired->hire);
  // The hero belongs to another member, not to the player himself.
  EXPECT_NE(hired->renter_id, g_roleData->player.id);
}

TEST_F(GuildTest, ANewRankIsCelebratedStepByStep) {
  login("mid");
  int64_t level = g_roleData->player.nobility_level;
  server_->perform([&] { server_->players().findByName("mid")->give(GUILD_XZ_TYPE, 6000); });
  g_functionType->openUIByIdNotCheck(Sociaty_Research);  // whatever the player does next tells it
  step("wait nobility_up");
  // One gift lifts him by three ranks at once, and the celebration has to get through them before
  // it shows the last.
  EXPECT_EQ(g_roleData->player.nobility_level, level + 3);
  play(5);
  step("wait 男爵1星");
  step("tap btn_dialog_close");
  step("gone nobility_up");
}

TEST_F(GuildTest, AnApplicationWaitsOrIsAcceptedAtOnce) {
  login("mid");
  g_functionType->openUIByIdNotCheck(Sociaty_Main_Hall);
  step("wait btn_leave");
  step("tap btn_leave");
  step("tap 确定");
  play(1);
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait btn_apply");
  play(1);
  step("tap btn_apply#2");  // who has just left a guild pays for not waiting
  step("tap 确定");
  play(1);
  step("type input_key 灯塔议会");
  step("tap btn_search");
  play(1);
  // Changed between two equal searches: the new notice can only appear if the second search asks
  // the server again.
  server_->perform([&] { server::world(*server_).mutable_guilds(1)->set_notice("欢迎新人"); });
  step("tap btn_search");
  step("wait 欢迎新人");
  play(1);
  step("tap btn_apply");
  // This guild lets applicants wait, so the application can still be withdrawn; the one applied to
  // below opens its hall at once.
  step("wait btn_cancel");
  step("tap btn_list");
  play(1);
  step("wait 1/3");
  step("type input_key 银溪商会");
  step("tap btn_search");
  play(1);
  step("tap btn_apply");
  step("wait build_10000");
  EXPECT_EQ(g_roleData->player.guild_name, "银溪商会");
}

TEST_F(GuildTest, WhoIsOldEnoughIsTakenWithinMinutes) {
  login("early");
  server_->perform([&] { server_->players().findByName("early")->info().set_level(15); });
  // The level was changed on the server only, and a new login brings it to the client.
  login("early");
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait btn_apply");
  play(1);
  step("tap btn_apply");
  step("wait 申请中的公会：1/3");
  step("clock 10:05");
  step("wait build_10000 5");
}

TEST_F(GuildTest, WhoIsSentAwayLeavesItsWindowsWhereverTheyAreOpen) {
  login("mid");
  step("open 55000");
  step("wait btn_leave");
  server_->perform([&] { quitGuild(*server_, *server_->players().findByName("mid")); });
  // The player himself does nothing here. The heartbeat gives the server something to answer, and
  // with the answer the client learns that he is out.
  g_socketManager->sendMsg(proto::HeartbeatReq(), {.noWait = true});
  step("gone btn_leave 5");
}

// A banquet ends by the server's clock, not with somebody's question.
TEST_F(GuildTest, ABanquetFeedsItsHostWhereverHeIs) {
  login("mid");
  server_->perform([&] {
    auto& held = *server_->players().findByName("mid")->state<proto::GuildLife>().mutable_banquets();
    // One below the limit: with a limit of 2 he starts at 1, the first banquet makes it 2 and
    // still feeds him, and the second goes beyond it.
    held[proto::Banquet::SMALL] = int(server_->variable("GUILD_PAID_BANQUETS")) - 1;
  });
  for (bool feeds : {true, false}) {  // the day's last that feeds its host, and one more
    holdBanquet();
    // The host leaves the table, so he has to be fed without any window of the guild open.
    g_systemEventManager->openScene(SCENE_MAIN);
    play(2);
    int64_t energy = g_roleData->player.energy;
    play(1810);
    play(1);
    // Tests both ways at once: the first time he must have gained at least 30, the second time
    // less than that. What energy grows by itself meanwhile has to stay below 30.
    EXPECT_EQ(g_roleData->player.energy >= energy + 30, feeds);
  }
}

TEST_F(GuildTest, WhoSitsAtATableIsCalledToNoOther) {
  login("mid");
  holdBanquet();
  g_systemEventManager->openScene(SCENE_MAIN);
  play(2);
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait build_14000");
  // He already sits at his own banquet, so the hall doesn't invite him to another.
  EXPECT_FALSE(isShown("party_join"));
}

// Closing the campaign's map leads to the city, wherever it was opened.
TEST_F(GuildTest, TheCitysBarsWaitForAWindowThatWasOpenedInTheHall) {
  login("mid");
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait build_10000");
  play(2);
  step("tap mainBtnRenWu");
  step("wait 每日任务");
  step("open 10230");
  play(2);
  // Closes only the map. The window with the daily tasks still lies beneath it, and the second tap
  // closes that one.
  step("tap baseUIBackBtn");
  play(1);
  EXPECT_FALSE(isShown("player_head"));  // it would lie on the way back
  step("tap baseUIBackBtn");
  play(1);
  EXPECT_TRUE(isShown("player_head"));
}

TEST_F(GuildTest, AFingerInTheHallMeansWhatItTouches) {
  login("max");
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait build_13000");
  play(2);
  // The finger starts on a building but moves, so the hall is scrolled and nothing opens; the
  // plain tap after it opens the building.
  step("drag 训练馆 0 -100");
  play(1);
  EXPECT_FALSE(g_systemEventManager->getFirstUI());
  step("tap 训练馆");
  play(1);
  step("tap baseUIBackBtn");
  // Long enough for the closing to begin but not for the bars to be back in place, so the next tap
  // meets a moving button.
  play(0.2f);
  step("tap 1229 154");  // the heroes' button on its way back, before a table
  play(1);
  EXPECT_FALSE(g_systemEventManager->getFirstUI());
  step("tap 890 300");  // the board's bubble, before a table
  step("wait test_text_input");
  step("back");
  play(1);
  step("tap 1030 430");  // "入座", before the academy
  step("wait jiangliao");
}

TEST_F(GuildTest, AGuestIsFedTwiceADay) {
  login("mid");
  server::Player& guest = *server_->players().findByName("mid");
  for (int meal = 1; meal <= 3; ++meal) {
    int energy = 0;
    server_->perform([&] {
      // Seats him directly on the server, without the window and its question.
      server::guildOf(*server_, guest)->mutable_banquets(0)->add_guests(guest.id());  // members always hold one there
      energy = guest.info().energy();
    });
    play(1810);
    // The variable held the energy from before the meal and now holds the gain.
    server_->perform([&] { energy = guest.info().energy() - energy; });
    // The first two meals of the day give at least 30 each; the third gives nothing worth that
    // much.
    if (meal <= 2) EXPECT_GE(energy, 30) << "meal " << meal;
    else EXPECT_LT(energy, 30);
  }
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait build_13000");
  play(2);
  step("drag build_20000 -500 0");
  play(1);
  step("tap build_13000");
  // Both meals are used up, so the question must already promise 0, and the table shows the same
  // afterwards.
  step("wait 入席获得体力+0");  // before he sits down
  step("tap 确定");
  step("wait jiangliao");
  step("wait +0");
}

// The link breaks before the answer to what was paid: the screen shows what the server knows, and nothing is paid
// twice.
TEST_F(GuildTest, ALostAnswerIsHealed) {
  login("mid");
  const ClientPlayer& player = g_roleData->player;
  // Taps the button as usual and lets the link break only for the confirmation, the step that
  // pays.
  auto lose = [this](const std::string& button) {
    step(button);
    loseAnswer([this] { step("tap 确定"); });
  };
  g_functionType->openUIByIdNotCheck(Sociaty_Research);
  play(1);
  step("tap research_10000");
  step("tap btn_donate_1");
  step("wait 3/3");
  int64_t diamonds = player.diamond;
  lose("tap btn_diamonds");
  // Paid once: neither the broken link nor its recovery may take the 50 again.
  EXPECT_EQ(player.diamond, diamonds - 50);
  step("wait 2/3");
  g_systemEventManager->closeAllUI();

  g_functionType->openUIByIdNotCheck(Sociaty_Main_Hall);
  step("wait btn_leave");
  lose("tap btn_leave");
  EXPECT_EQ(player.guild_id, 0);
  step("tap reward_btn_ok");  // what his heroes had earned in the camp
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait btn_apply");
  play(1);
  diamonds = player.diamond;
  lose("tap btn_apply");  // paid for not waiting
  EXPECT_EQ(player.diamond, diamonds - 50);
  step("tap btn_apply");
  step("wait 1/3");
  // The first tap paid to end the waiting time, and its answer was lost. The application itself is
  // free, so the sum is still 50.
  EXPECT_EQ(player.diamond, diamonds - 50);
}

TEST_F(GuildTest, WhoWasHelpedHasLearnedAlthoughTheAnswerWasLost) {
  login("mid");
  g_functionType->openUIByIdNotCheck(Sociaty_Train);
  step("wait btn_help_0");
  play(1);
  step("tap btn_help_0");
  step("wait train_slot_1");
  play(1);
  auto learned = [] { return g_guild->training->trains(0).refer_exp(); };
  int before = learned();
  // Here the tap itself sends the help, without a question to confirm.
  loseAnswer([this] { step("tap train_slot_1"); });
  // Any change counts, be it up or down.
  EXPECT_NE(learned(), before);
  step("wait 恭喜获得");  // the gold for it
}

}  // namespace
}  // namespace zaro
