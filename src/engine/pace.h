// How often Engine::run draws.
#pragma once

namespace zaro {

// Without a touch for a while the game goes on with half the frames. Not where there is something to watch, as a fight.
void setMayRest(bool may);

}  // namespace zaro
