// The player's guild (function FRACTION_TYPE), and the window of any guild (screen UI_SOCIATY_MAIN).
#pragma once
#include "proto/guild.pb.h"

namespace zaro {

struct ConsortiaOpen {
  proto::Guild guild{};  // as the server has just told it; empty: it is asked
  proto::GuildMember member{};
  bool isShowHall = false;  // opens the guild's window over its hall
};

// A banquet at one of the hall's three tables (screen UI_SOCIATY_PARTYSTART).
struct PartyDetail {
  int index = 0;
  proto::BanquetRes detail{};
};

// Another guild, to look at. Without this the window shows the player's own.
struct SociatyMainOpen {
  proto::Guild guild{};
  int64_t district = 0;
};

}  // namespace zaro
