// Red points: what the client's main screen is told of news that its player can't know.
#pragma once
#include "proto/common.pb.h"

namespace zaro::server {

// Lights a red point of the client's main screen, or puts it out.
enum class RedPointOf {
  SignIn = 1,
  ArenaReports = 2,
  ArenaRewards = 3,
  CrossArena = 4,
  Tavern = 5,
  SevenDays = 6,
  Activities = 7,
  GuildApplications = 8,
  RedPackets = 10,
  TopArena = 11
};
proto::ChangeNotification redPoint(RedPointOf what, bool lit);

}  // namespace zaro::server
