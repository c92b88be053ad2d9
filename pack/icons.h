// The icons that the tables name: which symbol, colour and look each has, as rows for `each icons` in data/art.
#pragma once
#include "pack/tables.h"
#include "pack/world.h"

namespace zaro::pack {

Csv iconRows(const World& world);

}  // namespace zaro::pack
