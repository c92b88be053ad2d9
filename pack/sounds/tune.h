// Plays short tunes: the clicks, chimes and whooshes of the screens.
#pragma once
#include "pack/sounds/wave.h"

namespace zaro::pack {

// Notes, separated by commas: KIND PITCH START LENGTH LOUDNESS. PITCH is in Hertz and may slide ("300>900"), START and
// LENGTH are in seconds. Kinds: bell, pluck, tone, knock, air (a whoosh around the pitch). Throws for what it doesn't
// know.
Wave playTune(const std::string& notes);

}  // namespace zaro::pack
