// Makes what moves: figures and effects, with their sheets.
#pragma once
#include <string>

namespace zaro::pack {

void packFigures(const std::string& data, const std::string& res);

}  // namespace zaro::pack
