// What screens are opened with that show nothing without it, for the test that opens every screen.
#pragma once
#include <functional>
#include <map>
#include <string>

#include "shell/open_args.h"

namespace zaro {

// By screen name. The player is logged in when they are called.
const std::map<std::string, std::function<OpenArgs()>>& openExamples();

}  // namespace zaro
