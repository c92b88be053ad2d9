// The arenas that have a ranking are one, with one team against another's or with three. What differs stands in a
// struct of each (server/answers/arena.cpp, toparena.cpp): its messages and records, how many teams fight, and what an
// attack brings there.
#pragma once
#include "proto/arena_state.pb.h"
#include "server/fights.h"
#include "server/ladder.h"
#include "server/teams.h"
#include "server/world.h"

namespace zaro::server {

using Teams = google::protobuf::RepeatedPtrField<proto::Team>;

// One attack with its outcome. It refers to both players and mustn't outlive them. fight() fills
// the list of fights, and clashWith() sets `moved` after a victory, so it stays 0 after a defeat.
struct Clash {
  struct Fight {
    int64_t record = 0;  // to watch it
    bool won = false;    // by the attacker
    proto::Team attackers, defenders;
    Fallen fallen;
  };
  Player &attacker, &defender;
  std::vector<Fight> fights{};
  int64_t when = 0;
  int moved = 0;  // places that the attacker has won
  bool won() const;
};
// The first team against the first one and so on. Who wins more of these fights has won.
void fight(GameServer& server, Clash& clash, int fightType, const Teams& attackers, const Teams& defenders);

// All the player's own, and nobody in two of them.
bool areOwnTeams(Player& player, const Teams& teams, int count);

// The course of an arena, for which Kind brings the messages, records, number of teams and
// payments as static members. It is made anew for each message and holds references into the
// player's state and the world's order, so what it changes there is saved with those records.
template <class Kind>
class RankArena {
 public:
  // The parameter server, not server_: members are made in the order of their declaration, and
  // server_ comes after ladder.
  RankArena(GameServer& server, Player& player)
      : state(player.state<typename Kind::State>()),
        ladder(server, *server.players().world().state<typename Kind::Order>().mutable_players(), power),
        server_(server),
        player_(player) {}

  typename Kind::State& state;
  Ladder ladder;

  // 0 for who can't fight there.
  static int64_t power(Player& player) {
    int64_t sum = 0;
    for (auto& team : Kind::defences(player)) sum += teamPower(player, team);
    return sum;
  }

  // The first visit finds a place in the order, opponents, and what neighbours did meanwhile.
  int enter() {
    if (!power(player_)) return status::kTeamsMissing;
    // The order matters: rank() needs the enrolment, and the first rank becomes the best one, so
    // that attack() pays just for places climbed from there. Later calls skip what is filled
    // already.
    ladder.enrol(player_.id());
    if (!state.best_rank()) state.set_best_rank(rank());
    if (state.enemies().empty()) draw();
    if (state.reports().empty()) rememberVisits();
    return 0;
  }
  int rank() const { return ladder.rankOf(player_.id()); }
  void draw() { ladder.draw(player_.id(), *state.mutable_enemies(), server_.random()); }

  typename Kind::Enemy describe(int64_t id, bool withTeams) {
    typename Kind::Enemy enemy;
    Player& other = *server_.players().find(id);
    auto& info = other.info();
    enemy.set_player_id(id);
    enemy.set_player_type(proto::PLAYER_WITH_PROFILE);
    enemy.set_nickname(info.nickname());
    enemy.set_level(info.level());
    enemy.set_avatar(info.avatar());
    enemy.set_avatar_type(info.avatar_type());
    enemy.set_rank(ladder.rankOf(id));
    // The mean of the teams: 9000 over three gives 3000.
    enemy.set_ability(int(power(other) / Kind::kTeams));
    if (withTeams) Kind::addTeams(other, enemy);
    return enemy;
  }
  template <class Reply>
  void tellEnemies(Reply& reply) {
    for (int64_t id : state.enemies()) *reply.add_enemy() = describe(id, true);
  }

  int attack(const typename Kind::FightReq& request, typename Kind::FightRes& reply) {
    // The refusals come before anything is fought or counted, so a refused attack costs no
    // attempt.
    if (int refused = enter()) return refused;
    Player* enemy = server_.players().find(request.player_id());
    Teams teams = Kind::teamsOf(request);
    if (!enemy || enemy == &player_) return status::kNotFound;
    if (!areOwnTeams(player_, teams, Kind::kTeams)) return status::kInvalidTeam;
    if (attacksLeft(server_, Kind::kName, state, Kind::bonusAttacks(server_, player_)) <= 0)
      return status::kNoTimesLeft;
    if (state.cd_time() > server_.now()) return status::kCoolingDown;
    // The list that the client shows may be old. When isThere() says no, the player gets new
    // opponents and status 0, without a fight or a counted attempt.
    if (!ladder.isThere(state.enemies(), enemy->id(), request.rank())) {
      draw();
      Kind::tellMoved(reply);
    } else {
      Clash clash{.attacker = player_, .defender = *enemy, .when = server_.now()};
      clashWith(clash, teams);
      countAttack(server_, state);
      player_.did(Deed::Arena);
      // A smaller rank is better: from a best of 120 to 90 makes 30. With a prize of 2|50 that
      // would be 60, cut to 50.
      if (int risen = state.best_rank() - rank(); risen > 0) {
        state.set_best_rank(rank());
        reply.set_max_up_rank(risen);
        auto prize = split(server_.text(format("%s_BEST_RANK_PRIZE", Kind::kName)), "|");  // for each rank | at most
        Kind::payForBest(player_, int(std::min(toInt(prize[0]) * risen, toInt(prize[1]))), reply);
      }
      if (clash.won()) draw();
      Kind::pay(server_, clash, reply);
    }
    reply.set_rank(rank());
    tellEnemies(reply);
    return 0;
  }

