#include "features/guildwar/war_test.h"

namespace zaro {
namespace {

class GuildBossTest : public WarTest {
 protected:
  void challenge() {
    step("open 56004");
    step("wait btn_boss_1");
    // Only the boss for the guild's rank can be fought.
    for (const char* boss : {"btn_boss_1", "btn_boss_2", "btn_boss_3"}) {
      if (!shown("btn_challenge")) step(std::string("tap ") + boss);
      play(1);
    }
    step("wait btn_challenge");
    play(1);
  }
};

TEST_F(GuildBossTest, DamageToTheBossIsRewarded) {
  enter(War::First, "max");
  challenge();
  step("tap btn_challenge");
  step("wait btn_one");
  play(1);
  step("tap btn_one");
  play(1);
  step("tap btn_fight");
  step("wait returnBtn 300");
  step("tap returnBtn");
  step("wait btn_war_help 60");
  play(2);
  challenge();
  step("wait 2/3");  // one of three fights is used
  EXPECT_GT(g_roleData->guildBossAward.damage, 0);
  step("tap btn_award");
  step("wait btn_claim_0");
  play(0.5f);
  step("tap btn_claim_0");
  play(1);
  EXPECT_TRUE(g_roleData->guildBossAward.isGot(0));
}

}  // namespace
}  // namespace zaro
