// Gold trial and hero trials.
#include <algorithm>
#include <cmath>

#include "fights/gold_trial.h"
#include "proto/battle.pb.h"
#include "proto/server_state.pb.h"
#include "proto/trials.pb.h"
#include "proto/trials_state.pb.h"
#include "server/double_rewards.h"
#include "server/fights.h"
#include "server/game_server.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/trial_fights.h"
#include "tables/nobility.h"

namespace zaro::server {

using namespace proto;

namespace {

// --- gold trial

int starsOf(Player& player, const google::protobuf::RepeatedField<int32_t>& heroes, int angel) {
  // Sums the stars of the heroes that foughtBy finds for the request and those of the angel. An
  // angel that the player does not have adds nothing.
  int stars = 0;
  for (ServerHero* hero : foughtBy(player, heroes)) stars += hero->star();
  if (ServerAngel* own = player.angel(angel)) stars += own->star();
  return stars;
}

// A share of the gold to be paid on top: 0.2 means a fifth more. Both the trial itself and its
// damage prizes use it.
double titleBonus(GameServer& server, Player& player) {
  return nobleAmount(server.table("nobility_level_info"), kNobleTrialGold, player.info().nobility_level(),
                     player.info().vip());
}

// --- hero trials, by vocation

// Where the state keeps a trial's vocation: it is empty when a day begins, which may happen during a fight.
int vocationOf(const Row& trial, HeroTrialState& state) {
  // Fills both lists together, so that they keep the same length and an index valid for one is
  // valid for the other. Callers must come through here before they read or set an entry, since an
  // index beyond the end of a repeated field is not allowed.
  while (state.used_size() < 3) {
    state.add_used(0);
    state.add_next(0);
  }
  // The table counts vocations from 1, the lists from 0. Values out of range go to the nearest
  // end: 0 gives index 0, and 5 gives index 2.
  return std::clamp(int(trial.integer("vocation")), 1, 3) - 1;
}

// Works on a constant state and can't fill the lists, so it reads a missing entry as 0: no trial
// used and no waiting time. The zs, fs and ss fields are entries 0, 1 and 2.
template <class Reply>
void tellTrials(const HeroTrialState& state, Reply& reply) {
  reply.set_zs_trialtimes(state.used_size() > 0 ? state.used(0) : 0);
  reply.set_fs_trialtimes(state.used_size() > 1 ? state.used(1) : 0);
  reply.set_ss_trialtimes(state.used_size() > 2 ? state.used(2) : 0);
  reply.set_zs_cd(state.next_size() > 0 ? state.next(0) : 0);
  reply.set_fs_cd(state.next_size() > 1 ? state.next(1) : 0);
  reply.set_ss_cd(state.next_size() > 2 ? state.next(2) : 0);
}

}  // namespace

void answerTrials(GameServer& server) {
  server.on<GoldTrailsInfoReq, GoldTrailsInfoRes>(
      [&](Session& session, const GoldTrailsInfoReq& request, GoldTrailsInfoRes& reply) {
        Player& player = *session.player;
        // This table has 7 where weekday() gives 0; the other days are looked up unchanged. The
        // table of hero trials is compared with weekday() directly.
        int day = server.today().weekday();
        if (server.row("gold_trails_recommend_info", "day", day ? day : 7).integer("stage") != request.level())
          return status::kChanged;
        if (player.record().stats().gold_trails_times() >= server.variable("GOLD_TRAILS_TIMES"))
          return status::kNoTimesLeft;
        // The stored value is the moment of the last trial, not the end of the wait. After a trial
        // at 1000 with a cooldown of 300, entry is refused at 1299 and allowed at 1300.
        if (player.info().gold_trails_cooldown() + server.variable("GOLD_TRAILS_COOLDOWN") > server.now())
          return status::kCoolingDown;
        // Notes which stage the player entered; the result is accepted only if comesFrom finds a
        // match. Entering uses up no try, as that is counted with the result.
        letIn(player, kGoldTrial, request.level());
        reply.set_level(request.level());
        reply.set_fight_tick(kGoldTrialTicks);
        drawRandoms(server, reply.mutable_urandom());
        return 0;
      });

  onResult<GoldTrailsOutReq, GoldTrailsOutRes>(
      server, [&](Session& session, const GoldTrailsOutReq& request, GoldTrailsOutRes& reply) {
        Player& player = *session.player;
        if (!comesFrom(player, kGoldTrial, request.level())) return status::kFightRefused;
        Row stage = server.row("stage_info", "entry", request.level());
        // The damage is worked out on the server from the operations sent. Without a value the
        // result is refused before anything is counted or paid.
        auto damage = goldTrialDamage(server, player, stage, request.ops());
        if (!damage) return status::kFightRefused;
        int64_t gold = GoldTrialRates(server.tables(), player.info().level()).of(*damage).gold;
        // Both parts are shares of the gold and are added, not multiplied. With 10 stars at a rate
        // of 0.01 and a title worth 0.2, the bonus is 0.3.
        double bonus =
            starsOf(player, request.heroes(), request.angel()) * toNumber(server.text("GOLD_TRAILS_STAR_GOLD_RATE")) +
            titleBonus(server, player);
        auto& total = *player.record().mutable_gold_trails();
        // Adds up over the trials; the damage prizes are measured against this sum.
        total.set_damage(total.damage() + *damage);
        player.record().mutable_stats()->set_gold_trails_times(player.record().stats().gold_trails_times() + 1);
        // The wait begins when the result arrives, not at entry.
        player.info().set_gold_trails_cooldown(server.now());
        reply.set_damage(*damage);
        reply.set_gold(gold);
        // Rounded up: 1001 gold with a bonus of 0.3 brings 301 more.
        reply.set_addition_gold(int64_t(std::ceil(double(gold) * bonus)));
        reply.set_all_damage(total.damage());
        reply.set_used(player.record().stats().gold_trails_times());
        player.give(COST_COIN_TYPE, reply.gold() + reply.addition_gold());
        player.did(Deed::Trial);
        return 0;
      });

  server.on<GoldTrailsPrizeReq, GoldTrailsPrizeRes>(
      [&](Session& session, const GoldTrailsPrizeReq& request, GoldTrailsPrizeRes& reply) {
        auto& total = *session.player->record().mutable_gold_trails();
        RowList prizes = server.table("gold_trails_prize_info");
        // The index in the request means the place in order of damage, not in the table. The
        // stable sort leaves prizes with equal damage in table order, so an index means the same
        // prize on each request.
        std::stable_sort(prizes.begin(), prizes.end(),
                         [](auto& a, auto& b) { return a.integer("damage") < b.integer("damage"); });
        int index = request.index();
        // Checked before the index is used for the shift and for the list.
        if (index < 0 || size_t(index) >= prizes.size()) return status::kNotFound;
        // One bit for each prize taken. The shift binds tighter than the &, so this reads the bit
        // at index.
        if (total.prize() >> index & 1) return status::kAlreadyDone;
        if (total.damage() < prizes[size_t(index)].integer("damage")) return status::kNotReached;
        // Sets the bit and keeps the others: with prize 0 taken the value is 1, and taking prize 2
        // makes it 5.
        total.set_prize(total.prize() | 1 << index);
        double more = titleBonus(server, *session.player);
        int64_t gold = prizes[size_t(index)].integer("gold");
        // The bonus is rounded down here, while the trial itself rounds it up.
        session.player->give(COST_COIN_TYPE, gold + int64_t(double(gold) * more));
        reply.set_prize(total.prize());
        reply.set_index(index);
        return 0;
      });

  server.on<HeroTrialsReq, HeroTrialsRes>([&](Session& session, const HeroTrialsReq&, HeroTrialsRes& reply) {
    tellTrials(session.player->state<HeroTrialState>(), reply);
    // Hero trials share the limit of the gold trial, but it applies to each vocation on its own.
    reply.set_maxtrialtimes(int(server.variable("GOLD_TRAILS_TIMES")));
    return 0;
  });

  server.on<HeroTrialIntoReq, HeroTrialIntoRes>(
      [&](Session& session, const HeroTrialIntoReq& request, HeroTrialIntoRes& reply) {
        Player& player = *session.player;
        HeroTrialState& state = player.state<HeroTrialState>();
        Row trial = server.row("herotrials_stage_info", "entry", request.trialentry());
        if (!trial) return status::kNotFound;
        if (trial.integer("weekday") != server.today().weekday()) return status::kChanged;
        if (player.info().level() < trial.integer("level")) return status::kLevelTooLow;
        // Also makes sure that the lists have their three entries, so it must come before used and
        // next are read.
        int vocation = vocationOf(trial, state);
        if (state.used(vocation) >= server.variable("GOLD_TRAILS_TIMES")) return status::kNoTimesLeft;
        // Here the state holds the end of the wait, unlike the gold trial, which stores its
        // beginning.
        if (state.next(vocation) > server.now()) return status::kCoolingDown;
        letIn(player, kHeroTrial, request.trialentry());
        reply.set_trialentry(request.trialentry());
        drawRandoms(server, reply.mutable_urandom());
        return 0;
      });

  onResult<HeroTrialsOutReq, HeroTrialsOutRes>(
      server, [&](Session& session, const HeroTrialsOutReq& request, HeroTrialsOutRes& reply) {
        Player& player = *session.player;
        HeroTrialState& state = player.state<HeroTrialState>();
        Row trial = server.row("herotrials_stage_info", "entry", request.trialentry());
        if (!trial || !comesFrom(player, kHeroTrial, request.trialentry())) return status::kFightRefused;
        // Indexed by the number of stars. The empty name at 0 fills the place and is not looked
        // up, as drops are rolled for one star or more.
        constexpr const char* drops[] = {"", "one_star_drops", "two_star_drops", "three_star_drops"};
        auto stars = heroTrialStars(server, player, trial, request.ops());
        if (!stars) return status::kFightRefused;
        // Asks for an upload of the fight when the stars counted by the server differ from those
        // the client claims.
        reply.mutable_fight()->set_upload(*stars != request.star());
        // A fight without stars costs no try and starts no wait, and it brings neither drops nor
        // gold.
        if (*stars > 0) {
          // Asked again and not carried over from entry, because a new day may have emptied the
          // lists in between.
          int vocation = vocationOf(trial, state);
          state.set_used(vocation, state.used(vocation) + 1);
          state.set_next(vocation, server.now() + server.variable("GOLD_TRAILS_COOLDOWN"));
          Drops prizes = rollDrop(server.tables(), trial.integer(drops[*stars]), server.random());
          // The reply lists what give returns for the drops, after any doubling for the day.
          append(reply.mutable_prizes(), player.give(doubledToday(server, Doubled::HeroTrials, prizes)));
          // Gold and the team's growth come from the ordinary stage that the trial refers to, not
          // from the trial's own row.
          Row stage = server.row("stage_info", "entry", trial.integer("level_stage"));
          player.give(COST_COIN_TYPE, stage.integer("gold"));
          growTeam(player, stage, request.heroes(), request.angel());
          player.did(Deed::Trial);
        }
        // Told after a lost fight too, so the client gets the present state of its team and its
        // remaining tries in either case.
        tellProgress(player, foughtBy(player, request.heroes()), request.angel(), reply);
        tellTrials(state, reply);
        return 0;
      });

  server.onNewDay([](Player& player) {
    // Leaves the lists empty, which tellTrials reads as zeros and vocationOf fills up again.
    player.state<HeroTrialState>().Clear();
    // With 0 as the moment of the last trial, the wait from the day before is over.
    player.info().set_gold_trails_cooldown(0);
  });
}

}  // namespace zaro::server
