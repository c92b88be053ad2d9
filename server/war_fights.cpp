/*
 * Carries a guild-war fight from its order to its result. orderFight checks the team and stores a
 * WarOrder in the player's state, and endFight runs the fight from that stored order, brings both
 * sides' lives up to date and lets closeFight charge for it. Between the two, isOrdered,
 * begunFight and isFighting answer from the same order. Wounds travel as Lives, which become start
 * deltas on the way into a fight. Tiredness is kept for each unit in WarVisits and is brought up
 * to date whenever tiredOf reads it.
 */
#include "server/war_fights.h"

#include <algorithm>

#include "base/log.h"
#include "fights/strength.h"
#include "fights/wave_fight.h"
#include "server/fights.h"
#include "server/guild_war.h"
#include "server/lists.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

int warOf(int fight) {
  switch (fight) {
    case kMineFight:
    case kHuntFight:
    case kBossFight: return kFirstWar;
    case kRobbery:
    case kBossFight2:
    case kAutoRobbery: return kSecondWar;
    default: return 0;
  }
}

// The map inserts an empty visit for a war that it doesn't know yet, so callers can count on a
// reference they may write to.
WarVisit& visitOf(Player& player, int war) { return (*player.state<WarVisits>().mutable_wars())[war]; }

// --- how tired fighters are

Tired& tiredOf(GameServer& server, Player& player, UnitKind kind, int entry) {
  // The stored activity is a snapshot taken at `at`; nothing ticks in between. With 600 seconds
  // for a point and 1500 seconds gone, a unit at 40 goes to 42 and `at` moves on by 1200, so the
  // other 300 seconds still count.
  int full = int(server.variable("GUILDWAR_ACTIVITY"));
  // At least 1, because the elapsed time is divided by it.
  int64_t each = std::max<int64_t>(1, server.variable("GUILDWAR_ACTIVITY_RECOVER_SEC"));
  auto& all = *player.state<WarVisits>().mutable_tired();
  for (auto& unit : all) {
    if (unit.type() == kind && unit.entry() == entry) {
      unit.set_at(std::min(unit.at(), server.now()));  // the clock may have been set back
      int64_t gained = (server.now() - unit.at()) / each;
      unit.set_activity(int(std::min<int64_t>(full, unit.activity() + gained)));
      unit.set_at(unit.at() + gained * each);  // keeps the time that counts for the next point
      // A rest ends only at full activity, not as soon as the unit could pay for another fight.
      if (unit.activity() >= full) unit.set_rests(false);
      return unit;
    }
  }
  // A unit without an entry counts as full, and gets its entry by being asked for.
  Tired& unit = *all.Add();
  unit.set_type(int(kind));
  unit.set_entry(entry);
  unit.set_activity(full);
  unit.set_at(server.now());
  return unit;
}

WarActivity activityOf(GameServer& server, Player& player, UnitKind kind, int entry) {
  Tired& unit = tiredOf(server, player, kind, entry);
  WarActivity activity;
  activity.set_ref_type(int(kind));
  activity.set_ref_id(entry);
  activity.set_activity(unit.activity());
  activity.set_if_cd(unit.rests());
  activity.set_last_used_date(unit.at());
  // The moment when the unit will be full again: with `at` 1000, 3 points missing and 600 seconds
  // for each, it is 2800. For a full unit it is `at` itself.
  activity.set_cd_date(unit.at() + (server.variable("GUILDWAR_ACTIVITY") - unit.activity()) *
                                       server.variable("GUILDWAR_ACTIVITY_RECOVER_SEC"));
  return activity;
}

void tellActivities(GameServer& server, Player& player, google::protobuf::RepeatedPtrField<WarActivity>& list) {
  auto& all = player.state<WarVisits>().tired();
  for (int i = 0; i < all.size(); ++i) *list.Add() = activityOf(server, player, kindOf(all[i].type()), all[i].entry());
}

void restFallen(GameServer& server, Player& player, const Lives& lives) {
  // Only heroes can fall; an angel's life says nothing about its hp here. The flag stays until
  // tiredOf finds the hero's activity full.
  for (auto& life : lives) {
    if (life.type() == UnitKind::Hero && life.hp() <= 0)
      tiredOf(server, player, UnitKind::Hero, life.refer()).set_rests(true);
  }
}

