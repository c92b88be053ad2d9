// The second guild war. Each of eight guilds has three islands where its members gather; members of other guilds rob
// what they bring in, by beating their defence teams one after the other.
#include <algorithm>

#include "proto/battle.pb.h"
#include "server/fights.h"
#include "server/guild_war.h"
#include "server/letters.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;

namespace {

constexpr int kPerPage = 6, kTeams = 3, kTeamUnits = 7, kTeamHeroes = 5, kLeastLevel = 20;
constexpr int kRobs = 5, kRobsToBuy = 5, kRobPrice = 50;
constexpr int kFights = 6, kFightsAdded = 2;
constexpr int64_t kAttackTime = 1800, kTimeAdded = 300;
constexpr int kBusy = 9;  // members of a guild who gather

int levelOf(GameServer& server, int island) {
  return int(server.row("sparda_island_info", "entry", island).integer("level"));
}
int campOf(GameServer& server, int64_t guild) {  // from 1; 0: it has none
  auto& guilds = spardaWorld(server).guilds();
  auto camp = std::find(guilds.begin(), guilds.end(), guild);
  return camp == guilds.end() ? 0 : int(camp - guilds.begin()) + 1;
}

Dig* findDig(GameServer& server, int id) {
  for (auto& dig : *spardaWorld(server).mutable_digs())
    if (dig.id() == id) return &dig;
  return nullptr;
}

std::vector<Dig*> digsOf(GameServer& server, const std::function<bool(const Dig&)>& which) {
  std::vector<Dig*> digs;
  for (auto& dig : *spardaWorld(server).mutable_digs())
    if (which(dig)) digs.push_back(&dig);
  return digs;
}
std::vector<Dig*> digsOf(GameServer& server, const Player& player) {
  return digsOf(server, [&](auto& dig) { return dig.owner() == player.id(); });
}

// --- what a mine yields: more on better islands

struct Yield {
  int type = 0, refer = 0;
  int64_t hours = 0, output = 0, exploit = 0;
};
int powerOf(Player& player);  // of the teams that guard his mines

// Strong guards let more be gathered.
double guardBonus(Player& owner) {
  constexpr double kMost = 0.2, kPowerForMost = 200000;
  return kMost * std::min(1.0, powerOf(owner) / kPowerForMost);
}

Yield yieldOf(GameServer& server, int kind, int level, Player& owner) {
  Row way = server.row("sparda_efficiency", "entry", kind), time = server.row("sparda_efficiency_fix", "entry", kind);
  int64_t hours = time.integer("hours"), output = hours * time.integer("amount") * (3 + level) / 4;
  output += int64_t(double(output) * (kMiningBonus * miningLevel(server, owner.info().guild_id()) + guardBonus(owner)));
  return {int(way.integer("resource_type")), int(way.integer("resource_refer")), hours, output, output / 2};
}
Yield yieldOf(GameServer& server, const Dig& dig) {
  return yieldOf(server, dig.entry(), levelOf(server, dig.island()), *server.players().find(dig.owner()));
}

// One robbery takes a fifth of the whole.
int64_t lootOf(GameServer& server, const Dig& dig) {
  int64_t all = yieldOf(server, dig).output;
  return std::min(all - dig.lost(), std::max<int64_t>(1, all / 5));
}

bool canBeRobbed(GameServer& server, const Dig& dig, Player& robber) {
  return dig.guild() != robber.info().guild_id() && dig.owner() != robber.id() && dig.end() > server.now() &&
         dig.robbed() < server.row("sparda_efficiency", "entry", dig.entry()).integer("max_seize_times");
}

Dig& beginDig(GameServer& server, Player& owner, int island, int kind) {
  SpardaWorld& war = spardaWorld(server);
  Dig& dig = *war.add_digs();
  war.set_last_id(war.last_id() + 1);
  dig.set_id(war.last_id());
  dig.set_island(island), dig.set_entry(kind);
  dig.set_owner(owner.id()), dig.set_guild(owner.info().guild_id());
  dig.set_since(server.now());
  dig.set_end(server.now() + yieldOf(server, dig).hours * 3600);
  return dig;
}

Drops harvest(GameServer& server, const Dig& dig) {
  Yield yield = yieldOf(server, dig);
  Drops drops(2);
  drops[0].set_category(yield.type), drops[0].set_refer(yield.refer), drops[0].set_amount(yield.output - dig.lost());
  drops[1].set_category(GUILD_XZ_TYPE), drops[1].set_amount(yield.exploit);
  return drops;
}

void sendHome(GameServer& server, const Dig& dig) {
  Player* owner = server.players().find(dig.owner());
  if (!owner || !isPlayed(*owner)) return;
  sendLetter(server, *owner, Letter::GatheringDone, harvest(server, dig));
  server.players().save(*owner);
}

void closeDigs(GameServer& server, const std::function<bool(const Dig&)>& which) {
  auto& digs = *spardaWorld(server).mutable_digs();
  for (auto& dig : digs)
    if (which(dig)) sendHome(server, dig);
  digs.erase(std::remove_if(digs.begin(), digs.end(), which), digs.end());
}

// What is finished is sent home, unless somebody still fights for it, and members whom nobody plays go on gathering.
void passTime(GameServer& server) {
  SpardaWorld& war = spardaWorld(server);
  closeDigs(server, [now = server.now()](auto& dig) { return dig.end() <= now && dig.attacked_until() <= now; });
  for (int64_t guild : war.guilds()) {
    int busy = int(digsOf(server, [&](auto& dig) { return dig.guild() == guild; }).size());
    for (auto& merit : war.merits()) {
      if (busy >= kBusy) break;
      Player* member = merit.guild() == guild && merit.idle() ? server.players().find(merit.player()) : nullptr;
      if (!member || !digsOf(server, *member).empty()) continue;
      int island = 100 + campOf(server, guild) * 10 + 1 + busy % 3;
      Dig& dig = beginDig(server, *member, island, 1 + int(server.random()() % 3));
      int64_t past = int64_t(server.random()() % uint64_t((dig.end() - dig.since()) * 3 / 4));
      dig.set_since(dig.since() - past), dig.set_end(dig.end() - past);
      ++busy;
    }
  }
}

// The player's guild has a camp. False when there is no room for it.
bool joinWar(GameServer& server, Player& player) {
  SpardaWorld& war = spardaWorld(server);
  if (war.guilds().empty()) {
    DrawnBefore before(server, 20);
    beginCamps(server, *war.mutable_guilds(), *war.mutable_merits());
    passTime(server);
  }
  if (!campOf(server, player.info().guild_id())) {
    auto left = takePart(server, *war.mutable_guilds(), *war.mutable_merits(), player.info().guild_id());
    if (!left) return false;
    closeDigs(server, [&](auto& dig) { return dig.guild() == *left; });
  }
  passTime(server);
  return true;
}

// --- who defends: three teams. Who has never set them defends with the best he has.

SpardaMember& memberOf(Player& player) {
  SpardaMember& member = player.state<SpardaMember>();
  if (member.units_size()) return member;
  std::vector<const ServerHero*> heroes;
  for (auto& hero : player.record().heroes())
    if (hero.level() >= kLeastLevel) heroes.push_back(&hero);
  std::vector<const ServerAngel*> angels;
  for (auto& angel : player.record().angels())
    if (angel.level() >= kLeastLevel) angels.push_back(&angel);
  std::stable_sort(heroes.begin(), heroes.end(), [](auto* a, auto* b) { return a->ability() > b->ability(); });
  std::stable_sort(angels.begin(), angels.end(), [](auto* a, auto* b) { return a->ability() > b->ability(); });
  member.mutable_units()->Resize(kTeams * kTeamUnits, 0);
  for (size_t team = 0; team < kTeams && team < angels.size() && team * kTeamHeroes < heroes.size(); ++team) {
    member.set_units(int(team) * kTeamUnits, angels[team]->angel_entry());
    for (size_t i = 0; i < kTeamHeroes && team * kTeamHeroes + i < heroes.size(); ++i)
      member.set_units(int(team) * kTeamUnits + 1 + int(i), heroes[team * kTeamHeroes + i]->entry());
  }
  return member;
}

Team teamOf(const google::protobuf::RepeatedField<int>& units, int index) {
  Team team;
  team.set_angel(units[index * kTeamUnits]);
  for (int i = 1; i < kTeamUnits; ++i) team.add_heroes(units[index * kTeamUnits + i]);
  return team;
}

// By the number of each team, from 0.
std::map<int, Team> defenceOf(Player& player) {
  std::map<int, Team> teams;
  for (int i = 0; i < kTeams; ++i)
    if (Team team = teamOf(memberOf(player).units(), i); isOwnTeam(player, team)) teams[i] = team;
  if (teams.empty()) teams[0] = bestTeam(player);
  return teams;
}

void tellTeams(GameServer& server, Player& player, const std::map<int, Team>& teams,
               google::protobuf::RepeatedPtrField<WarDefenceTeam>& list) {
  for (auto& [index, team] : teams) {
    WarDefenceTeam& one = *list.Add();
    one.set_army(index);
    *one.mutable_team() = fightTeam(server, player, team);
  }
}

int powerOf(Player& player) {
  int power = 0;
  for (auto& [index, team] : defenceOf(player)) power += teamPower(player, team);
  return power;
}

int robsLeft(const SpardaMember& member) { return kRobs + member.bought() - member.robs(); }
int robPrice(const SpardaMember& member) { return kRobPrice * (member.bought() + 1); }

// --- an attack. It stands until the player has heard that it is over.

bool isRunning(GameServer& server, const SpardaMember& member) {
  return member.mine() && member.until() > server.now() && member.fights() > 0 && findDig(server, member.mine());
}

void extendAttack(GameServer& server, SpardaMember& member, int64_t until) {
  member.set_until(until);
  if (Dig* dig = findDig(server, member.mine())) dig->set_attacked_until(std::max(dig->attacked_until(), until));
}

void beginAttack(GameServer& server, SpardaMember& member, const Dig& dig) {
  member.set_robs(member.robs() + 1);
  member.set_mine(dig.id()), member.set_fights(kFights);
  extendAttack(server, member, server.now() + kAttackTime);
  for (auto& [army, team] : defenceOf(*server.players().find(dig.owner()))) (*member.mutable_defence())[army] = team;
  member.set_army(kTeams);
  for (auto& [army, team] : member.defence()) member.set_army(std::min(member.army(), army));
}

void endAttack(GameServer& server, SpardaMember& member) {
  if (Dig* dig = findDig(server, member.mine()); dig && dig->attacked_until() == member.until())
    dig->set_attacked_until(0);
  member.set_mine(0), member.set_until(0), member.set_fights(0), member.set_army(0), member.set_beaten(false);
  member.clear_lives(), member.clear_defenders(), member.clear_died_angels(), member.clear_defence();
}

// A fight of the attack is over; `played` is null when the player has left it.
void endRobbery(GameServer& server, Player& player, const FightResult* played, SpardaMineOutRes& reply) {
  SpardaMember& member = memberOf(player);
  member.set_fights(member.fights() - 1);
  WarFightEnd end = endFight(server, player, played, *member.mutable_lives(), *member.mutable_defenders());
  reply.set_fight_result(end.win);
  reply.set_score(end.star);
  reply.mutable_fight()->set_reporter_id(end.record);
  for (auto& unit : player.state<FightTicket>().units().team_base().units())
    if (!end.win && unit.type() % 2 == 0) member.add_died_angels(unit.refer());
  Dig* dig = findDig(server, member.mine());
  if (!dig) return;
  int next = kTeams;
  for (auto& [army, team] : member.defence())
    if (army > member.army()) next = std::min(next, army);
  bool robbed = end.win && next == kTeams;
  WarRecord record;
  record.set_is_win(!robbed);
  if (robbed) {
    Drops loot = harvest(server, *dig);
    loot[0].set_amount(lootOf(server, *dig)), loot[1].set_amount(lootOf(server, *dig) / 2);
    dig->set_robbed(dig->robbed() + 1), dig->set_lost(dig->lost() + loot[0].amount());
    for (auto& drop : player.give(loot)) *reply.add_prizes() = drop;
    addMerit(*spardaWorld(server).mutable_merits(), player, loot[1].amount());
    reply.set_rob_success(true);
    record.set_rob_resource(loot[0].amount()), record.set_rob_exploit(loot[1].amount());
    record.set_rob_resource_type(loot[0].category()), record.set_rob_resource_refer(loot[0].refer());
    endAttack(server, member);
  } else if (end.win) {
    member.set_army(next);
    member.set_fights(member.fights() + kFightsAdded);
    extendAttack(server, member, member.until() + kTimeAdded);
    member.set_beaten(true);
    return;  // the owner hears of robberies, and of teams that held
  }
  Player& owner = *server.players().find(dig->owner());
  record.set_enemy_nickname(player.info().nickname());
  record.set_mine_entry(dig->entry());
  record.set_fight_time(server.now());
  record.set_batch_id(end.record);
  rememberAttack(*owner.state<SpardaMember>().mutable_records(), record);
  server.players().save(owner);
  if (Session* other = server.sessionOf(owner.id())) other->push(WarAttackedNtf());
}

std::vector<ServerTeamBase> teamsOf(GameServer& server, Player& player) {
  std::vector<ServerTeamBase> teams;
  for (auto& [army, team] : defenceOf(player)) teams.push_back(warTeam(server, kSecondWar, player, team));
  return teams;
}

// Somebody tries to rob the player's mine while he is away.
void raidDig(GameServer& server, Player& player, Dig& dig, int64_t time) {
  Player* rival = rivalOf(server, spardaWorld(server).merits(), player);
  if (!rival) return;
  Yield yield = yieldOf(server, dig);
  int64_t loot = lootOf(server, dig);
  WarRecord record;
  record.set_mine_entry(dig.entry());
  record.set_fight_time(time);
  record.set_rob_resource(loot), record.set_rob_exploit(loot / 2);
  record.set_rob_resource_type(yield.type), record.set_rob_resource_refer(yield.refer);
  auto& records = *player.state<SpardaMember>().mutable_records();
  if (raid(server, teamsOf(server, *rival), teamsOf(server, player), records, record)) return;
  dig.set_robbed(dig.robbed() + 1), dig.set_lost(dig.lost() + loot);
}

void raidDigs(GameServer& server, Player& player) {
  for (int64_t time : raidTimes(server, player.state<SpardaMember>().records()))
    for (auto* dig : digsOf(server, player))
      if (dig->since() < time && time < dig->end() &&
          dig->robbed() < server.row("sparda_efficiency", "entry", dig->entry()).integer("max_seize_times")) {
        raidDig(server, player, *dig, time);
        break;
      }
}

// Whoever comes for the first time finds a mine of his own, and traces of robbers.
void welcome(GameServer& server, Player& player) {
  if (player.state<SpardaMember>().units_size()) return;
  memberOf(player);
  int camp = campOf(server, player.info().guild_id());
  if (!camp) return;
  constexpr int kDaily = 2;
  Dig& dig = beginDig(server, player, 102 + camp * 10, kDaily);
  dig.set_since(dig.since() - 3600), dig.set_end(dig.end() - 3600);
  for (int i = 3; i >= 0; --i) raidDig(server, player, dig, server.now() - 900 - i * 800);
  dig.set_robbed(std::min(dig.robbed(), 1)), dig.set_lost(std::min(dig.lost(), lootOf(server, dig)));
}

}  // namespace

