// What screens are opened with that show nothing without it: for scripts, and for whoever opens every screen.
#pragma once
#include <string>

#include "shell/open_args.h"

namespace zaro {

OpenArgs openExample(const std::string& screen);  // the player is logged in; nothing for those that need none

}  // namespace zaro
