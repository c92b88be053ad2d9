// How the trials, the tower and the fights against guild bosses end. Each is run again here; what this shows is paid.
#include "fights/gold_trial.h"
#include "fights/strength.h"
#include "fights/wave_fight.h"
#include "proto/battle.pb.h"
#include "server/fights.h"
#include "server/game_server.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"

namespace zaro::server {

using namespace proto;

namespace {

// These numbers are compared with the fight_type of the player's ticket, so they must stay equal
// to the ones that tickets are made with.
enum Kind { GoldTrial = 3, HeroTrial = 8, GuildBoss = 11, SpardaBoss = 15, Tower = 17 };

// The fight that the player has a ticket for; null for another one.
const FightUnitsRes* teamFor(Player& player, Kind kind) {
  // A ticket that already holds an answer is treated like no ticket at all. The pointer leads into
  // the player's own state and isn't a copy.
  FightTicket& ticket = player.state<FightTicket>();
  return ticket.fight_type() == kind && ticket.answer().empty() ? &ticket.units() : nullptr;
}

// Adds up to `count` waves of the stage, beginning with wave `first`. A stage with 2 waves asked
// for 3 from 0 gives both; a `first` beyond the last wave adds none.
void addStageFight(GameServer& server, WaveFight& fight, const Row& stage, size_t first, size_t count) {
  auto waves = stageWaves(server.tables(), stage);
  for (size_t i = first; i < std::min(waves.size(), first + count); ++i) fight.waves.emplace_back(waves[i]);
}

// Both guild bosses end the same way; they differ in the messages, the kind of ticket and the
// table that names the boss. The handler outlives this call, so it keeps `kind` and `table` by
// value, and `table` has to be a string that lasts, such as a literal.
template <class Request, class Reply>
void answerBoss(GameServer& server, Kind kind, const char* table) {
  onFightResult<Request, Reply>(server, [&server, kind, table](Session& session, const Request& request, Reply& reply) -> int {
    auto* team = teamFor(*session.player, kind);
    // The first row of the table is the boss. An empty table gives an empty row, which the next
    // check refuses.
    Row boss = server.table(table).empty() ? Row() : server.table(table).front();
    if (!team || !boss) return status::kFightRefused;
    WaveFight fight = fightOf(*team, request.ops());
    addStageFight(server, fight, server.row("stage_info", "entry", boss.integer("level_stage")), 0, 3);
    fight.options.max_tick = int(server.variable("BOSS_COMING_FIGHT_TICK"));
    // The boss grows with the level that the player has now, when the result comes in, not with
    // one from the request.
    fight.strengthen = [level = session.player->info().level()](BattleTeam& enemies) { growBoss(enemies, level); };
    // The damage comes from the fight run here; the request contributes its `ops`, and the team
    // comes from the ticket.
    reply.set_damage(runFight(server.battles(), fight).damage);
    return 0;
  });
}

}  // namespace

void answerResults(GameServer& server) {
  onFightResult<GoldTrailsOutReq, GoldTrailsOutRes>(
      server, [&server](Session& session, const GoldTrailsOutReq& request, GoldTrailsOutRes& reply) -> int {
        Player& player = *session.player;
        auto* team = teamFor(player, GoldTrial);
        if (!team) return status::kFightRefused;
        WaveFight fight = fightOf(*team, request.ops());
        // The request's level is the entry of the stage, and the trial uses the first wave of it.
        addStageFight(server, fight, server.row("stage_info", "entry", request.level()), 0, 1);
        fight.options.max_tick = kGoldTrialTicks;
        fight.strengthen = [level = player.info().level()](BattleTeam& enemies) { growForGoldTrial(enemies, level); };
        reply.set_damage(runFight(server.battles(), fight).damage);
        // The gold is worked out from the damage just put into the reply, so this has to follow
        // set_damage. The rates depend on the player's level.
        player.give(COST_COIN_TYPE, GoldTrialRates(server.tables(), player.info().level()).of(reply.damage()).gold);
        return 0;
      });

  onFightResult<HeroTrialsOutReq, HeroTrialsOutRes>(
      server, [&server](Session& session, const HeroTrialsOutReq& request, HeroTrialsOutRes& reply) -> int {
        Player& player = *session.player;
        auto* team = teamFor(player, HeroTrial);
        // The trial's row gives the stage, the vocation, the rates, the enemies' level and the
        // drops, so without it there is nothing to fight.
        Row trial = server.row("herotrials_stage_info", "entry", request.trialentry());
        if (!team || !trial) return status::kFightRefused;
        WaveFight fight = fightOf(*team, request.ops());
        addStageFight(server, fight, server.row("stage_info", "entry", trial.integer("level_stage")), 0, 3);
        fight.options.vocationFilter = int(trial.integer("vocation"));
        fight.options.heroTryInfo = {trial.number("hp_rate"), trial.number("atk_rate"), trial.number("def_rate")};
        fight.options.max_tick = int(server.variable("HERO_TRAILS_FIGHT_TICK"));
        double step = toNumber(server.text("HERO_TRIALS_NPC_LEVELBUFFRATE"));
        // The trial's row, the step and the player's level are copied into the function, which the
        // fight calls to make the enemies stronger.
        fight.strengthen = [=, level = player.info().level()](BattleTeam& enemies) {
          growForHeroTrial(enemies, level, int(trial.integer("level")), step);
        };
        int stars = runFight(server.battles(), fight).star;
        constexpr const char* columns[] = {"one_star_drops", "two_star_drops", "three_star_drops"};
        // Stars choose the column: 1 star reads columns[0], 2 stars columns[1], and 3 or more
        // columns[2]. No star means no prizes, and without this check the index would be -1.
        if (stars > 0)
          for (auto& drop : player.give(rollDrop(server.tables(), trial.integer(columns[std::min(stars, 3) - 1]), server.random())))
            *reply.add_prizes() = drop;
        // The flag is set when the client counted other stars than this fight did. The prizes
        // above follow the stars counted here in either case.
        reply.mutable_fight()->set_upload(stars != request.star());
        return 0;
      });

  onFightResult<GodPveOutReq, GodPveOutRes>(
      server, [&server](Session& session, const GodPveOutReq& request, GodPveOutRes& reply) -> int {
        Player& player = *session.player;
        auto* team = teamFor(player, Tower);
        Row stage = server.row("stage_info", "entry", request.chapter());
        // `group` is the index of a wave, 0 to 2. Negative ones must be refused before the cast to
        // size_t below, which would turn them into huge numbers.
        if (!team || !stage || request.group() < 0 || request.group() > 2) return status::kFightRefused;
        WaveFight fight = fightOf(*team, request.ops());
        // One request settles one wave: group 1 fights the second wave of the stage alone.
        addStageFight(server, fight, stage, size_t(request.group()), 1);
        reply.set_result(runFight(server.battles(), fight).win);
        // The drops hang on the result of this fight, not on the one the client sent.
        if (reply.result())
          for (auto& drop : player.give(rollDrop(server.tables(), stage.integer("visible_drops"), server.random())))
            *reply.add_drop() = drop;
        reply.mutable_fight()->set_upload(reply.result() != request.result());
        // Empty places (0) and heroes that the player doesn't have are left out, so the reply may
        // list fewer heroes than the request. The progress of heroes, angel and owner is read
        // after the drops were given, so it includes whatever those changed.
        for (int entry : request.heroes())
          if (ServerHero* hero = entry ? player.hero(entry) : nullptr) *reply.add_heroes() = progressOf(*hero);
        if (ServerAngel* angel = player.angel(request.angel())) *reply.mutable_angel() = progressOf(*angel);
        *reply.mutable_owner() = progressOf(player.info());
        return 0;
      });

  answerBoss<GuildBossOutReq, GuildBossOutRes>(server, GuildBoss, "boss_coming_info");
  answerBoss<SpardaBossOutReq, SpardaBossOutRes>(server, SpardaBoss, "sparda_boss_coming_info");
}

}  // namespace zaro::server
