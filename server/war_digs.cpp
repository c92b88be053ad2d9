/*
 * Keeps the digs of the guild war in the shared war state: it begins them, lets rivals rob them,
 * and closes them with a letter to the owner. A dig stores its times and what it has lost, while
 * its yield is worked out from tables and the owner's present strength whenever somebody asks.
 * Raids are settled before a dig is closed, so that the letter names what is really left. The rest
 * of the code provides the teams that defend and the limits on a player's own robberies.
 */
#include "server/war_digs.h"

#include <algorithm>
#include <map>

#include "server/letters.h"
#include "server/rules/rewards.h"
#include "server/teams.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;

// The camp is the guild's position in the list, from 1, so the order of that list must not change
// during a war. 0 means that the guild takes no part.
int campOf(GameServer& server, int64_t guild) {
  auto& guilds = spardaWorld(server).guilds();
  auto camp = std::find(guilds.begin(), guilds.end(), guild);
  return camp == guilds.end() ? 0 : int(camp - guilds.begin()) + 1;
}

// Camp 2 and level 3 give island 123.
int islandOf(GameServer& server, int64_t guild, int level) { return 100 + campOf(server, guild) * 10 + level; }

// Finds closed digs too, unlike digsOf. The pointer is good until closeDigs removes digs from the
// list.
Dig* findDig(GameServer& server, int id) {
  for (auto& dig : *spardaWorld(server).mutable_digs())
    if (dig.id() == id) return &dig;
  return nullptr;
}

std::vector<Dig*> digsOf(GameServer& server, const std::function<bool(const Dig&)>& which) {
  std::vector<Dig*> digs;
  for (auto& dig : *spardaWorld(server).mutable_digs())
    if (!dig.closed() && which(dig)) digs.push_back(&dig);
  return digs;
}
std::vector<Dig*> digsOf(GameServer& server, const Player& player) {
  return digsOf(server, [&](auto& dig) { return dig.owner() == player.id(); });
}

int levelOf(GameServer& server, const Dig& dig) {
  return int(server.row("sparda_island_info", "entry", dig.island()).integer("level"));
}

Dig& beginDig(GameServer& server, Player& owner, int island, int kind) {
  SpardaWorld& war = spardaWorld(server);
  Dig& dig = *war.add_digs();
  // Counts on and never looks at the list, so the id of a removed dig isn't given again.
  war.set_last_id(war.last_id() + 1);
  dig.set_id(war.last_id());
  dig.set_island(island);
  dig.set_entry(kind);
  dig.set_owner(owner.id());
  dig.set_guild(owner.info().guild_id());
  dig.set_since(server.now());
  // Comes last because yieldOf reads the kind, island and owner set above. The owner must already
  // be known to the server, since he is looked up by id.
  dig.set_end(server.now() + yieldOf(server, dig).hours * 3600);
  return dig;
}

// Somebody may play him, but hasn't since his guild takes part: what he gathers until then is made up.
static bool isAwaited(GameServer& server, const Player& player) {
  // A player without a merit record isn't awaited.
  const Merit* merit = meritOf(*spardaWorld(server).mutable_merits(), player.id());
  return merit && merit->idle();
}

static void sendHome(GameServer& server, const Dig& dig) {
  Player* owner = server.players().find(dig.owner());
  if (!owner || isMadeUp(*owner) || isAwaited(server, *owner)) return;
  // Settles raids that are due first, since they raise what the dig has lost and so lower what
  // gatheredOf returns.
  raidDigs(server, *owner);
  Yield yield = gatheredOf(server, dig);
  if (!yield.output) return;
  sendLetter(server, *owner, Letter::GatheringDone, countMerits(server, kSecondWar, *owner, dropsOf(yield)));
}

// A fight that has begun counts whatever the clock says: its result may be on the way.
static bool isAttacked(GameServer& server, const Dig& dig) {
  return std::ranges::any_of(server.players().all(), [&](int64_t id) {
    const Player& player = *server.players().find(id);
    auto& member = player.state<SpardaMember>();
    // A member's `mine` may still name a dig after his time is over, so it counts only while he
    // has time or is fighting.
    return member.mine() == dig.id() && (hasTime(server, member) || isFighting(player, kSecondWar));
  });
}

// Works in two passes, since removing digs inside the first loop would upset it. A dig that is
// under attack is marked as closed but stays in the list until a later call finds it free.
void closeDigs(GameServer& server, const std::function<bool(const Dig&)>& which) {
  auto& digs = *spardaWorld(server).mutable_digs();
  for (auto& dig : digs) {
    if (dig.closed() || !which(dig)) continue;
    // Must come before the dig is marked as closed: digsOf skips closed digs, and the raids
    // settled in sendHome would miss it.
    sendHome(server, dig);
    dig.set_closed(true);
    // A dig that is closed early ends now, and one that is over keeps its end.
    dig.set_end(std::min(dig.end(), server.now()));
  }
  auto isDone = [&](auto& dig) { return dig.closed() && !isAttacked(server, dig); };
  digs.erase(std::remove_if(digs.begin(), digs.end(), isDone), digs.end());
}

