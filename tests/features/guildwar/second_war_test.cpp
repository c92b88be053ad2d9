#include "features/guildwar/war_test.h"
#include "proto/mail.pb.h"
#include "shell/open/guildwar_open.h"
#include "shell/system_event_manager.h"

namespace zaro {
namespace {

class SecondWarTest : public WarTest {
 protected:
  GuildBattleData& war() { return *secondWar(); }
  void openIslandOf(bool ours) {
    for (auto& guild : war().guildList)
      if (isSame(guild.member, ownGuild()) == ours) {
        g_systemEventManager->openUI(UI_ISLANDS,
                                     IslandsOpen{war().getResIslandModelsByGuildIsland(guild.island)[0], guild});
        return;
      }
  }
};

TEST_F(SecondWarTest, AMineIsRobbedTeamAfterTeam) {
  enter(War::Second, "max");
  int robs = war().rob_times;
  openIslandOf(false);
  step("wait mine_1");
  step("tap mine_1");
  step("wait btn_attack");
  step("tap btn_attack");
  step("wait btn_giveup");
  EXPECT_EQ(war().rob_times, robs - 1);
  for (int fight = 0; fight < 6 && shown("btn_giveup"); ++fight) {
    for (int team = 3; team >= 1; --team)
      if (std::string button = "btn_attack_" + toText(int64_t(team)); shown(button)) {
        play(1);
        step("tap " + button);  // only the first of those that still stand can be attacked
        play(0.5f);
      }
    step("wait btn_quick");
    play(1);
    step("tap btn_one");
    play(2);
    step("tap btn_quick");
    step("wait btn_go_on");
    step("tap btn_go_on");
    play(1.5f);
  }
  EXPECT_FALSE(shown("btn_giveup"));
}

TEST_F(SecondWarTest, OneWarsSeaLeadsToTheOthers) {
  enter(War::Second, "max");
  step("tap btn_other_war");
  step("wait btn_war_buffs");
  EXPECT_EQ(g_war->war, War::First);
}

TEST_F(SecondWarTest, MembersGatherOnTheirGuildsIslands) {
  enter(War::Second, "max");
  openIslandOf(true);
  step("wait btn_gather");
  step("tap btn_gather");
  step("wait btn_gather_1");
  step("tap btn_gather_1");
  step("gone btn_gather_1");
  play(1);
  EXPECT_TRUE(shown("btn_giveup"));  // the own mine
  // What was gathered comes by letter.
  int letters = player().state<proto::MailsRes>().mails_size();
  for (auto& dig : *server::spardaWorld(*server_).mutable_digs()) dig.set_end(server_->now());
  openMap(War::Second);
  EXPECT_GT(player().state<proto::MailsRes>().mails_size(), letters);
}

}  // namespace
}  // namespace zaro
