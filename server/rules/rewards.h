// Drops: what the tables drop_group and drop_base give under an id.
#pragma once
#include <random>
#include <vector>

#include "proto/common.pb.h"

namespace zaro {
class SqlManager;
}

namespace zaro::server {

// Rolls each group of the drop: all rewards of a group come together, or none does.
std::vector<proto::Drop> rollDrop(const SqlManager& tables, int64_t drop, std::mt19937& random);

// All that the drop can give, as screens show it.
std::vector<proto::Drop> wholeDrop(const SqlManager& tables, int64_t drop);

}  // namespace zaro::server
