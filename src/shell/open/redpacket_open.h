// The red packets.
#pragma once

namespace zaro {

inline constexpr char UI_REDPACK_ENTRY[] = "redpack.RedPackEntryUI";
inline constexpr char UI_REDPACK_SEND[] = "redpack.SendRedPackUI";
// This screen and the next sit one level deeper, each in a part of its own.
inline constexpr char UI_REDPACK_REWARD[] = "redpack.reward.RewardRedPackUI";
inline constexpr char UI_REDPACK_INFO[] = "redpack.info.RedPackInfoUI";

}  // namespace zaro
