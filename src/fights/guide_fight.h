// The first battle of every player. It goes the same way each time, so that its lessons come in the order of the
// guide's steps.
#pragma once
#include "sim/battle_options.h"

namespace zaro {

inline constexpr int kGuideBoss = 1991020;  // his entry; a kill doesn't hasten his skill

BattleOptions guideFightOptions();

}  // namespace zaro
