// The rankings of both guild wars, of players and of guilds, and what the best of the first war get each day.
#include <algorithm>

#include "server/guild_war.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "tables/pages.h"

namespace zaro::server {

using namespace proto;

namespace {

void tellPlayers(GameServer& server, const std::vector<const Merit*>& players, bool today, int page,
                 google::protobuf::RepeatedPtrField<WarPlayerRank>& list) {
  // Pages start at 0, and a page past the end leaves the list empty. The page must not be
  // negative, since it would turn into a huge size_t; the callers clamp it.
  size_t first = size_t(page) * kRanksOnPage;
  for (size_t i = first; i < players.size() && i < first + kRanksOnPage; ++i) {
    // Every player in the ranking must still be known to the server, as the result of the search
    // is used at once.
    auto& info = server.players().find(players[i]->player())->info();
    WarPlayerRank& one = *list.Add();
    *one.mutable_id() = guidOf(players[i]->player());
    one.set_name(info.nickname());
    one.set_guild_name(guildName(server, players[i]->guild()));
    one.set_district_name(kDistrictName);
    one.set_exploit(today ? players[i]->today() : players[i]->season());
    one.set_avatar(info.avatar());
    one.set_avatar_type(info.avatar_type());
    one.set_level(info.level());
  }
}

void tellGuilds(GameServer& server, const GuildRanking& guilds, bool mines,
                google::protobuf::RepeatedPtrField<WarGuildRank>& list) {
  // Guilds are not split into pages: the whole ranking is sent in the order it comes in. The same
  // value goes into a different field for mines than for merits.
  for (auto& [guild, value] : guilds) {
    WarGuildRank& one = *list.Add();
    *one.mutable_member() = guidOf(guild);
    one.set_name(guildName(server, guild));
    one.set_district_name(kDistrictName);
    if (mines) one.set_mines(int(value));
    else one.set_exploit(value);
  }
}

// Yesterday's reward. Those of the season come by letter.
const RankPrize* chestOf(Player& player, int ranking) {
  // The result points into the player's state, so it is valid only until the list of prizes
  // changes. Null means that nothing waits for this ranking.
  for (auto& chest : player.state<WarMember>().prizes())
    if (chest.ranking() == ranking) return &chest;
  return nullptr;
}

}  // namespace

void answerWarranking(GameServer& server) {
  server.on<WarRankReq, WarRankRes>([&](Session& session, const WarRankReq& request, WarRankRes& reply) {
    Player& player = *session.player;
    WarWorld& war = warWorld(server);
    int type = request.rank_type(), page = std::max(0, request.page_index());
    // This picks the day's merits or those of the season. Types other than these two, the ranking
    // of mines included, show the player's own merit for the season.
    bool today = type == RANKING_PLAYERS_TODAY || type == RANKING_GUILDS_TODAY;
    reply.set_rank_type(type);
    reply.set_page_index(page);
    reply.set_match_mines(war.mines_size());
    if (type == RANKING_MINES) {
      tellGuilds(server, guildsOf(server, type), true, *reply.mutable_guild_mines());
    } else if (type == RANKING_GUILDS_TODAY || type == RANKING_GUILDS_SEASON) {
      tellGuilds(server, guildsOf(server, type), false, *reply.mutable_guild_exploits());
    } else {
      // Any type not handled above ends here, and it is ranked by season unless it is the players'
      // ranking of today.
      tellPlayers(server, playersByMerit(war.merits(), today), today, page, *reply.mutable_player_exploits());
    }
    *reply.mutable_lastmvp() = war.mvp();
    reply.set_daily_clear_time(server.nextDay());
    reply.set_season_clear_time(seasonEnd(server));
    reply.set_self_rank(rankIn(server, player, type));
    // A player who has no merits yet has no entry, and the fields for them stay unset.
    if (auto* merit = meritOf(*war.mutable_merits(), player.id())) {
      reply.set_self_exploit(today ? merit->today() : merit->season());
      reply.set_self_best_exploit(merit->best());
    }
    // The pointer turns into a yes or no: whether a reward is waiting to be taken.
    reply.set_award(chestOf(player, type));
    return 0;
  });

  server.on<WarRankPrizeReq, WarRankPrizeRes>(
      [&](Session& session, const WarRankPrizeReq& request, WarRankPrizeRes& reply) {
        Player& player = *session.player;
        int type = request.rank_type();
        const RankPrize* chest = chestOf(player, type);
        // A reward already taken and one never earned look the same here, because taking it
        // removes the chest.
        if (!chest) return status::kAlreadyDone;
        // The gifts must be copied first, since the chest lies in the list that is erased from
        // below.
        Drops gifts(chest->gifts().begin(), chest->gifts().end());
        auto& chests = *player.state<WarMember>().mutable_prizes();
        chests.erase(std::remove_if(chests.begin(), chests.end(), [&](auto& one) { return one.ranking() == type; }),
                     chests.end());
        reply.set_rank_type(type);
        append(reply.mutable_prizeentries(), player.give(gifts));
        return 0;
      });

  server.on<WarPlayersReq2, WarPlayersRes2>(
      [&](Session& session, const WarPlayersReq2& request, WarPlayersRes2& reply) {
        auto& merits = *spardaWorld(server).mutable_merits();
        // The players are pointers into the merits, so the merits are held by reference and must
        // not change until the reply is filled. This war is ranked by season only.
        auto players = playersByMerit(merits, false);
        tellPlayers(server, players, false, std::max(0, request.page_index()), *reply.mutable_players());
        reply.set_self_rank(rankOf(players, *session.player));
        if (auto* merit = meritOf(merits, session.player->id())) reply.set_self_exploit(merit->season());
        return 0;
      });

  server.on<WarGuildsReq2, WarGuildsRes2>([&](Session&, const WarGuildsReq2&, WarGuildsRes2& reply) {
    tellGuilds(server, guildsByMerit(spardaWorld(server).merits(), false), false, *reply.mutable_guilds());
    return 0;
  });
}

}  // namespace zaro::server
