/*
 * Hooks the red-packet feature into the shell: two session models, four screens and one route. The
 * route asks mayUsePackets() first, so a player without a guild gets its message and the entry
 * screen stays shut.
 */
#include "features/redpacket/red_pack_entry_ui.h"
#include "features/redpacket/red_pack_shares_ui.h"
#include "features/redpacket/send_red_pack_ui.h"
#include "shell/feature_registry.h"
#include "shell/function_type.h"
#include "shell/open/redpacket_open.h"
#include "shell/system_event_manager.h"

namespace zaro {

PacketGoals* g_packetGoals = nullptr;
GuildPackets* g_guildPackets = nullptr;

void registerRedpacket(FeatureRegistry& it) {
  it.session(g_packetGoals);
  it.session(g_guildPackets);
  it.screen<RedPackEntryUI>(UI_REDPACK_ENTRY);
  it.screen<SendRedPackUI>(UI_REDPACK_SEND);
  it.screen<RedPackInfoUI>(UI_REDPACK_INFO);
  it.screen<RewardRedPackUI>(UI_REDPACK_REWARD);
  it.route(FunctionType::Chinese_New_Year, [](const OpenArgs&) {
    if (mayUsePackets()) g_systemEventManager->openUI(UI_REDPACK_ENTRY);
  });
}

}  // namespace zaro
