// Makes what moves: figures and effects, with their sheets.
#pragma once
#include <string>

#include "pack/output.h"

namespace zaro::pack {

void packFigures(const std::string& data, Output& output);

}  // namespace zaro::pack
