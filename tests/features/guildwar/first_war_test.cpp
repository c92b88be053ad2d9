/*
 * Plays the first guild war from both ends: steps drive the client's screens, while the tests
 * change mines, clocks and members directly in the server that runs beside it. A typical test
 * enters the map, arranges the world, lets the client or the server act, and compares with a value
 * read before. References into the server's state are kept across these steps, so they show what
 * the game has changed meanwhile. WarOfTwoTest adds a second client on the same server, for what
 * one player sees of another's deeds; two of the tests here also reach into the second war.
 */
#include "engine/touch.h"
#include "features/guildwar/my_island_panel.h"
#include "features/guildwar/war_test.h"
#include "net/net_manager.h"
#include "proto/mail.pb.h"
#include "server/fights.h"
#include "server/guilds.h"
#include "server/rules/rewards.h"
#include "server/teams.h"
#include "server/war_digs.h"
#include "server/war_mines.h"
#include "server/world.h"
#include "shell/function_type.h"
#include "shell/open/guild_open.h"
#include "shell/open/guildwar_open.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "shell/system_event_manager.h"
#include "support/fight_test.h"
#include "support/other_game.h"

namespace zaro {
namespace {

using FirstWarTest = WarTest;

TEST_F(FirstWarTest, AMineIsAttackedWonAndDefended) {
  enter(War::First);
  // Read before the attack, because the player may hold mines already and just the difference of
  // one counts.
  int held = firstWar()->mynum;
  step("tap war_island_102");
  step("wait mine_1");
  step("tap mine_1");  // monsters guard it
  step("wait btn_attack");
  step("tap btn_attack");
  step("wait btn_one");
  play(0.5f);
  step("tap btn_one");
  step("tap btn_fight");
  step("wait returnBtn 300");
  step("tap returnBtn");
  // Back on the map the won mine asks for its defence at once.
  step("wait btn_save 60");
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_CONSORTIA_BATTLE);
  step("tap baseUIBackBtn");
  step("wait 确定离开");  // leaving gives it away
  step("tap 取消");
  play(1);
  step("tap btn_one");
  play(1);
  step("tap btn_save");
  step("wait mine_1");
  EXPECT_TRUE(isShown("我"));
  EXPECT_EQ(firstWar()->mynum, held + 1);
}

// One finger drags the map, another chooses an island in the list of mines.
TEST_F(FirstWarTest, AMapThatFliesAwayUnderAFingerTakesTheNextOne) {
  enter(War::First);
  Vec2 at{700, 300};
  // The lambda reads `at` when it is called, so the change from x 700 to 900 below moves the same
  // touch 0.
  auto finger = [&](TouchPhase phase) { engine_->touches().handle(0, phase, at); };
  finger(TouchPhase::Began);
  // The map starts its flight while the finger is still down. The finger's later move and end then
  // belong to a drag that was overtaken, and must not keep the next tap from reaching the island.
  qx_eventManager->dispatchEvent(SOCIATYBATTLE_MYISLANDINFO_SHOWISLAND, 102);
  play(0.2f);
  at.x += 200;
  finger(TouchPhase::Moved);
  finger(TouchPhase::Ended);
  play(1);
  step("tap war_island_102");
  step("wait mine_1");
}

TEST_F(FirstWarTest, IslandsAreKnownWhereAGlidingSeaWasStopped) {
  enter(War::First);
  // The three positions belong together: this drag sets the sea gliding, the tap at 640 360 stops
  // it, and 250 285 is where an island lies after that. Changing the drag or the pause moves the
  // island away from the last tap.
  step("drag war_map -600 500");
  play(0.5f);
  step("tap 640 360");
  play(1);
  step("tap 250 285");
  step("wait mine_1");
}

TEST_F(FirstWarTest, MinesAreAttackedWhileTheirOwnerIsAway) {
  constexpr int kAway = 30000;
  enter(War::First);
  proto::HeldMine& mine = *server::warWorld(*server_).mutable_mines(0);
  // The player keeps a single mine, so the new records can be compared with the fate of that one.
  for (auto& other : *server::warWorld(*server_).mutable_mines())
    if (other.owner() == player().id()) other.set_owner(0);
  mine.set_owner(player().id());
  // The mine was taken 30000 seconds ago, a little over eight hours, and the next raid was due at
  // that same moment. Opening the map makes the server catch up on the raids of that time.
  mine.set_since(server_->now() - kAway);
  mine.clear_protected_until();
  *mine.mutable_team() = server::bestTeam(player());
  auto& records = player().state<proto::WarMember>().records();
  server::visitOf(player(), server::kFirstWar).set_next_raid(server_->now() - kAway);
  int before = records.size();
  openMap(War::First);
  int raids = records.size() - before;
  EXPECT_GT(raids, 0);
  bool fell = false;
  // The new records are read from index 0, so this relies on the latest standing first. One lost
  // defence is enough for the mine to have changed hands.
  for (int i = 0; i < raids; ++i) fell |= !records[i].is_win();
  EXPECT_EQ(mine.owner() != player().id(), fell);
}

TEST_F(FirstWarTest, AMineOnARichIslandStrengthensTheGuild) {
  constexpr int kHealth = 3;  // the bonus
  enter(War::First);
  auto health = [this] {
    auto team = server::warTeam(*server_, server::kFirstWar, player(), server::bestTeam(player()));
    return team.units(1).unit().max_hp();
  };
  // Without any owner no mine gives a bonus, which makes the first reading of health the plain
  // value.
  for (auto& mine : *server::warWorld(*server_).mutable_mines()) mine.set_owner(0);
  double before = health();
  for (auto& mine : *server::warWorld(*server_).mutable_mines()) {
    mine.set_owner(player().id());
    auto buffs = server::buffsOf(*server_, player().info().guild_id());
    // The search stops at a mine that gives the guild the health bonus and nothing else. A mine
    // that doesn't fit is freed again, so bonuses never add up; if none fits, health stays as
    // before and the last check fails.
    if (buffs.size() == 1 && buffs[0].entry() == kHealth) break;
    mine.set_owner(0);
  }
  // The bonus is five percent: a hero with 10000 health would have 10500.
  EXPECT_NEAR(health(), before * 1.05, 0.01);
}

TEST_F(FirstWarTest, AHiredHerosWoundsAreNotThoseOfTheOwnOne) {
  enter(War::First);
  auto& hero = *player().hero(server::bestTeam(player()).heroes(0));
  auto enemies = server::warTeam(*server_, server::kFirstWar, player(), server::bestTeam(player()));
  proto::WarOrder order;
  order.set_war(server::kFirstWar);
  order.set_fight(server::kMineFight);
  order.mutable_team()->add_renter_units(0);
  // The hired hero gets the entry of one of the player's own heroes, on purpose. A life recorded
  // under that number could be taken for the own hero's.
  order.mutable_team()->add_renter_units(hero.entry());
  *order.mutable_teams() = server::teamDefence(enemies, {});
  ASSERT_EQ(server::orderFight(*server_, player(), order), 0);
  server::openTicket(*server_, player(), server::kMineFight, {}, {server_->units().fighter(hero, 1)});
  server::Lives attackers, defenders;
  // The result stays empty; the test looks just at whose lives are written down when the fight
  // ends. The attacker is hired and leaves none, the defenders leave theirs.
  proto::FightResult played;
  server::endFight(*server_, player(), &played, attackers, defenders);
  EXPECT_EQ(attackers.size(), 0);
  EXPECT_GT(defenders.size(), 0);
}

TEST_F(FirstWarTest, ADayEndsWithChestsThatAreNotLostAndASeasonWithALetter) {
  enter(War::First, "max");
  auto& war = server::warWorld(*server_);
  auto letters = [this] { return player().state<proto::MailsRes>().mails_size(); };
  auto& chests = player().state<proto::WarMember>().prizes();
  int before = letters();
  EXPECT_TRUE(chests.empty()) << "nothing is paid for the rank of the moment";
  // The day's end is set further away than a whole day, as it looks after the clock has been put
  // back by 60 seconds. The server applies the end of a day when the map is opened, hence the
  // openMap after each change of the times.
  war.set_day(server_->now() + 86400 + 60);
  openMap(War::First);
  EXPECT_TRUE(chests.empty()) << "a clock that is corrected by a minute ends no day";
  war.set_day(server_->now());  // it is over
  openMap(War::First);
  EXPECT_EQ(chests.size(), 3);
  EXPECT_EQ(letters(), before);
  int64_t money = player().info().guild_money();
  g_systemEventManager->openUI(UI_SOCIATY_RANKINGLIST);
  step("wait btn_rank_award");
  step("tap btn_rank_award");
  play(1);
  EXPECT_EQ(chests.size(), 2);
  EXPECT_GT(player().info().guild_money(), money);
  EXPECT_FALSE(war.mvp().player_name().empty());

  war.set_day(server_->now());
  // A time of 1 lies far in the past, so the season ends together with the day. One of three
  // chests was opened; the other two share one letter, and the season's reward is the second.
  war.set_season(1);
  openMap(War::First);
  EXPECT_EQ(letters(), before + 2) << "the chests that weren't opened, and the season's reward";
  // In a season that has just begun there is no earlier day to add, so both sums must agree.
  for (auto& merit : war.merits()) EXPECT_EQ(merit.season(), merit.today());

  constexpr int64_t kTwoSeasons = 28 * 86400;  // without anybody
  // Day and season go back by 28 days, which are two seasons of 14. Nobody opened the map in
  // between, so both seasons are settled in one go and bring two more letters, from before + 2 to
  // before + 4.
  war.set_day(war.day() - kTwoSeasons);
  war.set_season(war.season() - kTwoSeasons);
  openMap(War::First);
  EXPECT_EQ(letters(), before + 4) << "each season's reward; the chests are in today's letter";
}

TEST_F(FirstWarTest, OldRecordsPrizesShareALetterOfTheDay) {
  enter(War::First);
  auto& mails = player().state<proto::MailsRes>().mails();
  player().state<proto::WarMember>().clear_records();
  int before = mails.size();
  proto::WarRecord held;
  held.set_is_win(1);
  // Of 23 defences that held, three are paid by letter, as the amount below shows; the other 20
  // stay in the list with their prizes. The three must share one letter instead of sending one
  // each.
  for (int i = 0; i < 23; ++i) server::rememberAttack(*server_, player(), server::kFirstWar, held);
  // This must hold before mails[before] is read, since that index exists just when a letter has
  // come.
  ASSERT_EQ(mails.size(), before + 1);
  EXPECT_EQ(mails[before].attachments(0).amount(), 3 * server::earnDefencePrize(*server_, player())[0].amount());
}

TEST_F(FirstWarTest, WhomNobodyPlaysEarnsHisMeritsHourByHour) {
  enter(War::First);
  // The highest of today's merits among all players, looked up anew at each call because the order
  // changes as time passes.
  auto best = [&] { return server::playersByMerit(server::warWorld(*server_).merits(), true)[0]->today(); };
  auto passUntil = [&](int64_t time) {
    // The client is taken away, so from here on the server runs without anyone playing.
    game_->app = nullptr;
    while (server_->now() < time) engine_->frame(600, false);
  };
  int64_t day = server_->nextDay();
  passUntil(day);
  EXPECT_GT(best(), 0);
  EXPECT_LT(best(), 5);
  // Half a day later the best has between 40 and 60, about four an hour: 12 * 4 = 48. The bounds
  // leave room for chance.
  passUntil(day + 43200);
  EXPECT_GT(best(), 40);
  EXPECT_LT(best(), 60);
}

// What a mine has brought in comes once, however its owner loses it.
TEST_F(FirstWarTest, AMinePaysWhatItHasGathered) {
  enter(War::First);
  auto& mails = player().state<proto::MailsRes>();
  auto& mine = *server::warWorld(*server_).mutable_mines(0);
  constexpr int kDays = 4;
  // Gives the player one mine held for four days, runs `happens`, and returns what the letters
  // that came during it bring in total. Each call starts from the same state, so the results of
  // different ways to lose the mine can be compared.
  auto paid = [&](const std::function<void()>& happens) {
    for (auto& other : *server::warWorld(*server_).mutable_mines())
      if (other.owner() == player().id()) other.set_owner(0);
    proto::HeldMine held;
    held.set_id(mine.id());
    held.set_island(mine.island());
    held.set_idx(mine.idx());
    held.set_owner(player().id());
    held.set_since(server_->now() - kDays * 86400);
    // The hour of protection keeps attackers off, and gives the later check that it is cleared
    // something to clear.
    held.set_protected_until(server_->now() + 3600);
    *held.mutable_team() = server::bestTeam(player());
    // The whole message is replaced, so nothing from the call before, such as wounds or a winner,
    // remains in the mine.
    mine = held;
    int before = mails.mails_size();
    happens();
    int64_t amount = 0;
    for (int i = before; i < mails.mails_size(); ++i)
      for (auto& gift : mails.mails(i).attachments()) amount += gift.amount();
    return amount;
  };
  auto giveUp = [&] {
    proto::WarGiveUpReq request;
    request.set_mine_id(mine.id());
    g_socketManager->request<proto::WarGiveUpRes>(request, nullptr, {});
    play(1);
  };
  int64_t all = paid(giveUp);
  EXPECT_GT(all, 0);
  EXPECT_EQ(mine.owner(), 0);
  EXPECT_EQ(mine.protected_until(), 0) << "monsters are not protected";
  int64_t untilToday = paid([&] { server_->beginDay(player()); });
  // Today began less than a day ago, so more than three of the four days are paid: if all were
  // 400, this letter has more than 300.
  EXPECT_GT(untilToday, all * (kDays - 1) / kDays);
  int64_t inParts = paid([&] {
    server_->beginDay(player());
    giveUp();
  });
  // The day's start splits the time in two, and each part may be rounded for itself, hence the
  // tolerance of 1.
  EXPECT_NEAR(inParts, all, 1) << "one letter for each part";
}

TEST_F(FirstWarTest, AWonMineIsLeftWhenItsTimeIsOver) {
  enter(War::First);
  auto& mine = *server::warWorld(*server_).mutable_mines(0);
  mine.set_owner(0);
  mine.set_winner(player().id());
  // The mine is won but not yet held, and the winner has five seconds to set its defence. The six
  // seconds played below go past that, so confirming must lead back to the map rather than to a
  // mine he can't take any more.
  mine.set_take_until(server_->now() + 5);
  openDefence({mine.island(), mine.id(), mine.idx()}, mine.take_until());
  step("wait btn_save");
  play(6);
  step("tap baseUIBackBtn");
  step("tap 确定");
  step("gone btn_save 5");
  step("wait mine_1");
}

// Runs a second client, logged in as "mid", against the server of the first. step() drives the
// first player and other() the second.
struct WarOfTwoTest : OtherGame, OnWarMap<FightTest> {
  void enterOther(int war) {
    loginOther("mid", *server_);
    for (std::string line : {"wait mainBtnGongHui", "run 1"}) other(line);
    other("open " + std::to_string(war));
    for (auto* line : {"wait war_lead_pages", "run 2"}) other(line);
    // The pages that introduce the war are turned five times, by dragging on odd turns and by
    // tapping on even ones, and so both ways are used.
    for (int page = 1; page < 6; ++page) {
      other(page % 2 ? "drag war_lead_pages -700 0" : "tap war_lead_pages");
      other("run 1");
    }
    for (auto* line : {"tap btn_lead_close", "run 1"}) other(line);
  }
};

TEST_F(WarOfTwoTest, WhoLosesAMineSeesItAtOnceAndHasWhatItHasBroughtIn) {
  enter(War::First, "max");
  server::Player& owner = *server_->players().findByName("mid");
  auto& mines = *server::warWorld(*server_).mutable_mines();
  for (auto& mine : mines)
    if (mine.owner() == owner.id()) mine.set_owner(0);
  proto::HeldMine& mine = mines[0];
  mine.set_owner(owner.id());
  // Two hours of holding give the mine something to pay when it is lost.
  mine.set_since(server_->now() - 7200);
  mine.clear_protected_until();
  *mine.mutable_team() = server::bestTeam(owner);
  enterOther(Sociaty_Wharf);
  for (auto* line : {"tap btn_my_islands", "wait btn_giveup"}) other(line);

  openMineAttack({mine.island(), mine.id(), mine.idx()});
  fightOn();
  step("wait btn_save 60");
  // The winner is still choosing his defence, so the mine belongs to nobody yet, but the loser
  // must already be told.
  EXPECT_EQ(mine.owner(), 0);
  for (auto* line : {"gone btn_giveup 10", "tap btn_war_records", "run 1"}) other(line);
  other("wait " + player().info().nickname());
  auto& mails = owner.state<proto::MailsRes>().mails();
  EXPECT_TRUE(std::any_of(mails.begin(), mails.end(), [](auto& mail) { return mail.subject() == "矿点产出"; }));
}

// Both stand in the line-up for the same free mine. Who comes second sees whose it is before he fights for it.
TEST_F(WarOfTwoTest, AnOpenLineUpDoesNotAttackWhoeverHoldsTheMineByNow) {
  enter(War::First, "max");
  // This mine lies on island 102, which the taps below name directly; id and island have to be
  // changed together.
  proto::HeldMine* mine = server::findMine(*server_, 10201);
  mine->clear_owner();
  for (auto& other : *server::warWorld(*server_).mutable_mines())
    if (other.owner() == server_->players().findByName("mid")->id()) other.set_owner(0);
  enterOther(Sociaty_Wharf);
  openIsland(mine->island());
  other("tap war_island_102");
  // Both clients take each step in turn, so both line-ups are open while the mine is still free.
  // Just then the second client fights alone and saves its defence.
  for (auto* line : {"wait mine_1", "run 1", "tap mine_1", "wait btn_attack", "run 1", "tap btn_attack", "wait btn_one",
                     "run 1", "tap btn_one"}) {
    step(line);
    other(line);
  }
  for (auto* line : {"tap btn_fight", "wait returnBtn 300", "run 4", "tap returnBtn", "wait btn_save 60", "run 1",
                     "tap btn_one", "run 1", "tap btn_save", "wait mine_1"})
    other(line);
  ASSERT_TRUE(mine->owner());

  step("tap btn_fight");
  step("gone btn_fight");
  step("wait 强攻");  // the window of the mine, with its new owner
  EXPECT_EQ(mine->owner(), server_->players().findByName("mid")->id());
  // The order was turned down before any fight began, so the first player has lost nothing.
  EXPECT_FALSE(player().state<proto::WarOrder>().begun());
}

TEST_F(WarOfTwoTest, WhoRobsAMineThatIsGivenUpMeanwhileHasHisLoot) {
  enter(War::Second, "max");
  enterOther(FunctionType::Sociaty_Wharf2);
  server::Player& owner = *server_->players().findByName("mid");
  auto own = server::digsOf(*server_, owner);
  ASSERT_EQ(own.size(), 1);
  int id = own[0]->id();
  openMine2(id);
  step("wait btn_attack");
  play(1);
  // The attack must be under way before the owner gives the mine up; otherwise there would be
  // nothing left to attack.
  step("tap btn_attack");
  step("wait btn_giveup");
  other("tap war_island_" + std::to_string(own[0]->island()));
  for (auto* line : {"wait btn_giveup", "run 1", "tap btn_giveup", "run 1", "tap btn_ok", "run 1"}) other(line);
  // The owner's list is empty at once, yet the attack goes on by the mine's id. After the robbery
  // the mine itself must be gone as well.
  EXPECT_TRUE(server::digsOf(*server_, owner).empty());
  int64_t merits = g_roleData->player.nobility_exp;
  robTeamAfterTeam();
  EXPECT_GT(g_roleData->player.nobility_exp, merits);
  other("run 1");
  EXPECT_FALSE(server::findDig(*server_, id));
}

TEST_F(FirstWarTest, AGuildWithPlayersTakesPart) {
  constexpr int kLate = 9;  // the wars have eight camps
  login("mid");
  // The guild is changed on the server without the usual way of entering it, so a camp can come
  // just from opening the maps.
  player().info().set_guild_id(kLate);
  play(1);
  for (War war : {War::First, War::Second}) {
    openMap(war);
    EXPECT_TRUE(g_war->getGuildInfoByMember(ownGuild()));
  }
}

TEST_F(FirstWarTest, AGuildThatEndsLeavesItsCampsToOthers) {
  constexpr int64_t kOwn = 77;
  login("mid");
  // All of this runs on the server's side in one go. A failed ASSERT leaves just this lambda, so
  // the lines after perform() still run.
  server_->perform([&] {
    server::Player& owner = player();
    quitGuild(*server_, owner);
    proto::WorldGuild& guild = *server::world(*server_).add_guilds();
    guild.set_id(kOwn);
    guild.set_name("夜航船");
    guild.set_level(1);
    guild.set_leader(owner.id());
    enterGuild(*server_, owner, guild);
    ASSERT_TRUE(joinFirstWar(*server_, owner));
    ASSERT_TRUE(joinSecondWar(*server_, owner));
    // The island's number follows from the camp: camp 2 would dig on 101 + 2 * 10 = 121.
    proto::Dig& dig = beginDig(*server_, owner, 101 + server::campOf(*server_, kOwn) * 10, 1);
    dig.set_end(server_->now() + 1800);
    dig.set_since(server_->now() - 1800);
    // The dig is 1800 seconds old and has 1800 to go, so half of its output has been gathered when
    // the guild ends.
    int64_t half = yieldOf(*server_, dig).output / 2;
    // Merits are counted before the guild ends, as the ranking below could not list it without
    // them anyway.
    countMerits(*server_, server::kFirstWar, owner, {server::makeDrop(GUILD_XZ_TYPE, 100)});
    quitGuild(*server_, owner);
    EXPECT_TRUE(server::digsOf(*server_, owner).empty());
    auto& letters = owner.state<proto::MailsRes>().mails();
    EXPECT_EQ(letters[letters.size() - 1].attachments(0).amount(), half) << "what has been gathered by then";
    for (auto* camps : {&server::warWorld(*server_).guilds(), &server::spardaWorld(*server_).guilds()}) {
      EXPECT_EQ(camps->size(), server::kWarGuilds);
      for (int64_t camp : *camps) EXPECT_TRUE(server::findGuild(*server_, camp)) << camp;
    }
    for (auto& [camp, merit] : server::guildsByMerit(server::warWorld(*server_).merits(), true)) EXPECT_NE(camp, kOwn);
  });
  play(1);
}

}  // namespace
}  // namespace zaro
