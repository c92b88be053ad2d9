// The arena. All players of the world stand in one order; who beats somebody above takes that place.
#include "proto/arena.pb.h"
#include "proto/change.h"
#include "server/changes.h"
#include "server/fights.h"
#include "server/ladder.h"
#include "server/letters.h"
#include "server/rules/rewards.h"
#include "server/teams.h"
#include "tables/nobility.h"

namespace zaro::server {

using namespace proto;

namespace {

constexpr int kArenaFight = 5, kShown = 50, kPlayer = 1;
constexpr char kArena[] = "ARENA";
constexpr int kWinScore = 50, kLossScore = 20, kDiamondsARank = 2, kMostDiamonds = 500;

int64_t power(Player& player) { return teamPower(player, defence(player)); }

class Arena {
 public:
  Arena(GameServer& server, Player& player)
      : state(player.state<ArenaState>()),
        ladder(server, *server.players().world().state<ArenaOrder>().mutable_players(), power),
        server_(server),
        player_(player) {
    if (!state.best_rank()) state.set_best_rank(rank());
    if (state.reports().empty()) rememberFights();
    if (state.enemies().empty()) draw();
  }

  ArenaState& state;
  Ladder ladder;

  int rank() { return ladder.rankOf(player_.id()); }
  void draw() { ladder.draw(player_.id(), *state.mutable_enemies()); }

  ArenaEnemy describe(int64_t id, bool lineUp) {
    ArenaEnemy enemy;
    Player& other = *server_.players().find(id);
    auto& info = other.info();
    const Team& team = defence(other);
    enemy.set_player_id(id);
    enemy.set_player_type(kPlayer);
    enemy.set_nickname(info.nickname());
    enemy.set_ability(teamPower(other, team));
    enemy.set_level(info.level());
    enemy.set_rank(ladder.rankOf(id));
    enemy.set_avatar(info.avatar());
    enemy.set_avatar_type(info.avatar_type());
    enemy.set_win_count(other.state<ArenaState>().wins());
    if (lineUp) describeTeam(other, team, *enemy.mutable_heroes(), *enemy.mutable_angel());
    return enemy;
  }

  template <class Reply>
  void tellEnemies(Reply& reply) {
    for (int64_t id : state.enemies()) *reply.add_enemy() = describe(id, true);
  }

  // Fights and remembers it on both sides.
  FightRecordRes fight(Player& attacker, const Team& team, Player& defender, int64_t when) {
    FightRecordRes record;
    record.set_fight_type(kArenaFight);
    duel(server_, record, fightTeam(server_, attacker, team), {fightTeam(server_, defender, defence(defender))});
    record.set_reporter_id(server_.players().keepFight(record));
    bool won = record.fight_result() == 1;
    int moved = won ? ladder.climb(attacker.id(), defender.id()) : 0;
    remember(attacker, defender, record, when, true, won, moved);
    remember(defender, attacker, record, when, false, !won, moved);
    return record;
  }

 private:
  // Neighbours who came by while the player was away.
  void rememberFights() {
    for (int i = 4; i >= 1; --i) {
      int own = rank(), other = i % 2 || own <= i ? own + i : own - i;
      if (other > ladder.order().size()) continue;
      Player& neighbour = *server_.players().find(ladder.order()[other - 1]);
      fight(neighbour, defence(neighbour), player_, server_.now() - i * 5000);
    }
  }

  static void remember(Player& player, Player& enemy, const FightRecordRes& fight, int64_t when, bool attacker,
                       bool won, int moved) {
    auto& state = player.state<ArenaState>();
    if (won) state.set_wins(state.wins() + 1);
    ArenaReport report;
    report.set_fight_id(fight.reporter_id());
    report.set_reporter_id(fight.reporter_id());
    report.set_enemy_nickname(enemy.info().nickname());
    report.set_enemy_level(enemy.info().level());
    report.set_enemy_avatar(enemy.info().avatar());
    report.set_enemy_avatar_type(enemy.info().avatar_type());
    report.set_fight_time(when);
    report.set_is_attacker(attacker);
    report.set_is_win(won);
    report.set_change_rank(moved);
    addReport(*state.mutable_reports(), report);
    if (!attacker) state.set_unread(true);
  }

