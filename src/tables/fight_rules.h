// By which rules and numbers fights go.
#pragma once

namespace zaro {

// Raised by one whenever kept fights would end otherwise from then on: they are forgotten, and everybody's strength is
// worked out anew.
inline constexpr int kFightRules = 2;

}  // namespace zaro