void tendDigs(GameServer& server) {
  constexpr int kBusy = 9, kIslands = 3;  // members of a guild who gather, and where
  SpardaWorld& war = spardaWorld(server);
  OwnStream others(server, war.last_id());
  // Digs that have run out go first, so that they don't take up places in the counts below.
  closeDigs(server, [now = server.now()](auto& dig) { return dig.end() <= now; });
  for (int64_t guild : war.guilds()) {
    std::map<int, int> busy;  // on each of its islands
    // Every island gets an entry, even with nobody on it, or the search for the emptiest would
    // overlook it.
    for (int i = 1; i <= kIslands; ++i) busy[islandOf(server, guild, i)] = 0;
    auto digs = digsOf(server, [&](auto& dig) { return dig.guild() == guild; });
    for (Dig* dig : digs) ++busy[dig->island()];
    int all = int(digs.size());
    for (auto& merit : war.merits()) {
      // The limit includes the digs of members who are really played.
      if (all >= kBusy) break;
      Player* member = merit.guild() == guild && merit.idle() ? server.players().find(merit.player()) : nullptr;
      if (!member || !digsOf(server, *member).empty()) continue;
      // Among equals the lowest island wins: counts of 2, 1 and 1 choose the second.
      auto emptiest = std::ranges::min_element(busy, {}, [](auto& island) { return island.second; });
      Dig& dig = beginDig(server, *member, emptiest->first, 1 + int(server.random()() % 3));
      // Makes the dig look as if it had begun earlier, by less than three quarters of its length.
      // Of 4 hours, or 14400 seconds, at most 10799 are past, so at least 3601 remain.
      int64_t past = int64_t(server.random()() % uint64_t((dig.end() - dig.since()) * 3 / 4));
      // Both ends move by the same amount, so the length of the dig stays as it was.
      dig.set_since(dig.since() - past);
      dig.set_end(dig.end() - past);
      ++emptiest->second;
      ++all;
    }
  }
}

// --- what a mine yields

double guardBonus(Player& owner) {
  // Grows evenly with the power of the defence: 100000 gives 0.1, and from 200000 on it stays at
  // 0.2.
  constexpr double kMost = 0.2, kPowerForMost = 200000;
  return kMost * std::min(1.0, powerOf(owner) / kPowerForMost);
}

Yield yieldOf(GameServer& server, int kind, int level, Player& owner) {
  Row way = server.row("sparda_efficiency", "entry", kind), time = server.row("sparda_efficiency_fix", "entry", kind);
  // Level 1 counts once and each further level adds a quarter. 4 hours at 10 an hour on level 3
  // give 4 x 10 x 6 / 4 = 60, and bonuses of 0.25 together make that 75. Dividing last keeps the
  // fraction until the end.
  int64_t hours = time.integer("hours"), output = hours * time.integer("amount") * (int64_t{3} + level) / 4;
  output += int64_t(double(output) * (miningBonus(miningTech(server, owner.info().guild_id())) + guardBonus(owner)));
  return {int(way.integer("resource_type")), int(way.integer("resource_refer")), hours, output};
}
// Uses the owner's power and guild as they are now, so the result can change while the dig goes
// on.
Yield yieldOf(GameServer& server, const Dig& dig) {
  return yieldOf(server, dig.entry(), levelOf(server, dig), *server.players().find(dig.owner()));
}

Yield restOf(GameServer& server, const Dig& dig) {
  Yield rest = yieldOf(server, dig);
  rest.output -= dig.lost();
  return rest;
}

Yield gatheredOf(GameServer& server, const Dig& dig) {
  Yield some = yieldOf(server, dig);
  // The divisor is at least 1, for a dig without length. Halfway through a yield of 100 with 20
  // lost, 50 - 20 = 30 are gathered. Losses can exceed the share so far, hence the floor of 0.
  double part =
      double(std::min(server.now(), dig.end()) - dig.since()) / double(std::max<int64_t>(1, dig.end() - dig.since()));
  some.output = std::max<int64_t>(0, int64_t(double(some.output) * std::clamp(part, 0.0, 1.0)) - dig.lost());
  return some;
}

Yield lootOf(GameServer& server, const Dig& dig) {
  Yield loot = yieldOf(server, dig);
  // A fifth of the whole yield and at least 1, but no more than is left: of 100 with 90 lost, 10
  // and not 20.
  loot.output = std::min(loot.output - dig.lost(), std::max<int64_t>(1, loot.output / 5));
  return loot;
}

Drops dropsOf(const Yield& yield) {
  return {makeDrop(yield.type, yield.output, yield.refer), makeDrop(GUILD_XZ_TYPE, yield.exploit())};
}

void tellLoot(WarRecord& record, const Yield& loot) {
  record.set_rob_resource(loot.output);
  record.set_rob_exploit(loot.exploit());
  record.set_rob_resource_type(loot.type);
  record.set_rob_resource_refer(loot.refer);
}

