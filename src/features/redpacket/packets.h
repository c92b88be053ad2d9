// What the red-packet screens agree on.
#pragma once
#include <cstdint>
#include <string>

namespace zaro {

// The screens that send and list packets open with a tab: what the player sends, or what he grabs.
enum class PacketTab { Send = 1, Grab = 2 };

bool mayUsePackets();  // guild members only; others are told so

std::string packetName(int kind);
std::string packetIcon(int kind);
int packetCap(int kind);  // how many may grab from one

}  // namespace zaro
