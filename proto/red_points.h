// The red points of the main screen's buttons, as the server numbers them.
#pragma once

namespace zaro {

enum class RedPointOf {
  SignIn = 1,
  ArenaReports = 2,
  ArenaRewards = 3,
  CrossArena = 4,
  Tavern = 5,
  SevenDays = 6,
  Activities = 7,
  GuildApplications = 8,
  GuildCamp = 9,
  RedPackets = 10,
  TopArena = 11,
  // Told by the second guild war's own records.
  GuildWarIsland = 58,
  GuildWarMine = 59,
  // The client's own: a place in the training ground is free.
  Training = 100
};

}  // namespace zaro
