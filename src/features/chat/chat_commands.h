// What developers type into the chat in place of words.
#pragma once
#include <string>

namespace zaro {

// False for everything else, and always outside development builds.
bool runChatCommand(const std::string& words);

}  // namespace zaro
