// The fights of the guild wars, each from its map to its end and back.
#include "engine/engine.h"
#include "engine/find.h"
#include "engine/key_value_store.h"
#include "features/guildwar/war_entry.h"
#include "features/guildwar/war_ways.h"
#include "model/role_data.h"
#include "proto/war_state.pb.h"
#include "shell/rpg_game.h"
#include "shell/screen_names.h"
#include "shell/system_event_manager.h"
#include "support/fight_test.h"

namespace zaro {
namespace {

class WarFightsTest : public FightTest {
 protected:
  void enter(War war) {
    login("max");
    auto& player = g_roleData->player;
    engine().store().setString("guild_war_guide_" + toText(player.district) + "_" + toText(player.id), "1");
    g_warEntry->enter(war);
    step("wait btn_war_help");
    play(2);
  }
  static bool shown(const std::string& name) { return !findShown(name).empty(); }
  // Opens the line-up against the first team that still stands.
  void attackTeam() {
    for (int team = 3; team >= 1; --team)
      if (std::string button = "btn_attack_" + toText(int64_t(team)); shown(button)) {
        play(1);
        step("tap " + button);
        play(0.5f);
      }
    step("wait btn_quick");
  }
};

TEST_F(WarFightsTest, AMonsterOnTheMapIsBeatenAndGone) {
  enter(War::First);
  auto& member = server_->players().find(g_roleData->player.id)->state<proto::WarMember>();
  auto isMonster = [](auto& event) { return event.entry() == 2; };
  auto monster = std::ranges::find_if(member.events(), isMonster);
  ASSERT_NE(monster, member.events().end());
  int id = monster->id();
  openEventAttack(id);
  fightOn();
  step("wait btn_war_help 60");
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_CONSORTIA_BATTLE);
  EXPECT_TRUE(std::ranges::none_of(member.events(), [id](auto& event) { return event.id() == id; }));
}

TEST_F(WarFightsTest, AMineOfTheSecondWarIsFoughtByHandAndWatched) {
  enter(War::Second);
  auto& war = dynamic_cast<GuildBattleData&>(*g_war);
  for (auto& guild : war.guildList)
    if (!isSame(guild.member, ownGuild())) {
      g_systemEventManager->openUI(UI_ISLANDS,
                                   IslandsOpen{war.getResIslandModelsByGuildIsland(guild.island)[0], guild});
      break;
    }
  step("wait mine_1");
  step("tap mine_1");
  step("wait btn_attack");
  step("tap btn_attack");
  step("wait btn_giveup");
  attackTeam();
  fightOn();
  step("wait btn_giveup 60");  // the next team waits
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_GUILD_BATTLE);
  attackTeam();
  play(1);
  step("tap btn_one");
  play(2);
  step("tap btn_quick");
  step("wait btn_replay");
  step("tap btn_replay");
  step("wait returnBtn 300");
  step("tap returnBtn");
  step("wait btn_war_help 60");
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_GUILD_BATTLE);
}

TEST_F(WarFightsTest, TheSecondWarHasItsOwnBoss) {
  enter(War::Second);
  step("open 57004");
  step("wait btn_boss_1");
  for (int boss = 1; boss <= 3 && !shown("btn_challenge"); ++boss) {  // only one is for the guild's rank
    step("tap btn_boss_" + toText(int64_t(boss)));
    play(1);
  }
  fight("btn_challenge");
  step("wait btn_war_help 60");
  EXPECT_EQ(g_RPGGame->sceneName(), SCENE_GUILD_BATTLE);
  auto& bosses = server_->players().find(g_roleData->player.id)->state<proto::WarMember>().bosses();
  ASSERT_TRUE(bosses.contains(150));
  EXPECT_GT(bosses.at(150).damage(), 0);
}

}  // namespace
}  // namespace zaro
