// Rankings of all players and guilds, as they stand now.
#include <algorithm>

#include "proto/arena.pb.h"
#include "proto/arena_state.pb.h"
#include "proto/ranking.pb.h"
#include "proto/ranking_state.pb.h"
#include "server/game_server.h"
#include "server/guilds.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;

namespace {

// Builds the rankings anew for each request and sets the places of now beside those held when the
// day began. ladder and arenaLadder put the rows in order, ranked numbers them and adds the old
// places. keepStandings runs on the timer and, at a change of day, stores the order as keys from
// keyOf in the Standings state of the world's Player. Rows beyond kShown aren't sent, but they
// still count for the asking player's own place.
constexpr int kShown = 100;

int starsOf(Player& player) {
  int stars = 0;
  for (auto& stage : player.record().levels()) stars += stage.star();
  return stars;
}

LadderRow rowOf(Player& player, int type) {
  auto& info = player.info();
  LadderRow row;
  row.set_objid(player.id());
  row.set_avatar(info.avatar());
  row.set_avatar_type(info.avatar_type());
  row.set_level(info.level());
  row.set_nickname(info.nickname());
  row.set_guild_name(info.guild_name());
  // Any type other than power and stars ends at last_god_level. The guild and arena ladders ask
  // for one of those two and then put their own score over it.
  row.set_score(type == LADDER_POWER   ? teamPower(player, bestTeam(player))
                : type == LADDER_STARS ? starsOf(player)
                                       : info.last_god_level());
  row.set_type(PLAYER_WITH_PROFILE);
  return row;
}

std::vector<LadderRow> ladder(GameServer& server, int type) {
  std::vector<LadderRow> rows;
  if (type == LADDER_GUILDS) {
    auto stars = starsOfGuilds(server);
    for (auto& guild : world(server).guilds()) {
      LadderRow row;
      // A guild borrows name, avatar and objid from its leader, and then level and score are
      // replaced by its own. If the leader isn't found, only those two are filled in.
      if (Player* leader = server.players().find(guild.leader())) row = rowOf(*leader, LADDER_STARS);
      row.set_level(guild.level());
      row.set_score(stars[guild.id()]);
      rows.push_back(row);
    }
  } else {
    for (int64_t id : server.players().all()) rows.push_back(rowOf(*server.players().find(id), type));
  }
  // Equal scores keep the order in which the rows were gathered, so ties don't jump about by the
  // sort itself.
  std::stable_sort(rows.begin(), rows.end(), [](auto& a, auto& b) { return a.score() > b.score(); });
  return rows;
}

// The order is that of arenaOrder and isn't sorted by score, so a row may show more power than the
// one above it.
std::vector<LadderRow> arenaLadder(GameServer& server) {
  std::vector<LadderRow> rows;
  for (int64_t id : arenaOrder(server)) {
    Player& player = *server.players().find(id);
    rows.push_back(rowOf(player, LADDER_POWER));
    // rowOf counted the best team; in the arena the defence team is what counts.
    rows.back().set_score(teamPower(player, defence(player)));
  }
  return rows;
}

// Whose place it is: a player's, or a guild's whoever leads it.
int64_t keyOf(GameServer& server, const LadderRow& row, int type) {
  // The objid of a guild's row is its leader's and would change with the leader, so guilds are
  // looked up by name instead. When no guild has that name, the key is 0.
  if (type != LADDER_GUILDS) return row.objid();
  for (auto& guild : world(server).guilds())
    if (guild.name() == row.guild_name()) return guild.id();
  return 0;
}

// With the places of now and of the day's beginning.
std::vector<LadderRow> ranked(GameServer& server, int type) {
  auto rows = type == LADDER_ARENA ? arenaLadder(server) : ladder(server, type);
  const Player& all = server.players().world();
  auto& kept = all.state<Standings>().ladders();
  // Turns the stored order into places by key: the first key gets 1, the second 2.
  std::map<int64_t, int> before;
  if (auto at = kept.find(type); at != kept.end())
    for (int64_t id : at->second.players()) before.emplace(id, int(before.size()) + 1);
  for (size_t i = 0; i < rows.size(); ++i) {
    // Places simply count up, so two rows with equal scores still get different ones.
    rows[i].set_rank(int(i) + 1);
    rows[i].set_top_rank(int(i) + 1);
    // The key is made the same way as when it was stored. A row that wasn't there at the day's
    // beginning keeps an old_rank of 0.
    if (auto at = before.find(keyOf(server, rows[i], type)); at != before.end()) rows[i].set_old_rank(at->second);
  }
  return rows;
}

// A new day begins: what was won and lost until now is yesterday's.
bool keepStandings(GameServer& server) {
  Player& all = server.players().world();
  int64_t today = server.nextDay(), day = std::as_const(all).state<Standings>().day();
  if (day == today) return false;
  Standings& standings = all.state<Standings>();
  // Stored even when the next line returns; otherwise day would stay 0 and no standings would ever
  // be kept.
  standings.set_day(today);
  if (!day) return false;  // the world's first day has no yesterday
  // A type left out here would show no old places, since ranked finds only what this loop has
  // stored.
  for (int type : {LADDER_POWER, LADDER_STARS, LADDER_GUILDS, LADDER_ARENA, LADDER_TOWER}) {
    auto& players = *(*standings.mutable_ladders())[type].mutable_players();
    // The list still holds the standings of the day before, and adding to it would shift all new
    // places behind them.
    players.Clear();
    for (auto& row : type == LADDER_ARENA ? arenaLadder(server) : ladder(server, type))
      players.Add(keyOf(server, row, type));
  }
  return false;
}

}  // namespace

