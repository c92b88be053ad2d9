// Refusals that the client answers in its own way. Of all others it only shows the text of the table language.
#pragma once

namespace zaro::refusal {

inline constexpr int kUnknownAccount = 327682;
inline constexpr int kSlotTaken = 329217;   // a training slot
inline constexpr int kInTraining = 329218;  // a unit that trains already
inline constexpr int kTrialReset = 329729;  // a new one has begun
inline constexpr int kNotOpen = 1014;
inline constexpr int kMercenaryGone = 1031;  // his owner has called him back

}  // namespace zaro::refusal
