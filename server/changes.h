// What the client must hear after an answer has changed a player: change records for exactly the fields that differ,
// new heroes and the rise to a new level.
#pragma once
#include <memory>
#include <vector>

#include "proto/login.pb.h"

namespace zaro::server {

std::vector<std::unique_ptr<google::protobuf::Message>> changesBetween(const proto::PlayerRes& known,
                                                                       const proto::PlayerRes& now);

// Lights a red point of the client's main screen, or puts it out.
enum class RedPointOf {
  SignIn = 1,
  ArenaReports = 2,
  ArenaRewards = 3,
  CrossArena = 4,
  SevenDays = 6,
  Activities = 7,
  GuildApplications = 8,
  RedPackets = 10,
  TopArena = 11
};
proto::ChangeNotification redPoint(RedPointOf what, bool lit);

}  // namespace zaro::server
