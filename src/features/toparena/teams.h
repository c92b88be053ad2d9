// The three teams with which a player fights in the top arena.
#pragma once
#include <array>
#include <functional>

#include "model/line_up.h"
#include "proto/toparena.pb.h"

namespace zaro {

inline constexpr int kTopTeams = 3;
using ThreeLines = std::array<LineUp, kTopTeams>;                          // by entries
using TopTeams = google::protobuf::RepeatedPtrField<proto::TopArenaTeam>;  // as they are shown

ThreeLines linesOf(const TopTeams& teams);
bool sameLines(const ThreeLines& a, const ThreeLines& b);
// From the player's own heroes and angels; whom the player hasn't got any more leaves an empty place.
TopTeams ownTeams(const ThreeLines& lines);
void fillLines(const ThreeLines& lines, google::protobuf::RepeatedPtrField<proto::TopArenaLine>& out);
// One side of a fight that is over, and who of it fell.
struct FoughtTeam {
  proto::TopArenaTeam team;
  std::array<bool, 6> fallen{};
};
std::array<FoughtTeam, kTopTeams> foughtTeams(const google::protobuf::RepeatedPtrField<proto::TopArenaSlot>& slots);

// The teams that the player attacked with last, kept on the device.
void saveAttackTeams(const TopTeams& teams);
std::optional<ThreeLines> readAttackTeams();

// An enemy's teams that can't be seen before the fight, by the enemy's rank: numbers from 1.
std::vector<int> getHideNum(int64_t rank);

// What the three-team line-up screen opens with.
struct TopArenaLineOpen {
  ThreeLines lines{};
  bool defence = false;  // saved on the server; otherwise only handed back
  int team_index = 1;    // on screen first
  std::function<void(const ThreeLines& lines)> changed{};
};

}  // namespace zaro