bool isOwnUnit(Player& player, UnitKind kind, int entry) {
  return kind == UnitKind::Angel ? player.angel(entry) != nullptr : player.hero(entry) != nullptr;
}

// The team must be the player's, and fresh enough.
static int checkFresh(GameServer& server, Player& player, const WarAttackers& team, int cost) {
  // Place 0 is the angel's, the others are for heroes, and a 0 is an empty place. Ownership is
  // checked before tiredOf, which would otherwise create an entry for a unit that the player
  // doesn't have. A team of empty places is refused as well.
  bool anybody = false;
  for (int i = 0; i < team.units_size(); ++i) {
    int entry = team.units(i);
    if (!entry) continue;
    UnitKind kind = i == 0 ? UnitKind::Angel : UnitKind::Hero;
    if (!isOwnUnit(player, kind, entry)) return status::kInvalidTeam;
    Tired& unit = tiredOf(server, player, kind, entry);
    if (unit.rests() || unit.activity() < cost) return status::kCoolingDown;
    anybody = true;
  }
  return anybody ? 0 : status::kInvalidTeam;
}

// --- who defends

static const TrialUnit* lifeOf(const Lives& lives, bool angel, int refer) {
  for (auto& life : lives)
    if (life.type() == (angel ? UnitKind::Angel : UnitKind::Hero) && life.refer() == refer) return &life;
  // Null: no earlier fight has left a life for this unit, so it gets no delta and isn't taken for
  // fallen.
  return nullptr;
}
static bool hasFallen(const TrialUnit* life) { return life && life->type() == UnitKind::Hero && life->hp() <= 0; }

static StartDeltas deltasOf(const TrialUnit& life, int position) {
  StartDeltas deltas;
  deltas.set_position(position);
  auto set = [&](int attribute, int value) {
    StartDelta& delta = *deltas.add_deltas();
    delta.set_attr(attribute);
    delta.set_scale(-1);
    delta.set_value(value);
  };
  // An angel brings only its energy along.
  if (life.type() == UnitKind::Hero) set(DELTA_ATTR_HP, life.hp());
  set(DELTA_ATTR_ENERGY, life.energy());
  return deltas;
}

WarFightRes teamDefence(const ServerTeamBase& team, const Lives& lives) {
  WarFightRes defence;
  *defence.mutable_defender() = team;
  // The copy keeps the team's other fields, and only the units are chosen anew. The defender stays
  // set even if all have fallen, so that waveOf and endFight don't take the defence for monsters.
  defence.mutable_defender()->clear_units();
  for (auto& unit : team.units()) {
    bool angel = isAngelFighter(unit.type());
    auto* life = lifeOf(lives, angel, unit.refer());
    // The fallen are left out altogether instead of entering with no hp.
    if (hasFallen(life)) continue;
    *defence.mutable_defender()->add_units() = unit;
    if (life) *defence.add_defender_delta() = deltasOf(*life, angel ? 0 : unit.position());
  }
  return defence;
}

// A monster's slot as the client knows it.
static int slotOf(const zaro::ServerFightUnit& monster) { return isAngelFighter(monster.type) ? 7 : monster.position; }

static Fighters monstersOf(GameServer& server, int stage) {
  // Only the first wave of the stage fights; a stage without waves gives no monsters.
  auto waves = stageWaves(server.tables(), server.row("stage_info", "entry", stage));
  return waves.empty() ? Fighters() : waves.front();
}

WarFightRes monsterDefence(GameServer& server, int stage, int level, const Lives& lives) {
  WarFightRes defence;
  defence.set_defender_type(HELD_BY_MONSTERS);
  // The stage goes into `level`, where waveOf reads it back to find the same monsters; how strong
  // they are is told by the NPC level. The defender stays unset, which is what marks a defence by
  // monsters.
  defence.set_level(stage);
  defence.set_defender_npc_level(level);
  for (auto& monster : monstersOf(server, stage)) {
    // A monster's life is found by its position, where a player's unit is found by its refer.
    auto* life = lifeOf(lives, isAngelFighter(monster.type), monster.position);
    if (hasFallen(life)) continue;
    // Who stands is told by the client's slot, 7 for an angel, whereas the delta below keeps the
    // position from the stage.
    defence.add_defender_npc_lives(slotOf(monster));
    if (life) *defence.add_defender_delta() = deltasOf(*life, monster.position);
  }
  return defence;
}

