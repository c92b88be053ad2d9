// What the client knows of the player's arena, from the first look at it to the logout.
#pragma once
#include <optional>
#include <vector>

#include "model/attack_limits.h"
#include "model/fight_end.h"
#include "model/line_up.h"
#include "model/told.h"
#include "proto/arena.pb.h"
#include "proto/change.h"
#include "qx/event_target.h"
#include "shell/open_args.h"

namespace zaro {

inline constexpr Event<> ARENA_TOLD{"ARENA_TOLD"};

class ArenaData : public EventTarget {
 public:
  ArenaData();

  Told<proto::ArenaJoinReq, proto::ArenaJoinRes> state{ARENA_TOLD};
  // As the player sees it: after an attack still what was before, until he has seen how it ended.
  int64_t rank = 0, score = 0;
  AttackLimits limits{.arena = "ARENA"};
  LineUp defence;  // as the server has it
  std::vector<proto::ArenaEnemy> enemy;
  // The last attack, until the player is back and sees what came of it.
  std::optional<proto::ArenaFightRes> battleOver;

  void show();

  // What scores bring, each once a day.
  struct ScorePrize {
    int64_t score;
    int dropId;
    bool taken;
  };
  std::vector<ScorePrize> scorePrizes() const;
  bool checkIsCouldReward() const;
  void tellRedPoint() const;  // to the main screen

 private:
  void onRankPush(const proto::ChangeNotification&) { state.ask(); }
  int taken_ = 0;  // a bit for each prize
};

extern ArenaData* g_arenaData;  // from login to logout

// Asks the server and opens the arena. After a fight it opens as it was left, and then shows what has changed.
struct ArenaOpen {
  std::optional<FightEnd> fightBackData{};
  bool showRank = false;  // with the ranking, where the player came from
};
void openArena(const ArenaOpen& open = {});

}  // namespace zaro