// The end itself is already too late. `when` may lie in the past, because raidDigs settles raids
// after their time.
bool hasToLose(GameServer& server, const Dig& dig, int64_t when) {
  return dig.since() <= when && when < dig.end() &&
         dig.robbed() < server.row("sparda_efficiency", "entry", dig.entry()).integer("max_seize_times");
}
bool canBeRobbed(GameServer& server, const Dig& dig, Player& robber) {
  return dig.guild() != robber.info().guild_id() && dig.owner() != robber.id() && hasToLose(server, dig, server.now());
}

// --- robbers whom nobody plays

static std::vector<ServerTeamBase> teamsOf(GameServer& server, Player& player) {
  std::vector<ServerTeamBase> teams;
  for (auto& [army, team] : defenceOf(player)) teams.push_back(warTeam(server, kSecondWar, player, team));
  return teams;
}

// Without a rival nothing happens. The attack is remembered however it ends, but the dig loses
// something only if the defence didn't hold.
void raidDig(GameServer& server, Player& owner, Dig& dig, int64_t time) {
  Player* rival = rivalOf(server, spardaWorld(server).merits(), owner);
  if (!rival) return;
  Yield loot = lootOf(server, dig);
  WarRecord record;
  record.set_mine_entry(dig.entry());
  record.set_fight_time(time);
  tellLoot(record, loot);
  bool held = raid(server, teamsOf(server, *rival), teamsOf(server, owner), record);
  rememberAttack(server, owner, kSecondWar, record);
  if (held) return;
  dig.set_robbed(dig.robbed() + 1);
  dig.set_lost(dig.lost() + loot.output);
}

void raidDigs(GameServer& server, Player& player) {
  for (int64_t time : raidTimes(server, player, kSecondWar)) {
    // Each raid hits one dig at most, the first that still had something to lose at that time. The
    // losses of earlier raids in this loop already count.
    for (auto* dig : digsOf(server, player)) {
      if (hasToLose(server, *dig, time)) {
        OwnStream rivals(server, time);
        raidDig(server, player, *dig, time);
        break;
      }
    }
  }
}

// --- who defends

SpardaMember& spardaMember(Player& player) {
  // Sets up the line-up at first use and later returns it as it is, so the strongest of that day
  // stay until something else changes them.
  constexpr int kTeamHeroes = 5, kLeastLevel = 20;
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
  // All places exist from here on, with 0 for empty, so teamOf can read each team without a check.
  member.mutable_units()->Resize(kTeams * kTeamUnits, 0);
  // A team needs an angel and at least one hero. Team 1 begins with the sixth strongest hero, so 7
  // heroes leave it two.
  for (size_t team = 0; team < kTeams && team < angels.size() && team * kTeamHeroes < heroes.size(); ++team) {
    member.set_units(int(team) * kTeamUnits, angels[team]->angel_entry());
    for (size_t i = 0; i < kTeamHeroes && team * kTeamHeroes + i < heroes.size(); ++i)
      member.set_units(int(team) * kTeamUnits + 1 + int(i), heroes[team * kTeamHeroes + i]->entry());
  }
  return member;
}

// Reads the layout that spardaMember writes: each team is a block of kTeamUnits with the angel
// first and the heroes behind.
Team teamOf(const google::protobuf::RepeatedField<int>& units, int index) {
  Team team;
  team.set_angel(units[index * kTeamUnits]);
  for (int i = 1; i < kTeamUnits; ++i) team.add_heroes(units[index * kTeamUnits + i]);
  return team;
}

// The key is the team's index, and teams that don't pass the check are missing, so keys can have
// gaps. If none passes, the best team steps in as team 0 without being saved, so the map is never
// empty.
std::map<int, Team> defenceOf(Player& player) {
  std::map<int, Team> teams;
  for (int i = 0; i < kTeams; ++i)
    if (Team team = teamOf(spardaMember(player).units(), i); isOwnTeam(player, team)) teams[i] = team;
  if (teams.empty()) teams[0] = bestTeam(player);
  return teams;
}

int powerOf(Player& player) {
  int power = 0;
  for (auto& [index, team] : defenceOf(player)) power += teamPower(player, team);
  return power;
}

// --- the player's robberies of a day

int robsLeft(const SpardaMember& member) { return kRobs + member.bought() - member.robs(); }
int robPrice(const SpardaMember& member) {
  constexpr int kPrice = 50;
  // Rises with each purchase: 50, then 100, then 150.
  return kPrice * (member.bought() + 1);
}

bool hasTime(GameServer& server, const SpardaMember& member) {
  return member.until() > server.now() && member.fights() > 0;
}
bool isRunning(GameServer& server, const SpardaMember& member) {
  // A closed dig counts as well, since closeDigs keeps it while it is attacked. So a robbery can
  // go on after the owner has left.
  return member.mine() && hasTime(server, member) && findDig(server, member.mine());
}

}  // namespace zaro::server
