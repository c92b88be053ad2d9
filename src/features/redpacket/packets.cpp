/*
 * Holds the guild check and the name and picture of a packet kind, where anything other than
 * NewYear falls to the second choice.
 */
#include "features/redpacket/packets.h"

#include "model/role_data.h"
#include "services/language_manager.h"
#include "tables/red_packets.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

// More than a test: when it returns false the player has already been told why, so callers just
// stop.
bool mayUsePackets() {
  if (g_roleData->player.guild_id > 0) return true;
  g_alertManager->floatMsg(getTxt("p00233"));
  return false;
}

std::string packetName(int kind) { return getTxt(kind == PacketKind::NewYear ? "p00213" : "p00212"); }

std::string packetIcon(int kind) {
  return g_load_ui + "NewYearImg/" + (kind == PacketKind::NewYear ? "happy_gift_icon.png" : "money_gift_icon.png");
}

}  // namespace zaro
