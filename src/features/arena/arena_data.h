// What the client knows of the player's arena.
#pragma once
#include <optional>
#include <vector>

#include "battle/scene/fight_extras.h"
#include "model/attack_limits.h"
#include "model/fight_end.h"
#include "model/line_up.h"
#include "model/told.h"
#include "proto/arena.pb.h"
#include "proto/change.h"

namespace zaro {

inline constexpr Event<> ARENA_TOLD{"ARENA_TOLD"};

struct ArenaData : Told<proto::ArenaJoinReq, proto::ArenaJoinRes> {
  ArenaData();

 private:
  void onRankPush(const proto::ChangeNotification&) { ask({}, true); }  // somebody has attacked the player
};
extern ArenaData* g_arenaData;  // from login to logout

AttackLimits limitsOf(const proto::ArenaJoinRes& arena);
LineUp defenceOf(const proto::ArenaJoinRes& arena);

// What scores bring, each once a day.
struct ScorePrize {
  int64_t score;
  int dropId;
  bool taken;
};
std::vector<ScorePrize> scorePrizes(const proto::ArenaJoinRes& arena);
bool checkIsCouldReward(const proto::ArenaJoinRes& arena);

// An attack on its way through the battle: the player comes back to the arena as he left it, and sees what changes.
struct ArenaAttack : ArenaFight {
  proto::ArenaJoinRes before;
};
// An attack whose battle can't be shown, as its record didn't come: the arena tells only how it ended.
inline constexpr Event<proto::ArenaFightRes> ARENA_FOUGHT{"ARENA_FOUGHT"};

struct ArenaOpen {
  std::optional<FightEnd> fightBackData{};
  bool showRank = false;  // with the ranking, where the player came from
};
// Asks the server and opens the arena.
void openArena(const ArenaOpen& open = {});

}  // namespace zaro
