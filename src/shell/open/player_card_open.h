// Another player's card: who it is, the defence line-up, and a friendly fight against it.
//
//   g_systemEventManager->openUI(UI_CHALLENGE_ROLEDETAILINFO,
//                                PlayerCardOpen{.player_id = row.player_id(), ..., .back = [] { openRanking(); }});
#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "proto/arena.pb.h"

namespace zaro {

inline constexpr int GROUP_SETTING_TYPE = 10280;
inline constexpr int GIFT_EXCHANGE = 10400;

inline constexpr char UI_CHALLENGE_ROLEDETAILINFO[] = "challenge.ChallengeRoleDetailInfo";
inline constexpr char UI_CHALLENGE_BATTLELINE[] = "challenge.ChallengeBattleLine";
inline constexpr char UI_GROUP_INFO[] = "MyGroupInfoUI";

struct PlayerCardOpen {
  int64_t player_id = 0;
  int player_type = proto::PLAYER_WITH_PROFILE;  // as the list's answer says
  int64_t district = 0;                          // another server's; 0: the own one
  std::string nickname{};
  int64_t avatar = 0, avatar_type = 0;
  int level = 0;
  int rank = 0;
  // Opens the list again that the player came from: after a fight, when the city is there already.
  std::function<void()> back{};
};

}  // namespace zaro