static FightWave waveOf(GameServer& server, const WarFightRes& defence) {
  // Turns the defence back into fighters, so that the fight takes the side that was stored with
  // the order and not one worked out anew.
  FightWave wave;
  for (auto& unit : defence.defender().units()) wave.fighters.push_back(toFighter(unit));
  auto& standing = defence.defender_npc_lives();
  if (!defence.has_defender()) {
    for (auto& monster : monstersOf(server, defence.level()))
      if (contains(standing, slotOf(monster))) wave.fighters.push_back(monster);
  }
  wave.deltas = toDeltas(defence.defender_delta());
  return wave;
}

// --- the fight

int orderFight(GameServer& server, Player& player, WarOrder& order, const Lives& attackers) {
  // Each refusal returns before the order is stored, so a refused order leaves the player's former
  // one as it was. The caller's `order` may already have got some deltas by then.
  if (!player.info().guild_id()) return status::kNoGuild;
  for (int place = 0; place < order.team().units_size(); ++place) {
    auto* life = lifeOf(attackers, place == 0, order.team().units(place));
    if (hasFallen(life)) return status::kInvalidTeam;
    if (life) *order.mutable_teams()->add_attacker_delta() = deltasOf(*life, place);
  }
  // An order that costs no activity skips this check, and closeFight takes nothing for it either.
  if (order.tires())
    if (int refused = checkFresh(server, player, order.team(), order.tires())) return refused;
  // Hires are counted in closeFight, so with five of them closed the next order with a renter is
  // refused.
  if (order.team().renter() && visitOf(player, order.war()).hires() >= kWarHires) return status::kNoTimesLeft;
  player.state<WarOrder>() = order;
  return 0;
}

const WarOrder* orderedAgain(Player& player, int fight, int target, const WarAttackers& team) {
  const WarOrder* order = begunFight(player, fight);
  // The teams are compared as serialized bytes, so any difference in them, even in an empty place,
  // makes it another order.
  bool same = order && order->target() == target && order->team().SerializeAsString() == team.SerializeAsString();
  return same ? order : nullptr;
}

bool isOrdered(Player& player, const FightUnitsReq& team) {
  constexpr int kUnits = 7;
  const WarOrder& order = player.state<WarOrder>();
  auto alike = [](auto& first, auto& second) {
    // Places beyond the end read as 0, so a list of 5 and one of 5, 0, 0 are alike.
    auto at = [](auto& units, int i) { return i < units.size() ? units[i] : 0; };
    for (int i = 0; i < kUnits; ++i)
      if (at(first, i) != at(second, i)) return false;
    return true;
  };
  return order.fight() == team.fight_type() && order.team().renter() == team.renter() &&
         alike(order.team().units(), team.units()) && alike(order.team().renter_units(), team.renter_units());
}

const WarOrder* begunFight(Player& player, int fight) {
  WarOrder& order = player.state<WarOrder>();
  return order.begun() && order.fight() == fight ? &order : nullptr;
}

bool isFighting(const Player& player, int war) {
  const WarOrder& order = player.state<WarOrder>();
  return order.begun() && order.war() == war;
}

WarOrder closeFight(GameServer& server, Player& player) {
  // Copied before the state is cleared, because the costs below and the caller still need it. With
  // the order gone, the same fight can't be charged twice.
  WarOrder order = player.state<WarOrder>();
  player.state<WarOrder>().Clear();
  if (order.team().renter()) {
    WarVisit& visit = visitOf(player, order.war());
    visit.set_hires(visit.hires() + 1);
  }
  for (int i = 0; order.tires() && i < order.team().units_size(); ++i) {
    if (int entry = order.team().units(i)) {
      // tiredOf first adds what has been recovered until now; the cost is then taken from that,
      // down to 0 at the least.
      Tired& unit = tiredOf(server, player, i == 0 ? UnitKind::Angel : UnitKind::Hero, entry);
      // A fresh unit recovers from now on.
      if (unit.activity() >= server.variable("GUILDWAR_ACTIVITY")) unit.set_at(server.now());
      unit.set_activity(std::max(0, unit.activity() - order.tires()));
    }
  }
  return order;
}

