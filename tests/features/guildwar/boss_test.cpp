/*
 * Plays the fight against a guild's boss in the client and checks the damage, the merits and the
 * rewards that follow. challenge() brings the client to the boss that can be fought, and is used
 * again after the fight to see what is left. The last test needs no fight: it writes the damage
 * straight into the server's visits and lets days begin.
 */
#include "features/guildwar/war_test.h"
#include "proto/mail.pb.h"

namespace zaro {
namespace {

class GuildBossTest : public WarTest {
 protected:
  void challenge() {
    step("open 56004");
    step("wait btn_boss_1");
    // Only the boss for the guild's rank can be fought.
    for (const char* boss : {"btn_boss_1", "btn_boss_2", "btn_boss_3"}) {
      // Tapping stops once the button is there, so a later boss doesn't replace the one that was
      // found.
      if (!isShown("btn_challenge")) step(std::string("tap ") + boss);
      play(1);
    }
    step("wait btn_challenge");
    play(1);
  }
};

TEST_F(GuildBossTest, DamageToTheBossIsRewarded) {
  enter(War::First, "max");
  int64_t merits = seasonMerits(War::First);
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
  EXPECT_GT(seasonMerits(War::First), merits);
  step("tap btn_award");
  step("wait btn_claim_0");
  play(0.5f);
  step("tap btn_claim_0");
  play(1);
  EXPECT_TRUE(g_roleData->guildBossAward.isGot(0));
}

// The gate's answer says it, whatever the server has told before.
TEST_F(GuildBossTest, WhenTheBossCanBeFoughtIsToldAtTheGate) {
  enter(War::First);
  // With both times cleared first, a time after now must have come from opening the gate.
  g_roleData->player.saveGuildBossTime(0, 0);
  openBossGate(War::First);
  play(1);
  EXPECT_GT(bossTime(War::First).second, server_->now());
}

TEST_F(GuildBossTest, WhatNobodyHasTakenByTheNewDayComesByLetter) {
  constexpr int kDamage = 40000, kTaken = 1;  // four rewards with 18 crystals; the first, with 2, is taken
  enter(War::First);
  for (int war : {server::kFirstWar, server::kSecondWar})
    server::visitOf(player(), war).mutable_boss()->set_damage(kDamage);
  server::visitOf(player(), server::kFirstWar).mutable_boss()->set_prizes(kTaken);
  auto& mails = player().state<proto::MailsRes>().mails();
  // A second day must add nothing: the two wars give 2 * 18 - 2 = 34 crystals, and a reward paid
  // on both days would exceed that.
  for (int day = 0; day < 2; ++day) server_->beginDay(player());
  auto crystals = [](const proto::Mail& mail) {
    int64_t all = 0;
    for (auto& gift : mail.attachments()) all += gift.refer() == 70001 ? gift.amount() : 0;
    return all;
  };
  int64_t all = 0;
  for (auto& mail : mails) all += crystals(mail);
  EXPECT_EQ(all, 2 * 18 - 2);
}

}  // namespace
}  // namespace zaro
