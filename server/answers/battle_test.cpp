// Fights that the battle test tool compares with its own.
#include "base/log.h"
#include "fights/fight_sum.h"
#include "proto/battle.pb.h"
#include "proto/fight_kind.h"
#include "server/fights.h"
#include "server/game_server.h"
#include "server/rules/status.h"
#include "server/teams.h"

namespace zaro::server {

using namespace proto;

// Picks any player by chance and takes his best team. There must be at least one player, because
// their number is the divisor.
static ServerTeamBase anyTeam(GameServer& server) {
  auto players = server.players().all();
  Player& player = *server.players().find(players[server.random()() % players.size()]);
  return fightTeam(server, player, bestTeam(player));
}

static Fighters fightersOf(const FightTeam& team) {
  Fighters fighters;
  for (auto& unit : team.team().units()) fighters.push_back(toFighter(unit));
  return fighters;
}

// Of two teams, with everything that a client can compare.
static FightRecordRes anyFight(GameServer& server) {
  FightRecordRes record;
  record.set_fight_type(FightKind::ARENA);
  drawRandoms(server, record.mutable_urandom());
  // Each side is drawn on its own, so both may turn out to be the same player's team.
  for (int side = 0; side < 2; ++side) *record.add_teams()->mutable_team() = anyTeam(server);
  WaveFight fight;
  // The fighters are made from the record and not from the teams as drawn, so that what fights
  // here is what the client receives. The same goes for the random numbers below.
  fight.attackers = fightersOf(record.teams(0));
  fight.setWaves({fightersOf(record.teams(1))});
  fight.options.urandom.assign(record.urandom().begin(), record.urandom().end());
  // The fight is moved into the run and must not be used afterwards.
  FightRun run(server.battles(), std::move(fight));
  StageTestReq sum;
  std::string why = sumUp(run, sum);
  // A failed fight is only logged; the record still goes out, with whatever the sum holds.
  if (!why.empty()) logError("a test fight failed: %s", why.c_str());
  if (!sum.ops().empty()) *record.mutable_op() = sum.ops(0).op();
  record.set_ticks(sum.ticks());
  record.set_fight_result(sum.fight_result());
  record.set_fight_score(sum.score());
  return record;
}

void answerBattleTest(GameServer& server) {
  server.on<FightTestReq, FightTestRes>([&](Session&, const FightTestReq&, FightTestRes& reply) {
    *reply.mutable_record() = anyFight(server);
    // Under this id the other requests find the fight again, to show it once more or to run its
    // first team through a stage.
    reply.mutable_record()->set_reporter_id(server.players().keepFight(reply.record()));
    return 0;
  });

  server.on<FightTestTeamReq, FightTestRes>([&](Session&, const FightTestTeamReq& request, FightTestRes& reply) {
    FightRecordRes& record = *reply.mutable_record();
    // With an id the kept record is returned as it was. Without one, a new record gets a single
    // team and random numbers, and no fight is run.
    if (request.reporter_id()) {
      auto kept = server.players().fight(request.reporter_id());
      if (!kept) return status::kNotFound;
      record = *kept;
      return 0;
    }
    *record.add_teams()->mutable_team() = anyTeam(server);
    drawRandoms(server, record.mutable_urandom());
    record.set_reporter_id(server.players().keepFight(record));
    return 0;
  });

  server.on<FightRecordCheckReq, FightRecordCheckRes>(
      [](Session&, const FightRecordCheckReq& request, FightRecordCheckRes&) {
        trace("a client saw fight %lld end differently", static_cast<long long>(request.reporter_id()));
        return 0;
      });

  server.on<StageTestReq, StageTestRes>([&](Session&, const StageTestReq& request, StageTestRes& reply) {
    auto record = server.players().fight(request.reporter_id());
    Row stage = server.row("stage_info", "entry", request.level());
    if (!record || !stage) return status::kNotFound;
    WaveFight fight;
    // Only the attackers come from the kept record. The opponents come from the stage, the random
    // numbers and the commands from the request.
    fight.attackers = fightersOf(record->teams(0));
    fight.setWaves(stageWaves(server.tables(), stage));
    fight.options.urandom.assign(request.urandom().begin(), request.urandom().end());
    for (auto& wave : request.ops()) fight.commands.emplace_back(wave.op().begin(), wave.op().end());
    FightRun run(server.battles(), std::move(fight));
    StageTestReq own;
    std::string why = sumUp(run, own);
    if (!why.empty()) logError("a test fight can't be run again: %s", why.c_str());
    StageTestReq both = request;  // everything but what the run gives
    both.clear_ops();
    // MergeFrom leaves a field alone where the other message has none set. If the client reports
    // 50 hit points and the run ends with none, the 50 could survive and look like agreement, so
    // these are set to 0 first.
    both.set_ticks(0);
    both.set_attacker_hp(0);
    both.set_attacker_energy(0);
    both.set_defender_hp(0);
    both.set_defender_energy(0);
    both.MergeFrom(own);
    // Set outright for the same reason: a result or score of 0 might not be merged.
    both.set_fight_result(own.fight_result());
    both.set_score(own.score());
    reply.set_front_reporter_id(request.front_reporter_id());
    // True means that the two differ. What the run doesn't produce was copied from the request, so
    // it can't cause a difference.
    reply.set_check_status(both.SerializeAsString() != request.SerializeAsString());
    return 0;
  });
}

}  // namespace zaro::server
