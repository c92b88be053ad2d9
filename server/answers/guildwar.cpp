// The first guild war. Eight guilds hold the mines of twelve islands; who beats a mine's defenders may take it.
#include <algorithm>
#include <numeric>
#include <set>

#include "proto/battle.pb.h"
#include "proto/guildwar.pb.h"
#include "server/fights.h"
#include "server/guild_war.h"
#include "server/letters.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;

namespace {

constexpr int kRuns = 2, kPerPage = 6;
constexpr int kProtections = 3;
constexpr int64_t kProtectionTime = 4 * 3600, kAttackTime = 600, kClaimTime = 600, kDay = 86400;
constexpr double kIslandBonus = 0.15;
constexpr int64_t kWinExploit = 20, kHeldMoney = 30;

int levelOf(GameServer& server, int island) {
  return int(server.row("guildwar_island_info", "entry", island).integer("level"));
}
int guardsOf(int level) { return 3200000 + level; }
int guardLevel(int level) { return 18 + level * 10; }

HeldMine* findMine(GameServer& server, int id) {
  for (auto& mine : *warWorld(server).mutable_mines())
    if (mine.id() == id) return &mine;
  return nullptr;
}

std::vector<HeldMine*> minesOf(GameServer& server, const std::function<bool(const HeldMine&)>& which) {
  std::vector<HeldMine*> mines;
  for (auto& mine : *warWorld(server).mutable_mines())
    if (which(mine)) mines.push_back(&mine);
  return mines;
}
std::vector<HeldMine*> minesOf(GameServer& server, const Player& player) {
  return minesOf(server, [&](auto& mine) { return mine.owner() == player.id(); });
}

int64_t guildHolding(GameServer& server, const HeldMine& mine) {
  Player* owner = mine.owner() ? server.players().find(mine.owner()) : nullptr;
  return owner ? owner->info().guild_id() : 0;
}

// --- what a mine tells and gives

// The guild that holds half of an island's mines or more gets a bonus there. Nobody rules the richest ones.
int64_t rulerOf(GameServer& server, int island) {
  if (levelOf(server, island) == 3) return 0;
  std::map<int64_t, int> held;
  auto mines = minesOf(server, [&](auto& mine) { return mine.island() == island; });
  for (auto* mine : mines)
    if (int64_t guild = guildHolding(server, *mine); guild && ++held[guild] * 2 >= int(mines.size())) return guild;
  return 0;
}

int yieldOf(GameServer& server, const HeldMine& mine) {
  return int(server.row("guildwar_island_efficiency", "entry", levelOf(server, mine.island())).integer("amount"));
}

// What raises it: a better island, the guild that rules there, and what the holder's guild has learned.
std::array<double, 3> bonusesOf(GameServer& server, const HeldMine& mine) {
  int64_t guild = guildHolding(server, mine);
  bool rules = guild && rulerOf(server, mine.island()) == guild;
  return {0.1 * (levelOf(server, mine.island()) - 1), rules ? kIslandBonus : 0,
          kMiningBonus * miningLevel(server, guild)};
}
double bonusYield(GameServer& server, const HeldMine& mine) {
  auto bonuses = bonusesOf(server, mine);
  return yieldOf(server, mine) * std::accumulate(bonuses.begin(), bonuses.end(), 0.0);
}

// What a mine has brought in until then, since its owner was paid.
int64_t gathered(GameServer& server, const HeldMine& mine, int64_t until) {
  int64_t from = std::max(mine.paid(), mine.since());
  double hours = double(until - from) / 3600;
  return mine.owner() && until > from ? int64_t(hours * (yieldOf(server, mine) + bonusYield(server, mine))) : 0;
}
int64_t today(GameServer& server) { return server.nextDay() - kDay; }
// Who beats the defence gets half of what has come in today.
int64_t robbed(GameServer& server, const HeldMine& mine, int64_t when) {
  return (gathered(server, mine, when) - gathered(server, mine, std::min(when, today(server)))) / 2;
}

Drop resourceOf(GameServer& server, const HeldMine& mine, int64_t amount) {
  Row island = server.row("guildwar_island_info", "entry", mine.island());
  Drop drop;
  drop.set_category(int(island.integer("resource_type"))), drop.set_refer(int(island.integer("resource_refer")));
  drop.set_amount(amount);
  return drop;
}

// --- a mine changes hands

// Nobody holds it any more: monsters guard it, without protection and unharmed. Who held it gets the rest of what it
// has brought in, wherever he is.
void release(GameServer& server, HeldMine& mine, int64_t when, int64_t lost = 0) {
  Player* owner = mine.owner() ? server.players().find(mine.owner()) : nullptr;
  if (int64_t rest = owner && isPlayed(*owner) ? gathered(server, mine, when) - lost : 0; rest > 0) {
    sendLetter(server, *owner, Letter::MineYield, {resourceOf(server, mine, rest)});
    server.players().save(*owner);
  }
  HeldMine free;
  free.set_id(mine.id()), free.set_island(mine.island()), free.set_idx(mine.idx());
  mine = free;
}

void take(GameServer& server, HeldMine& mine, Player& owner, const Team& team, int64_t when, int64_t lost = 0) {
  release(server, mine, when, lost);
  mine.set_owner(owner.id()), mine.set_since(when);
  *mine.mutable_team() = team;
}

// Whoever attacks a mine or has won it keeps others away for a while; who only means to, doesn't.
void claim(GameServer& server, HeldMine& mine, const Player& rival, bool won) {
  mine.set_rival(rival.id()), mine.set_won(won);
  mine.set_rival_until(server.now() + (won ? kClaimTime : kAttackTime));
}
bool isClaimed(GameServer& server, const HeldMine& mine) {
  Player* rival = mine.rival() && mine.rival_until() > server.now() ? server.players().find(mine.rival()) : nullptr;
  if (!rival || mine.won()) return rival;
  const WarOrder* fight = begunFight(*rival, kMineFight);
  return rival->state<WarMember>().mine() == mine.id() || (fight && fight->target() == mine.id());
}
bool isTakenBy(GameServer& server, const HeldMine& mine, const Player& player) {
  return isClaimed(server, mine) && mine.rival() == player.id() && mine.won();
}
bool isBusy(GameServer& server, const HeldMine& mine, const Player& player) {
  return isClaimed(server, mine) && mine.rival() != player.id();
}
bool canBeAttacked(GameServer& server, const HeldMine& mine, Player& player) {
  bool ours = mine.owner() && guildHolding(server, mine) == player.info().guild_id();
  return !ours && !isBusy(server, mine, player) && !isTakenBy(server, mine, player);
}

// Every morning the player gets what his mines have brought in until then.
void payMines(GameServer& server, Player& player) {
  Drops yield;
  for (auto* mine : minesOf(server, player)) {
    if (int64_t amount = gathered(server, *mine, today(server))) yield.push_back(resourceOf(server, *mine, amount));
    mine->set_paid(std::max(mine->paid(), today(server)));
  }
  if (!yield.empty()) sendLetter(server, player, Letter::MineYield, yield);
}

// --- the war

// It has gone on for a while: most mines are held, merits have been won.
void beginWar(GameServer& server) {
  WarWorld& war = warWorld(server);
  if (war.mines_size()) return;
  DrawnBefore before(server, 945196);  // the ready player `mid` holds two mines among strong and weak neighbours
  constexpr int kMines[] = {0, 9, 8, 6};
  beginCamps(server, *war.mutable_guilds(), *war.mutable_merits());
  *war.mutable_mvp() = mvpOf(server, war.merits());
  std::vector<Player*> all;
  for (auto& merit : war.merits()) all.push_back(server.players().find(merit.player()));
  for (auto& island : server.table("guildwar_island_info")) {
    if (island.integer("type") != 2) continue;
    int level = int(island.integer("level"));
    for (int i = 1; i <= kMines[std::clamp(level, 1, 3)]; ++i) {
      HeldMine& mine = *war.add_mines();
      mine.set_island(int(island.integer("entry")));
      mine.set_idx(i);
      mine.set_id(mine.island() * 100 + i);
      if (i % 3 == 1 || all.empty()) continue;  // monsters
      Player* owner = all[server.random()() % all.size()];
      if (minesOf(server, *owner).size() >= 2) continue;
      take(server, mine, *owner, bestTeam(*owner), server.now() - int64_t(600 + server.random()() % 40000));
      if (server.random()() % 5 == 0) mine.set_protected_until(server.now() + int64_t(server.random()() % 7200));
    }
  }
}

// The player's guild has a camp. False when there is no room for it.
bool joinWar(GameServer& server, Player& player) {
  beginWar(server);
  WarWorld& war = warWorld(server);
  int64_t guild = player.info().guild_id();
  if (std::find(war.guilds().begin(), war.guilds().end(), guild) != war.guilds().end()) return true;
  auto left = takePart(server, *war.mutable_guilds(), *war.mutable_merits(), guild);
  if (!left) return false;
  for (auto* mine : minesOf(server, [&](auto& mine) { return *left && guildHolding(server, mine) == *left; }))
    release(server, *mine, server.now());
  return true;
}

void tellGuilds(GameServer& server, google::protobuf::RepeatedPtrField<WarGuild>& list) {
  for (int64_t id : warWorld(server).guilds()) {
    WarGuild& guild = *list.Add();
    *guild.mutable_member() = guidOf(id);
    guild.set_name(guildName(server, id));
    guild.set_mines(int(minesOf(server, [&](auto& mine) { return guildHolding(server, mine) == id; }).size()));
  }
}

WarFightRes defenceOf(GameServer& server, const HeldMine& mine, const Lives& lives) {
  if (Player* owner = mine.owner() ? server.players().find(mine.owner()) : nullptr;
      owner && isOwnTeam(*owner, mine.team()))
    return teamDefence(warTeam(server, kFirstWar, *owner, mine.team()), lives);
  int level = levelOf(server, mine.island());
  return monsterDefence(server, guardsOf(level), guardLevel(level), lives);
}

// An event on either sea.
WarEvent* findEvent(Player& player, int id, int kind) {
  for (int war : {kFirstWar, kSecondWar})
    for (auto& event : *visitOf(player, war).mutable_events())
      if (event.id() == id && event.entry() == kind) return &event;
  return nullptr;
}
int seaOf(Player& player, int id) {
  for (auto& event : visitOf(player, kSecondWar).events())
    if (event.id() == id) return kSecondWar;
  return kFirstWar;
}
void removeEvent(Player& player, int id) {
  auto& events = *visitOf(player, seaOf(player, id)).mutable_events();
  events.erase(std::remove_if(events.begin(), events.end(), [&](auto& event) { return event.id() == id; }),
               events.end());
}

// --- attacks

// The attack is over; who fell in it needs a long rest.
void endAttack(GameServer& server, Player& player) {
  WarMember& member = player.state<WarMember>();
  if (HeldMine* mine = findMine(server, member.mine()); mine && mine->rival() == player.id() && !mine->won())
    mine->set_rival(0);
  restFallen(server, player, member.lives());
  member.clear_lives();
  member.set_mine(0), member.set_until(0);
}

// The player's attack on a mine, if one runs.
WarMember& attackOf(GameServer& server, Player& player) {
  WarMember& member = player.state<WarMember>();
  if (member.mine() && member.until() <= server.now()) endAttack(server, player);
  return member;
}

void endHunt(GameServer& server, Player& player) {
  WarVisits& visits = player.state<WarVisits>();
  restFallen(server, player, visits.hunters());
  visits.clear_hunters();
  visits.set_hunt(0);
}

// Whether somebody else fights for the mine, or the player has won it and may take it.
int statusOf(GameServer& server, const HeldMine& mine, const Player& player) {
  enum { Quiet, Fought, Won };
  return isBusy(server, mine, player) ? Fought : isTakenBy(server, mine, player) ? Won : Quiet;
}

Drop meritsOf(int64_t exploit) {
  Drop merits;
  merits.set_category(GUILD_XZ_TYPE), merits.set_amount(exploit);
  return merits;
}
// At least what it yields in an hour, and merits.
Drops lootOf(GameServer& server, const HeldMine& mine) {
  return {resourceOf(server, mine, std::max<int64_t>(yieldOf(server, mine), robbed(server, mine, server.now()))),
          meritsOf(kWinExploit)};
}

void tellPrizes(Session& session) {
  WarPrizeNtf news;
  for (auto& record : session.player->state<WarMember>().records())
    if (record.is_win() == 1 && !record.prize_taken()) news.set_prize(news.prize() + 1);
  session.push(news);
}

void tellOwner(GameServer& server, Player& enemy, const HeldMine& mine, const WarFightEnd& fight) {
  Player* owner = mine.owner() ? server.players().find(mine.owner()) : nullptr;
  if (!owner) return;
  WarRecord record;
  record.set_is_win(!fight.win);
  record.set_enemy_nickname(enemy.info().nickname());
  record.set_island_id(mine.island());
  record.set_fight_time(server.now());
  record.set_batch_id(fight.record);
  rememberAttack(*owner->state<WarMember>().mutable_records(), record);
  server.players().save(*owner);
  if (Session* session = server.sessionOf(owner->id())) tellPrizes(*session);
}

// A fight for a mine is over; `played` is null when the player has left it.
WarFightEnd endMineFight(GameServer& server, Player& player, const FightResult* played, GuildMineOutRes& reply) {
  HeldMine* target = findMine(server, player.state<WarOrder>().target());
  if (!target) return closeFight(server, player), WarFightEnd();  // of a map that was
  HeldMine& mine = *target;
  WarMember& member = player.state<WarMember>();
  if (!canBeAttacked(server, mine, player)) {  // it took him too long: others have been there
    Lives theirs;
    WarFightEnd late = endFight(server, player, played, *member.mutable_lives(), theirs);
    return endAttack(server, player), late;
  }
  WarFightEnd end = endFight(server, player, played, *member.mutable_lives(), *mine.mutable_lives());
  member.set_mine(mine.id());
  member.set_until(server.now() + kAttackTime);
  claim(server, mine, player, false);
  tellOwner(server, player, mine, end);
  if (!end.win) return end;
  Drops loot = lootOf(server, mine);
  if (!mine.owner()) {  // as the window with the monsters has promised
    int64_t drops =
        server.row("stage_info", "entry", guardsOf(levelOf(server, mine.island()))).integer("visible_drops");
    loot = rollDrop(server.tables(), drops, server.random());
  }
  for (auto& drop : player.give(loot)) *reply.add_prizes() = drop;
  addMerit(*warWorld(server).mutable_merits(), player, kWinExploit, mine.island());
  endAttack(server, player);
  release(server, mine, server.now(), robbed(server, mine, server.now()));
  if (int(minesOf(server, player).size()) >= mostMines(player)) return end;
  claim(server, mine, player, true);
  reply.set_rob_success(1);
  return end;
}

// Mines that nobody protects are attacked while their owner is away. Who beats the defence has the mine.
void passTime(GameServer& server, Player& player) {
  WarRecords& records = *player.state<WarMember>().mutable_records();
  for (int64_t time : raidTimes(server, records)) {
    auto mines = minesOf(server, [&](auto& mine) {
      return mine.owner() == player.id() && mine.since() < time && mine.protected_until() < time;
    });
    Player* rival = rivalOf(server, warWorld(server).merits(), player);
    if (mines.empty() || !rival) return;
    HeldMine& mine = *mines[server.random()() % mines.size()];
    WarRecord record;
    record.set_island_id(mine.island());
    record.set_fight_time(time);
    if (raid(server, {fightTeam(server, *rival, bestTeam(*rival))}, {warTeam(server, kFirstWar, player, mine.team())},
             records, record))
      continue;
    take(server, mine, *rival, bestTeam(*rival), time, robbed(server, mine, time));
  }
}

std::set<int> unitsOf(const Team& team) {
  std::set<int> units(team.heroes().begin(), team.heroes().end());
  units.insert(-team.angel());  // angels and heroes may have the same numbers
  units.erase(0);
  return units;
}
// Nobody defends two mines. `teams` is to come, the others stay.
bool standTwice(GameServer& server, const Player& player, const std::vector<std::pair<HeldMine*, Team>>& teams) {
  std::map<const HeldMine*, std::set<int>> all;
  for (auto* mine : minesOf(server, player)) all[mine] = unitsOf(mine->team());
  for (auto& [mine, team] : teams) all[mine] = unitsOf(team);
  for (auto& [mine, team] : teams) {
    std::set<int> before = unitsOf(mine->team());
    for (int unit : unitsOf(team))
      for (auto& [other, units] : all)
        if (other != mine && units.contains(unit) && !before.contains(unit)) return true;
  }
  return false;
}

// Whoever comes to the map for the first time finds that something has happened already.
void welcome(GameServer& server, Player& player) {
  WarMember& member = player.state<WarMember>();
  if (member.welcomed()) return;
  member.set_welcomed(true);
  constexpr int kTries = 8;
  for (int i = 5; i >= 0; --i) {
    WarRecord record;
    record.set_island_id(101 + i);
    record.set_fight_time(server.now() - 1200 - i * 7000);
    WarRecords story;  // the defence held, but for the last time
    for (int tries = 0; tries < kTries; ++tries) {
      Player* rival = rivalOf(server, warWorld(server).merits(), player);
      if (!rival) return;
      story.Clear();
      if (raid(server, {fightTeam(server, *rival, bestTeam(*rival))}, {fightTeam(server, player, bestTeam(player))},
               story, record) == (i > 0))
        break;
    }
    rememberAttack(*member.mutable_records(), story[0]);
  }
}

}  // namespace

