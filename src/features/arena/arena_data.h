// What the client knows of the player's arena, from the first look at it to the logout.
#pragma once
#include <optional>
#include <vector>

#include "model/attack_limits.h"
#include "model/fight_end.h"
#include "model/line_up.h"
#include "proto/arena.pb.h"
#include "proto/change.h"
#include "qx/event_target.h"
#include "shell/open_args.h"

namespace zaro {

// Other opponents have come, since the one chosen had moved.
inline constexpr Event<> ARENA_ENEMIES_CHANGED{"ARENA_ENEMIES_CHANGED"};

class ArenaData : public EventTarget {
 public:
  ArenaData();

  int64_t rank = 0, score = 0;
  AttackLimits limits{.arena = "ARENA"};
  LineUp defence;  // as the server has it
  std::vector<proto::ArenaEnemy> enemy;
  // The last attack, until the player is back and sees what came of it.
  std::optional<proto::ArenaFightRes> battleOver;

  void updateData(const proto::ArenaJoinRes& reply);
  void onAttack(const proto::ArenaFightRes& reply);
  template <class List>
  void updateEnemy(const List& list) {
    enemy.assign(list.begin(), list.end());
  }

  // What scores bring, each once a day.
  struct ScorePrize {
    int64_t score;
    int dropId;
    bool taken;
  };
  std::vector<ScorePrize> scorePrizes() const;
  void takePrize(size_t index) { taken_ |= 1 << index; }
  bool checkIsCouldReward() const;
  void tellRedPoint() const;  // to the main screen

 private:
  void onRankPush(const proto::ChangeNotification& record);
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
