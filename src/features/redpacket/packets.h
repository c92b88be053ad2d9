// What the red-packet screens agree on.
#pragma once
#include <cstdint>
#include <string>

#include "model/told.h"
#include "proto/redpacket.pb.h"

namespace zaro {

inline constexpr Event<> PACKET_GOALS_TOLD{"PACKET_GOALS_TOLD"}, PACKETS_TOLD{"PACKETS_TOLD"};

struct PacketGoals : Told<proto::PacketGoalsReq, proto::PacketGoalsRes> {
  PacketGoals() : Told(PACKET_GOALS_TOLD) { changedBy<proto::SendPacketRes>(); }
};
struct GuildPackets : Told<proto::PacketsReq, proto::PacketsRes> {
  GuildPackets() : Told(PACKETS_TOLD) { changedBy<proto::SendPacketRes, proto::GrabPacketRes>(); }
};
extern PacketGoals* g_packetGoals;  // from login to logout
extern GuildPackets* g_guildPackets;

// The screens that send and list packets open with a tab: what the player sends, or what he grabs.
enum class PacketTab { Send = 1, Grab = 2 };

bool mayUsePackets();  // guild members only; others are told so

std::string packetName(int kind);
std::string packetIcon(int kind);

}  // namespace zaro
