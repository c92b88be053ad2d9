#include "features/guildwar/war_test.h"
#include "proto/mail.pb.h"
#include "server/fights.h"
#include "server/teams.h"
#include "shell/rpg_game.h"
#include "shell/screen_names.h"

namespace zaro {
namespace {

using FirstWarTest = WarTest;

TEST_F(FirstWarTest, AMineIsAttackedWonAndDefended) {
  enter(War::First);
  int held = dynamic_cast<ConsortiaBattleData&>(*g_war).mynum;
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
  EXPECT_TRUE(shown("我"));
  EXPECT_EQ(dynamic_cast<ConsortiaBattleData&>(*g_war).mynum, held + 1);
}

TEST_F(FirstWarTest, MinesAreAttackedWhileTheirOwnerIsAway) {
  constexpr int kAway = 30000;
  enter(War::First);
  proto::HeldMine& mine = *server::warWorld(*server_).mutable_mines(0);
  for (auto& other : *server::warWorld(*server_).mutable_mines())
    if (other.owner() == player().id()) other.set_owner(0);
  mine.set_owner(player().id());
  mine.set_since(server_->now() - kAway);
  mine.clear_protected_until();
  *mine.mutable_team() = server::bestTeam(player());
  auto& records = *player().state<proto::WarMember>().mutable_records();
  for (auto& record : records) record.set_fight_time(record.fight_time() - kAway);
  int64_t last = records[0].fight_time();
  openMap(War::First);
  EXPECT_GT(records[0].fight_time(), last);
  bool fell = false;
  for (auto& record : records) fell |= record.fight_time() > last && !record.is_win();
  EXPECT_EQ(mine.owner() != player().id(), fell);
}

TEST_F(FirstWarTest, AMineOnARichIslandStrengthensTheGuild) {
  constexpr int kHealth = 3;  // the bonus
  enter(War::First);
  auto health = [this] {
    auto team = server::warTeam(*server_, server::kFirstWar, player(), server::bestTeam(player()));
    return team.units(1).unit().max_hp();
  };
  for (auto& mine : *server::warWorld(*server_).mutable_mines()) mine.set_owner(0);
  double before = health();
  for (auto& mine : *server::warWorld(*server_).mutable_mines()) {
    mine.set_owner(player().id());
    auto buffs = server::buffsOf(*server_, player().info().guild_id());
    if (buffs.size() == 1 && buffs[0].entry() == kHealth) break;
    mine.set_owner(0);
  }
  EXPECT_NEAR(health(), before * 1.05, 0.01);
}

TEST_F(FirstWarTest, AHiredHerosWoundsAreNotThoseOfTheOwnOne) {
  enter(War::First);
  auto& hero = *player().hero(server::bestTeam(player()).heroes(0));
  proto::WarAttackers sent;
  sent.add_renter_units(0), sent.add_renter_units(hero.entry());
  ASSERT_EQ(server::hire(player(), sent), 0);
  server::openTicket(*server_, player(), 9, {}, {server_->units().fighter(hero, 1)});
  server::Lives attackers, defenders;
  auto enemies = server::warTeam(*server_, server::kFirstWar, player(), server::bestTeam(player()));
  server::runWarFight(*server_, player(), {}, attackers, server::teamDefenders(enemies, {}), defenders);
  EXPECT_EQ(attackers.size(), 0);
  EXPECT_GT(defenders.size(), 0);
}

TEST_F(FirstWarTest, ASeasonEndsWithALetterAndBeginsAnew) {
  enter(War::First, "max");
  auto& war = server::warWorld(*server_);
  int letters = player().state<proto::MailsRes>().mails_size();
  war.set_day(1), war.set_season(1);  // long ago
  openMap(War::First);
  EXPECT_EQ(player().state<proto::MailsRes>().mails_size(), letters + 1);
  for (auto& merit : war.merits()) EXPECT_EQ(merit.season(), merit.today());
}

}  // namespace
}  // namespace zaro
