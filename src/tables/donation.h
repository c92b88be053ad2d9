// What a donation to the guild's research costs and brings, as the table variables writes it: GUILD_TECH_DONATE_GOLD,
// GUILD_TECH_DONATE_DIAMOND.
#pragma once
#include <algorithm>
#include <string_view>

#include "base/text.h"

namespace zaro {

struct DonationTerms {
  int64_t cost = 0, exp = 0, nobility = 0, times = 0;  // a day

  DonationTerms() = default;
  explicit DonationTerms(std::string_view text) {  // "cost|exp|nobility|times"
    auto parts = split(text, "|");
    int64_t* values[] = {&cost, &exp, &nobility, &times};
    for (size_t i = 0; i < std::min(parts.size(), std::size(values)); ++i) *values[i] = toInt(parts[i]);
  }
};

}  // namespace zaro
