// What a war's map leads to beside its islands: rankings, records, bottles, and the player's own mines.
#include "engine/director.h"
#include "features/guildwar/my_island_panel.h"
#include "features/guildwar/war_test.h"
#include "proto/unit_kind.h"
#include "server/teams.h"
#include "server/war_mines.h"
#include "shell/rpg_game.h"
#include "shell/scene_names.h"
#include "tables/row_kinds.h"
#include "widgets/mm_list_view.h"

namespace zaro {
namespace {

using namespace proto;

// Taps through the windows that open from a war's map and compares what is shown with the server's
// records. Most tests prepare mines, records or events directly on the development server, tap,
// let some time play so that answers and movements arrive, and then look at both sides. The test
// of the ranking replaces the server's answers by its own, to count the questions. Mines are
// changed behind the client's back where a window has to cope with old knowledge.
class WarWindowsTest : public WarTest {
 protected:
  HeldMine& ownMine() {  // the only one
    // Frees his other mines first, so that the panel has one mine and button names such as
    // btn_protect are unambiguous.
    for (auto& other : *server::warWorld(*server_).mutable_mines())
      if (other.owner() == player().id()) other.set_owner(0);
    auto& mine = *server::warWorld(*server_).mutable_mines(0);
    mine.set_owner(player().id());
    mine.set_protected_until(0);
    return mine;
  }
};

// Searches the node itself, then its children in depth, and gives back the first list it meets, or
// null if there is none.
MMListView* listOf(Node& node) {
  if (auto* list = dynamic_cast<MMListView*>(&node)) return list;
  for (auto& child : node.children())
    if (auto* list = listOf(*child)) return list;
  return nullptr;
}

TEST_F(WarWindowsTest, ARankingGrowsByPagesAndIsAskedForOnce) {
  // One full page of 50 and a second one of 23.
  constexpr int kPlayers = 73;
  std::vector<std::pair<int, int>> asked;
  login("mid");
  server_->on<WarRankReq, WarRankRes>([&](server::Session&, const WarRankReq& request, WarRankRes& reply) {
    asked.emplace_back(request.rank_type(), request.page_index());
    reply.set_rank_type(request.rank_type());
    reply.set_page_index(request.page_index());
    reply.set_award(true);
    // Page 0 brings players 1 to 50, page 1 brings 51 to 73, where the smaller bound cuts it off.
    // Rankings of another type stay empty.
    for (int i = request.page_index() * 50; i < std::min(kPlayers, (request.page_index() + 1) * 50); ++i) {
      if (request.rank_type() == RANKING_PLAYERS_TODAY)
        reply.add_player_exploits()->set_name("斗士" + std::to_string(i + 1));
    }
    return 0;
  });
  server_->on<WarRankPrizeReq, WarRankPrizeRes>(
      [](server::Session&, const WarRankPrizeReq& request, WarRankPrizeRes& reply) {
        reply.set_rank_type(request.rank_type());
        return 0;
      });
  g_systemEventManager->openUI(UI_SOCIATY_RANKINGLIST);
  play(3);
  // Finds the list anew at each call, so that no pointer is kept while tabs and pages change the
  // window.
  auto list = [] { return listOf(*g_RPGGame->getFirstUI()); };
  EXPECT_EQ(list()->count(), 51) << "a page, and the way to the next one";
  // Cells count from 0, so this is the 51st, the one with the button for more.
  list()->showCell(50);
  play(0.5f);
  step("tap btn_more");
  play(4);
  EXPECT_EQ(list()->count(), kPlayers);
  step("tap btn_rank_award");
  play(1);
  EXPECT_FALSE(isShown("btn_rank_award"));

  step("tap tab_rank_3");
  step("wait 暂时还没有人上榜");
  step("tap tab_rank_1");
  play(1);
  EXPECT_EQ(list()->count(), kPlayers);
  EXPECT_FALSE(isShown("btn_rank_award")) << "taken";
  // Three questions in all: two pages of the first ranking and one of the third. Going back to the
  // first tab must show its 73 rows without asking again.
  EXPECT_EQ(asked, (std::vector<std::pair<int, int>>{{1, 0}, {1, 1}, {3, 0}}));

  // The record comes anew twice, before the first answer is here.
  for (int i = 0; i < 2; ++i) qx_eventManager->dispatchEvent(GAME_PLAYER_LOGIN_SUCCESS_EVENT);
  // The list starts over with its first page and the row for more. If both answers were added one
  // after the other, there would be more than 51 rows.
  play(4);
  EXPECT_EQ(list()->count(), 51);
}

TEST_F(WarWindowsTest, AMineThatHeldRewardsItsOwnerOnceAndShowsTheFight) {
  enter(War::First);
  // The player's team fights against itself below, just to get a record that can be watched. Who
  // wins there doesn't matter, as is_win is set by hand.
  auto team = server::fightTeam(*server_, player(), server::bestTeam(player()));
  server::recordsOf(player(), server::kFirstWar).Clear();
  // The lost mine is remembered first and the held one last; the reward is expected in the first
  // row.
  for (bool held : {false, true}) {
    WarRecord record;
    server::raid(*server_, {team}, {team}, record);
    record.set_is_win(held);
    record.set_island_id(server::warWorld(*server_).mines(0).island());
    server::rememberAttack(*server_, player(), server::kFirstWar, record);
  }
  int64_t money = g_roleData->player.guild_money;
  step("tap btn_my_islands");
  play(1);
  step("tap btn_war_records");
  step("wait btn_reward_1");
  EXPECT_FALSE(isShown("btn_reward_2")) << "lost mines bring nothing";
  step("tap btn_reward_1");
  step("wait 恭喜获得");
  EXPECT_GT(g_roleData->player.guild_money, money);
  step("tap btn_reward_ok");
  play(0.5f);
  EXPECT_FALSE(isShown("btn_reward_1"));

  step("tap btn_record_1");
  step("wait btn_watch");
  step("tap btn_watch");
  step("wait returnBtn 300");
  step("tap returnBtn");
  step("wait btn_my_islands 60");
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_CONSORTIA_BATTLE);
}

TEST_F(WarWindowsTest, AMineThatChangedHandsIsShownBeforeItIsAttacked) {
  enter(War::First);
  HeldMine& mine = *server::findMine(*server_, 10201);
  // The mine must be free when its window opens, so that the client offers an attack on a mine
  // without an owner.
  mine.clear_owner();
  openIsland(mine.island());
  step("wait mine_1");
  play(1);
  step("tap mine_1");
  step("wait btn_attack");
  play(1);
  auto& merits = server::warWorld(*server_).merits();
  auto rival = std::ranges::find_if(merits, [&](auto& merit) { return merit.guild() != player().info().guild_id(); });
  server::Player& owner = *server_->players().find(rival->player());
  // The mine changes hands on the server while the window still shows it as free. The tap must
  // then bring up the new owner's name and not the line-up.
  server::take(*server_, mine, owner, server::bestTeam(owner), server_->now());
  step("tap btn_attack");
  step("wait " + owner.info().nickname());
  EXPECT_FALSE(isShown("btn_fight"));
}

TEST_F(WarWindowsTest, ABottleRestoresTheMostTiredHero) {
  enter(War::First);
  auto& visits = player().state<WarVisits>();
  auto& events = *server::visitOf(player(), server::kFirstWar).mutable_events();
  int hero = g_roleData->heroes.front()->entry;
  Tired& tired = *visits.add_tired();
  tired.set_type(int(UnitKind::Hero));
  tired.set_entry(hero);
  tired.set_activity(20);
  tired.set_at(server_->now());
  WarEvent& bottle = *events.Add();
  // The number serves to open this bottle and to find out at the end whether its event is gone.
  bottle.set_id(900);
  bottle.set_entry(WarEventKind::Bottle);
  openBottle(900);
  step("wait unit_2");
  // The tired hero is listed first, so unit_2 is one who needs nothing. Tapping him must not use
  // up the bottle, or the next tap would have no effect.
  step("tap unit_2");  // fresh
  play(0.5f);
  EXPECT_EQ(tired.activity(), 20);
  step("tap unit_1");
  play(3);
  // From 20 to at least 70. It isn't compared exactly because activity also recovers with time.
  EXPECT_GE(tired.activity(), 70);
  EXPECT_FALSE(isShown("unit_1")) << "one bottle, one hero";
  for (auto& event : events) EXPECT_NE(event.id(), 900);
}

TEST_F(WarWindowsTest, AnOwnMineIsProtectedAndGivenUp) {
  enter(War::First);
  HeldMine& mine = ownMine();
  step("tap btn_my_islands");
  step("wait btn_protect");
  step("tap btn_protect");
  step("tap btn_ok");
  play(1);
  EXPECT_GT(mine.protected_until(), server_->now());
  step("tap btn_protect");
  play(1);
  // The second tap must not count as another protection, neither for the mine nor against the
  // player's number of them.
  EXPECT_EQ(player().state<WarMember>().protections(), 1) << "it is protected already";
  step("tap btn_giveup");
  step("tap btn_ok");
  play(1);
  EXPECT_EQ(mine.owner(), 0);
  EXPECT_FALSE(isShown("btn_giveup"));
}

TEST_F(WarWindowsTest, NoButtonOfAMinePassesUnderAQuickFinger) {
  enter(War::First);
  HeldMine& mine = ownMine();
  step("tap btn_my_islands");
  play(1);
  // The place is remembered while the panel is open, so that the finger can come down there even
  // when the button is on its way in or out.
  Vec2 protect = findShown("btn_protect").front()->worldRect().center();
  // The panel is open already, so the first tap on btn_my_islands shuts it and the second opens it
  // again. A finger 0.03 seconds after the shutting must hit nothing; one 0.17 seconds after the
  // opening must count.
  for (bool opens : {false, true}) {
    SCOPED_TRACE(opens);
    step("tap btn_my_islands");
    play(opens ? 0.17f : 0.03f);
    game_->driver->tap(protect);
    play(0.5f);
    EXPECT_EQ(isShown("btn_ok"), opens);
  }
  step("tap btn_ok");
  play(1);
  EXPECT_GT(mine.protected_until(), server_->now());
}

TEST_F(WarWindowsTest, TheSecondWarRanksPlayersAndGuildsOfItsSeason) {
  enter(War::Second);
  step("tap btn_war_rank");
  play(2);
  step("tap btn_rank_help");
  step("wait 排名奖励");
  step("tap btn_dialog_close");
  step("tap tab_rank_1");
  play(2);
  // Each guild of the war has its row, and there is no further page.
  EXPECT_EQ(listOf(*g_RPGGame->getFirstUI())->count(), server::kWarGuilds);
}

TEST_F(WarWindowsTest, AnIslandWithoutAMineIsEnteredFromThePanel) {
  enter(War::Second);
  step("tap btn_my_islands");
  step("wait free_island_1");
  step("tap free_island_1");
  play(2);
  ASSERT_TRUE(g_RPGGame->getFirstUI());
  EXPECT_EQ(g_RPGGame->getFirstUI()->modelName, UI_ISLANDS);
}

// An answer may come in the frame in which the player is dismissed from his guild.
TEST_F(WarWindowsTest, ThePanelHearsNoAnswerOnceTheWarIsLeft) {
  enter(War::First);
  auto isPanel = [](auto& node) { return dynamic_cast<SociatyBattleMyIslandPanel*>(node.get()); };
  // The panel hangs in the mask layer and not in the scene, so it doesn't vanish merely because
  // the scene is replaced.
  EXPECT_TRUE(std::ranges::any_of(g_LayerManager->maskLayer->children(), isPanel));
  engine().director().replaceScene(make<Scene>());
  // No time is played in between: the panel has to be gone at once, before another answer can
  // reach it.
  EXPECT_TRUE(std::ranges::none_of(g_LayerManager->maskLayer->children(), isPanel));
}

}  // namespace
}  // namespace zaro
