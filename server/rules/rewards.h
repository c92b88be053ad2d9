// Drops: written out, or as the tables drop_group and drop_base give them under an id.
#pragma once
#include <random>
#include <vector>

#include "proto/drop.pb.h"

namespace zaro {
class SqlManager;
}

namespace zaro::server {

proto::Drop makeDrop(int category, int64_t amount, int refer = 0);

// Rolls each group of the drop: all rewards of a group come together, or none does.
std::vector<proto::Drop> rollDrop(const SqlManager& tables, int64_t drop, std::mt19937& random);

// All that the drop can give, as screens show it.
std::vector<proto::Drop> wholeDrop(const SqlManager& tables, int64_t drop);

// Adds drops to others, the same things together. Heroes stay apart, since each has his own entrance.
void addUp(std::vector<proto::Drop>& sum, const std::vector<proto::Drop>& drops);

// Puts them into a reply.
inline void append(google::protobuf::RepeatedPtrField<proto::Drop>* list, const std::vector<proto::Drop>& drops) {
  list->Add(drops.begin(), drops.end());
}

}  // namespace zaro::server
