// Red packets of the New Year, by their kinds.
#pragma once
#include <string_view>

#include "base/text.h"

namespace zaro {

namespace PacketKind {
inline constexpr int Rich = 1, NewYear = 2;
}

// The column `catalog` of packet_goal_info: what counts towards a packet.
namespace PacketGoalKind {
inline constexpr int DiamondsBought = 1, DaysPlayed = 2;
}

// Their rules in the table variables; other kinds have none.
constexpr const char* packetRule(int kind) {
  return kind == PacketKind::Rich ? "ENVELOPE_RICH" : kind == PacketKind::NewYear ? "ENVELOPE_EW_YEAR" : "";
}

// How many may grab from one: 50 by the rule "1,50|9,10".
inline int packetShares(std::string_view rule) {
  constexpr int any = 999;
  auto fields = split(rule, ",");
  int64_t shares = fields.size() > 1 ? toInt(split(fields[1], "|")[0]) : 0;
  return shares > 0 ? int(shares) : any;
}

}  // namespace zaro
