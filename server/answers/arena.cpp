// The arena: one team against another's. All players of the world stand in one order; who beats somebody above takes
// that place.
#include "proto/arena.pb.h"
#include "proto/change.h"
#include "proto/fight_kind.h"
#include "server/changes.h"
#include "server/letters.h"
#include "server/rank_arena.h"
#include "server/rules/rewards.h"
#include "tables/nobility.h"
#include "tables/rank_bands.h"

namespace zaro::server {

using namespace proto;

namespace {

// What a day's score brings: from how many points on, and the drop.
struct ScorePrize {
  // A score is matched exactly when a prize is claimed, so it also names its prize; the drop is a
  // number that wholeDrop() turns into rewards.
  int64_t score, drop;
};
// Reads a text such as "100|7,200|8" as two prizes: 7 from 100 points on, 8 from 200. An entry
// without both parts is left out and takes up no place. The place in the list is the prize's bit
// in prize_score, so changing the order of the constant changes what the stored bits mean.
std::vector<ScorePrize> scorePrizes(GameServer& server) {
  std::vector<ScorePrize> prizes;
  for (auto& prize : split(server.text("ARENA_SCORE_PRIZE"), ","))
    if (auto parts = split(prize, "|"); parts.size() > 1) prizes.push_back({toInt(parts[0]), toInt(parts[1])});
  return prizes;
}

// Reached and not taken yet.
std::vector<ScorePrize> openPrizes(GameServer& server, const ArenaState& state) {
  std::vector<ScorePrize> open;
  auto prizes = scorePrizes(server);
  // Bit i of prize_score says that prize i is taken. With prizes at 100 and 200 points, a score of
  // 250 and prize_score 1, the first is skipped and the second is open.
  for (size_t i = 0; i < prizes.size(); ++i)
    if (prizes[i].score <= state.score() && !(state.prize_score() >> i & 1)) open.push_back(prizes[i]);
  return open;
}

// Both points are sent whether they are on or off, so a push can also put one out. Call it after
// the state has changed, as it reads what is stored now.
void tellNews(GameServer& server, Session& session) {
  const ArenaState& state = session.player->state<ArenaState>();
  session.push(redPoint(RedPointOf::ArenaReports, state.unread()));
  session.push(redPoint(RedPointOf::ArenaRewards, !openPrizes(server, state).empty()));
}

// What the shared templates RankArena and answerRankArena need to know about this arena. They
// reach the types and functions by name, so a renamed member must be renamed for them too.
struct OneTeam {
  static constexpr char kName[] = "ARENA";  // begins the names of its constants
  static constexpr int kFightType = FightKind::ARENA, kTeams = 1, kVisits = 4;
  using State = ArenaState;
  using Order = ArenaOrder;
  using Enemy = ArenaEnemy;
  using Report = ArenaReport;
  using FightReq = ArenaFightReq;
  using FightRes = ArenaFightRes;
  using EnemiesReq = ArenaGetEnemyReq;
  using EnemiesRes = ArenaGetEnemyRes;
  using RankReq = ArenaRankReq;
  using RankRes = ArenaRankRes;
  using BuyReq = ArenaBuyAttacksReq;
  using BuyRes = ArenaBuyAttacksRes;
  using ClearReq = ArenaClearCooldownReq;
  using ClearRes = ArenaClearCooldownRes;

  // The shared code works with lists of teams; here the list holds just the one defending team.
  static Teams defences(Player& player) {
    Teams teams;
    *teams.Add() = defence(player);
    return teams;
  }
  static void addTeams(Player& player, ArenaEnemy& enemy) {
    enemy.set_win_count(player.state<ArenaState>().wins());
    describeTeam(player, defence(player), *enemy.mutable_heroes(), *enemy.mutable_angel());
  }
  // Wraps the single team of the request in a list, as defences() does for the other side.
  static Teams teamsOf(const ArenaFightReq& request) {
    Teams teams;
    *teams.Add()->mutable_heroes() = request.heroes();
    teams[0].set_angel(request.angel());
    return teams;
  }
  // Nobles may attack more often.
  static int64_t bonusAttacks(GameServer& server, Player& player) {
    auto& info = player.info();
    return noblePrivilege(server.table("nobility_level_info"), kNobleArenaAttacks, info.nobility_level(), info.vip())
        .times;
  }
  static void beforeMove(GameServer&, Player&) {}
  static void tellMoved(ArenaFightRes& reply) { reply.set_fight_result(FIGHT_OFF); }
  // The amount goes into the reply and to the player alike, so the client shows what was really
  // given.
  static void payForBest(Player& player, int diamonds, ArenaFightRes& reply) {
    reply.set_diamond(diamonds);
    player.give(COST_CASH_TYPE, diamonds);
  }

