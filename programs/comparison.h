// What differs between what the client holds and what the server would tell a new login now: the player's record and
// every kept answer that a screen shows (model/told.h). Empty when all is well. For tests and for the wanderer.
#pragma once
#include <string>
#include <vector>

namespace zaro {

class LocalGame;

std::vector<std::string> differencesFromServer(LocalGame& game);

}  // namespace zaro
