// What developers switch by words typed into the chat (features/chat/chat_commands.cpp). In the game only the record of
// the last fight is kept.
#pragma once

namespace zaro {

inline bool BATTLE_CHEAT = false;   // taps on a battle's counters make the own side strong
inline bool SIDE_REVERSE = false;   // the two teams of a fight change places
inline bool battleLogFile = true;   // the last fight is written down in fightResult_0.txt in the client's folder ...
inline bool battleLogShow = false;  // ... or in the log

}  // namespace zaro
