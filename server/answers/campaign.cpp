// The campaign's stages: fights, sweeps, attempts and star boxes.
#include <random>

#include "proto/campaign.pb.h"
#include "proto/server_state.pb.h"
#include "server/double_rewards.h"
#include "server/fights.h"
#include "server/game_server.h"
#include "server/merchants.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "tables/price_list.h"
#include "tables/row_kinds.h"

namespace zaro::server {

using namespace proto;

namespace {

constexpr int kScroll = 30000;

class Campaign {
 public:
  explicit Campaign(GameServer& server) : server_(server) {
    // The chapters' types must be known before the stages are read, since typeOf looks them up.
    // The order of the stage rows then becomes the order of play.
    for (auto& row : server.table("chapter_info")) types_[row.integer("entry")] = int(row.integer("type"));
    for (auto& row : server.table("stage_info"))
      if (int type = typeOf(row)) order_[type].push_back(int(row.integer("entry")));
  }

  Row stage(int entry) const { return server_.row("stage_info", "entry", entry); }
  // Gives 0 for a stage whose chapter is unknown or of another type. Such stages are in no order
  // of play, and mayEnter refuses them as not found.
  int typeOf(const Row& stage) const {
    auto at = types_.find(stage.integer("chapter"));
    return at != types_.end() && (at->second == kCommonChapters || at->second == kEliteChapters) ? at->second : 0;
  }
  Deed deedIn(const Row& stage) const { return typeOf(stage) == kEliteChapters ? Deed::Elite : Deed::Campaign; }
  // Each call rolls anew and moves luck_ on, so drops that have been shown to a player must be
  // kept and not asked for again.
  Drops drops(const Row& stage) {
    Doubled kind = typeOf(stage) == kEliteChapters ? Doubled::Elite : Doubled::Campaign;
    return doubledToday(server_, kind, rollDrop(server_.tables(), stage.integer("visible_drops"), luck_));
  }

  // A missing record counts as no attempt used: with a maxcount of 3, that leaves 3, and a record
  // with a count of 1 leaves 2.
  static int attemptsLeft(const Row& stage, const StageRecord* record) {
    return int(stage.integer("maxcount")) - (record ? record->count() : 0);
  }

  // Whether the player may play it: won before, or the next one, with what that asks for.
  int mayEnter(Player& player, const Row& stage) {
    int type = stage ? typeOf(stage) : 0;
    if (!type) return status::kNotFound;
    int entry = int(stage.integer("entry"));
    StageRecord* record = player.stage(entry);
    if (player.info().level() < stage.integer("unlock_level")) return status::kLevelTooLow;
    if ((!record || !record->star()) && entry != next(player, type)) return status::kNotReached;
    StageRecord* common = player.stage(int(stage.integer("relation_level")));
    // An elite stage also asks that the common stage named in its row has been won, even if the
    // elite one was won before.
    if (type == kEliteChapters && (!common || !common->star())) return status::kNotReached;
    // Energy is only compared here; win takes it.
    return player.info().energy() < stage.integer("energy") ? status::kNoEnergy : 0;
  }

  // Enters a victory without checking anything, so callers must first make sure of the right to
  // play, the attempts and the energy.
  void win(Player& player, const Row& stage, int stars) {
    int type = typeOf(stage), entry = int(stage.integer("entry"));
    StageRecord& record = player.makeStage(entry);
    // Progress moves only when the stage is the next one. With stages 101, 102, 103 and 101 as the
    // last won, winning 102 moves it to 102; winning 101 again afterwards changes nothing.
    if (entry == next(player, type)) {
      if (type == kCommonChapters) player.info().set_last_level(entry);
      else player.info().set_last_elite(entry);
    }
    // The best result stays: 3 stars followed by 1 remain 3.
    record.set_star(std::max(record.star(), stars));
    // Only elite stages use up attempts, and only by victories.
    if (type == kEliteChapters) record.set_count(record.count() + 1);
    player.did(deedIn(stage));
    player.pay(COST_SPRITE_TYPE, stage.integer("energy"));
    player.give(COST_COIN_TYPE, stage.integer("gold"));
    player.give(PLAYER_EXP_TYPE, stage.integer("player_xp"));
  }

 private:
  // The stage after the last one won, or the first if none was won. It gives 0 at the end of the
  // order, and also when the last one is no longer in it. For 101, 102, 103 and a last of 102 the
  // answer is 103; for 103 it is 0.
  int next(Player& player, int type) {
    auto& order = order_[type];
    int last = type == kCommonChapters ? player.info().last_level() : player.info().last_elite();
    if (!last) return order.empty() ? 0 : order.front();
    auto at = std::find(order.begin(), order.end(), last);
    return at == order.end() || at + 1 == order.end() ? 0 : at[1];
  }