 private:
  void clashWith(Clash& clash, const Teams& teams) {
    // Both are called while the old places still stand, before climb() changes the order.
    for (Player* player : {&clash.attacker, &clash.defender}) Kind::beforeMove(server_, *player);
    server::fight(server_, clash, Kind::kFightType, teams, Kind::defences(clash.defender));
    if (clash.won()) clash.moved = ladder.climb(clash.attacker.id(), clash.defender.id());
    // After climb(), because the report holds the number of places. Both sides get the same
    // number, and is_attacker tells them apart.
    remember(clash, clash.attacker, clash.defender);
    remember(clash, clash.defender, clash.attacker);
  }

  static void remember(const Clash& clash, Player& player, Player& enemy) {
    typename Kind::Report report;
    bool attacker = &player == &clash.attacker;
    report.set_enemy_nickname(enemy.info().nickname());
    report.set_enemy_avatar(enemy.info().avatar());
    report.set_enemy_avatar_type(enemy.info().avatar_type());
    report.set_fight_time(clash.when);
    report.set_is_attacker(attacker);
    report.set_change_rank(clash.moved);
    auto& state = player.state<typename Kind::State>();
    Kind::remember(clash, attacker, report, state);
    addReport(*state.mutable_reports(), report);
  }

  void rememberVisits() {
    // From the oldest to the latest, 5000 apart, so the reports are added in the order of their
    // times. rank() is asked in each round, because a lost clash may have moved the player.
    for (int i = Kind::kVisits; i >= 1; --i) {
      // Odd rounds take a rank behind the player's, even ones a rank ahead if there is one: at
      // rank 10, round 3 takes 13 and round 2 takes 8; at rank 2, round 2 takes 4.
      int own = rank(), last = ladder.order().size(), other = i % 2 || own <= i ? own + i : own - i;
      // Past the end it turns to the other side; a result below 1 is skipped further down.
      if (other > last) other = own - i;
      // Made-up attacks come only from players whom nobody plays.
      auto isPlayed = [&](int rank) { return !isMadeUp(*server_.players().find(ladder.order()[rank - 1])); };
      // Walks away from the player's own rank and so never meets the player. The bounds are tested
      // before isPlayed(), which uses the rank as an index. A walk that leaves the order brings no
      // visit.
      for (int step = other > own ? 1 : -1; other >= 1 && other <= last && isPlayed(other);) other += step;
      if (other < 1 || other > last) continue;
      Player& neighbour = *server_.players().find(ladder.order()[other - 1]);
      Clash clash{.attacker = neighbour, .defender = player_, .when = server_.now() - i * 5000};
      clashWith(clash, Kind::defences(neighbour));
    }
  }

  GameServer& server_;
  Player& player_;
};

// What is asked alike in both.
template <class Kind>
void answerRankArena(GameServer& server) {
  using Arena = RankArena<Kind>;
  server.once<typename Kind::FightReq, typename Kind::FightRes>(
      [&](Session& session, const typename Kind::FightReq& request, typename Kind::FightRes& reply) {
        return Arena(server, *session.player).attack(request, reply);
      });
  server.on<typename Kind::EnemiesReq, typename Kind::EnemiesRes>(
      [&](Session& session, const typename Kind::EnemiesReq&, typename Kind::EnemiesRes& reply) {
        Arena arena(server, *session.player);
        if (int refused = arena.enter()) return refused;
        // Paid before draw(), so a refusal here leaves the opponents as they are.
        if (int refused = payForOthers(server, *session.player, Kind::kName, arena.state)) return refused;
        arena.draw();
        arena.tellEnemies(reply);
        return 0;
      });
  server.on<typename Kind::RankReq, typename Kind::RankRes>(
      [&](Session& session, const typename Kind::RankReq&, typename Kind::RankRes& reply) {
        constexpr int kShown = 50;
        Arena arena(server, *session.player);
        // Without enter(), so that who has no team sees the list too. Position i in the order is
        // rank i + 1.
        for (int i = 0; i < std::min(kShown, arena.ladder.order().size()); ++i)
          *reply.add_players() = arena.describe(arena.ladder.order()[i], false);
        return 0;
      });
  server.on<typename Kind::BuyReq, typename Kind::BuyRes>(
      [&](Session& session, const typename Kind::BuyReq&, typename Kind::BuyRes&) {
        return buyAttacks(server, *session.player, Kind::kName, session.player->state<typename Kind::State>());
      });
  server.on<typename Kind::ClearReq, typename Kind::ClearRes>(
      [&](Session& session, const typename Kind::ClearReq&, typename Kind::ClearRes&) {
        return clearCooldown(server, *session.player, Kind::kName, session.player->state<typename Kind::State>());
      });
}

}  // namespace zaro::server
