#include "server/guild_war.h"

#include <algorithm>

#include "base/log.h"
#include "fights/strength.h"
#include "server/fights.h"
#include "server/guilds.h"
#include "server/letters.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/world.h"
#include "sim/battle_define.h"

namespace zaro::server {

using namespace proto;
using K = UnitKey;

constexpr int kDistrict = 1, kLeastLevel = 20;
constexpr int kEvents = 7, kEventPause = 600;

Guid guidOf(int64_t id) {
  Guid guid;
  guid.set_h32(kDistrict);
  guid.set_l32(id);
  return guid;
}

std::vector<Player*> warriorsOf(GameServer& server, int64_t guild) {
  std::vector<Player*> members;
  for (int64_t id : server.players().all())
    if (Player* player = server.players().find(id);
        player && player->info().guild_id() == guild && player->info().level() >= kLeastLevel)
      members.push_back(player);
  return members;
}

std::string guildName(GameServer& server, int64_t id) {
  for (auto& guild : world(server).guilds())
    if (guild.id() == id) return guild.name();
  return {};
}

// --- merits

int64_t seasonEnd(GameServer& server) {
  constexpr int64_t kDay = 86400, kDays = 14;
  return server.nextDay() + (kDays - 1 - server.nextDay() / kDay % kDays) * kDay;
}

Drops rankPrize(GameServer& server, const char* table, int type, int rank) {
  for (auto& row : server.table(table))
    if (row.integer("rank_type") == type && row.integer("high_rank") <= rank && rank <= row.integer("low_rank")) {
      Drops prize(2);
      prize[0].set_category(COST_SOCIATYSHOP_TYPE), prize[0].set_amount(row.integer("guild_money"));
      prize[1].set_category(GUILD_XZ_TYPE), prize[1].set_amount(row.integer("exploit"));
      return prize;
    }
  return {};
}

// A table of prizes, and which of its rankings are those of the season.
struct SeasonPrizes {
  const char* table;
  int players, guilds;
};
static SeasonPrizes prizesOf(const WarWorld&) { return {"guild_war_rank", 2, 4}; }
static SeasonPrizes prizesOf(const SpardaWorld&) { return {"sparda_rank", 0, 1}; }

static void endSeason(GameServer& server, Merits& merits, const SeasonPrizes& prizes) {
  GuildRanking guilds = guildsByMerit(merits, false);
  std::stable_sort(merits.begin(), merits.end(), [](auto& a, auto& b) { return a.season() > b.season(); });
  for (int i = 0; i < merits.size(); ++i) {
    Player* player = merits[i].idle() ? nullptr : server.players().find(merits[i].player());
    if (!player) continue;
    Drops gifts = rankPrize(server, prizes.table, prizes.players, i + 1);
    for (auto& gift : rankPrize(server, prizes.table, prizes.guilds, rankOf(guilds, merits[i].guild())))
      gifts.push_back(gift);
    if (gifts.empty()) continue;
    sendLetter(server, *player, Letter::GuildWar, gifts);
    server.players().save(*player);
  }
  for (auto& merit : merits) merit.set_season(0), merit.set_best(0);
}

template <class World>
static World& worldOf(GameServer& server) {
  World& war = server.players().world().state<World>();
  if (war.day() == server.nextDay()) return war;
  war.set_day(server.nextDay());
  if (war.season() && war.season() != seasonEnd(server)) endSeason(server, *war.mutable_merits(), prizesOf(war));
  war.set_season(seasonEnd(server));
  for (auto& merit : *war.mutable_merits()) {
    merit.set_today(merit.idle() ? 20 + int(server.random()() % 80) : 0);
    merit.set_season(merit.season() + merit.today());
    merit.set_best(std::max(merit.best(), merit.today()));
  }
  return war;
}
WarWorld& warWorld(GameServer& server) { return worldOf<WarWorld>(server); }
SpardaWorld& spardaWorld(GameServer& server) { return worldOf<SpardaWorld>(server); }

void beginMerits(GameServer& server, Merits& merits, const std::vector<Player*>& members) {
  for (Player* member : members) {
    Merit& merit = *merits.Add();
    merit.set_player(member->id());
    merit.set_guild(member->info().guild_id());
    merit.set_today(member->info().level() / 2 + int(server.random()() % 60));
    merit.set_season(merit.today() * 9 + int(server.random()() % 400));
    merit.set_best(merit.today() + int(server.random()() % 40));
    merit.set_idle(!server.sessionOf(member->id()));
  }
}

void addMerit(Merits& merits, Player& player, int64_t exploit) {
  auto known = std::find_if(merits.begin(), merits.end(), [&](auto& merit) { return merit.player() == player.id(); });
  Merit& merit = known == merits.end() ? *merits.Add() : *known;
  merit.set_player(player.id());
  merit.set_guild(player.info().guild_id());
  merit.set_today(merit.today() + exploit);
  merit.set_season(merit.season() + exploit);
  merit.set_best(std::max(merit.best(), merit.today()));
  merit.set_idle(false);
}

GuildRanking rankGuilds(const std::map<int64_t, int64_t>& guilds) {
  GuildRanking ranking(guilds.begin(), guilds.end());
  std::stable_sort(ranking.begin(), ranking.end(), [](auto& a, auto& b) { return a.second > b.second; });
  return ranking;
}

GuildRanking guildsByMines(GameServer& server) {
  WarWorld& war = warWorld(server);
  std::map<int64_t, int64_t> mines;
  for (int64_t guild : war.guilds()) mines[guild] = 0;
  for (auto& mine : war.mines())
    if (Player* owner = mine.owner() ? server.players().find(mine.owner()) : nullptr) ++mines[owner->info().guild_id()];
  return rankGuilds(mines);
}

GuildRanking guildsByMerit(const Merits& merits, bool today) {
  std::map<int64_t, int64_t> guilds;
  for (auto& merit : merits) guilds[merit.guild()] += today ? merit.today() : merit.season();
  return rankGuilds(guilds);
}

int rankOf(const GuildRanking& ranking, int64_t guild) {
  auto found = std::find_if(ranking.begin(), ranking.end(), [&](auto& one) { return one.first == guild; });
  return found == ranking.end() ? 0 : int(found - ranking.begin()) + 1;
}

// --- what a guild gives

constexpr int kWharf = 18000;  // whose research serves the wars

// One for each mine that its members hold on a rich island.
std::vector<WarBuff> buffsOf(GameServer& server, int64_t guild) {
  constexpr int kRich = 3, kKinds = 4;
  std::vector<WarBuff> buffs;
  for (auto& mine : warWorld(server).mines()) {
    Player* owner = mine.owner() ? server.players().find(mine.owner()) : nullptr;
    if (!owner || owner->info().guild_id() != guild) continue;
    if (server.row("guildwar_island_info", "entry", mine.island()).integer("level") != kRich) continue;
    WarBuff& buff = buffs.emplace_back();
    buff.set_entry(mine.id() % kKinds + 1);
    buff.set_player_id(owner->id());
    buff.set_player_name(owner->info().nickname());
  }
  return buffs;
}

int miningLevel(GameServer& server, int64_t guild) {
  WorldGuild* own = findGuild(server, guild);
  return own ? techLevel(*own, kWharf, 1) : 0;
}

int warOf(int fightType) {
  switch (fightType) {
    case 9:
    case 10:
    case 11: return kFirstWar;  // for a mine, against a monster, against the boss
    case 14:
    case 15:
    case 18: return kSecondWar;
    default: return 0;
  }
}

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

void strengthen(GameServer& server, int war, int64_t guild, ServerTeamBase& team) {
  constexpr double kAttackBonus = 0.005;  // a level
  std::map<int, double> bonuses;          // by attribute
  if (war == kFirstWar)
    for (auto& buff : buffsOf(server, guild)) {
      Row kind = server.row("guildwar_buff_info", "entry", buff.entry());
      bonuses[int(kind.integer("type"))] += kind.number("scale");
    }
  if (WorldGuild* own = findGuild(server, guild))
    bonuses[UNIT_ATTR_POWERMAGIC] += kAttackBonus * techLevel(*own, kWharf, 2);
  for (auto& unit : *team.mutable_units())
    for (auto& [attribute, bonus] : bonuses) grow(*unit.mutable_unit(), attribute, 1 + bonus);
}

ServerTeamBase warTeam(GameServer& server, int war, Player& player, const Team& team) {
  ServerTeamBase fighters = fightTeam(server, player, team);
  strengthen(server, war, player.info().guild_id(), fighters);
  return fighters;
}

// --- fights

int hire(Player& player, const WarAttackers& team) {
  WarMember& member = player.state<WarMember>();
  player.state<WarAttackers>() = team;
  if (!team.renter()) return 0;
  if (member.hires() >= kWarHires) return status::kNoTimesLeft;
  member.set_hires(member.hires() + 1);
  return 0;
}

static bool isHired(const WarAttackers& team, int place) {
  return place > 0 && place < team.renter_units_size() && team.renter_units(place);
}

static const TrialUnit* lifeOf(const Lives& lives, bool angel, int refer) {
  for (auto& life : lives)
    if (life.type() == (angel ? 2 : 1) && life.refer() == refer) return &life;
  return nullptr;
}

// Monsters are known by their places, since two may be alike.
static void keepLives(const BattleTeam::Units& units, Lives& lives, bool monsters, const WarAttackers& team = {}) {
  for (auto& unit : units) {
    if (!unit || unit->isTemp) continue;
    bool angel = unit->isAngel();
    if (!angel && isHired(team, unit->place())) continue;
    int refer = monsters ? unit->place() : int(unit->getValue(angel ? K::base_entry : K::refer));
    auto known = std::find_if(lives.begin(), lives.end(),
                              [&](auto& life) { return life.type() == (angel ? 2 : 1) && life.refer() == refer; });
    TrialUnit& life = known == lives.end() ? *lives.Add() : *known;
    life.set_type(angel ? 2 : 1);
    life.set_refer(refer);
    life.set_hp(int(std::max<int64_t>(0, unit->getIntValue(K::hp))));
    life.set_max_hp(int(unit->getIntValue(K::max_hp)));
    life.set_energy(int(unit->getIntValue(K::energy)));
    life.set_max_energy(int(unit->getIntValue(K::max_energy)));
  }
}

static StartDeltas deltasOf(const TrialUnit& life, int position) {
  constexpr int kHp = 1, kEnergy = 2;
  StartDeltas deltas;
  deltas.set_position(position);
  auto set = [&](int attribute, int value) {
    StartDelta& delta = *deltas.add_deltas();
    delta.set_attr(attribute), delta.set_scale(-1), delta.set_value(value);
  };
  if (life.type() == 1) set(kHp, life.hp());
  set(kEnergy, life.energy());
  return deltas;
}

WarDefenders teamDefenders(const ServerTeamBase& team, const Lives& lives) {
  WarDefenders defenders;
  Fighters fighters;
  *defenders.reply.mutable_defender() = team;
  for (auto& unit : team.units()) {
    fighters.push_back(toFighter(unit));
    bool angel = unit.type() % 2 == 0;
    if (auto* life = lifeOf(lives, angel, unit.refer()))
      *defenders.reply.add_defender_delta() = deltasOf(*life, angel ? 0 : unit.position());
  }
  defenders.wave.fighters = fighters;
  defenders.wave.deltas = toDeltas(defenders.reply.defender_delta());
  return defenders;
}

WarDefenders monsterDefenders(GameServer& server, int stage, int level, const Lives& lives) {
  constexpr int kMonsters = 4;
  WarDefenders defenders;
  defenders.level = level;
  defenders.reply.set_defender_type(kMonsters);
  defenders.reply.set_level(stage);
  defenders.reply.set_defender_npc_level(level);
  auto waves = stageWaves(server.tables(), server.row("stage_info", "entry", stage));
  for (auto& monster : waves.empty() ? Fighters() : waves.front()) {
    auto* life = lifeOf(lives, monster.type % 2 == 0, monster.position);
    if (life && life->type() == 1 && life->hp() <= 0) continue;
    defenders.wave.fighters.push_back(monster);
    defenders.reply.add_defender_npc_lives(monster.type % 2 ? monster.position : 7);
    if (life) *defenders.reply.add_defender_delta() = deltasOf(*life, monster.position);
  }
  defenders.wave.deltas = toDeltas(defenders.reply.defender_delta());
  return defenders;
}

WarFightEnd runWarFight(GameServer& server, Player& player, const FightResult& played, Lives& attackers,
                        const WarDefenders& defenders, Lives& defenderLives) {
  const FightTicket& ticket = player.state<FightTicket>();
  FightRecordRes record;
  record.set_fight_type(ticket.fight_type());
  *record.mutable_urandom() = ticket.units().urandom();
  FightTeam& team = *record.add_teams();
  *team.mutable_team() = ticket.units().team_base();
  const WarAttackers& sent = player.state<WarAttackers>();
  for (auto& unit : team.team().units()) {
    bool angel = unit.type() % 2 == 0;
    if (!angel && isHired(sent, unit.position())) continue;
    if (auto* life = lifeOf(attackers, angel, unit.refer()))
      *team.add_deltas() = deltasOf(*life, angel ? 0 : unit.position());
  }
  WaveFight fight = fightOf(ticket.units(), played.ops());
  fight.attackerDeltas = toDeltas(team.deltas());
  fight.waves = {defenders.wave};
  if (defenders.level)
    fight.strengthen = [level = defenders.level](BattleTeam& enemies) { growForGuildWar(enemies, level, 1); };
  FightRun run(server.battles(), std::move(fight));
  if (std::string error = run.begin(); !error.empty()) {
    logError("a fight of the guild war can't be run: %s", error.c_str());
    return {};
  }
  BattleResult result = run.engine.run();
  keepLives(run.fullAttackers(), attackers, false, sent);
  keepLives(run.fullDefenders(), defenderLives, defenders.level > 0);
  WarFightEnd end{.win = result.attackerWin && result.error.empty()};
  if (end.win) end.star = result.score;
  if (played.stats_size() && bool(played.fight_result()) != end.win)
    logError("a fight of the guild war ends differently here");
  if (defenders.level) return end;
  FightTeam& enemies = *record.add_teams();
  *enemies.mutable_team() = defenders.reply.defender();
  *enemies.mutable_deltas() = defenders.reply.defender_delta();
  record.set_fight_result(end.win);
  record.set_fight_score(end.star);
  record.set_ticks(result.ticks);
  if (played.ops_size()) {
    record.set_fight_mode(MODE_GLOBAL_MANUAL);
    *record.mutable_op() = played.ops(0).op();
  }
  end.record = server.players().keepFight(record);
  return end;
}

void rememberAttack(WarRecords& records, WarRecord record) {
  constexpr int kMost = 20;
  *records.Add() = std::move(record);
  std::rotate(records.pointer_begin(), records.pointer_end() - 1, records.pointer_end());
  if (records.size() > kMost) records.RemoveLast();
}

// --- attacks on who is away

std::vector<int64_t> raidTimes(GameServer& server, const WarRecords& records) {
  constexpr int64_t kPause = 5 * 3600;
  constexpr size_t kMost = 6;
  std::vector<int64_t> times;
  int64_t last = records.empty() ? server.now() : records[0].fight_time();
  while (times.size() < kMost && (last += kPause + int64_t(server.random()() % 7200)) <= server.now())
    times.push_back(last);
  return times;
}

Player* rivalOf(GameServer& server, const Merits& merits, Player& player) {
  std::vector<Player*> rivals;
  for (auto& merit : merits)
    if (Player* other =
            merit.idle() && merit.guild() != player.info().guild_id() ? server.players().find(merit.player()) : nullptr;
        other && other->info().level() <= player.info().level() + 2)
      rivals.push_back(other);
  return rivals.empty() ? nullptr : rivals[server.random()() % rivals.size()];
}

bool raid(GameServer& server, Player& rival, const ServerTeamBase& defence, WarRecords& records, WarRecord record) {
  FightRecordRes fight;
  duel(server, fight, fightTeam(server, rival, bestTeam(rival)), {defence});
  record.set_is_win(fight.fight_result() == 0);
  record.set_enemy_nickname(rival.info().nickname());
  record.set_batch_id(server.players().keepFight(fight));
  rememberAttack(records, record);
  return record.is_win();
}

// --- the map

int64_t bossStart(GameServer& server) { return server.nextDay() - 86400; }
int64_t bossEnd(GameServer& server) { return server.nextDay() - 3600; }

void tellBossTime(Session& session) {
  WarBossTimeNtf first;
  first.set_attacktime(bossStart(session.server)), first.set_endtime(bossEnd(session.server));
  WarBossTimeNtf2 second;
  second.set_endtime(bossEnd(session.server));
  if (session.service == kFirstWar) session.push(first);
  else session.push(second);
}

void refreshEvents(GameServer& server, WarMember& member) {
  constexpr int kKinds[] = {1, 2, 3, 1, 2, 1, 2};
  if (server.now() < member.next_event()) return;
  member.set_next_event(server.now() + kEventPause);
  while (member.events_size() < kEvents) {
    WarEvent& event = *member.add_events();
    event.set_id(member.last_event() + 1);
    member.set_last_event(event.id());
    event.set_entry(kKinds[event.id() % kEvents]);
    if (event.entry() != 2) continue;
    int level = 1 + int(server.random()() % 3);
    event.set_level(3200000 + level);
    event.set_defender_npc_level(20 + 10 * level);
  }
}

}  // namespace zaro::server
