// What developers switch by words typed into the chat (features/chat/chat_commands.cpp). All of it is off in the game.
#pragma once

namespace zaro {

inline bool SIDE_REVERSE = false;   // the two teams of a fight change places
inline bool battleLogFile = false;  // fights are written down in fightResult_<wave>.txt in the client's folder ...
inline bool battleLogShow = false;  // ... or in the log

}  // namespace zaro
