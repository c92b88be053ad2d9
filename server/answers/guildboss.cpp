// The bosses of the guild wars: whom a guild meets follows from its rank; each member does as much damage as he can,
// with other fighters each time, and is rewarded by the whole of it.
#include <algorithm>

#include "proto/battle.pb.h"
#include "server/fights.h"
#include "server/guild_war.h"
#include "server/letters.h"
#include "server/lists.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/trial_fights.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;

namespace {

constexpr int kTimes = 3;
constexpr int64_t kDay = 86400, kBossStays = kDay - 3600;

struct Kind {
  int service;
  WarFight fight;
  const char *bosses, *prizes;
};
constexpr Kind kKinds[] = {{kFirstWar, kBossFight, "boss_coming_info", "boss_coming_prize_info"},
                           {kSecondWar, kBossFight2, "sparda_boss_coming_info", "sparda_boss_coming_prize_info"}};
const Kind& kindOf(int service) { return kKinds[service == kSecondWar]; }

BossDeeds& deedsOf(Player& player, int service) { return *visitOf(player, service).mutable_boss(); }

int guildRank(GameServer& server, int service, int64_t guild) {
  int rank = rankOf(service == kFirstWar ? guildsByMines(server, warWorld(server))
                                         : guildsByMerit(spardaWorld(server).merits(), false),
                    guild);
  return rank ? std::min(rank, kWarGuilds) : kWarGuilds;  // without a rank it is the last one
}

Row bossOf(GameServer& server, int service, int64_t guild) {
  int rank = guildRank(server, service, guild);
  for (auto& boss : server.table(kindOf(service).bosses))
    if (boss.integer("high_mine_ranking") <= rank && rank <= boss.integer("low_mine_ranking")) return boss;
  return {};
}

// The reward of this number, if the player has done enough damage and hasn't taken it.
int earnPrize(GameServer& server, int service, Player& player, int index, Drops& prizes) {
  BossDeeds& deeds = deedsOf(player, service);
  auto& all = server.table(kindOf(service).prizes);
  if (index < 0 || index >= int(all.size())) return status::kNotFound;
  if (deeds.prizes() >> index & 1) return status::kAlreadyDone;
  if (deeds.damage() < all[size_t(index)].integer("damage")) return status::kNotReached;
  deeds.set_prizes(deeds.prizes() | int64_t(1) << index);
  Row boss = bossOf(server, service, player.info().guild_id());
  prizes.push_back(makeDrop(ITEM_TYPE, all[size_t(index)].integer("bonus_times"), int(boss.integer("award_item0"))));
  return 0;
}

// Members whom nobody plays have fought up to three times by now, as hard as players of their power do.
int64_t damageOf(GameServer& server, int service, Player& member) {
  if (int64_t own = deedsOf(member, service).damage()) return own;
  int64_t fights = (member.id() * 37 + server.today().number()) % (kTimes + 1);
  int64_t power = teamPower(member, bestTeam(member));
  return !isMadeUp(member) ? 0 : fights * power * (30'000 + power) / 10'000;
}

// The fight counts, and nobody of the team meets the boss again today.
void closeBossFight(GameServer& server, Player& player) {
  BossDeeds& deeds = deedsOf(player, closeFight(server, player).war());
  deeds.set_times(deeds.times() + 1);
  for (auto& unit : player.state<FightTicket>().units().team_base().units())
    (isAngelFighter(unit.type()) ? deeds.mutable_angels() : deeds.mutable_heroes())->Add(unit.refer());
}

struct Blow {
  int64_t damage = 0;
  Drops thanks{};
};
// Null when what the player did belongs to no fight that has begun.
std::optional<Blow> endBossFight(GameServer& server, Player& player, const Kind& kind, const WaveCommands& ops,
                                 int leftAt) {
  const WarOrder* order = begunFight(player, kind.fight);
  if (!order) return {};
  Row boss = server.row(kind.bosses, "level_stage", order->target());  // the guild may have another rank by now
  auto damage = bossDamage(server, player, kind.fight, boss, ops, leftAt);
  if (!damage) return {};
  BossDeeds& deeds = deedsOf(player, kind.service);
  deeds.set_damage(deeds.damage() + *damage);
  closeBossFight(server, player);
  Drops thanks{makeDrop(COST_COIN_TYPE, 1000 + *damage / 100), makeDrop(GUILD_XZ_TYPE, 10)};
  return Blow{*damage, player.give(countMerits(server, kind.service, player, thanks))};
}

template <class Request, class Reply>
void answerResult(GameServer& server, const Kind& kind) {
  onResult<Request, Reply>(server, [&server, kind](Session& session, const Request& request, Reply& reply) -> int {
    auto blow = endBossFight(server, *session.player, kind, request.ops(), request.left_at());
    if (!blow) return status::kFightRefused;
    reply.set_damage(blow->damage);
    append(reply.mutable_prizeentries(), blow->thanks);
    return 0;
  });
}

}  // namespace

// A boss can be fought until an hour before the next one comes; on the season's last day as long as its fights go on.
static int64_t bossLeaves(GameServer& server, int64_t day) {
  int64_t last = lastFights(server);
  return day < last ? std::min(day + kBossStays, last) : day + kBossStays;
}
static int64_t bossStart(GameServer& server) {
  int64_t today = server.today().begins();
  return server.now() < bossLeaves(server, today) ? today : server.nextDay();
}
static int64_t bossEnd(GameServer& server) { return bossLeaves(server, bossStart(server)); }

void tellBossTime(Session& session) {
  GameServer& server = session.server;
  WarBossTimeNtf first;
  first.set_attacktime(bossStart(server));
  first.set_endtime(bossEnd(server));
  WarBossTimeNtf2 second;  // has only an end: while no boss is there, it is now
  second.set_endtime(server.now() < bossStart(server) ? server.now() : bossEnd(server));
  if (session.service == kFirstWar) session.push(first);
  else session.push(second);
}

// A client that ended before it had started the battle sends no result of it. So that the player's try isn't lost, his
// team fights without him.
void leaveBoss(GameServer& server, Player& player) {
  for (auto& kind : kKinds)
    if (begunFight(player, kind.fight) && !endBossFight(server, player, kind, {}, 0)) closeBossFight(server, player);
}

void endBossDay(GameServer& server, Player& player) {
  Drops prizes;
  for (auto& kind : kKinds) {
    for (int i = 0; i < int(server.table(kind.prizes).size()); ++i) earnPrize(server, kind.service, player, i, prizes);
    visitOf(player, kind.service).clear_boss();
  }
  if (!prizes.empty()) sendLetter(server, player, Letter::GuildWar, prizes);
}

void answerGuildboss(GameServer& server) {
  server.on<WarBossGateReq, WarBossGateRes>([&](Session&, const WarBossGateReq&, WarBossGateRes& reply) {
    reply.set_attack_time(bossStart(server));
    reply.set_endtime(bossEnd(server));
    for (auto& [guild, mines] : guildsByMines(server, warWorld(server))) {
      WarGuild& one = *reply.add_guilds();
      *one.mutable_member() = guidOf(guild);
      one.set_name(guildName(server, guild));
      one.set_mines(int(mines));
    }
    return 0;
  });

  server.on<WarBossReq, WarBossRes>([&](Session& session, const WarBossReq&, WarBossRes& reply) {
    const BossDeeds& deeds = deedsOf(*session.player, session.service);
    reply.set_prize(deeds.prizes());
    reply.set_alldamages(deeds.damage());
    reply.set_guildrank(guildRank(server, session.service, session.player->info().guild_id()));
    reply.set_totaltimes(kTimes);
    reply.set_completedtimes(deeds.times());
    reply.set_endtime(bossEnd(server));
    *reply.mutable_excludeheros() = deeds.heroes();
    *reply.mutable_excludeangels() = deeds.angels();
    return 0;
  });

  server.on<WarBossRankReq, WarBossRankRes>([&](Session& session, const WarBossRankReq&, WarBossRankRes& reply) {
    for (Player* member : warriorsOf(server, session.player->info().guild_id())) {
      int64_t damage = damageOf(server, session.service, *member);
      if (!damage) continue;
      WarBossFighter& fighter = *reply.add_rankplayers();
      fighter.set_level(member->info().level());
      fighter.set_name(member->info().nickname());
      fighter.set_damage(damage);
    }
    return 0;
  });

  server.on<WarBossPrizeReq, WarBossPrizeRes>(
      [&](Session& session, const WarBossPrizeReq& request, WarBossPrizeRes& reply) {
        Drops prizes;
        if (int refused = earnPrize(server, session.service, *session.player, request.prize_index(), prizes))
          return refused;
        reply.set_prize_index(request.prize_index());
        append(reply.mutable_prizeentries(), session.player->give(prizes));
        return 0;
      });

  onWarOrder<WarBossIntoReq, WarBossIntoRes>(
      server, {}, [&](Session& session, const WarBossIntoReq& request, WarBossIntoRes& reply) {
        Player& player = *session.player;
        int fight = kindOf(session.service).fight;
        int stage = int(bossOf(server, session.service, player.info().guild_id()).integer("level_stage"));
        WarAttackers team;
        team.add_units(request.angel());
        team.mutable_units()->MergeFrom(request.heroes());
        reply.set_level_stage(stage);
        reply.set_player_level(player.info().level());
        if (orderedAgain(player, fight, stage, team)) return 0;
        leaveWarFight(server, player);
        const BossDeeds& deeds = deedsOf(player, session.service);
        if (deeds.times() >= kTimes) return status::kNoTimesLeft;
        if (server.now() < bossStart(server)) return status::kNotOpen;
        for (int hero : request.heroes())
          if (hero && contains(deeds.heroes(), hero)) return status::kInvalidTeam;
        if (contains(deeds.angels(), request.angel())) return status::kInvalidTeam;
        WarOrder order;
        order.set_war(session.service);
        order.set_fight(fight);
        order.set_target(stage);
        *order.mutable_team() = team;
        return orderFight(server, player, order);
      });

  answerResult<GuildBossOutReq, GuildBossOutRes>(server, kKinds[0]);
  answerResult<SpardaBossOutReq, SpardaBossOutRes>(server, kKinds[1]);
}

}  // namespace zaro::server
