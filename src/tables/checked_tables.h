// The tables that decide battles. Client and server compare them by digest at the login, since both play each battle.
#pragma once
#include <string>

#include "tables/sql_manager.h"

namespace zaro {

inline constexpr const char* kCheckedTables[] = {"npc_info", "buff_info", "spell_info", "spell_initiative_effect"};

std::string tableDigest(const SqlManager& tables, const std::string& table);
std::string tableDigests(const SqlManager& tables);  // of all, joined by "|"
void outMD5(const SqlManager& tables);               // each into the log

}  // namespace zaro
