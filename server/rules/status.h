// Why the server refuses a request. The client shows the text of the table language.
#pragma once
#include "proto/refusals.h"

namespace zaro::server::status {

using namespace refusal;

inline constexpr int kNoGold = 1001;
inline constexpr int kNoDiamonds = 1002;
inline constexpr int kNoEnergy = 1003;
inline constexpr int kNoItems = 1004;
inline constexpr int kNoCurrency = 1005;
inline constexpr int kLevelTooLow = 1006;
inline constexpr int kVipTooLow = 1007;
inline constexpr int kNotFound = 1008;  // what the request names doesn't exist or isn't the player's
inline constexpr int kAtTop = 1009;
inline constexpr int kNoTimesLeft = 1010;
inline constexpr int kCoolingDown = 1011;
inline constexpr int kAlreadyDone = 1012;
inline constexpr int kNotReached = 1013;
inline constexpr int kStackFull = 1015;
inline constexpr int kNameTaken = 1016;
inline constexpr int kBadText = 1017;
inline constexpr int kNoGuild = 1018;
inline constexpr int kInGuild = 1019;
inline constexpr int kNoRight = 1020;
inline constexpr int kFull = 1021;
inline constexpr int kInvalidTeam = 1022;
inline constexpr int kFightRefused = 1023;  // the server's own run of the fight ends differently
inline constexpr int kSoldOut = 1024;
inline constexpr int kChanged = 1025;  // what the player saw is no longer so
inline constexpr int kBadRequest = 1026;
inline constexpr int kTeamsMissing = 1027;  // not enough heroes and angels for the teams that an arena wants
inline constexpr int kPacketEmpty = 1028;
inline constexpr int kSeasonOver = 1029;
inline constexpr int kBadGiftCode = 1030;
inline constexpr int kFightForgotten = 1032;  // too many others came since, or other rules

}  // namespace zaro::server::status