void leaveWarFight(GameServer& server, Player& player) {
  GuildMineOutRes nothing;
  WarVisits& visits = player.state<WarVisits>();
  if (begunFight(player, kMineFight)) {
    endMineFight(server, player, nullptr, nothing);
  } else if (begunFight(player, kHuntFight)) {
    Lives monsters;
    visits.set_hunt(player.state<WarOrder>().target());
    endFight(server, player, nullptr, *visits.mutable_hunters(), monsters);
  }
  leaveRobbery(server, player);
  leaveBoss(server, player);
}

static void answerMap(GameServer& server) {
  server.on<WarStateReq, WarStateRes>([&](Session& session, const WarStateReq&, WarStateRes&) {
    leaveWarFight(server, *session.player);
    WarStateNtf state;
    state.set_season_state(kRuns);
    session.push(state, session.service);
    return 0;
  });

  server.on<WarMapReq, WarMapRes>([&](Session& session, const WarMapReq&, WarMapRes& reply) {
    Player& player = *session.player;
    if (!player.info().guild_id()) return status::kNoGuild;
    if (!joinWar(server, player)) return status::kFull;
    welcome(server, player);
    passTime(server, player);
    tellPrizes(session);
    WarWorld& war = warWorld(server);
    WarMember& member = attackOf(server, player);
    reply.set_match_mines(war.mines_size());
    reply.set_match_prize_fix(1);
    reply.set_own_mines(int(minesOf(server, player).size()));
    reply.set_max_own_mines(mostMines(player));
    tellGuilds(server, *reply.mutable_guilds());
    for (int i = 0; i < war.guilds_size(); ++i) {
      WarIsland& camp = *reply.add_islands();
      camp.set_id(i + 1), camp.set_type(1);
      *camp.mutable_member() = guidOf(war.guilds(i));
    }
    for (auto& island : server.table("guildwar_island_info"))
      if (int type = int(island.integer("type")); type == 2 || type == 3) {
        WarIsland& one = *reply.add_islands();
        one.set_id(int(island.integer("entry"))), one.set_type(type);
      }
    for (auto& buff : buffsOf(server, player.info().guild_id())) *reply.add_buffs() = buff;
    reply.set_renter_times(visitOf(player, kFirstWar).hires());
    reply.set_max_renter_times(kWarHires);
    tellBossTime(session);
    reply.set_protection_times(member.protections());
    reply.set_max_protection_times(kProtections);
    auto won = minesOf(server, [&](auto& mine) { return isTakenBy(server, mine, player); });
    if (HeldMine* mine = won.empty() ? findMine(server, member.mine()) : won[0]) {
      reply.set_state(won.empty() ? 1 : 2);
      reply.set_island_id(mine->island()), reply.set_mine_id(mine->id()), reply.set_mine_index(mine->idx());
      reply.set_mine_level(levelOf(server, mine->island()));
      reply.set_cd(won.empty() ? member.until() : mine->rival_until());
    }
    return 0;
  });

  server.on<WarGuildsReq, WarGuildsRes>([&](Session&, const WarGuildsReq&, WarGuildsRes& reply) {
    tellGuilds(server, *reply.mutable_guilds());
    return 0;
  });

  server.on<WarIslandsReq, WarIslandsRes>([&](Session&, const WarIslandsReq& request, WarIslandsRes& reply) {
    for (int id : request.ids()) {
      WarIslandMines& island = *reply.add_islands();
      island.set_id(id);
      std::map<int64_t, int> held;
      for (auto* mine : minesOf(server, [&](auto& mine) { return mine.island() == id; })) {
        island.set_mines(island.mines() + 1);
        if (int64_t guild = guildHolding(server, *mine)) ++held[guild];
      }
      for (auto [guild, count] : held) {
        WarOccupancy& one = *island.add_guild_occupancys();
        *one.mutable_member() = guidOf(guild);
        one.set_occupancy(count);
      }
    }
    return 0;
  });

  server.on<WarEventsReq, WarEventsRes>([&](Session& session, const WarEventsReq&, WarEventsRes& reply) {
    refreshEvents(server, *session.player, session.service);
    *reply.mutable_revents() = visitOf(*session.player, session.service).events();
    return 0;
  });

  server.on<WarGiftReq, WarGiftRes>([&](Session& session, const WarGiftReq& request, WarGiftRes& reply) {
    if (!findEvent(*session.player, request.id(), 1)) return status::kChanged;
    removeEvent(*session.player, request.id());
    Drop gold;
    gold.set_category(COST_COIN_TYPE), gold.set_amount(2000 + session.player->info().level() * 200);
    Drop island;
    island.set_category(ITEM_TYPE), island.set_refer(70002), island.set_amount(2);
    for (auto& drop : session.player->give({gold, island})) *reply.add_prizes() = drop;
    reply.set_id(request.id());
    return 0;
  });
}