  GameServer& server_;
  Player& player_;
};

// Nobles may attack more often.
int64_t bonusAttacks(GameServer& server, Player& player) {
  auto& info = player.info();
  return noblePrivilege(server.table("nobility_level_info"), kNobleArenaAttacks, info.nobility_level(), info.vip())
      .times;
}

}  // namespace

static bool hasPrize(GameServer& server, const ArenaState& state) {
  auto prizes = split(server.text("ARENA_SCORE_PRIZE"), ",");
  for (size_t i = 0; i < prizes.size(); ++i)
    if (toInt(split(prizes[i], "|")[0]) <= state.score() && !(state.prize_score() >> i & 1)) return true;
  return false;
}

static void tellNews(GameServer& server, Session& session) {
  const ArenaState& state = session.player->state<ArenaState>();
  session.push(redPoint(RedPointOf::ArenaReports, state.unread()));
  session.push(redPoint(RedPointOf::ArenaRewards, hasPrize(server, state)));
}

// By letter, for the better of the player's ranks in arena and top arena.
static void payForRank(GameServer& server, Player& player) {
  if (!player.state<ArenaState>().best_rank()) return;  // never been there
  int64_t rank = Arena(server, player).rank();
  auto& top = server.players().world().state<TopArenaOrder>().players();
  if (auto at = std::find(top.begin(), top.end(), player.id()); at != top.end())
    rank = std::min<int64_t>(rank, at - top.begin() + 1);
  Row prize = bandOf(server.table("arena_daily_rank_prize_info"), rank);
  if (prize) sendLetter(server, player, Letter::ArenaRank, wholeDrop(server.tables(), prize.integer("drops")));
}

void answerArena(GameServer& server) {
  server.onGameStarted([&](Session& session) { tellNews(server, session); });
  server.on<ArenaJoinReq, ArenaJoinRes>([&](Session& session, const ArenaJoinReq&, ArenaJoinRes& reply) {
    Arena arena(server, *session.player);
    reply.set_rank(arena.rank());
    reply.set_score(arena.state.score());
    reply.set_daily_count(arena.state.daily_count());
    reply.set_paid_count(arena.state.paid_count());
    reply.set_cd_time(arena.state.cd_time());
    reply.set_refresh_count(arena.state.refresh_count());
    reply.set_prize_score(arena.state.prize_score());
    const Team& team = defence(*session.player);
    *reply.mutable_heroes() = team.heroes();
    reply.set_angel(team.angel());
    arena.tellEnemies(reply);
    tellNews(server, session);
    return 0;
  });

  server.on<ArenaGetEnemyReq, ArenaGetEnemyRes>(
      [&](Session& session, const ArenaGetEnemyReq&, ArenaGetEnemyRes& reply) {
        Arena arena(server, *session.player);
        if (int refused = payForOthers(server, *session.player, kArena, arena.state)) return refused;
        arena.draw();
        arena.tellEnemies(reply);
        return 0;
      });

  server.on<ArenaRankReq, ArenaRankRes>([&](Session& session, const ArenaRankReq&, ArenaRankRes& reply) {
    Arena arena(server, *session.player);
    for (int i = 0; i < std::min(kShown, int(arena.ladder.order().size())); ++i)
      *reply.add_players() = arena.describe(arena.ladder.order()[i], false);
    return 0;
  });

  server.on<ArenaQueryPlayerReq, ArenaQueryPlayerRes>(
      [&](Session&, const ArenaQueryPlayerReq& request, ArenaQueryPlayerRes& reply) {
        Player* player = request.player_id() > 0 ? server.players().find(request.player_id()) : nullptr;
        if (!player) return status::kNotFound;
        describeTeam(*player, defence(*player), *reply.mutable_heroes(), *reply.mutable_angel());
        return 0;
      });

  server.on<ArenaAdjustRoleReq, ArenaAdjustRoleRes>(
      [](Session& session, const ArenaAdjustRoleReq& request, ArenaAdjustRoleRes&) {
        Team team;
        *team.mutable_heroes() = request.heroes();
        team.set_angel(request.angel());
        if (!isOwnTeam(*session.player, team)) return status::kInvalidTeam;
        session.player->state<Team>() = team;
        return 0;
      });

  server.on<ArenaFightReq, ArenaFightRes>([&](Session& session, const ArenaFightReq& request, ArenaFightRes& reply) {
    Player& player = *session.player;
    Arena arena(server, player);
    ArenaState& state = arena.state;
    Player* enemy = request.player_id() > 0 ? server.players().find(request.player_id()) : nullptr;
    Team team;
    *team.mutable_heroes() = request.heroes();
    team.set_angel(request.angel());
    if (!enemy || enemy == &player) return status::kNotFound;
    if (!isOwnTeam(player, team)) return status::kInvalidTeam;
    if (attacksLeft(server, kArena, state, bonusAttacks(server, player)) <= 0) return status::kNoTimesLeft;
    if (state.cd_time() > server.now()) return status::kCoolingDown;
    if (!arena.ladder.isThere(state.enemies(), enemy->id(), request.rank())) {
      arena.draw();
      reply.set_fight_result(2);
      reply.set_rank(arena.rank());
      arena.tellEnemies(reply);
      return 0;
    }

    FightRecordRes fight = arena.fight(player, team, *enemy, server.now());
    bool won = fight.fight_result() == 1;
    countAttack(server, state);
    state.set_score(state.score() + (won ? kWinScore : kLossScore));
    player.did(Deed::Arena);
    int rank = arena.rank(), risen = state.best_rank() - rank;
    if (risen > 0) {
      state.set_best_rank(rank);
      reply.set_max_up_rank(risen);
      reply.set_diamond(std::min(kMostDiamonds, risen * kDiamondsARank));
      player.give(COST_CASH_TYPE, reply.diamond());
    }
    for (int entry : team.heroes())
      if (ServerHero* hero = entry ? player.hero(entry) : nullptr) {
        player.growHero(*hero, server.variable("ARENA_UINT_XP") * player.info().level());
        *reply.add_heroes() = progressOf(*hero);
      }
    if (ServerAngel* angel = player.angel(team.angel())) {
      player.growAngel(*angel, server.variable("ARENA_ANGEL_XP") * player.info().level());
      *reply.mutable_angel() = progressOf(*angel);
    }
    *reply.mutable_owner() = progressOf(player.info());
    arena.draw();
    reply.set_fight_result(won);
    reply.set_score(state.score());
    reply.set_rank(rank);
    reply.set_fight_script(fight.reporter_id());
    arena.tellEnemies(reply);
    // A defender who is in the game hears of a new rank.
    if (Session* other = server.sessionOf(enemy->id())) {
      constexpr std::string_view fields[] = {"rank"};
      other->push(
          encodeChange(ChangeIdent::ArenaRank, 0, fields, {{{"rank", double(arena.ladder.rankOf(enemy->id()))}}}));
    }
    return 0;
  });

  server.on<ArenaReportsReq, ArenaReportsRes>([&](Session& session, const ArenaReportsReq&, ArenaReportsRes& reply) {
    ArenaState& state = Arena(server, *session.player).state;
    state.set_unread(false);
    *reply.mutable_fight_record() = state.reports();
    return 0;
  });

  server.on<ArenaBuyAttacksReq, ArenaBuyAttacksRes>(
      [&](Session& session, const ArenaBuyAttacksReq&, ArenaBuyAttacksRes&) {
        return buyAttacks(server, *session.player, kArena, session.player->state<ArenaState>());
      });
  server.on<ArenaClearCooldownReq, ArenaClearCooldownRes>(
      [&](Session& session, const ArenaClearCooldownReq&, ArenaClearCooldownRes&) {
        return clearCooldown(server, *session.player, kArena, session.player->state<ArenaState>());
      });

  server.on<ArenaScorePrizeReq, ArenaScorePrizeRes>(
      [&](Session& session, const ArenaScorePrizeReq& request, ArenaScorePrizeRes&) {
        ArenaState& state = session.player->state<ArenaState>();
        auto prizes = split(server.text("ARENA_SCORE_PRIZE"), ",");
        for (size_t i = 0; i < prizes.size(); ++i) {
          auto parts = split(prizes[i], "|");
          if (parts.size() < 2 || toInt(parts[0]) != request.score()) continue;
          if (state.score() < request.score()) return status::kNotReached;
          if (state.prize_score() >> i & 1) return status::kAlreadyDone;
          state.set_prize_score(state.prize_score() | 1 << i);
          session.player->give(wholeDrop(server.tables(), toInt(parts[1])));
          return 0;
        }
        return status::kNotFound;
      });

  server.onNewDay([&](Player& player) {
    payForRank(server, player);
    ArenaState& state = player.state<ArenaState>();
    resetAttacks(state);
    state.set_score(0), state.set_prize_score(0);
  });
}

}  // namespace zaro::server