static bool isHired(const WarAttackers& team, int place) {
  // Place 0, the angel's, never counts as hired.
  return place > 0 && place < team.renter_units_size() && team.renter_units(place);
}

WarFightEnd endFight(GameServer& server, Player& player, const FightResult* played, Lives& attackers,
                     Lives& defenders) {
  // A copy: the stored order is emptied below, while `teams` and the hired places are still read.
  const WarOrder order = player.state<WarOrder>();
  const WarFightRes& teams = order.teams();
  const FightTicket& ticket = player.state<FightTicket>();
  FightRecordRes record;
  record.set_fight_type(ticket.fight_type());
  *record.mutable_urandom() = ticket.units().urandom();
  FightTeam& team = *record.add_teams();
  *team.mutable_team() = ticket.units().team_base();
  *team.mutable_deltas() = teams.attacker_delta();
  // For a player who has left, the fight runs without commands.
  WaveFight fight = fightOf(ticket.units(), played ? played->ops() : FightResult().ops());
  fight.attackerDeltas = toDeltas(teams.attacker_delta());
  fight.waves = {waveOf(server, teams)};
  fight.options.flag = FIGHT_FLAG_ATTACKER_WIN_WHEN_ALL_DIED;
  bool monsters = !teams.has_defender();
  if (monsters) {
    // Monsters are raised to the level that was told with the order; a player's team comes as it
    // is.
    fight.strengthen = [level = teams.defender_npc_level()](BattleTeam& enemies) {
      growForGuildWar(enemies, level, 1);
    };
  }
  // Each run needs a FightRun of its own, so play() builds a new one in place, and the last one
  // stays for the lives to be read from.
  std::optional<FightRun> run;
  BattleResult result;
  auto play = [&] {
    run.emplace(server.battles(), fight);
    result.error = run->begin();
    if (result.error.empty()) result = run->engine.run();
    else logError("a fight of the guild war can't be run: %s", result.error.c_str());
  };
  play();
  if (!result.replayError.empty()) {  // the commands don't fit this fight: as if the player had left it
    // With `played` null, this fight can neither be won nor be recorded as played by hand.
    played = nullptr;
    fight.commands.clear();
    play();
  }
  if (!run->engine.battle()) {  // nobody has fought
    // The order is dropped without closeFight, so it costs neither activity nor a hire.
    player.state<WarOrder>().Clear();
    return WarFightEnd();
  }
  closeFight(server, player);
  bool win = result.attackerWin && result.error.empty();
  // Hired heroes are struck from this list before the lives are kept, so that none of theirs is
  // stored among the attackers'.
  BattleTeam::Units own = run->fullAttackers();
  for (auto& unit : own)
    if (unit && !unit->isAngel() && isHired(order.team(), unit->place())) unit = nullptr;
  keepLives(own, attackers);
  // A defence that would have fallen to somebody who has left still stands.
  if (played || !win) keepLives(run->fullDefenders(), defenders, monsters);
  // Who has left has lost, even if the run ends in the attackers' favour.
  WarFightEnd end{.win = win && played};
  if (end.win) end.star = result.score;
  // The client's own result is only compared with this one and never changes it; a difference is
  // logged.
  if (played && played->stats_size() && bool(played->fight_result()) != end.win)
    logError("a fight of the guild war ends differently here");
  // Against monsters nothing is stored, and `record` stays 0.
  if (monsters) return end;
  FightTeam& enemies = *record.add_teams();
  *enemies.mutable_team() = teams.defender();
  *enemies.mutable_deltas() = teams.defender_delta();
  record.set_fight_result(end.win);
  record.set_fight_score(end.star);
  record.set_ticks(result.ticks);
  record.set_flag(FIGHT_FLAG_ATTACKER_WIN_WHEN_ALL_DIED);
  // Only a fight with commands is marked as manual, since watching it again needs them.
  if (played && played->ops_size()) {
    record.set_fight_mode(MODE_GLOBAL_MANUAL);
    *record.mutable_op() = played->ops(0).op();
  }
  end.record = server.players().keepFight(record);
  return end;
}

}  // namespace zaro::server