static void answerMines(GameServer& server) {
  server.on<WarIslandReq, WarIslandRes>([&](Session& session, const WarIslandReq& request, WarIslandRes& reply) {
    auto mines = minesOf(server, [&](auto& mine) { return mine.island() == request.id(); });
    if (mines.empty()) return status::kNotFound;
    int page = request.page();
    for (auto* mine : mines)
      if (!page && mine->owner() == session.player->id()) page = (mine->idx() - 1) / kPerPage + 1;
    page = std::clamp(page, 1, int(mines.size() + kPerPage - 1) / kPerPage);
    reply.set_page(page);
    reply.set_mine_count(int(mines.size()));
    for (auto* mine : mines) {
      reply.add_mine_ids(mine->id());
      if ((mine->idx() - 1) / kPerPage + 1 != page) continue;
      WarMine& one = *reply.add_mines();
      one.set_id(mine->id());
      one.set_protection_cd(mine->protected_until());
      one.set_defender_npc_group(guardsOf(levelOf(server, mine->island())));
      one.set_status(statusOf(server, *mine, *session.player));
      Player* owner = mine->owner() ? server.players().find(mine->owner()) : nullptr;
      if (!owner) continue;
      one.set_occupied(mine->since());
      *one.mutable_owner()->mutable_id() = guidOf(owner->id());
      *one.mutable_owner()->mutable_guild_id() = guidOf(owner->info().guild_id());
      one.mutable_owner()->set_name(owner->info().nickname());
      one.mutable_owner()->set_level(owner->info().level());
    }
    if (int64_t ruler = rulerOf(server, request.id()))
      reply.set_guild_name(guildName(server, ruler)), reply.set_addition(kIslandBonus);
    return 0;
  });

  server.on<WarMineInfoReq, WarMineInfoRes>(
      [&](Session& session, const WarMineInfoReq& request, WarMineInfoRes& reply) {
        HeldMine* mine = findMine(server, request.mine_id());
        if (!mine) return status::kNotFound;
        Player& player = *session.player;
        int level = levelOf(server, mine->island());
        reply.set_mine_id(mine->id());
        reply.set_base_efficiency(yieldOf(server, *mine));
        reply.set_extra_efficiency(int(bonusYield(server, *mine)));
        Player* owner = mine->owner() ? server.players().find(mine->owner()) : nullptr;
        bool ours = owner && owner->info().guild_id() == player.info().guild_id();
        if (isClaimed(server, *mine) && mine->won()) {
          reply.set_defender_type(5);
          reply.set_attacker_name(server.players().find(mine->rival())->info().nickname());
          reply.set_cd(mine->rival_until());
          return 0;
        }
        if (!owner) {
          reply.set_defender_type(4);
          reply.set_level(guardsOf(level));
          reply.set_defender_npc_level(guardLevel(level));
          return 0;
        }
        reply.set_defender_type(owner == &player ? 1 : ours ? 2 : 3);
        WarDefender& defender = *reply.mutable_defender();
        defender.set_district(guidOf(0).h32());
        defender.set_guild(owner->info().guild_id());
        defender.set_guild_name(owner->info().guild_name());
        *defender.mutable_team() = fightTeam(server, *owner, mine->team());
        defender.mutable_team()->set_origin(kDistrictName);
        for (auto& buff : buffsOf(server, owner->info().guild_id())) reply.add_defender_buffs(buff.entry());
        reply.set_resource_amount(gathered(server, *mine, server.now()));
        reply.set_cd(mine->since());
        reply.set_protection_cd(mine->protected_until());
        for (auto& loot : lootOf(server, *mine)) *reply.add_drop() = loot;
        return 0;
      });

  server.on<WarOwnMinesReq, WarOwnMinesRes>([&](Session& session, const WarOwnMinesReq&, WarOwnMinesRes& reply) {
    for (auto* mine : minesOf(server, *session.player)) {
      WarOwnMine& one = *reply.add_mines();
      one.set_id(mine->id()), one.set_island_id(mine->island()), one.set_idx(mine->idx());
      one.set_page((mine->idx() - 1) / kPerPage + 1);
      one.set_efficiency(yieldOf(server, *mine));
      one.set_efficiency_fix(bonusYield(server, *mine));
      for (double bonus : bonusesOf(server, *mine)) one.add_efficiency_factors(bonus);
      one.set_accumulation(gathered(server, *mine, server.now()));
      one.set_protection_cd(mine->protected_until());
      one.set_protection_time(kProtectionTime);
    }
    reply.set_occupy_limit(mostMines(*session.player));
    reply.set_award_time(server.nextDay());
    return 0;
  });

  server.on<WarProtectReq, WarProtectRes>([&](Session& session, const WarProtectReq& request, WarProtectRes& reply) {
    HeldMine* mine = findMine(server, request.mine_id());
    WarMember& member = session.player->state<WarMember>();
    if (!mine || mine->owner() != session.player->id()) return status::kChanged;
    if (member.protections() >= kProtections) return status::kNoTimesLeft;
    if (mine->protected_until() >= server.now()) return status::kAlreadyDone;
    member.set_protections(member.protections() + 1);
    mine->set_protected_until(server.now() + kProtectionTime);
    reply.set_mine_id(mine->id());
    reply.set_protection_cd(mine->protected_until());
    return 0;
  });

  server.on<WarDefencesReq, WarDefencesRes>([&](Session& session, const WarDefencesReq&, WarDefencesRes& reply) {
    for (auto* mine : minesOf(server, *session.player)) {
      auto add = [&](int type, int entry, int place) {
        if (!entry) return;
        auto& unit = *reply.add_units();
        unit.set_h32(type), unit.set_l32(entry);
        reply.add_mines(mine->id()), reply.add_positions(place), reply.add_islands(mine->island());
        reply.add_mine_levels(levelOf(server, mine->island()));
      };
      add(2, mine->team().angel(), 0);
      for (int i = 0; i < mine->team().heroes_size(); ++i) add(1, mine->team().heroes(i), i + 1);
    }
    return 0;
  });

  server.on<WarSetDefencesReq, WarSetDefencesRes>([&](Session& session, const WarSetDefencesReq& request,
                                                      WarSetDefencesRes& reply) {
    Player& player = *session.player;
    int room = mostMines(player) - int(minesOf(server, player).size());
    std::vector<std::pair<HeldMine*, Team>> teams;
    for (auto& defence : request.defences()) {
      HeldMine* mine = findMine(server, defence.mine_id());
      bool own = mine && mine->owner() == player.id();
      if (!mine || defence.units_size() != 7 || (!own && !isTakenBy(server, *mine, player))) return status::kChanged;
      Team team;
      team.set_angel(defence.units(0));
      for (int i = 1; i < 7; ++i) team.add_heroes(defence.units(i));
      bool empty = std::all_of(defence.units().begin(), defence.units().end(), [](int unit) { return unit == 0; });
      if (!empty && !isOwnTeam(player, team)) return status::kInvalidTeam;
      if (!empty && !own && --room < 0) return status::kNoTimesLeft;
      if (empty) team.Clear();
      teams.emplace_back(mine, team);
    }
    if (standTwice(server, player, teams)) return status::kInvalidTeam;
    for (auto& [mine, team] : teams) {
      if (team.heroes_size() == 0) {  // nobody stays there
        release(server, *mine, server.now());
      } else if (mine->owner() == player.id()) {
        *mine->mutable_team() = team;
        mine->clear_lives();
      } else {
        take(server, *mine, player, team, server.now());
        mine->set_protected_until(server.now() + kProtectionTime / 4);
      }
    }
    reply.set_own_mines(int(minesOf(server, player).size()));
    reply.set_guild_mines(int(
        minesOf(server, [&](auto& mine) { return guildHolding(server, mine) == player.info().guild_id(); }).size()));
    return 0;
  });

  server.on<WarRecordsReq, WarRecordsRes>([](Session& session, const WarRecordsReq&, WarRecordsRes& reply) {
    if (session.service == kFirstWar) *reply.mutable_records() = session.player->state<WarMember>().records();
    else *reply.mutable_records() = session.player->state<SpardaMember>().records();
    return 0;
  });

  server.on<WarRecordInfoReq, WarRecordInfoRes>(
      [&](Session&, const WarRecordInfoReq& request, WarRecordInfoRes& reply) {
        auto fight = server.players().fight(request.batch_id());
        if (!fight || fight->teams_size() != 2) return status::kNotFound;
        WarBattle& battle = *reply.add_records();
        battle.set_is_win(!fight->fight_result());
        *battle.mutable_attackers() = fight->teams(0).team().units();
        *battle.mutable_defenders() = fight->teams(1).team().units();
        battle.set_reporter_id(request.batch_id());
        return 0;
      });

  server.on<WarRecordPrizeReq, WarRecordPrizeRes>([](Session& session, const WarRecordPrizeReq& request,
                                                     WarRecordPrizeRes& reply) {
    auto& records = *session.player->state<WarMember>().mutable_records();
    auto record = std::find_if(records.begin(), records.end(),
                               [&](auto& one) { return one.batch_id() == request.batch_id() && one.is_win() == 1; });
    if (record == records.end()) return status::kNotFound;
    if (record->prize_taken()) return status::kAlreadyDone;
    record->set_prize_taken(true);
    Drops prizes(2);
    prizes[0].set_category(COST_SOCIATYSHOP_TYPE), prizes[0].set_amount(kHeldMoney);
    prizes[1].set_category(GUILD_XZ_TYPE), prizes[1].set_amount(kWinExploit / 2);
    reply.set_batch_id(request.batch_id());
    reply.set_count(int(prizes.size()));
    for (auto& drop : session.player->give(prizes)) *reply.add_prizes() = drop;
    tellPrizes(session);
    return 0;
  });

  server.on<WarForgoReq, WarForgoRes>([&](Session& session, const WarForgoReq&, WarForgoRes&) {
    for (auto* mine : minesOf(server, [&](auto& mine) { return isTakenBy(server, mine, *session.player); }))
      release(server, *mine, server.now());
    return 0;
  });
}

