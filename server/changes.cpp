#include "server/changes.h"

#include "proto/change.h"

namespace zaro::server {

proto::ChangeNotification redPoint(RedPointOf what, bool lit) {
  proto::ChangeNotification record;
  record.set_ident(int(ChangeIdent::RedPoints));
  int bit = int(what) - 1;
  std::string flags(size_t(bit / 8 + 1), char(0));
  flags.back() = char(1 << bit % 8);
  record.set_flags(flags);
  record.add_data(lit);
  return record;
}

proto::ChangeNotification warNews(ChangeIdent war, int bits) {
  proto::ChangeNotification record;
  record.set_ident(int(war));
  record.set_flags(std::string(1, char(bits)));
  return record;
}

}  // namespace zaro::server
