// The player's guild (function FRACTION_TYPE), and the window of any guild (screen UI_SOCIATY_MAIN).
#pragma once
#include "proto/guild.pb.h"

namespace zaro {

struct ConsortiaOpen {
  bool isShowHall = false;  // opens the guild's window over its hall
};

// Another guild, to look at. Without this the window shows the player's own.
struct SociatyMainOpen {
  proto::Guild guild{};
  int64_t district = 0;
};

}  // namespace zaro