static void answerAttacks(GameServer& server) {
  server.on<WarMineLineReq, WarLineRes>([&](Session& session, const WarMineLineReq& request, WarLineRes& reply) {
    WarMember& member = attackOf(server, *session.player);
    endHunt(server, *session.player);
    if (!findMine(server, request.mine_id())) return status::kNotFound;
    tellActivities(server, *session.player, *reply.mutable_activity());
    if (member.mine() != request.mine_id()) return 0;
    *reply.mutable_attacker_lives() = member.lives();
    reply.set_cd(member.until());
    return 0;
  });

  server.on<WarMineFightReq, WarFightRes>([&](Session& session, const WarMineFightReq& request, WarFightRes& reply) {
    Player& player = *session.player;
    if (auto* again = orderedAgain(player, kMineFight, request.mine_id(), request.team())) {
      reply = again->defence();
      return 0;
    }
    leaveWarFight(server, player);
    HeldMine* mine = findMine(server, request.mine_id());
    if (!mine || !canBeAttacked(server, *mine, player)) return status::kChanged;
    WarMember& member = attackOf(server, player);
    bool goesOn = member.mine() == mine->id();
    WarOrder order;
    order.set_war(kFirstWar), order.set_fight(kMineFight), order.set_target(mine->id());
    bool hard = mine->protected_until() > server.now();
    order.set_tires(int(server.variable("GUILDWAR_ACTIVITY_COST")) * (hard ? 2 : 1));
    *order.mutable_team() = request.team();
    *order.mutable_defence() = defenceOf(server, *mine, goesOn ? mine->lives() : Lives());
    if (int refused = orderFight(server, player, order, member.lives())) return refused;
    if (goesOn) member.set_until(server.now() + kAttackTime);  // it isn't over while somebody fights
    else endAttack(server, player), mine->clear_lives();
    claim(server, *mine, player, false);
    reply = order.defence();
    return 0;
  });

  onFightResult<GuildMineOutReq, GuildMineOutRes>(
      server, [&](Session& session, const GuildMineOutReq& request, GuildMineOutRes& reply) {
        if (!begunFight(*session.player, kMineFight)) return status::kFightRefused;
        WarFightEnd end = endMineFight(server, *session.player, &request.fight(), reply);
        reply.set_fight_result(end.win);
        reply.set_score(end.star);
        return 0;
      });

  server.on<WarRetreatReq, WarRetreatRes>([&](Session& session, const WarRetreatReq&, WarRetreatRes&) {
    endAttack(server, *session.player);
    return 0;
  });

  server.on<WarGiveUpReq, WarGiveUpRes>([&](Session& session, const WarGiveUpReq& request, WarGiveUpRes&) {
    HeldMine* mine = findMine(server, request.mine_id());
    if (!mine || mine->owner() != session.player->id()) return status::kChanged;
    release(server, *mine, server.now());
    return 0;
  });

  // --- monsters on the map
  server.on<WarEventLineReq, WarLineRes>([&](Session& session, const WarEventLineReq& request, WarLineRes& reply) {
    Player& player = *session.player;
    if (!findEvent(player, request.event_id(), 2)) return status::kChanged;
    tellActivities(server, player, *reply.mutable_activity());
    WarVisits& visits = player.state<WarVisits>();
    if (visits.hunt() == request.event_id()) *reply.mutable_attacker_lives() = visits.hunters();
    return 0;
  });

  server.on<WarEventFightReq, WarFightRes>([&](Session& session, const WarEventFightReq& request, WarFightRes& reply) {
    Player& player = *session.player;
    if (auto* again = orderedAgain(player, kHuntFight, request.event_id(), request.team())) {
      reply = again->defence();
      return 0;
    }
    leaveWarFight(server, player);
    WarEvent* event = findEvent(player, request.event_id(), 2);
    if (!event) return status::kChanged;
    WarVisits& visits = player.state<WarVisits>();
    if (visits.hunt() != event->id()) endHunt(server, player);
    WarOrder order;
    order.set_war(seaOf(player, event->id())), order.set_fight(kHuntFight), order.set_target(event->id());
    order.set_tires(int(server.variable("GUILDWAR_ACTIVITY_COST")));
    *order.mutable_team() = request.team();
    *order.mutable_defence() = monsterDefence(server, event->level(), event->defender_npc_level());
    if (int refused = orderFight(server, player, order, visits.hunters())) return refused;
    reply = order.defence();
    return 0;
  });

  onFightResult<GuildEventOutReq, GuildEventOutRes>(
      server, [&](Session& session, const GuildEventOutReq& request, GuildEventOutRes& reply) {
        Player& player = *session.player;
        WarVisits& visits = player.state<WarVisits>();
        const WarOrder* order = begunFight(player, kHuntFight);
        WarEvent* event = order ? findEvent(player, order->target(), 2) : nullptr;
        if (!event) return status::kFightRefused;
        visits.set_hunt(event->id());
        Lives monsters;
        WarFightEnd end = endFight(server, player, &request.fight(), *visits.mutable_hunters(), monsters);
        reply.set_fight_result(end.win);
        reply.set_score(end.star);
        if (!end.win) return 0;
        int64_t drops = server.row("stage_info", "entry", event->level()).integer("visible_drops");
        for (auto& drop : player.give(rollDrop(server.tables(), drops, server.random()))) *reply.add_prizes() = drop;
        removeEvent(player, event->id());
        endHunt(server, player);
        return 0;
      });

  server.on<WarEventRetreatReq, WarEventRetreatRes>(
      [&](Session& session, const WarEventRetreatReq&, WarEventRetreatRes&) {
        endHunt(server, *session.player);
        return 0;
      });

  // --- rest
  server.on<WarRestReq, WarRestRes>([&](Session& session, const WarRestReq& request, WarRestRes& reply) {
    Player& player = *session.player;
    attackOf(server, player);
    int full = int(server.variable("GUILDWAR_ACTIVITY"));
    int64_t price = 0;
    for (auto& unit : request.units()) {
      if (!isOwnUnit(player, int(unit.h32()), int(unit.l32()))) return status::kNotFound;
      int missing = full - tiredOf(server, player, int(unit.h32()), int(unit.l32())).activity();
      price += int64_t(toNumber(server.text("GUILDWAR_ACTIVITY_BUY_COST")) * missing);
    }
    if (int refused = player.pay(COST_CASH_TYPE, price)) return refused;
    for (auto& unit : request.units()) {
      Tired& tired = tiredOf(server, player, int(unit.h32()), int(unit.l32()));
      tired.set_activity(full), tired.set_rests(false);
      *reply.add_activities() = activityOf(server, player, tired.type(), tired.entry());
    }
    return 0;
  });

  server.on<WarBottleReq, WarBottleRes>([&](Session& session, const WarBottleReq&, WarBottleRes& reply) {
    attackOf(server, *session.player);
    tellActivities(server, *session.player, *reply.mutable_units());
    return 0;
  });

  server.on<WarDrinkReq, WarDrinkRes>([&](Session& session, const WarDrinkReq& request, WarDrinkRes& reply) {
    constexpr int kSip = 50;
    Player& player = *session.player;
    int full = int(server.variable("GUILDWAR_ACTIVITY"));
    if (!findEvent(player, request.id(), 3)) return status::kChanged;
    if (!isOwnUnit(player, request.ref_type(), request.ref_id())) return status::kNotFound;
    Tired& tired = tiredOf(server, player, request.ref_type(), request.ref_id());
    if (tired.activity() >= full) return status::kAlreadyDone;
    tired.set_activity(std::min(full, tired.activity() + kSip));
    if (tired.activity() >= full) tired.set_rests(false);
    removeEvent(player, request.id());
    reply.set_id(request.id());
    *reply.mutable_unit() = activityOf(server, player, request.ref_type(), request.ref_id());
    return 0;
  });

  server.onLogin([&](Player& player) { awake(server, player); });
  server.onNewDay([&](Player& player) {
    passTime(server, player);  // what was lost meanwhile isn't paid
    payMines(server, player);
    player.state<WarMember>().set_protections(0);
    for (int war : {kFirstWar, kSecondWar}) visitOf(player, war).set_hires(0), visitOf(player, war).clear_boss();
  });
}

void answerGuildwar(GameServer& server) {
  answerMap(server);
  answerMines(server);
  answerAttacks(server);
}

}  // namespace zaro::server
