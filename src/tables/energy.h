// The player's energy, as the server counts it and a new level tells it.
#pragma once

namespace zaro {

inline constexpr int kEnergyOfLevel = 5;  // that each new level gives

}  // namespace zaro
