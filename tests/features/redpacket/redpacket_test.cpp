/*
 * Sends and grabs guild red packets on screen, then checks how the packet list follows new data
 * and new days. The later tests leave out most of the taps: they feed a changed message to the
 * client, or ask the server directly and read the reply. Requests are answered only while the game
 * plays, so each helper plays a second before it returns.
 */
#include "engine/clock.h"
#include "engine/find.h"
#include "features/redpacket/packets.h"
#include "model/role_data.h"
#include "net/net_manager.h"
#include "proto/redpacket.pb.h"
#include "proto/server_state.pb.h"
#include "shell/function_type.h"
#include "shell/open/redpacket_open.h"
#include "shell/rpg_game.h"
#include "shell/system_event_manager.h"
#include "support/game_test.h"
#include "support/tell.h"

namespace zaro {
namespace {

using RedPacketTest = GameTest;

TEST_F(RedPacketTest, APacketIsSentOnceAndAnotherOneGrabbed) {
  login("max");
  g_functionType->openUIById(FunctionType::Chinese_New_Year);
  play(1);
  step("tap btn_send");
  step("wait btn_send_1");
  play(0.5f);
  int64_t diamonds = g_roleData->player.diamond;
  step("tap btn_send_1");
  play(0.5f);
  step("tap btn_ok");
  play(2);
  // Sending a packet also rewards the sender with 50 diamonds, and its button must then be gone.
  EXPECT_EQ(g_roleData->player.diamond, diamonds + 50);
  EXPECT_FALSE(isShown("btn_send_1"));
  step("tap 确定");
  play(1);
  step("tap btn_tab_2");
  step("wait btn_packet_1");
  play(0.5f);
  // Noted anew, because the reward for sending has already changed the sum.
  diamonds = g_roleData->player.diamond;
  step("tap btn_packet_1");
  play(2);
  EXPECT_GT(g_roleData->player.diamond, diamonds);
  step("tap 确定");  // leads to who got what
  step("wait btn_share");
  play(0.5f);
  step("tap btn_share");
  play(1);
  step("tap baseUICloseBtn");
  play(1);
  step("tap btn_records");
  step("wait 我抢到了");
  play(1);
  step("tap roleListTabGroup_1");
  step("wait 抢到了豪气红包");
}

TEST_F(RedPacketTest, ANewPacketBearsItsSendersName) {
  login("max");
  g_systemEventManager->openUI(UI_REDPACK_SEND, PacketTab::Grab);
  step("wait btn_packet_1");
  // A copy of the present list is altered and then told to the client as news, so all but the
  // first packet stays as it was.
  proto::PacketsRes packets = **g_guildPackets;
  packets.mutable_red_envelopes(0)->set_id(777);  // in the place of one that is gone
  packets.mutable_red_envelopes(0)->set_sender_nickname("阿福");
  tell(*g_guildPackets, packets);
  step("wait 阿福");
  // The button is named after the packet's id, so this shows that the row was rebuilt for the new
  // packet and not merely renamed.
  step("wait btn_packet_777");
}

TEST_F(RedPacketTest, ANewDaysPacketsStandBeforeTheOldOnes) {
  login("max");
  // Asks for the list again each time; without that the id would be that of the old day's copy.
  auto first = [&] {
    g_guildPackets->ask();
    play(1);
    return (*g_guildPackets)->red_envelopes(0).id();
  };
  int64_t old = first();
  engine_->clock().advance(86400);
  play(60);
  EXPECT_GT(first(), old);
}

TEST_F(RedPacketTest, WhatWasSentStaysSentTheNextDay) {
  login("max");
  server::Player& player = *server_->players().findByName("max");
  auto maySend = [&] {
    bool may = false;
    g_socketManager->request<proto::PacketGoalsRes>(
        proto::PacketGoalsReq(), g_RPGGame->scene(),
        [&](const proto::PacketGoalsRes& reply) { may = !reply.red_envelope_infos(0).status(); });
    play(1);
    return may;
  };
  EXPECT_TRUE(maySend());
  proto::SendPacketReq packet;
  packet.set_entry(1);
  g_socketManager->request<proto::SendPacketRes>(packet, g_RPGGame->scene(), [](const proto::SendPacketRes&) {});
  play(1);
  server_->perform([&] {
    // Day 0 makes the account's last day look long past, so passTime carries out the change of day
    // at once, with the clock left alone.
    player.state<proto::Account>().set_new_day(0);
    player.passTime();
  });
  EXPECT_FALSE(maySend());
}

}  // namespace
}  // namespace zaro
