/*
 * Builds the change records that light or put out red points, and has a feature's points told both
 * with each record and on request.
 */
#include "server/changes.h"

#include "proto/change.h"
#include "proto/city.pb.h"
#include "server/game_server.h"

namespace zaro::server {

proto::ChangeNotification redPoint(RedPointOf what, bool lit) {
  proto::ChangeNotification record;
  record.set_ident(int(ChangeIdent::RedPoints));
  // Points count from 1, bits from 0: point 10 is bit 9, so flags get two bytes, 0 and 2.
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

void onRedPoints(GameServer& server, const std::function<void(Session&)>& tell) {
  server.onRecordTold(tell);
  server.hear<proto::RedPointsReq>([tell](Session& session, const proto::RedPointsReq&) { tell(session); });
}

}  // namespace zaro::server