static void answerIslands(GameServer& server) {
  server.on<WarMapReq2, WarMapRes2>([&](Session& session, const WarMapReq2&, WarMapRes2& reply) {
    Player& player = *session.player;
    if (!player.info().guild_id()) return status::kNoGuild;
    raidDigs(server, player);
    if (!joinWar(server, player)) return status::kFull;
    welcome(server, player);
    SpardaMember& member = memberOf(player);
    SpardaWorld& war = spardaWorld(server);
    tellBossTime(session);
    reply.set_match(1);
    for (int i = 0; i < war.guilds_size(); ++i) {
      WarLand& land = *reply.add_lands();
      *land.mutable_guild_id() = guidOf(war.guilds(i));
      land.set_name(guildName(server, war.guilds(i)));
      land.set_island(i + 1);
    }
    *reply.mutable_units() = member.units();
    reply.set_renter_times(visitOf(player, kSecondWar).hires());
    reply.set_max_renter_times(kWarHires);
    reply.set_rob_times(robsLeft(member)), reply.set_rob_amount(kRobs);
    reply.set_buy_rob_cost(robPrice(member)), reply.set_buy_rob_times(member.bought()), reply.set_total_buy(kRobsToBuy);
    if (Dig* dig = member.mine() ? findDig(server, member.mine()) : nullptr) {
      enum { Runs = 1, TimeOver, FightsUsed };
      reply.set_state(isRunning(server, member) ? Runs : member.fights() > 0 ? TimeOver : FightsUsed);
      reply.set_mine(dig->id()), reply.set_mine_island(dig->island());
      *reply.mutable_mine_guild() = guidOf(dig->guild());
    }
    return 0;
  });

  server.on<WarIslandReq2, WarIslandRes2>([&](Session& session, const WarIslandReq2& request, WarIslandRes2& reply) {
    Player& player = *session.player;
    passTime(server);
    int64_t guild = request.member().l32();
    int island = 100 + campOf(server, guild) * 10 + request.level();
    auto digs = digsOf(server, [&](auto& dig) {
      return dig.island() == island && !(request.hide() && !canBeRobbed(server, dig, player));
    });
    std::stable_sort(digs.begin(), digs.end(),
                     [&](auto* a, auto* b) { return (a->owner() == player.id()) > (b->owner() == player.id()); });
    bool can = guild == player.info().guild_id() && int(digsOf(server, player).size()) < mostMines(player);
    int places = int(digs.size()) + can, pages = std::max(1, (places + kPerPage - 1) / kPerPage),
        page = std::clamp(request.page(), 1, pages);
    reply.set_page(page), reply.set_total_page(pages), reply.set_can_mine(can);
    reply.set_level(request.level());
    *reply.mutable_member() = request.member();
    for (size_t i = size_t(page - 1) * kPerPage; i < digs.size() && i < size_t(page) * kPerPage; ++i) {
      Player* owner = server.players().find(digs[i]->owner());
      WarMine2& mine = *reply.add_mine_list();
      mine.set_id(digs[i]->id()), mine.set_entry(digs[i]->entry());
      mine.set_island_level(request.level());
      mine.set_level(owner->info().level());
      mine.set_nickname(owner->info().nickname());
      *mine.mutable_owner() = guidOf(owner->id());
      mine.set_real_ability(powerOf(*owner));
      mine.set_end_time(digs[i]->end());
      mine.set_can_rob(canBeRobbed(server, *digs[i], player));
    }
    return 0;
  });

  server.on<WarGathersReq, WarGathersRes>([&](Session& session, const WarGathersReq& request, WarGathersRes& reply) {
    for (auto& way : server.table("sparda_efficiency")) {
      Yield yield = yieldOf(server, int(way.integer("entry")), request.level(), *session.player);
      WarGather& gather = *reply.add_minelist();
      gather.set_entry(int(way.integer("entry")));
      gather.set_last_time(int(yield.hours));
      gather.set_expect_output(yield.output), gather.set_expect_exploit(yield.exploit);
      gather.set_resource_type(yield.type), gather.set_resource_refer(yield.refer);
    }
    return 0;
  });

  server.on<WarGatherReq, WarGatherRes>([&](Session& session, const WarGatherReq& request, WarGatherRes&) {
    Player& player = *session.player;
    Row island = server.row("sparda_island_info", "entry", request.island());
    if (!island || !server.row("sparda_efficiency", "entry", request.entry())) return status::kNotFound;
    if (island.integer("belong") != campOf(server, player.info().guild_id())) return status::kNoRight;
    if (int(digsOf(server, player).size()) >= mostMines(player)) return status::kNoTimesLeft;
    beginDig(server, player, request.island(), request.entry());
    return 0;
  });

  server.on<WarGiveUpReq2, WarGiveUpRes2>([&](Session& session, const WarGiveUpReq2& request, WarGiveUpRes2&) {
    Dig* dig = findDig(server, request.mineid());
    if (!dig || dig->owner() != session.player->id()) return status::kChanged;
    auto& digs = *spardaWorld(server).mutable_digs();
    digs.erase(std::remove_if(digs.begin(), digs.end(), [&](auto& one) { return one.id() == request.mineid(); }),
               digs.end());
    return 0;
  });

  server.on<WarOwnMinesReq2, WarOwnMinesRes2>([&](Session& session, const WarOwnMinesReq2&, WarOwnMinesRes2& reply) {
    Player& player = *session.player;
    passTime(server);
    for (auto* dig : digsOf(server, player)) {
      WarOwnMine2& mine = *reply.add_mines();
      mine.set_id(dig->id()), mine.set_island(dig->island()), mine.set_entry(dig->entry());
      *mine.mutable_guild() = guidOf(dig->guild());
      mine.set_island_level(levelOf(server, dig->island()));
      mine.set_rest_output(double(yieldOf(server, *dig).output - dig->lost()));
      mine.set_rob_num(dig->robbed());
      mine.set_end_time(dig->end());
      mine.set_extra_tech_level(miningLevel(server, dig->guild()));
      mine.set_extra_exploit_factor(kMiningBonus * mine.extra_tech_level());
      mine.set_ability(powerOf(player)), mine.set_fix_factor(guardBonus(player));
    }
    reply.set_occupy_limit(mostMines(player));
    return 0;
  });
}

