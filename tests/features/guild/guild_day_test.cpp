#include "engine/find.h"
#include "server/guilds.h"
#include "server/letters.h"
#include "shell/function_type.h"
#include "support/other_game.h"
#include "support/player_test.h"

namespace zaro {
namespace {

struct GuildDayTest : OtherGame, PlayerTest {
  server::Player& player(const char* name) { return *server_->players().findByName(name); }
  int64_t amount(const char* name, int kind) {
    int64_t amount = 0;
    server_->perform([&] { amount = player(name).amount(kind); });
    return amount;
  }
};

// Two players live through a guild's day. Each sees what the other does, and what was earned or paid isn't lost.
TEST_F(GuildDayTest, TwoPlayersShareAGuild) {
  login("mid");
  edit([&](server::Player& mid) {
    quitGuild(*server_, mid);
    quitGuild(*server_, player("max"));  // isn't there: what his heroes have earned comes by letter
    EXPECT_GT(player("max").state<proto::MailsRes>().mails(0).attachments_size(), 0);
  });

  // Founded; from now on every application waits for an officer.
  g_functionType->openUIById(FunctionType::FRACTION_TYPE);
  step("wait btn_create");
  play(1);
  step("tap btn_create");
  step("type input_name 夜航船");
  step("tap btn_ok");
  step("wait build_10000");
  server_->perform([&] { guildOf(*server_, player("mid"))->set_level(6); });
  play(2);
  step("tap build_10000");
  step("wait btn_applications");
  play(1);
  step("tap btn_applications");
  play(1);
  step("tap check_auto");
  play(1);

  // Asked for, and let in: both see it at once.
  loginOther("max", *server_);
  other("wait mainBtnGongHui");
  other("run 2");
  other("tap mainBtnGongHui");
  other("wait btn_search");
  other("run 1");
  other("type input_key 夜航船");
  other("tap btn_search");
  other("run 1");
  other("tap btn_apply");
  other("tap 确定");  // he pays for not waiting
  other("run 1");
  other("tap btn_apply");
  other("wait btn_cancel");
  step("wait btn_accept");
  step("tap btn_accept");
  step("gone btn_accept");
  other("wait build_10000");
  other("run 3");

  // Said to each other.
  other("tap open_chat");
  other("wait btn_send");
  other("type editor_send 大家好");
  other("tap btn_send");
  other("run 1");
  other("back");
  step("tap btn_members");
  step("back");
  step("run 1");
  step("tap open_chat");
  step("wait 大家好");
  step("back");
  play(1);

  // A new member may donate after a day: one does, and the guild learns.
  server_->perform([&] { player("max").state<proto::GuildLife>().clear_donate_cooldown(); });
  other("open 55007");
  other("wait research_10000");
  other("run 1");
  other("tap research_10000");
  other("tap btn_donate_1");
  other("run 1");
  other("tap btn_diamonds");
  other("tap 确定");
  other("wait 2/3");
  for (int i = 0; i < 3; ++i) {
    other("back");
    other("run 0.5");
  }
  other("run 1");
  step("open 55007");
  step("wait research_10000");
  play(1);
  step("tap research_10000");
  step("wait 50/100");
  step("back");
  step("back");
  play(1);

  // One feasts, the other joins him and cooks.
  step("tap build_13000");
  step("wait btn_party_1");
  play(1);
  step("tap btn_party_1");
  step("tap 确定");
  step("wait jiangliao");
  size_t seats = findShown("btn_invite").size();
  other("run 1");
  other("tap build_13000");
  other("wait jiangliao");
  other("run 1");
  other("tap jiangliao");
  other("tap 确定");
  other("run 1");
  other("back");
  step("wait +35");  // what the host eats, and what the guest has added
  EXPECT_EQ(findShown("btn_invite").size(), seats - 1);
  step("back");
  play(1);

  // One lends his hero, the other hires him.
  other("open 55002");
  other("wait btn_send");
  other("run 1");
  other("tap btn_send");
  other("run 1");
  other("tap camp_choose_0");
  other("tap 确定");
  other("wait btn_recall");
  other("back");
  server_->perform([&] {
    auto& lent = player("max").state<proto::GuildLife>().mercenaries();
    ASSERT_EQ(lent.size(), 1);
    EXPECT_TRUE(hireMercenary(*server_, player("mid"), player("max"), lent[0].entry()));
  });

  // Promoted, then sent away: his hero's fee and his meal go with him.
  step("tap build_10000");
  step("wait btn_applications");
  play(1);
  auto decide = [&](const std::string& button, const std::string& done) {
    step("tap 灯塔守望者");
    play(1);
    step("tap " + button);
    step("tap 确定");
    step("wait " + done);
    play(1);
  };
  decide("btn_promote", "升职成功");
  other("tap build_10000");
  other("wait btn_applications");
  int64_t gold = amount("max", COST_COIN_TYPE), energy = amount("max", COST_SPRITE_TYPE);
  decide("btn_kick", "踢出成功");
  other("wait 你已不在公会中");
  other("wait mainBtnGongHui");
  other("gone btn_leave");
  EXPECT_GT(amount("max", COST_COIN_TYPE), gold);
  EXPECT_EQ(amount("max", COST_SPRITE_TYPE), energy + 25);

  // The last member ends the guild by leaving: he gets his meal, and half of what founding it has cost.
  int64_t diamonds = g_roleData->player.diamond;
  energy = g_roleData->player.energy;
  step("tap btn_leave");
  step("tap 确定");
  step("wait 已退出公会");
  play(1);
  EXPECT_EQ(g_roleData->player.diamond, diamonds + 150);
  EXPECT_EQ(g_roleData->player.energy, energy + 35);
}

}  // namespace
}  // namespace zaro
