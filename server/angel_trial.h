// One player's angel trial: where he stands, what waits there, and what is left of both sides of its fights.
#pragma once
#include <optional>
#include <vector>

#include "proto/angeltrial.pb.h"
#include "proto/fight_kind.h"
#include "proto/server_state.pb.h"
#include "proto/unit_kind.h"
#include "server/game_server.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"

namespace zaro::server {

class AngelTrial {
 public:
  static constexpr int kFightType = FightKind::ANGEL_TRY;

  AngelTrial(GameServer& server, Player& player)
      : state(player.state<proto::AngelTrialState>()), server_(server), player_(player) {}

  proto::AngelTrialState& state;

  void begin();
  Row floor() const { return server_.row("angeltrials_level_info", "level", state.level()); }
  // What waits on his floor. At the first time it is drawn, and he gets what lies there for free.
  const proto::TriggerAngeltrialsEventRes& arrive();
  bool isAt(int event) const;  // a FloorEvent
  // Why a request that belongs to a floor's event is refused when he isn't there.
  int notThere() const { return state.opened() ? status::kNotFound : status::kTrialReset; }
  void climb() { state.set_level(state.level() + 1); }

  // Who asks again, because the answer was lost, has left already, and hears where he stands.
  template <class Reply>
  int leave(int event, Reply& reply) {
    if (!state.opened()) return status::kTrialReset;
    if (isAt(event)) climb();
    reply.set_newlevel(state.level());
    return 0;
  }

  // Where he stands after a fight.
  template <class Reply>
  void tell(Reply& reply) const {
    reply.set_newlevel(state.level());
    reply.set_stars(state.stars());
    reply.set_points(state.points());
    *reply.mutable_units() = state.units();
  }

  // --- what is carried from floor to floor
  using Units = google::protobuf::RepeatedPtrField<proto::TrialUnit>;
  static proto::TrialUnit* find(Units& units, UnitKind kind, int refer);
  proto::TrialUnit* carried(UnitKind kind, int refer) { return find(*state.mutable_units(), kind, refer); }
  proto::TrialUnit* enlist(int hero);     // begins the record of one who hasn't fought yet
  std::vector<double> blessings() const;  // what those of the whole team add, by effect

  // --- fights
  proto::TrialEnemy* enemy(int difficulty);
  // The fight as it really went: gives its stars, 0 when it was lost, and keeps what is left of both sides.
  std::optional<int> fight(const google::protobuf::RepeatedField<uint32_t>& ops);
  proto::Drop reward(int difficulty, int stars);  // counts points and stars; the coins that come with them

  Drops treasure() const;  // lies on a treasure floor for free

 private:
  void findEnemies(proto::TriggerAngeltrialsEventRes& event);
  void findOffers(proto::TrialShop& shop);

  GameServer& server_;
  Player& player_;
};

}  // namespace zaro::server
