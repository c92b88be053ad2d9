/*
 * Draws up the teams of fights, keeps the numbers that decide them, and runs fights to learn how
 * they ended. beginFight checks a request and openTicket stores team and numbers in the player's
 * FightTicket, by which the result is measured later. stageStars runs a stage again from such a
 * team and the player's commands; duel fills a record that refight runs and completes. foughtBy
 * and growTeam then use the ticket to see who earns something.
 */
#include "server/fights.h"

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>
#include <set>

#include "base/log.h"
#include "base/text.h"
#include "fights/story_guests.h"
#include "server/game_server.h"
#include "server/guilds.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "server/war_mines.h"

namespace zaro::server {

using namespace proto;

void drawRandoms(GameServer& server, google::protobuf::RepeatedField<uint32_t>* urandom) {
  urandom->Clear();
  for (int i = 0; i < 64; ++i) urandom->Add(server.random()() % 10000);
}

// There is one ticket for each player, so being let in at another stage replaces the entry before
// it.
void letIn(Player& player, StageFight fight, int stage) {
  FightTicket& ticket = player.state<FightTicket>();
  ticket.set_entered(fight);
  ticket.set_stage(stage);
}

bool comesFrom(Player& player, StageFight fight, int stage) {
  FightTicket& ticket = player.state<FightTicket>();
  // Stage 0 marks an entry that is used up, so it never matches. After letIn for stage 12 the
  // first call for 12 gives true and the second false.
  if (!stage || ticket.entered() != fight || ticket.stage() != stage) return false;
  ticket.set_stage(0);
  return true;
}

int beginFight(GameServer& server, Player& player, const FightUnitsReq& request) {
  bool war = warOf(request.fight_type());
  if (war && !isOrdered(player, request)) return status::kFightRefused;
  // Returning before openTicket keeps the team and the random numbers of the war fight, so asking
  // again can't draw better ones.
  if (war && begunFight(player, request.fight_type())) return 0;  // it stays the same fight, however often he asks
  Team team;
  // The first unit of the request is the angel; the heroes follow in order, so that heroes(0)
  // stands on place 1.
  for (int i = 0; i < request.units_size(); ++i) {
    if (i == 0) team.set_angel(request.units(i));
    else team.add_heroes(request.units(i));
  }
  Player* renter = server.players().find(request.renter());
  std::vector<proto::ServerFightUnit> hired;
  // The index is the place where a hired hero stands, so counting starts at 1, and an entry of 0
  // leaves a place empty.
  for (int place = 1; place < request.renter_units_size(); ++place) {
    int entry = request.renter_units(place);
    if (!entry) continue;
    ServerHero* hero = renter ? renter->hero(entry) : nullptr;
    // A hired hero may not stand beyond place 6 or where an own hero is: for place 2 that is
    // heroes(1). The same hero can't be hired twice for one fight either.
    bool taken = place > 6 || (place <= team.heroes_size() && team.heroes(place - 1));
    bool twice = std::any_of(hired.begin(), hired.end(), [&](auto& unit) { return unit.refer() == entry; });
    if (!hero || taken || twice) return status::kInvalidTeam;
    hired.push_back(server.units().fighter(*hero, place));
  }
  if (!isOwnTeam(player, team, hired.size())) return status::kInvalidTeam;
  if (request.fight_type() == kMineFight && !beginMineFight(server, player)) return status::kChanged;
  // Hiring waits until the team has been accepted, so that an invalid team hires nobody.
  for (auto& unit : hired)
    if (!hireMercenary(server, player, *renter, unit.refer())) return status::kMercenaryGone;
  // From now on the check at the top finds this war fight begun and leaves its ticket alone.
  if (war) player.state<WarOrder>().set_begun(true);
  openTicket(server, player, request.fight_type(), team, hired);
  return 0;
}

const FightUnitsRes& openTicket(GameServer& server, Player& player, int fightType, const Team& team,
                                const std::vector<proto::ServerFightUnit>& hired) {
  if (!warOf(fightType)) leaveWarFight(server, player);
  FightTicket& ticket = player.state<FightTicket>();
  ticket.set_fight_type(fightType);
  FightUnitsRes& units = *ticket.mutable_units();
  // Each fight gets the next number. onResult compares it with the one that a result names and
  // refuses results of earlier fights.
  units.set_refer(units.refer() + 1);
  ServerTeamBase& base = *units.mutable_team_base();
  base = fightTeam(server, player, team);
  for (auto& unit : hired) {
    *base.add_units() = unit;
    // fightTeam has only seen the player's own team, so the ability of each hired unit is added
    // here.
    base.set_fightability(base.fightability() + unit.ability());
  }
  if (int war = warOf(fightType)) strengthen(server, war, player.info().guild_id(), base);
  drawRandoms(server, units.mutable_urandom());
  return units;
}

static Fighters fightersOf(const ServerTeamBase& team) {
  Fighters fighters;
  for (auto& unit : team.units()) fighters.push_back(toFighter(unit));
  return fighters;
}

// Each WaveOps becomes one list of commands, in the order of the waves. The waves stay empty here
// and have to be set before the fight runs.
WaveFight fightOf(const FightUnitsRes& team, const google::protobuf::RepeatedPtrField<WaveOps>& ops) {
  WaveFight fight;
  fight.attackers = fightersOf(team.team_base());
  fight.options.urandom.assign(team.urandom().begin(), team.urandom().end());
  fight.options.attackerBaseBuffs = toBuffs(team.buffs());
  for (auto& wave : ops) fight.commands.emplace_back(wave.op().begin(), wave.op().end());
  return fight;
}

// Those whom the stage's story brings on, in the order of its commands.
static void addGuests(GameServer& server, int64_t story, std::vector<FightWave>& waves) {
  using Json = nlohmann::json;
  std::ifstream file(server.resources() + "/assets/story/Story_" + toText(story) + ".json");
  // Without exceptions, a missing or broken file gives a value that is no object, and the fight
  // goes on without guests.
  Json sections = Json::parse(file, nullptr, false);
  if (!sections.is_object()) return;
  for (size_t i = 0; i < waves.size(); ++i) {
    // Wave 0 takes its guests from "fight_0_e" and then "fight_1_s", wave 1 from "fight_1_e" and
    // "fight_2_s".
    for (auto& name : {format("fight_%d_e", int(i)), format("fight_%d_s", int(i) + 1)}) {
      auto guests = guestsOf(sections.value(name, Json::array()));
      waves[i].guests.insert(waves[i].guests.end(), guests.begin(), guests.end());
    }
  }
}

int stageStars(GameServer& server, const FightUnitsRes& team, const Row& stage,
               const google::protobuf::RepeatedPtrField<WaveOps>& ops, bool withStory) {
  WaveFight fight = fightOf(team, ops);
  fight.setWaves(stageWaves(server.tables(), stage));
  // Guests join waves that exist already, so this comes after setWaves. A story_id of 0 means no
  // story.
  if (int64_t story = withStory ? stage.integer("story_id") : 0) addGuests(server, story, fight.waves);
  WaveFightResult result = runFight(server.battles(), fight);
  if (!result.error.empty()) logError("a fight can't be run again: %s", result.error.c_str());
  return result.star;
}

Fallen refight(GameServer& server, FightRecordRes& record) {
  WaveFight fight;
  for (int i = 0; i < record.teams_size(); ++i) {
    // Team 0 attacks; each further team is a wave of its own, in the order of the record.
    Fighters fighters = fightersOf(record.teams(i).team());
    if (i == 0) fight.attackers = std::move(fighters);
    else fight.waves.push_back(std::move(fighters));
  }
  fight.options.urandom.assign(record.urandom().begin(), record.urandom().end());
  fight.options.max_tick = record.max_tick();
  fight.options.max_score = record.max_score();
  fight.options.flag = record.flag();
  // Commands count only in the manual mode. In other modes the units fight by themselves.
  if (record.fight_mode() == MODE_GLOBAL_MANUAL) fight.commands.emplace_back(record.op().begin(), record.op().end());
  WaveFightResult result = runFight(server.battles(), fight);
  if (!result.error.empty()) logError("a fight between players failed: %s", result.error.c_str());
  record.set_fight_result(result.win);
  record.set_fight_score(result.star);
  record.set_ticks(result.ticks);
  return {result.fallenAttackers, result.fallenDefenders};
}

Fallen duel(GameServer& server, FightRecordRes& record, const ServerTeamBase& attacker,
            const std::vector<ServerTeamBase>& defenders) {
  // refight reads the numbers from the record, so they are drawn first, and it takes the first
  // team added for the attacker.
  drawRandoms(server, record.mutable_urandom());
  *record.add_teams()->mutable_team() = attacker;
  for (auto& defender : defenders) *record.add_teams()->mutable_team() = defender;
  return refight(server, record);
}

static UnitProgress progress(int refer, int xp, int level) {
  UnitProgress progress;
  progress.set_refer(refer);
  progress.set_xp(xp);
  progress.set_level(level);
  return progress;
}
UnitProgress progressOf(const ServerHero& hero) { return progress(hero.entry(), hero.xp(), hero.level()); }
UnitProgress progressOf(const ServerAngel& angel) { return progress(angel.angel_entry(), angel.exp(), angel.level()); }
UnitProgress progressOf(const ServerPlayer& player) { return progress(0, player.xp(), player.level()); }

std::vector<ServerHero*> foughtBy(Player& player, const google::protobuf::RepeatedField<int32_t>& heroes) {
  std::set<int> setOut;
  for (auto& unit : player.state<FightTicket>().units().team_base().units())
    if (unit.position() > 0) setOut.insert(unit.refer());
  std::vector<ServerHero*> own;
  // erase gives 1 only the first time: if 5 and 9 set out and the result names 9, 9 and 7, one 9
  // remains. Heroes the player doesn't have are left out.
  for (int entry : heroes)
    if (ServerHero* hero = setOut.erase(entry) ? player.hero(entry) : nullptr) own.push_back(hero);
  return own;
}

void growTeam(Player& player, const Row& stage, const google::protobuf::RepeatedField<int32_t>& heroes, int angel) {
  for (ServerHero* hero : foughtBy(player, heroes)) player.growHero(*hero, stage.integer("unit_xp"));
  if (ServerAngel* own = player.angel(angel)) player.growAngel(*own, stage.integer("angel_xp"));
}

}  // namespace zaro::server