  // Writes one side's report of a fight. The same clash serves both sides, and the attacker flag
  // says whose report and state these are.
  static void remember(const Clash& clash, bool attacker, ArenaReport& report, ArenaState& state) {
    // clash.won() is told from the attacker's side. If the attacker lost, false == false makes the
    // defender's report a win.
    bool won = clash.won() == attacker;
    report.set_fight_id(clash.fights[0].record);
    report.set_reporter_id(clash.fights[0].record);
    report.set_enemy_level((attacker ? clash.defender : clash.attacker).info().level());
    report.set_is_win(won);
    // A successful defence counts as a win as well, and addTeams() shows this total to others.
    if (won) state.set_wins(state.wins() + 1);
    // The attacker has just seen the fight, so the flag that lights the point for reports is
    // raised for the defender alone.
    if (!attacker) state.set_unread(true);
  }

  // Pays the attacker for a fight, won or lost; the outcome just picks which constants apply. The
  // defender gets nothing here but news.
  static void pay(GameServer& server, const Clash& clash, ArenaFightRes& reply) {
    Player& player = clash.attacker;
    ArenaState& state = player.state<ArenaState>();
    bool won = clash.won();
    state.set_score(int(state.score() + server.variable(won ? "ARENA_WIN_SCORE" : "ARENA_LOSS_SCORE")));
    append(reply.mutable_prizes(),
           player.give(
               Drops{makeDrop(COST_ARENA_COIN_TYPE, server.variable(won ? "ARENA_WIN_COINS" : "ARENA_LOSS_COINS"))}));
    // Experience grows with the player's level: a constant of 5 at level 20 gives 100. Each hero
    // of the team gets the full amount, it isn't shared out.
    reply.set_hero_xp(int(server.variable("ARENA_UINT_XP") * player.info().level()));
    reply.set_angel_xp(int(server.variable("ARENA_ANGEL_XP") * player.info().level()));
    // The team comes from the fight itself, so those who really fought are the ones that grow.
    const Team& team = clash.fights[0].attackers;
    for (int entry : team.heroes()) {
      // Entry 0 is an empty place in the team. It and heroes that the player doesn't have are
      // passed over.
      if (ServerHero* hero = entry ? player.hero(entry) : nullptr) {
        player.growHero(*hero, reply.hero_xp());
        *reply.add_heroes() = progressOf(*hero);
      }
    }
    if (ServerAngel* angel = player.angel(team.angel())) {
      player.growAngel(*angel, reply.angel_xp());
      *reply.mutable_angel() = progressOf(*angel);
    }
    *reply.mutable_owner() = progressOf(player.info());
    reply.set_fight_result(won);
    reply.set_score(state.score());
    reply.set_fight_script(clash.fights[0].record);
    // A defender who is in the game hears of the attack, and where he stands now.
    if (Session* other = server.sessionOf(clash.defender.id())) {
      constexpr std::string_view fields[] = {"rank"};
      // A RankArena of the defender's own is made here, because the rank must be his and not the
      // attacker's.
      int rank = RankArena<OneTeam>(server, clash.defender).rank();
      other->push(encodeChange(ChangeIdent::ArenaRank, 0, fields, {{{"rank", double(rank)}}}));
      // This lights his point for reports, provided that remember() has already set his unread
      // flag.
      tellNews(server, *other);
    }
  }
};

// The better of the player's ranks in the arenas that he has visited.
int64_t bestRank(GameServer& server, Player& player) {
  // 0 stands for no rank at all, and payForRank() relies on that.
  int64_t best = 0;
  auto count = [&](bool visited, const Order& order) {
    auto at = std::find(order.begin(), order.end(), player.id());
    // Places count from 1, so index 4 is rank 5. While best is 0 the size of the order serves as
    // the limit, which no place exceeds; a later rank 3 in the other arena then beats the 5.
    if (visited && at != order.end()) best = std::min<int64_t>(best ? best : order.size(), at - order.begin() + 1);
  };
  // A best_rank of 0 means that he hasn't visited that arena, so a place in its order doesn't
  // count.
  count(player.state<ArenaState>().best_rank(), server.players().world().state<ArenaOrder>().players());
  count(player.state<TopArenaState>().best_rank(), server.players().world().state<TopArenaOrder>().players());
  return best;
}

// By letter; one for all days since the last.
void payForRank(GameServer& server, Player& player) {
  constexpr int64_t kDay = 86400, kMostDays = 30;
  ArenaMemory& memory = player.state<ArenaMemory>();
  int64_t today = server.nextDay(), before = memory.paid_until();
  // Moved on before the checks below, so days without a prize are gone and don't add up for a
  // later letter.
  memory.set_paid_until(today);
  // The rank kept when the day changed comes first, as the order may have moved since.
  int64_t rank = memory.rank() ? memory.rank() : bestRank(server, player);  // an older server has kept none
  Row prize = rank ? bandOf(server.table("arena_daily_rank_prize_info"), rank) : Row();
  if (!prize) return;
  // Three days since the last payment give 3, forty-five give 30, and a player never paid before
  // gets one day.
  int64_t days = before ? std::clamp<int64_t>((today - before) / kDay, 1, kMostDays) : 1;
  Drops gifts = wholeDrop(server.tables(), prize.integer("drops"));
  // One day's drop is multiplied instead of sending a letter for each day.
  for (auto& gift : gifts) gift.set_amount(gift.amount() * days);
  proto::Mail& letter = sendLetter(server, player, Letter::ArenaRank, gifts);
  // For three days the letter ends with "（共3天）", which explains the larger amounts.
  if (days > 1) letter.set_body(letter.body() + "（共" + toText(days) + "天）");
}

// Rewards that the day's score has reached and the player hasn't taken come by letter.
void payForScore(GameServer& server, Player& player) {
  // All open prizes go into a single letter. They aren't marked as taken here, so the caller has
  // to clear the score afterwards, or they would be sent again.
  Drops missed;
  for (auto& prize : openPrizes(server, player.state<ArenaState>()))
    addUp(missed, wholeDrop(server.tables(), prize.drop));
  if (!missed.empty()) sendLetter(server, player, Letter::ArenaScore, missed);
}

}  // namespace

// The handlers keep a reference to the server, so it must outlive them.
void answerArena(GameServer& server) {
  answerRankArena<OneTeam>(server);
  server.onRecordTold([&](Session& session) { tellNews(server, session); });

  server.on<ArenaJoinReq, ArenaJoinRes>([&](Session& session, const ArenaJoinReq&, ArenaJoinRes& reply) {
    RankArena<OneTeam> arena(server, *session.player);
    // Entering comes first, since it may refuse; the rank and the counts below are read after it.
    if (int refused = arena.enter()) return refused;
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

  server.on<ArenaQueryPlayerReq, ArenaQueryPlayerRes>(
      [&](Session&, const ArenaQueryPlayerReq& request, ArenaQueryPlayerRes& reply) {
        Player* player = server.players().find(request.player_id());
        if (!player) return status::kNotFound;
        describeTeam(*player, defence(*player), *reply.mutable_heroes(), *reply.mutable_angel());
        return 0;
      });

  server.on<ArenaAdjustRoleReq, ArenaAdjustRoleRes>(
      [](Session& session, const ArenaAdjustRoleReq& request, ArenaAdjustRoleRes&) {
        Team team;
        *team.mutable_heroes() = request.heroes();
        team.set_angel(request.angel());
        // Checked before anything is stored, so a refused team leaves the old one in place.
        if (!isOwnTeam(*session.player, team)) return status::kInvalidTeam;
        session.player->state<Team>() = team;
        return 0;
      });

  server.on<ArenaReportsReq, ArenaReportsRes>([](Session& session, const ArenaReportsReq&, ArenaReportsRes& reply) {
    ArenaState& state = session.player->state<ArenaState>();
    // Fetching the reports counts as reading them.
    state.set_unread(false);
    *reply.mutable_fight_record() = state.reports();
    return 0;
  });

  server.on<ArenaScorePrizeReq, ArenaScorePrizeRes>(
      [&](Session& session, const ArenaScorePrizeReq& request, ArenaScorePrizeRes&) {
        ArenaState& state = session.player->state<ArenaState>();
        auto prizes = scorePrizes(server);
        // The client names a prize by its score, and the index found here is the bit to test and
        // set.
        for (size_t i = 0; i < prizes.size(); ++i) {
          if (prizes[i].score != request.score()) continue;
          if (state.score() < request.score()) return status::kNotReached;
          if (state.prize_score() >> i & 1) return status::kAlreadyDone;
          // With prize_score 1 and i 1 this gives 1 | 2 = 3: both prizes taken.
          state.set_prize_score(state.prize_score() | 1 << i);
          session.player->give(wholeDrop(server.tables(), prizes[i].drop));
          return 0;
        }
        return status::kNotFound;
      });

  server.onFirstVisit([&](Player& player) { payForRank(server, player); });
  server.onNewDay([&](Player& player) {
    // Keeps the rank as the day ends, for payForRank() to use on the next first visit.
    player.state<ArenaMemory>().set_rank(bestRank(server, player));
    // Must run before the score and the bits are cleared below, as it works out from them what was
    // missed.
    payForScore(server, player);
    ArenaState& state = player.state<ArenaState>();
    resetAttacks(state);
    state.set_score(0);
    state.set_prize_score(0);
  });
}

}  // namespace zaro::server
