// Records of fights bear the rules of their time, and end as they did.
#pragma once

namespace zaro {

// 0: doom took a share of life. 1: skills had other numbers. 2: today's.
inline constexpr int kFightRules = 2;
// Added to a spell's entry it names the same spell as it was before rules 2 (data/world/former/).
inline constexpr int kFormerSpells = 1'000'000'000;

}  // namespace zaro
