/*
 * Keeps the merits, seasons and camps of both guild wars, and works out rankings, guild bonuses
 * and raids on mines. warWorld and spardaWorld both go through worldOf, which first closes the
 * days that have passed, with their prizes, and then credits idle members up to the present hour.
 * Rankings are computed from that state on each call and not stored. Merits that players earn come
 * in through countMerits.
 */
#include "server/guild_war.h"

#include <algorithm>

#include "base/log.h"
#include "proto/guild_state.pb.h"
#include "server/fights.h"
#include "server/guilds.h"
#include "server/letters.h"
#include "server/lists.h"
#include "server/open_level.h"
#include "server/rules/rewards.h"
#include "server/teams.h"
#include "server/war_digs.h"
#include "server/world.h"
#include "sim/battle_define.h"
#include "tables/vip.h"
#include "tables/war_season.h"

namespace zaro::server {

using namespace proto;

constexpr int kDistrict = 1;

Guid guidOf(int64_t id) {
  Guid guid;
  guid.set_h32(kDistrict);
  guid.set_l32(id);
  return guid;
}

std::vector<Player*> warriorsOf(GameServer& server, int64_t guild) {
  std::vector<Player*> members;
  const int level = openLevel(server, GuildWarFeature);
  for (int64_t id : server.players().all()) {
    if (const Player& player = *server.players().find(id);
        player.info().guild_id() == guild && player.info().level() >= level)
      members.push_back(server.players().find(id));
  }
  return members;
}

std::string guildName(GameServer& server, int64_t id) {
  for (auto& guild : world(server).guilds())
    if (guild.id() == id) return guild.name();
  return {};
}

Player* ownerOf(GameServer& server, const HeldMine& mine) { return server.players().find(mine.owner()); }
// 0 stands for an owner who can't be found as well as for one without a guild.
int64_t guildHolding(GameServer& server, const HeldMine& mine) {
  Player* owner = ownerOf(server, mine);
  return owner ? owner->info().guild_id() : 0;
}

void leaveWarFight(GameServer& server, Player& player) {
  leaveMineFight(server, player);
  leaveHunt(server, player);
  leaveRobbery(server, player);
  leaveBoss(server, player);
  player.state<WarOrder>().Clear();  // a fight that was ordered, but hasn't begun
}

// --- merits

static constexpr int64_t kHour = 3600;

int64_t seasonEnd(GameServer& server) { return warSeasonEnd(server.today()); }
int64_t lastFights(GameServer& server) { return lastWarFights(server.today()); }

// Once the last fights are past, the time left decides: with 4 hours the season is over, with 2 it
// is settled, and from exactly 1 hour down the next one begins soon.
WarSeason seasonState(GameServer& server) {
  int64_t left = seasonEnd(server) - server.now();
  return server.now() < lastFights(server) ? SEASON_RUNS
         : left > 3 * kHour                ? SEASON_IS_OVER
         : left > kHour                    ? SEASON_IS_SETTLED
                                           : SEASON_BEGINS_SOON;
}

// high_rank is the smaller number: a row from 4 to 10 pays the ranks 4 to 10, and the first row
// that fits counts. Rank 0, which rankOf gives to the unranked, lies below a range that begins at
// 1.
static Drops rankPrize(GameServer& server, const char* table, int type, int rank) {
  for (auto& row : server.table(table)) {
    if (row.integer("rank_type") == type && row.integer("high_rank") <= rank && rank <= row.integer("low_rank")) {
      return {makeDrop(COST_SOCIATYSHOP_TYPE, row.integer("guild_money")),
              makeDrop(GUILD_XZ_TYPE, row.integer("exploit"))};
    }
  }
  return {};
}

// A table of prizes, and which of its rankings are those of the season.
struct SeasonPrizes {
  // `players` and `guilds` are values of rank_type in this table. prizesOf picks them by the type
  // of the world, so endDays can serve both wars.
  const char* table;
  int players, guilds;
};
static SeasonPrizes prizesOf(const WarWorld&) { return {"guild_war_rank", 2, 4}; }
static SeasonPrizes prizesOf(const SpardaWorld&) { return {"sparda_rank", 0, 1}; }

static void append(Drops& gifts, const Drops& more) { gifts.insert(gifts.end(), more.begin(), more.end()); }

// Idle members get no letter but keep their places: behind two of them the best other player is
// third. The season's merits are cleared only after everyone has been ranked and paid.
static void endSeason(GameServer& server, Merits& merits, const SeasonPrizes& prizes) {
  GuildRanking guilds = guildsByMerit(merits, false);
  auto players = playersByMerit(merits, false);
  for (size_t i = 0; i < players.size(); ++i) {
    Player* player = players[i]->idle() ? nullptr : server.players().find(players[i]->player());
    if (!player) continue;
    Drops gifts = rankPrize(server, prizes.table, prizes.players, int(i) + 1);
    append(gifts, rankPrize(server, prizes.table, prizes.guilds, rankOf(guilds, player->info().guild_id())));
    if (gifts.empty()) continue;
    sendLetter(server, *player, Letter::GuildWar, gifts);
  }
  for (auto& merit : merits) {
    merit.set_season(0);
    merit.set_best(0);
  }
}

WarMvp mvpOf(GameServer& server, const Merits& merits) {
  WarMvp mvp;
  auto best = playersByMerit(merits, true);
  // The message stays empty when nobody has earned anything today.
  if (best.empty() || best[0]->today() <= 0) return mvp;
  auto& info = server.players().find(best[0]->player())->info();
  mvp.set_player_name(info.nickname());
  mvp.set_player_avatar(info.avatar());
  mvp.set_player_avatar_type(info.avatar_type());
  mvp.set_guild_name(guildName(server, info.guild_id()));
  mvp.set_district_name(kDistrictName);
  mvp.set_exploit(best[0]->today());
  constexpr int64_t kFirstIsland = 101, kIslands = 12;  // a member whom nobody plays gets one of these
  // The remainder is 0 to 11, so player 30 gets 101 + 6 = 107, and the same island each time.
  int64_t island = best[0]->island() ? best[0]->island() : kFirstIsland + best[0]->player() % kIslands;
  mvp.set_attack_island(server.row("guildwar_island_info", "entry", island).text("name"));
  return mvp;
}

// What the day's rankings have earned waits in their chests until the next day ends; then it comes by letter.
static void endDay(GameServer& server, WarWorld& war) {
  *war.mutable_mvp() = mvpOf(server, war.merits());
  // The mines are counted in the `war` at hand and not through warWorld: its day isn't closed yet,
  // so worldOf would begin to close it again.
  GuildRanking mines = guildsByMines(server, war), guilds = guildsByMerit(war.merits(), true);
  auto players = playersByMerit(war.merits(), true);
  for (auto& merit : war.merits()) {
    Player* player = merit.idle() ? nullptr : server.players().find(merit.player());
    if (!player) continue;
    auto& chests = *player->state<WarMember>().mutable_prizes();
    Drops late;
    // When several days end in a row, each moves the chests of the day before into the letter, and
    // only the last day's stay in chests.
    for (auto& chest : chests) append(late, {chest.gifts().begin(), chest.gifts().end()});
    if (!late.empty()) addToLetter(server, *player, Letter::GuildWar, late);
    chests.Clear();
    int64_t guild = player->info().guild_id();
    for (auto [ranking, rank] :
         {std::pair(RANKING_MINES, rankOf(mines, guild)), std::pair(RANKING_PLAYERS_TODAY, rankOf(players, *player)),
          std::pair(RANKING_GUILDS_TODAY, rankOf(guilds, guild))}) {
      Drops gifts = rankPrize(server, "guild_war_rank", ranking, rank);
      if (gifts.empty()) continue;
      RankPrize& chest = *chests.Add();
      chest.set_ranking(ranking);
      append(chest.mutable_gifts(), gifts);
    }
  }
}
static void endDay(GameServer&, SpardaWorld&) {}  // it ranks by season only

// How many times as much a day brings an idle member as fights alone would. In the second war gathering pays by the
// hour: some do it now and then, some all day long.
static int diligence(const WarWorld&, int64_t) { return 1; }
static int diligence(const SpardaWorld&, int64_t member) {
  constexpr int kKinds = 16;
  // The square lets a few earn much: a remainder of 3 gives 1 + 0, 8 gives 1 + 4 and 15 gives 1 +
  // 14.
  int effort = int(member % kKinds);
  return 1 + effort * effort / kKinds;
}

constexpr int kHours = 24;

// What idle members earn in a day comes hour by hour, from its beginning on: who has earned nothing never leads. After
// a season's last fights nobody overtakes those who may not fight any more.
template <class World>
static void earnUntil(World& war, int hour) {
  // Both values are the time of an end, so they are equal on the season's last day.
  if (war.day() == war.season()) hour = std::min(hour, kHours - kWarTruce);
  if (hour <= war.hour()) return;
  std::mt19937 luck(uint32_t(war.day()));  // the same at every hour
  for (auto& merit : *war.mutable_merits()) {
    // Drawn for those who aren't idle as well: otherwise a member who wakes up would shift the
    // numbers of all after him in the middle of a day.
    int wholeDay = (20 + int(luck() % 80)) * diligence(war, merit.player());
    // The difference of two running totals, so rounding loses nothing: with 50 for the whole day,
    // going from hour 3 to hour 5 adds 10 - 6 = 4, and 24 hours add up to 50.
    int more = merit.idle() ? wholeDay * hour / kHours - wholeDay * war.hour() / kHours : 0;
    merit.set_today(merit.today() + more);
    merit.set_season(merit.season() + more);
    merit.set_best(std::max(merit.best(), merit.today()));
  }
  war.set_hour(hour);
}

// Days that have passed since somebody was there end one after the other, each with its prizes.
template <class World>
static void endDays(GameServer& server, World& war) {
  constexpr int64_t kDay = GameDay::kLength, kMostDays = 30;
  // If the stored day ended 3 days before today will, 3 days are closed; of 40 only the last 30. A
  // clock that was set back gives less than 1 and closes one day.
  int64_t today = server.nextDay(), days = std::clamp<int64_t>((today - war.day()) / kDay, 1, kMostDays);
  // The start lies whole days before `today`, so the loop meets it exactly.
  for (war.set_day(today - days * kDay); war.day() != today; war.set_day(war.day() + kDay)) {
    // The first of these days may be counted in part; earnUntil goes on from its hour, and the
    // rankings see the full day.
    earnUntil(war, kHours);
    endDay(server, war);
    // war.day() is also the moment when the next day begins. If that belongs to another season,
    // the day just closed was the last of the old one.
    if (int64_t season = warSeasonEnd(GameDay(war.day(), kTimeZone)); season != war.season()) {
      endSeason(server, *war.mutable_merits(), prizesOf(war));
      war.set_season(season);
    }
    // Only after endDay has ranked by these. The hour has to go back to 0 with them, or earnUntil
    // would add nothing on the next day.
    for (auto& merit : *war.mutable_merits()) merit.set_today(0);
    war.set_hour(0);
  }
}

template <class World>
static World& worldOf(GameServer& server) {
  World& war = server.players().world().state<World>();
  // A new state starts with the present day and season and has no past days to close.
  if (!war.day()) {
    war.set_day(server.nextDay());
    war.set_season(seasonEnd(server));
  } else if (!server.isToday(war.day())) {
    endDays(server, war);
  }
  // An hour counts as soon as it has begun: ten minutes into the day give 1, two and a half hours
  // give 3.
  earnUntil(war, 1 + int((server.now() - (war.day() - GameDay::kLength)) / kHour));
  return war;
}
WarWorld& warWorld(GameServer& server) { return worldOf<WarWorld>(server); }
SpardaWorld& spardaWorld(GameServer& server) { return worldOf<SpardaWorld>(server); }

Merit* meritOf(Merits& merits, int64_t player) {
  auto own = std::ranges::find(merits, player, &Merit::player);
  return own == merits.end() ? nullptr : &*own;
}

// Members begin with merits as if the war had gone on for a while.
void beginMerits(GameServer& server, Merits& merits, int64_t guild) {
  for (Player* member : warriorsOf(server, guild)) {
    // Whoever is in the list already keeps what he has, so a second call adds only new members.
    if (meritOf(merits, member->id())) continue;
    Merit& merit = *merits.Add();
    merit.set_player(member->id());
    merit.set_guild(guild);
    // Level 40 begins with 20 to 79. With 30 for today, the season begins at 270 to 669 and the
    // best day at 30 to 69.
    merit.set_today(member->info().level() / 2 + int(server.random()() % 60));
    merit.set_season(merit.today() * 9 + int(server.random()() % 400));
    merit.set_best(merit.today() + int(server.random()() % 40));
    merit.set_idle(!server.sessionOf(member->id()));
  }
}

// Who begins to play loses the merits that were made up for him and starts from zero. A second
// call finds the flag off and changes nothing.
static void awake(Merits& merits, const Player& player) {
  Merit* merit = meritOf(merits, player.id());
  if (!merit || !merit->idle()) return;
  merit->set_idle(false);
  merit->set_today(0);
  merit->set_season(0);
  merit->set_best(0);
}
void awake(GameServer& server, Player& player) {
  awake(*warWorld(server).mutable_merits(), player);
  Merits& merits = *spardaWorld(server).mutable_merits();
  // Has to be asked before the last line clears the idle flag.
  if (const Merit* merit = meritOf(merits, player.id()); merit && merit->idle()) {  // and so are his mines
    closeDigs(server, [&](auto& dig) { return dig.owner() == player.id(); });
    player.state<SpardaMember>().Clear();
  }
  awake(merits, player);
}

// Counts the prizes of GUILD_XZ_TYPE as merits and returns the whole list unchanged, so that the
// call can wrap it; handing the goods out is left to the caller. A player who isn't in the list
// yet is added.
Drops countMerits(GameServer& server, int war, Player& player, const Drops& prizes, int island) {
  Merits& merits = *(war == kFirstWar ? warWorld(server).mutable_merits() : spardaWorld(server).mutable_merits());
  Merit* known = meritOf(merits, player.id());
  Merit& merit = known ? *known : *merits.Add();
  merit.set_player(player.id());
  merit.set_guild(player.info().guild_id());
  if (island) merit.set_island(island);
  for (auto& prize : prizes) {
    if (prize.category() != GUILD_XZ_TYPE) continue;
    merit.set_today(merit.today() + prize.amount());
    merit.set_season(merit.season() + prize.amount());
  }
  merit.set_best(std::max(merit.best(), merit.today()));
  return prizes;
}

// --- who takes part

void beginCamps(GameServer& server, Camps& guilds, Merits& merits) {
  for (auto& guild : world(server).guilds())
    if (guilds.size() < kWarGuilds) takePart(server, guilds, merits, guild.id());
}

// Gives 0 when a camp was free, the id of the guild that had to leave when one was taken over, and
// nothing when somebody plays in the guild of each camp. It doesn't look whether `guild` has a
// camp already.
std::optional<int64_t> takePart(GameServer& server, Camps& guilds, Merits& merits, int64_t guild) {
  auto nobodyPlays = [&](int64_t other) {
    for (int64_t id : server.players().all()) {
      if (Player* player = server.players().find(id);
          player && player->info().guild_id() == other && !isMadeUp(*player))
        return false;
    }
    return true;
  };
  int64_t left = 0;
  if (guilds.size() < kWarGuilds) {
    guilds.Add(guild);
  } else {
    // The search runs from the back, and the newcomer gets the place of the guild that leaves.
    auto camp = std::find_if(guilds.rbegin(), guilds.rend(), nobodyPlays);
    if (camp == guilds.rend()) return {};
    left = std::exchange(*camp, guild);
    // Members who aren't idle keep the merits they have earned.
    merits.erase(std::remove_if(merits.begin(), merits.end(),
                                [&](auto& merit) { return merit.guild() == left && merit.idle(); }),
                 merits.end());
  }
  beginMerits(server, merits, guild);
  return left;
}

template <class World>
static void leaveCamp(GameServer& server, World& war, int64_t gone) {
  // Without a guild they still rank as players, but guildsByMerit passes over them.
  for (auto& merit : *war.mutable_merits())
    if (merit.guild() == gone) merit.set_guild(0);
  auto& camps = *war.mutable_guilds();
  auto camp = std::find(camps.begin(), camps.end(), gone);
  for (auto& guild : world(server).guilds()) {
    // The guild that goes is still in `camps` here, so it can't be chosen to follow itself.
    if (camp == camps.end() || contains(camps, guild.id())) continue;
    *camp = guild.id();
    return beginMerits(server, *war.mutable_merits(), guild.id());
  }
}

void leaveCamps(GameServer& server, int64_t guild) {
  // beginMerits draws random numbers; from a stream of its own they don't shift what players draw
  // next.
  OwnStream others(server, guild);
  leaveCamp(server, warWorld(server), guild);
  leaveCamp(server, spardaWorld(server), guild);
}

// --- rankings

static GuildRanking rankGuilds(const std::map<int64_t, int64_t>& guilds) {
  // The map is ordered by id and the sort is stable, so a tie goes to the smaller id: 3 with 5, 7
  // with 9 and 8 with 5 rank as 7, 3, 8.
  GuildRanking ranking(guilds.begin(), guilds.end());
  std::stable_sort(ranking.begin(), ranking.end(), [](auto& a, auto& b) { return a.second > b.second; });
  return ranking;
}

GuildRanking guildsByMines(GameServer& server, const WarWorld& war) {
  std::map<int64_t, int64_t> mines;
  // A guild in the war is ranked even when it holds no mine.
  for (int64_t guild : war.guilds()) mines[guild] = 0;
  for (auto& mine : war.mines())
    if (int64_t guild = guildHolding(server, mine)) ++mines[guild];
  return rankGuilds(mines);
}

GuildRanking guildsByMerit(const Merits& merits, bool today) {
  std::map<int64_t, int64_t> guilds;
  for (auto& merit : merits)
    if (merit.guild()) guilds[merit.guild()] += today ? merit.today() : merit.season();
  return rankGuilds(guilds);
}

int rankOf(const GuildRanking& ranking, int64_t guild) {
  auto found = std::find_if(ranking.begin(), ranking.end(), [&](auto& one) { return one.first == guild; });
  return found == ranking.end() ? 0 : int(found - ranking.begin()) + 1;
}

// The pointers lead into `merits`, so the ranking must be used before members are removed from it.
// Ties keep the order of the list.
std::vector<const Merit*> playersByMerit(const Merits& merits, bool today) {
  std::vector<const Merit*> players;
  for (auto& merit : merits) players.push_back(&merit);
  std::stable_sort(players.begin(), players.end(),
                   [today](auto* a, auto* b) { return today ? a->today() > b->today() : a->season() > b->season(); });
  return players;
}

int rankOf(const std::vector<const Merit*>& ranking, const Player& player) {
  auto found =
      std::find_if(ranking.begin(), ranking.end(), [&](auto* merit) { return merit->player() == player.id(); });
  return found == ranking.end() ? 0 : int(found - ranking.begin()) + 1;
}

GuildRanking guildsOf(GameServer& server, int ranking) {
  return ranking == RANKING_MINES ? guildsByMines(server, warWorld(server))
                                  : guildsByMerit(warWorld(server).merits(), ranking == RANKING_GUILDS_TODAY);
}

// The two rankings of players look for the player himself, the others for his guild; 0 means
// unranked.
int rankIn(GameServer& server, Player& player, int ranking) {
  if (ranking == RANKING_PLAYERS_TODAY || ranking == RANKING_PLAYERS_SEASON)
    return rankOf(playersByMerit(warWorld(server).merits(), ranking == RANKING_PLAYERS_TODAY), player);
  return rankOf(guildsOf(server, ranking), player.info().guild_id());
}

// --- what a guild gives

constexpr int kWharf = 18000;  // whose research serves the wars

// One for each mine that its members hold on a rich island.
std::vector<WarBuff> buffsOf(GameServer& server, int64_t guild) {
  constexpr int kRich = 3, kKinds = 4;
  std::vector<WarBuff> buffs;
  for (auto& mine : warWorld(server).mines()) {
    Player* owner = ownerOf(server, mine);
    if (!owner || owner->info().guild_id() != guild) continue;
    if (server.row("guildwar_island_info", "entry", mine.island()).integer("level") != kRich) continue;
    WarBuff& buff = buffs.emplace_back();
    // The kind is 1 to 4 and belongs to the mine, whoever holds it: mine 7 gives 3 + 1 = 4.
    buff.set_entry(mine.id() % kKinds + 1);
    buff.set_player_id(owner->id());
    buff.set_player_name(owner->info().nickname());
  }
  return buffs;
}

Row miningTech(GameServer& server, int64_t guild) {
  WorldGuild* own = findGuild(server, guild);
  return own ? techOf(server, *own, kWharf, 1) : Row();
}

// Two of the attributes stand for a pair, and both halves grow alike. An attribute without a case
// is logged and changes nothing.
static void grow(proto::UnitAttributes& unit, int attribute, double factor) {
  switch (attribute) {
    case UNIT_ATTR_MAX_HP: return unit.set_max_hp(unit.max_hp() * factor);
    case UNIT_ATTR_AGILITY: return unit.set_agility(unit.agility() * factor);
    case UNIT_ATTR_DEFENCEALL:
      unit.set_defence(unit.defence() * factor);
      return unit.set_magic_defence(unit.magic_defence() * factor);
    case UNIT_ATTR_POWERMAGIC: unit.set_power(unit.power() * factor); return unit.set_magic(unit.magic() * factor);
    default: logError("no bonus of the guild war raises the attribute %d", attribute);
  }
}

// Bonuses to one attribute are summed before a unit grows: two of 0.05 make the factor 1.1, not
// 1.1025. The team is changed in place, so a second call would strengthen it again.
void strengthen(GameServer& server, int war, int64_t guild, ServerTeamBase& team) {
  std::map<int, double> bonuses;  // by attribute
  if (war == kFirstWar) {
    for (auto& buff : buffsOf(server, guild)) {
      Row kind = server.row("guildwar_buff_info", "entry", buff.entry());
      bonuses[int(kind.integer("type"))] += kind.number("scale");
    }
  }
  // The research counts in both wars. Its value is in per cent, so 10 becomes 0.1, while `scale`
  // above is added as it is.
  if (WorldGuild* own = findGuild(server, guild))
    bonuses[UNIT_ATTR_POWERMAGIC] += techOf(server, *own, kWharf, 2).number("value") / 100;
  for (auto& unit : *team.mutable_units())
    for (auto& [attribute, bonus] : bonuses) grow(*unit.mutable_unit(), attribute, 1 + bonus);
}

ServerTeamBase warTeam(GameServer& server, int war, Player& player, const Team& team) {
  ServerTeamBase fighters = fightTeam(server, player, team);
  strengthen(server, war, player.info().guild_id(), fighters);
  return fighters;
}

// --- attacks on mines

int mostMines(Player& player) { return int(toInt(player.vipPrivilege(VipRow::IslandMines))); }

WarRecords& recordsOf(Player& player, int war) {
  return war == kFirstWar ? *player.state<WarMember>().mutable_records()
                          : *player.state<SpardaMember>().mutable_records();
}

void rememberAttack(GameServer& server, Player& owner, int war, WarRecord record) {
  constexpr int kMost = 20;
  WarRecords& records = recordsOf(owner, war);
  *records.Add() = std::move(record);
  // Moves the new record from the end to the front by turning pointers, without copying messages;
  // the oldest is then the last.
  std::rotate(records.pointer_begin(), records.pointer_end() - 1, records.pointer_end());
  if (records.size() <= kMost) return;
  // Index 20 is the oldest of 21. A prize that wasn't fetched goes out by letter before the record
  // is dropped, or it would be lost.
  if (war == kFirstWar && hasPrize(records[kMost]))
    addToLetter(server, owner, Letter::GuildWar, earnDefencePrize(server, owner));
  records.RemoveLast();
}

bool hasPrize(const WarRecord& record) { return record.is_win() == 1 && !record.prize_taken(); }

// Counts the merits at once but marks no record: the caller must set prize_taken or remove the
// record, or the same prize could be earned again.
Drops earnDefencePrize(GameServer& server, Player& player) {
  return countMerits(server, kFirstWar, player, {makeDrop(COST_SOCIATYSHOP_TYPE, 30), makeDrop(GUILD_XZ_TYPE, 10)});
}

void tellPrizes(Session& session) {
  WarPrizeNtf news;
  for (auto& record : session.player->state<WarMember>().records()) news.set_prize(news.prize() + hasPrize(record));
  session.push(news);
}

// Returns the raids that have fallen due since the last call and plans the next one, so a call
// right afterwards gets none.
std::vector<int64_t> raidTimes(GameServer& server, Player& player, int war) {
  constexpr int64_t kPause = 5 * 3600;
  constexpr size_t kMost = 6;
  std::mt19937 luck(server.random()());  // one draw of the server's stream, however many raids there are
  // From 5 hours to just under 7, so at most four raids fall due in 20 hours.
  auto pause = [&] { return kPause + int64_t(luck() % 7200); };
  int64_t next = visitOf(player, war).next_raid();
  // On the first visit nothing is due yet; the first raid is planned one pause ahead.
  if (!next) next = server.now() + pause();
  std::vector<int64_t> times;
  // Each raid is held against the season of its own day, as one may have ended in between. A raid
  // after the last fights is left out, but the time still moves on.
  for (; next <= server.now(); next += pause())
    if (next < lastWarFights(GameDay(next, kTimeZone))) times.push_back(next);
  visitOf(player, war).set_next_raid(next);
  // The second war's mines end after some hours: who came to them may have been among the first.
  if (war == kFirstWar && times.size() > kMost) times.erase(times.begin(), times.end() - kMost);
  return times;
}

// Picks among idle members of other guilds who are at most two levels higher: at level 30 up to
// 32, with no limit downwards. Null when there are none.
Player* rivalOf(GameServer& server, const Merits& merits, Player& player) {
  std::vector<Player*> rivals;
  for (auto& merit : merits) {
    if (Player* other =
            merit.idle() && merit.guild() != player.info().guild_id() ? server.players().find(merit.player()) : nullptr;
        other && other->info().level() <= player.info().level() + 2)
      rivals.push_back(other);
  }
  return rivals.empty() ? nullptr : rivals[server.random()() % rivals.size()];
}

// True when the defence has held. Both lists need at least one team. Only the result, the enemy's
// name and the kept fight are written to `record`.
bool raid(GameServer& server, const std::vector<ServerTeamBase>& rivals, const std::vector<ServerTeamBase>& defence,
          WarRecord& record) {
  FightRecordRes fight;
  duel(server, fight, rivals[0], {defence[0]});
  // The next defending team steps in as long as the rivals win. When these run out of teams their
  // last one goes on: two against four attack as 0, 1, 1, 1.
  for (size_t i = 1; i < defence.size() && fight.fight_result(); ++i) {
    *fight.mutable_teams(0)->mutable_team() = rivals[std::min(i, rivals.size() - 1)];
    *fight.mutable_teams(1)->mutable_team() = defence[i];
    refight(server, fight);
  }
  // fight_result tells whether the rivals won, and the last fight decides.
  bool held = !fight.fight_result();
  record.set_is_win(held);
  record.set_enemy_nickname(rivals[0].name());
  record.set_batch_id(server.players().keepFight(fight));
  return held;
}

}  // namespace zaro::server
