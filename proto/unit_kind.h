// Heroes and angels, as messages number them.
#pragma once

namespace zaro {

enum class UnitKind { Hero = 1, Angel = 2 };
constexpr bool operator==(int number, UnitKind kind) { return number == int(kind); }
// Of a fighter: whoever is no angel counts as a hero.
constexpr UnitKind kindOf(int number) { return number == UnitKind::Angel ? UnitKind::Angel : UnitKind::Hero; }

}  // namespace zaro