static void answerRobbers(GameServer& server) {
  server.on<WarMineInfoReq2, WarMineInfoRes2>(
      [&](Session& session, const WarMineInfoReq2& request, WarMineInfoRes2& reply) {
        passTime(server);
        Dig* dig = findDig(server, request.mine());
        Player* owner = dig ? server.players().find(dig->owner()) : nullptr;
        if (!owner) return status::kChanged;
        SpardaMember& member = memberOf(*session.player);
        *reply.mutable_defender() = fightTeam(server, *owner, {});
        *reply.mutable_guild_id() = guidOf(dig->guild());
        tellTeams(server, *owner, defenceOf(*owner), *reply.mutable_defender_teams());
        Yield yield = yieldOf(server, *dig);
        bool can = canBeRobbed(server, *dig, *session.player);
        reply.set_mine_entry(dig->entry()), reply.set_island_id(dig->island());
        reply.set_cd(dig->end());
        reply.set_rob_times(robsLeft(member)), reply.set_rob_amount(kRobs);
        reply.set_buy_times(member.bought()), reply.set_total_buy(kRobsToBuy), reply.set_cost(robPrice(member));
        reply.set_mine_rob(can ? lootOf(server, *dig) : 0), reply.set_exploit(can ? lootOf(server, *dig) / 2 : 0);
        reply.set_total_output(yield.output - dig->lost()), reply.set_total_exploit(yield.exploit);
        return 0;
      });

  server.on<WarRobReq, WarRobRes>([&](Session& session, const WarRobReq& request, WarRobRes& reply) {
    SpardaMember& member = memberOf(*session.player);
    Dig* dig = findDig(server, request.mine());
    bool same = dig && member.mine() == dig->id();
    if (!request.go_on() && !(same && isRunning(server, member))) {
      if (!dig || !canBeRobbed(server, *dig, *session.player)) return status::kChanged;
      if (robsLeft(member) <= 0) return status::kNoTimesLeft;
      endAttack(server, member);
      beginAttack(server, member, *dig);
      same = true;
    }
    reply.set_rest_rob_times(robsLeft(member));
    if (!same) return 0;  // it has been closed
    if (member.beaten()) reply.set_increased_cd(kTimeAdded), reply.set_increased_fight_times(kFightsAdded);
    member.set_beaten(false);
    reply.set_rest_fight_times(member.fights());
    reply.set_cd(member.until());
    reply.set_army(member.army());
    tellTeams(server, *server.players().find(dig->owner()), {member.defence().begin(), member.defence().end()},
              *reply.mutable_defender_teams());
    *reply.mutable_defender_lives() = member.defenders();
    if (!isRunning(server, member)) endAttack(server, member);  // now the player knows
    return 0;
  });

  server.on<WarRetreatReq2, WarRetreatRes2>([&](Session& session, const WarRetreatReq2&, WarRetreatRes2&) {
    endAttack(server, memberOf(*session.player));
    return 0;
  });

  server.on<WarBuyRobReq, WarBuyRobRes>([&](Session& session, const WarBuyRobReq&, WarBuyRobRes& reply) {
    SpardaMember& member = memberOf(*session.player);
    if (member.bought() >= kRobsToBuy) return status::kNoTimesLeft;
    if (int refused = session.player->pay(COST_CASH_TYPE, robPrice(member))) return refused;
    member.set_bought(member.bought() + 1);
    reply.set_buy_rob_cost(robPrice(member));
    return 0;
  });

  server.on<WarRobLineReq, WarLineRes>([&](Session& session, const WarRobLineReq& request, WarLineRes& reply) {
    SpardaMember& member = memberOf(*session.player);
    if (member.mine() != request.mine() || !isRunning(server, member)) return status::kChanged;
    *reply.mutable_attacker_lives() = member.lives();
    *reply.mutable_died_angels() = member.died_angels();
    reply.set_cd(member.until());
    return 0;
  });

  server.on<WarRobFightReq, WarFightRes>([&](Session& session, const WarRobFightReq& request, WarFightRes& reply) {
    Player& player = *session.player;
    int kind = request.auto_() ? kAutoRobbery : kRobbery;
    if (auto* again = orderedAgain(player, kind, request.mine(), request.team())) {
      reply = again->defence();
      return 0;
    }
    leaveWarFight(server, player);
    SpardaMember& member = memberOf(player);
    if (member.mine() != request.mine() || !isRunning(server, member)) return status::kChanged;
    auto& beaten = member.died_angels();
    if (request.team().units_size() && std::find(beaten.begin(), beaten.end(), request.team().units(0)) != beaten.end())
      return status::kInvalidTeam;
    WarOrder order;
    order.set_war(kSecondWar), order.set_fight(kind);
    order.set_target(request.mine());
    *order.mutable_team() = request.team();
    Player& owner = *server.players().find(findDig(server, member.mine())->owner());
    *order.mutable_defence() =
        teamDefence(warTeam(server, kSecondWar, owner, member.defence().at(member.army())), member.defenders());
    if (int refused = orderFight(server, player, order, member.lives())) return refused;
    reply = order.defence();
    if (!request.auto_()) return 0;  // the client asks for the team itself, when the battle begins
    FightUnitsReq team;
    *team.mutable_units() = request.team().units();
    *team.mutable_renter_units() = request.team().renter_units();
    if (request.team().renter()) team.set_renter(request.team().renter());
    team.set_fight_type(kAutoRobbery);
    return beginFight(server, player, team);
  });

  // The result of a fight that was played, or, without one, the order to fight it here.
  onFightResult<SpardaMineOutReq, SpardaMineOutRes>(
      server, [&](Session& session, const SpardaMineOutReq& request, SpardaMineOutRes& reply) {
        if (!begunFight(*session.player, request.has_fight() ? kRobbery : kAutoRobbery)) return status::kFightRefused;
        endRobbery(server, *session.player, &request.fight(), reply);
        return 0;
      });

  server.on<WarDefendReq2, WarDefendRes2>([&](Session& session, const WarDefendReq2& request, WarDefendRes2&) {
    if (request.units_size() != kTeams * kTeamUnits) return status::kBadRequest;
    std::set<int> seen;
    for (int i = 0; i < request.units_size(); ++i)  // angels and heroes may have the same numbers
      if (int unit = request.units(i); unit && !seen.insert(i % kTeamUnits ? unit : -unit).second)
        return status::kInvalidTeam;
    for (int i = 0; i < kTeams; ++i) {
      Team team = teamOf(request.units(), i);
      bool empty =
          !team.angel() && std::all_of(team.heroes().begin(), team.heroes().end(), [](int hero) { return hero == 0; });
      if (!empty && (!team.angel() || !isOwnTeam(*session.player, team))) return status::kInvalidTeam;
    }
    *session.player->state<SpardaMember>().mutable_units() = request.units();
    return 0;
  });
}

// One that was to be fought without him is fought, whether or not he asks for its result.
void leaveRobbery(GameServer& server, Player& player) {
  SpardaMineOutRes nothing;
  FightResult automatic;
  if (begunFight(player, kRobbery)) endRobbery(server, player, nullptr, nothing);
  else if (begunFight(player, kAutoRobbery)) endRobbery(server, player, &automatic, nothing);
}

void answerSparda(GameServer& server) {
  server.onLogin([&](Player& player) {
    raidDigs(server, player);
    passTime(server);
  });
  answerIslands(server);
  answerRobbers(server);
  server.onNewDay(
      [](Player& player) { player.state<SpardaMember>().set_robs(0), player.state<SpardaMember>().set_bought(0); });
}

}  // namespace zaro::server
