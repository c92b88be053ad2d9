// Fights between their beginning and their result: who fights, with which numbers, and for what.
#pragma once
#include "proto/battle.pb.h"
#include "proto/fight_kind.h"
#include "proto/server_state.pb.h"
#include "server/game_server.h"
#include "server/rules/status.h"
#include "tables/row.h"

namespace zaro {
struct WaveFight;
}

namespace zaro::server {

// 64 numbers from 0 to 9999 that decide a battle.
void drawRandoms(GameServer& server, google::protobuf::RepeatedField<uint32_t>* urandom);

// Fights at stages. Who is let in brings one result from there.
enum StageFight {
  kCampaignFight = FightKind::MAIN_LINE_COPY,
  kGoldTrial = FightKind::GOLD_TRY,
  kHeroTrial = FightKind::HERO_TRY,
  kTowerFight = FightKind::GOD_PVE,
};
void letIn(Player& player, StageFight fight, int stage);
bool comesFrom(Player& player, StageFight fight, int stage);  // and is in there no longer

// Draws up the attacking team, with the numbers that decide the battle: the FightTicket that the result is measured by.
// Returns a refusal's status, or 0.
int beginFight(GameServer& server, Player& player, const proto::FightUnitsReq& request);

// The player's heroes whom a result names, each once, as far as they set out.
std::vector<proto::ServerHero*> foughtBy(Player& player, const google::protobuf::RepeatedField<int32_t>& heroes);
// Those heroes and the angel earn what a won stage brings them.
void growTeam(Player& player, const Row& stage, const google::protobuf::RepeatedField<int32_t>& heroes, int angel);

constexpr int kGoldTrialTicks = 2700;  // how long it goes

// The player's team, its numbers, and what the player did; the enemies are the caller's.
WaveFight fightOf(const proto::FightUnitsRes& team, const google::protobuf::RepeatedPtrField<proto::WaveOps>& ops);
// Runs a fight against a stage again with what the player did there. Its stars are the ones that count. Until the stage
// has been won its story is played there, and whom the story brings fights too.
int stageStars(GameServer& server, const proto::FightUnitsRes& team, const Row& stage,
               const google::protobuf::RepeatedPtrField<proto::WaveOps>& ops, bool withStory);

// The player's team sets out: its numbers are kept until the result comes.
const proto::FightUnitsRes& openTicket(GameServer& server, Player& player, int fightType, const proto::Team& team,
                                       const std::vector<proto::ServerFightUnit>& hired = {});

// Answers the result of a fight, which counts once. One that names another fight than the last that has begun is
// refused.
template <class Request, class Reply>
void onResult(GameServer& server, std::function<int(Session&, const Request&, Reply&)> answer) {
  server.once<Request, Reply>([answer](Session& session, const Request& request, Reply& reply) -> int {
    int begun = session.player->state<proto::FightTicket>().units().refer();
    if (request.refer() && request.refer() != begun) return status::kFightRefused;
    return answer(session, request, reply);
  });
}

// Who fell, by place.
struct Fallen {
  std::vector<bool> attackers, defenders;
};
// Runs a fight whose teams, numbers and commands are known, and writes down how it ended.
Fallen refight(GameServer& server, proto::FightRecordRes& fight);
// The attacker against each of the others in turn, as line-ups fight by themselves. `fight` brings type, mode and
// limits; it comes back with teams, numbers and result. PlayerStore::keepFight makes it one to watch.
Fallen duel(GameServer& server, proto::FightRecordRes& fight, const proto::ServerTeamBase& attacker,
            const std::vector<proto::ServerTeamBase>& defenders);

// What heroes, angel and player have become after a fight.
proto::UnitProgress progressOf(const proto::ServerHero& hero);
proto::UnitProgress progressOf(const proto::ServerAngel& angel);
proto::UnitProgress progressOf(const proto::ServerPlayer& player);
template <class Reply>
void tellProgress(Player& player, const std::vector<proto::ServerHero*>& heroes, int angel, Reply& reply) {
  for (auto* hero : heroes) *reply.add_heroes() = progressOf(*hero);
  if (auto* own = player.angel(angel)) *reply.mutable_angel() = progressOf(*own);
  *reply.mutable_owner() = progressOf(player.info());
}

}  // namespace zaro::server