  GameServer& server_;
  // The seed is fixed, so the same calls in the same order draw the same numbers after every
  // start.
  std::mt19937 luck_{2};                   // its own, so that nothing else in this world changes what drops
  std::map<int64_t, int> types_;           // chapter, type
  std::map<int, std::vector<int>> order_;  // type, stages
};

}  // namespace

void answerCampaign(GameServer& server) {
  // The handlers share one Campaign, and with it one sequence of drops. Each holds a pointer to
  // it, which keeps it alive after this function returns.
  auto campaign = std::make_shared<Campaign>(server);
  auto tellDoubleDays = [&](Player& player) {
    PlayerRes& record = player.record();
    *record.mutable_common_double_switch() = doubleDay(server, Doubled::Campaign);
    *record.mutable_elite_double_switch() = doubleDay(server, Doubled::Elite);
    *record.mutable_angel_double_switch() = doubleDay(server, Doubled::AngelTrial);
    *record.mutable_hero_double_switch() = doubleDay(server, Doubled::HeroTrials);
  };
  server.onLogin(tellDoubleDays);
  // Told again on a new day, for players who stay logged in while the date changes.
  server.onNewDay(tellDoubleDays);

  server.on<LevelIntoReq, LevelIntoRes>(
      [&server, campaign](Session& session, const LevelIntoReq& request, LevelIntoRes& reply) {
        Player& player = *session.player;
        Row stage = campaign->stage(request.level());
        if (int refused = campaign->mayEnter(player, stage)) return refused;
        // This isn't refused with a status: the reply succeeds and carries a flag instead.
        if (campaign->typeOf(stage) == kEliteChapters &&
            campaign->attemptsLeft(stage, player.stage(request.level())) <= 0) {
          reply.set_flag(LevelIntoRes::NO_ATTEMPTS_LEFT);
          return 0;
        }
        letIn(player, kCampaignFight, request.level());
        FightTicket& ticket = player.state<FightTicket>();
        // The drops are rolled on entry, because the client is told them now, and LevelOut gives
        // exactly these. Without clearing, those of an earlier, unfinished fight would be added to
        // them.
        ticket.clear_drops();
        append(ticket.mutable_drops(), campaign->drops(stage));
        *reply.mutable_drop() = ticket.drops();
        drawRandoms(server, reply.mutable_urandom());
        return 0;
      });

  onResult<LevelOutReq, LevelOutRes>(server, [&server, campaign](Session& session, const LevelOutReq& request,
                                                                 LevelOutRes& reply) {
    Player& player = *session.player;
    FightTicket& ticket = player.state<FightTicket>();
    Row stage = campaign->stage(request.level());
    // A result counts only if the player was let into this same stage as a campaign fight.
    if (!stage || !comesFrom(player, kCampaignFight, request.level())) return status::kFightRefused;
    StageRecord* before = player.stage(request.level());
    // The client's stars merely claim a victory; the number that counts comes from stageStars,
    // with the ticket's units and the commands sent. Whether it is a first victory must be asked
    // before win stores the stars.
    int stars =
        request.star() > 0 ? stageStars(server, ticket.units(), stage, request.ops(), !before || !before->star()) : 0;
    if (stars > 0) {
      campaign->win(player, stage, stars);
      energySpent(session);
      player.give({ticket.drops().begin(), ticket.drops().end()});
    }
    reply.set_star(stars);
    reply.set_warn(!stars && request.star() > 0);
    // The fight is wanted whenever the counts differ: a claim of 3 where 2 were found asks for it,
    // and a negative claim counts as 0.
    reply.mutable_fight()->set_upload(stars != std::max(0, request.star()));
    if (stars > 0) growTeam(player, stage, request.heroes(), request.angel());
    tellProgress(player, foughtBy(player, request.heroes()), request.angel(), reply);
    return 0;
  });

  server.on<LevelCleanReq, LevelCleanRes>(
      [campaign](Session& session, const LevelCleanReq& request, LevelCleanRes& reply) {
        Player& player = *session.player;
        Row stage = campaign->stage(request.level());
        StageRecord* record = player.stage(request.level());
        int times = request.times();
        if (!stage || !record || record->star() < 3) return status::kNotReached;
        if (times < 1 || times > 10) return status::kBadRequest;
        // All sweeps must fit into the attempts left: with 2 left, a request for 3 does nothing
        // but set the flag.
        if (campaign->typeOf(stage) == kEliteChapters && campaign->attemptsLeft(stage, record) < times) {
          reply.set_flag(LevelCleanRes::NO_ATTEMPTS_LEFT);
          reply.set_times(record->count());
          return 0;
        }
        // The energy for all sweeps is asked for at once, so that they can't stop halfway: 10
        // sweeps at 6 need 60.
        if (player.info().energy() < stage.integer("energy") * times) return status::kNoEnergy;
        for (int i = 0; i < times; ++i) {
          // The record has its 3 stars already, so this changes the attempts, the energy and the
          // gains.
          campaign->win(player, stage, 3);
          energySpent(session);
          append(reply.add_drops()->mutable_drop(), player.give(campaign->drops(stage)));
        }
        // Scrolls, instead of the heroes' experience.
        append(reply.mutable_reward(), player.give(Drops{makeDrop(ITEM_TYPE, times, kScroll)}));
        return 0;
      });

  server.on<LevelResetReq, LevelResetRes>(
      [&server, campaign](Session& session, const LevelResetReq& request, LevelResetRes& reply) {
        Player& player = *session.player;
        Row stage = campaign->stage(request.level());
        StageRecord* record = player.stage(request.level());
        if (!stage || !record || campaign->typeOf(stage) != kEliteChapters) return status::kNotFound;
        if (!record->count()) return status::kChanged;  // there is nothing to buy back
        // The price depends on how many resets were bought before. A price of 0 means that no more
        // are for sale, not that the next one is free.
        int64_t price = getCostNum(server.text("LEVEL_RESET_COST"), record->reset_count());
        if (!price) return status::kNoTimesLeft;
        if (int refused = player.pay(COST_CASH_TYPE, price)) return refused;
        record->set_reset_count(record->reset_count() + 1);
        record->set_count(0);
        reply.set_reset_count(record->reset_count());
        return 0;
      });

  server.on<LevelChapterPrizeReq, LevelChapterPrizeRes>(
      [&server, campaign](Session& session, const LevelChapterPrizeReq& request, LevelChapterPrizeRes& reply) {
        Player& player = *session.player;
        Row chapter = server.row("chapter_info", "entry", request.chapter());
        if (!chapter || request.prize() != 0) return status::kNotFound;
        // An award entered for the chapter means that its box was opened; the entry made below is
        // what this finds next time.
        for (auto& award : player.record().chapters())
          if (award.chapter() == request.chapter() && award.award()) return status::kAlreadyDone;
        int64_t stars = 0;
        for (auto& record : player.record().levels()) {
          Row stage = campaign->stage(record.level());
          // Stages marked as once don't count towards the chapter's stars.
          if (stage && stage.integer("chapter") == request.chapter() && !stage.integer("once")) stars += record.star();
        }
        if (stars < chapter.integer("star_req0")) return status::kNotReached;
        ChapterAward& award = *player.record().add_chapters();
        award.set_chapter(request.chapter());
        award.set_award(1);
        player.give(wholeDrop(server.tables(), chapter.integer("award0")));
        reply.set_chapter(request.chapter());
        return 0;
      });

  server.on<LevelItemCleanReq, LevelItemCleanRes>(
      [&server, campaign](Session& session, const LevelItemCleanReq& request, LevelItemCleanRes& reply) {
        Player& player = *session.player;
        Row stage = campaign->stage(request.level_entry());
        StageRecord* record = player.stage(request.level_entry());
        if (!stage || !record || record->star() < 3) return status::kNotReached;
        // At least 1, because the amount is divided by it.
        int64_t price = std::max<int64_t>(1, server.variable("CLEAN_ELITE_ITEM_NUM_EVERYTIME"));
        if (request.amount() < price) return status::kBadRequest;
        // As many as the day still allows.
        int64_t times = std::min(request.amount() / price,
                                 server.variable("CLEAN_ELITE_TIMES_LIMIT") - record->clean_elite_count());
        if (times < 1) return status::kNoTimesLeft;
        // Only the sweeps that take place are paid for. With 25 tickets offered at 10 each, 2 are
        // possible; if the day allows just 1 more, 10 tickets are taken.
        if (int refused = player.payItem(kSweepTicket, times * price)) return refused;
        record->set_clean_elite_count(int(record->clean_elite_count() + times));
        // This doesn't go through win, so such a sweep takes no energy or attempt and brings no
        // coins or experience from the stage's row, only its drops.
        player.did(campaign->deedIn(stage), int(times));
        for (int i = 0; i < times; ++i) append(reply.add_drops()->mutable_drop(), player.give(campaign->drops(stage)));
        reply.set_level_entry(request.level_entry());
        reply.set_level_clean_elite_count(record->clean_elite_count());
        return 0;
      });
}

}  // namespace zaro::server
