// The rankings of both guild wars, of players and of guilds, and what the best of the first war get each day.
#include <algorithm>

#include "server/guild_war.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

namespace {

enum RankType { Mines, PlayersToday, PlayersSeason, GuildsToday, GuildsSeason };
constexpr int kPerPage = 50;
constexpr const char* kDistrictName = "曙光";

std::vector<const Merit*> playersOf(const Merits& merits, bool today) {
  std::vector<const Merit*> players;
  for (auto& merit : merits) players.push_back(&merit);
  std::stable_sort(players.begin(), players.end(),
                   [today](auto* a, auto* b) { return today ? a->today() > b->today() : a->season() > b->season(); });
  return players;
}

void tellPlayers(GameServer& server, const std::vector<const Merit*>& players, bool today, int page,
                 google::protobuf::RepeatedPtrField<WarPlayerRank>& list) {
  for (size_t i = size_t(page) * kPerPage; i < players.size() && i < size_t(page + 1) * kPerPage; ++i) {
    auto& info = server.players().find(players[i]->player())->info();
    WarPlayerRank& one = *list.Add();
    *one.mutable_id() = guidOf(players[i]->player());
    one.set_name(info.nickname());
    one.set_guild_name(guildName(server, players[i]->guild()));
    one.set_district_name(kDistrictName);
    one.set_exploit(today ? players[i]->today() : players[i]->season());
    one.set_avatar(info.avatar()), one.set_avatar_type(info.avatar_type()), one.set_level(info.level());
  }
}

void tellGuilds(GameServer& server, const GuildRanking& guilds, bool mines,
                google::protobuf::RepeatedPtrField<WarGuildRank>& list) {
  for (auto& [guild, value] : guilds) {
    WarGuildRank& one = *list.Add();
    *one.mutable_member() = guidOf(guild);
    one.set_name(guildName(server, guild));
    one.set_district_name(kDistrictName);
    if (mines) one.set_mines(int(value));
    else one.set_exploit(value);
  }
}

GuildRanking guildsOf(GameServer& server, int type) {
  return type == Mines ? guildsByMines(server) : guildsByMerit(warWorld(server).merits(), type == GuildsToday);
}

const Merit* meritOf(const Merits& merits, const Player& player) {
  auto found = std::find_if(merits.begin(), merits.end(), [&](auto& merit) { return merit.player() == player.id(); });
  return found == merits.end() ? nullptr : &*found;
}

int placeOf(const std::vector<const Merit*>& players, const Player& player) {
  auto found =
      std::find_if(players.begin(), players.end(), [&](auto* merit) { return merit->player() == player.id(); });
  return found == players.end() ? 0 : int(found - players.begin()) + 1;
}

int ownRank(GameServer& server, Player& player, int type) {
  if (type == PlayersToday || type == PlayersSeason)
    return placeOf(playersOf(warWorld(server).merits(), type == PlayersToday), player);
  return rankOf(guildsOf(server, type), player.info().guild_id());
}

Drops prizeOf(GameServer& server, Player& player, int type) {
  return rankPrize(server, "guild_war_rank", type, ownRank(server, player, type));
}

bool isTaken(Player& player, int type) {
  auto& taken = player.state<WarMember>().prizes();
  return std::find(taken.begin(), taken.end(), type) != taken.end();
}

// Those of the season are paid when it ends.
bool canTake(GameServer& server, Player& player, int type) {
  return type != PlayersSeason && type != GuildsSeason && !isTaken(player, type) &&
         !prizeOf(server, player, type).empty();
}

}  // namespace

void answerWarranking(GameServer& server) {
  server.on<WarRankReq, WarRankRes>([&](Session& session, const WarRankReq& request, WarRankRes& reply) {
    Player& player = *session.player;
    WarWorld& war = warWorld(server);
    int type = request.rank_type(), page = std::max(0, request.page_index());
    bool today = type == PlayersToday || type == GuildsToday;
    reply.set_rank_type(type), reply.set_page_index(page);
    reply.set_match_mines(war.mines_size());
    if (type == Mines) tellGuilds(server, guildsOf(server, type), true, *reply.mutable_guild_mines());
    else if (type == GuildsToday || type == GuildsSeason)
      tellGuilds(server, guildsOf(server, type), false, *reply.mutable_guild_exploits());
    else tellPlayers(server, playersOf(war.merits(), today), today, page, *reply.mutable_player_exploits());
    if (auto best = playersOf(war.merits(), true); !best.empty()) {
      auto& info = server.players().find(best[0]->player())->info();
      WarMvp& mvp = *reply.mutable_lastmvp();
      mvp.set_player_name(info.nickname());
      mvp.set_player_avatar(info.avatar()), mvp.set_player_avatar_type(info.avatar_type());
      mvp.set_guild_name(guildName(server, best[0]->guild()));
      mvp.set_district_name(kDistrictName);
      mvp.set_exploit(best[0]->today());
      for (auto& island : server.table("guildwar_island_info"))
        if (island.integer("level") == 3 && mvp.attack_island().empty()) mvp.set_attack_island(island.text("name"));
    }
    reply.set_daily_clear_time(server.nextDay());
    reply.set_season_clear_time(seasonEnd(server));
    reply.set_self_rank(ownRank(server, player, type));
    if (auto* merit = meritOf(war.merits(), player)) {
      reply.set_self_exploit(today ? merit->today() : merit->season());
      reply.set_self_best_exploit(merit->best());
    }
    reply.set_award(canTake(server, player, type));
    return 0;
  });

  server.on<WarRankPrizeReq, WarRankPrizeRes>(
      [&](Session& session, const WarRankPrizeReq& request, WarRankPrizeRes& reply) {
        Player& player = *session.player;
        int type = request.rank_type();
        if (isTaken(player, type)) return status::kAlreadyDone;
        if (!canTake(server, player, type)) return status::kNotReached;
        player.state<WarMember>().add_prizes(type);
        reply.set_rank_type(type);
        for (auto& drop : player.give(prizeOf(server, player, type))) *reply.add_prizeentries() = drop;
        return 0;
      });

  server.on<WarPlayersReq2, WarPlayersRes2>(
      [&](Session& session, const WarPlayersReq2& request, WarPlayersRes2& reply) {
        auto& merits = spardaWorld(server).merits();
        auto players = playersOf(merits, false);
        tellPlayers(server, players, false, std::max(0, request.page_index()), *reply.mutable_players());
        reply.set_self_rank(placeOf(players, *session.player));
        if (auto* merit = meritOf(merits, *session.player)) reply.set_self_exploit(merit->season());
        return 0;
      });

  server.on<WarGuildsReq2, WarGuildsRes2>([&](Session&, const WarGuildsReq2&, WarGuildsRes2& reply) {
    tellGuilds(server, guildsByMerit(spardaWorld(server).merits(), false), false, *reply.mutable_guilds());
    return 0;
  });
}

}  // namespace zaro::server
