// The tower's resets: the server grants them by this rule, and the button of the floor's groups follows it.
#pragma once
#include <cstdint>

namespace zaro {

// Whether a reset would change anything: bring back a group of the floor, or let resting fighters fight again.
constexpr bool needsTowerReset(int64_t beatenGroups, int resting) { return beatenGroups != 0 || resting > 0; }

}  // namespace zaro