void answerRanking(GameServer& server) {
  server.onTime([&] { return keepStandings(server); });

  server.on<RankingReq, RankingRes>([&](Session& session, const RankingReq& request, RankingRes& reply) {
    Player& player = *session.player;
    reply.set_type(request.type());
    for (auto& row : ranked(server, request.type())) {
      // A guild's row has its leader's objid, which would match for the leader alone, so members
      // are found by the guild's name.
      bool mine =
          request.type() == LADDER_GUILDS ? row.guild_name() == player.info().guild_name() : row.objid() == player.id();
      // my_rank is 0 until the first match, and later matches don't replace it.
      if (mine && !reply.my_rank()) {
        reply.set_my_rank(row.rank());
        reply.set_my_score(row.score());
      }
      // The loop goes on past the last row shown, because the player may stand further down: at
      // place 180 of 250, 100 rows are sent and my_rank is 180.
      if (row.rank() <= kShown) *reply.add_ladder_info() = row;
    }
    return 0;
  });

  server.on<ArenaLadderReq, ArenaLadderRes>([&](Session& session, const ArenaLadderReq&, ArenaLadderRes& reply) {
    reply.set_my_rank(arenaRank(server, session.player->id()));
    // The defence team again, so the player's own score is measured like those in the rows.
    reply.set_my_score(teamPower(*session.player, defence(*session.player)));
    for (auto& row : ranked(server, LADDER_ARENA))
      if (row.rank() <= kShown) *reply.add_ladder_info() = row;
    return 0;
  });

  server.on<ArenaSelfRankReq, ArenaSelfRankRes>(
      [&](Session& session, const ArenaSelfRankReq&, ArenaSelfRankRes& reply) {
        int best = session.player->state<ArenaState>().best_rank();
        if (!best) return 0;  // never been there: no letter pays for a place
        reply.set_selfrank(arenaRank(server, session.player->id()));
        reply.set_maxrank(best);
        return 0;
      });

  server.on<RankedPlayerReq, RankedPlayerRes>([&](Session&, const RankedPlayerReq& request, RankedPlayerRes& reply) {
    Player* player = server.players().find(request.rank_player_id());
    if (!player) return status::kNotFound;
    reply.set_hero_count(player->record().heroes_size());
    reply.set_angel_count(player->record().angels_size());
    // The reply's own field serves as the sum and starts at 0.
    for (auto& hero : player->record().heroes()) reply.set_total_star(reply.total_star() + hero.star());
    return 0;
  });
}

}  // namespace zaro::server
