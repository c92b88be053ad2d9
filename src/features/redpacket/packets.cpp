#include "features/redpacket/packets.h"

#include "base/text.h"
#include "model/role_data.h"
#include "services/data_manager.h"
#include "services/language_manager.h"
#include "widgets/alert_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr int kYear = 2;

bool mayUsePackets() {
  if (g_roleData->player.guild_id > 0) return true;
  g_alertManager->floatMsg(getTxt("p00233"));
  return false;
}

std::string packetName(int kind) { return getTxt(kind == kYear ? "p00213" : "p00212"); }

std::string packetIcon(int kind) {
  return g_load_ui + "NewYearImg/" + (kind == kYear ? "happy_gift_icon.png" : "money_gift_icon.png");
}

// The second field of the rule: "1,50|9,10" lets fifty grab.
int packetCap(int kind) {
  constexpr int any = 999;
  std::string rule = g_dataManager->getVariables(kind == 1 ? "ENVELOPE_RICH" : kind == kYear ? "ENVELOPE_EW_YEAR" : "");
  auto fields = split(rule, ",");
  int64_t cap = fields.size() > 1 ? toInt(split(fields[1], "|")[0]) : 0;
  return cap > 0 ? int(cap) : any;
}

}  // namespace zaro
