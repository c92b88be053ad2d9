// Members help each other's heroes and angels to train: those gain experience, the helper gold.
#include <algorithm>

#include "proto/guild_state.pb.h"
#include "proto/training.pb.h"
#include "proto/training_state.pb.h"
#include "proto/unit_kind.h"
#include "server/guilds.h"
#include "server/lists.h"
#include "server/rules/status.h"
#include "server/training.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;

namespace {

// Shows guild members each other's training and lets a player give a unit of another member a
// portion of experience. help grows the unit and writes the count, the log and the news into the
// owner's GuildLife; the helper's own GuildLife lists whom he has helped, which limits his helps
// and bars a second one for the same member. pupilOf and replaceFull ask canLearn which units
// still have room to grow. kLogs is the number of log entries kept for an owner.
constexpr int kLogs = 20;

// The first unit that help would still bring something.
const TrainSlot* pupilOf(GameServer& server, Player& owner) {
  // Slots are tried in their stored order. The pointer leads into the owner's state, and null
  // means that no unit has anything left to learn.
  for (auto& slot : owner.state<TrainingState>().trains())
    if (canLearn(server, owner, slot)) return &slot;
  return nullptr;
}

// Made-up members train another hero in the place of one who can't learn more.
void replaceFull(GameServer& server, Player& member) {
  auto& slots = *member.state<TrainingState>().mutable_trains();
  for (auto& slot : slots) {
    // Empty slots stay empty, and units that can still learn stay where they are.
    if (!slot.refer_id() || canLearn(server, member, slot)) continue;
    for (auto& hero : member.record().heroes()) {
      // The change is tried on a copy, which keeps the slot's number and quality. If no hero fits,
      // the slot itself stays as it was.
      TrainSlot next = slot;
      next.set_refer_type(int(UnitKind::Hero));
      next.set_refer_id(hero.entry());
      // A hero already in one of the slots is passed over, so none trains in two at once. This
      // also rules out the full hero that is to be replaced.
      bool busy = std::ranges::any_of(
          slots, [&](auto& one) { return one.refer_type() == UnitKind::Hero && one.refer_id() == hero.entry(); });
      if (busy || !canLearn(server, member, next)) continue;
      slot = next;
      break;
    }
  }
}

// Null for the player himself, an unknown id or somebody outside his guild. The test for a guild
// id other than 0 matters: two players without a guild both have 0 and would otherwise pass as
// fellows.
Player* fellow(GameServer& server, Player& player, int64_t id) {
  Player* other = id != player.id() ? server.players().find(id) : nullptr;
  return other && other->info().guild_id() && other->info().guild_id() == player.info().guild_id() ? other : nullptr;
}

// What the unit has learned. Its owner hears of it in the guild and on the training ground.
int64_t help(GameServer& server, Player& by, Player& owner, const TrainSlot& slot) {
  // Depends on the owner's level and not on the helper's: an owner at level 30 gets 200 + 40 * 30
  // = 1400 for the unit.
  int64_t xp = 200 + 40 * int64_t(owner.info().level());
  if (slot.refer_type() == UnitKind::Hero) {
    if (ServerHero* hero = owner.hero(slot.refer_id())) owner.growHero(*hero, xp);
  } else if (ServerAngel* angel = owner.angel(slot.refer_id())) {
    owner.growAngel(*angel, xp);
  }
  GuildLife& life = owner.state<GuildLife>();
  // Counts the helps received. It is kept apart from the log, whose length stops growing at kLogs.
  life.set_got_help(life.got_help() + 1);
  HelpLog& log = *life.add_helps();
  log.set_trainer_id(by.id());
  log.set_trainer_name(by.info().nickname());
  log.set_trainee_refer_type(slot.refer_type());
  log.set_trainee_refer_id(slot.refer_id());
  log.set_train_time(server.now());
  // New entries are added at the end, so the oldest go first: with 21 entries, the one at the
  // front is deleted.
  if (life.helps_size() > kLogs) life.mutable_helps()->DeleteSubrange(0, life.helps_size() - kLogs);
  // A second record of the same help, for the training screen, which takes the news out of the
  // state when it is opened.
  TrainLog& news = *life.add_news();
  news.set_trainee_refer_type(slot.refer_type());
  news.set_trainee_refer_id(slot.refer_id());
  news.set_trainer_name(by.info().nickname());
  news.set_trainer_avatar(by.info().avatar());
  news.set_trainer_avatar_type(by.info().avatar_type());
  news.set_addxp(int(xp));
  return xp;
}

}  // namespace

void answerTraininghelp(GameServer& server) {
  server.on<HelpInfoReq, HelpInfoRes>([&](Session& session, const HelpInfoReq&, HelpInfoRes& reply) -> int {
    Player& player = *session.player;
    WorldGuild* guild = guildOf(server, player);
    if (!guild) return status::kNoGuild;
    GuildLife& life = player.state<GuildLife>();
    // Kept at 0 or more: if the limit is lowered to 5 after a player has helped 6 times, he has 0
    // left and not -1.
    reply.set_train_times(std::max(0, int(server.variable("GUILD_HELPS")) - life.helped_size()));
    reply.set_trainee_times(life.got_help());
    *reply.mutable_traineelogs() = life.helps();
    for (Player* member : membersOf(server, *guild)) {
      if (member == &player) continue;
      // Has to come before the status below, which depends on whether one of the member's units
      // can still learn.
      if (isMadeUp(*member)) replaceFull(server, *member);
      Trainee& trainee = *reply.add_trainees();
      trainee.set_trainee_id(member->id());
      trainee.set_trainee_name(member->info().nickname());
      trainee.set_trainee_level(member->info().level());
      trainee.set_trainee_times(member->state<GuildLife>().got_help());
      trainee.set_trainee_role(roleIn(*guild, member->id()));
      trainee.set_trainee_avatar(member->info().avatar());
      trainee.set_trainee_avatar_type(member->info().avatar_type());
      // Having been helped comes first, so a member helped already is shown as such even if his
      // units could learn more.
      trainee.set_trainee_status(contains(life.helped(), member->id()) ? Trainee::WAS_HELPED
                                 : pupilOf(server, *member)            ? Trainee::CAN_BE_HELPED
                                                                       : Trainee::NEEDS_NONE);
    }
    return 0;
  });

  server.on<MemberTrainingReq, MemberTrainingRes>([&](Session& session, const MemberTrainingReq& request,
                                                      MemberTrainingRes& reply) -> int {
    // The same test as for helping, so a player can look only at the training of others in his own
    // guild.
    Player* member = fellow(server, *session.player, request.trainee());
    if (!member) return status::kNotFound;
    for (auto& slot : member->state<TrainingState>().trains()) {
      ServerHero* hero = slot.refer_type() == UnitKind::Hero ? member->hero(slot.refer_id()) : nullptr;
      ServerAngel* angel = slot.refer_type() == UnitKind::Hero ? nullptr : member->angel(slot.refer_id());
      // Leaves out empty slots and units that the member no longer has. Below this line exactly
      // one of hero and angel is set, which the choices between them rely on.
      if (!hero && !angel) continue;
      MemberTraining& unit = *reply.add_trains();
      unit.set_train(slot.train());
      unit.set_refer_type(slot.refer_type());
      unit.set_refer_id(slot.refer_id());
      // A hero carries his own quality, while that of an angel is read from the table.
      unit.set_refer_quality(hero ? hero->quality()
                                  : int(server.row("angel_info", "angel_entry", slot.refer_id()).integer("quality")));
      unit.set_refer_star(hero ? hero->star() : angel->star());
      unit.set_refer_level(hero ? hero->level() : angel->level());
      unit.set_refer_exp(hero ? hero->xp() : angel->exp());
      // Looked up by the level just set, so the needed experience belongs to the level that is
      // shown.
      Row level = server.row("xp_for_level", "lvl", unit.refer_level());
      unit.set_refer_maxexp(int(level.integer(hero ? "hero_xp_for_next_level" : "angel_xp_for_next_level")));
    }
    return 0;
  });

  server.on<HelpTrainingReq, HelpTrainingRes>(
      [&](Session& session, const HelpTrainingReq& request, HelpTrainingRes& reply) -> int {
        Player& player = *session.player;
        Player* member = fellow(server, player, request.trainee());
        if (!member) return status::kNotFound;
        GuildLife& life = player.state<GuildLife>();
        // The limit counts members helped, as each can be in the list once.
        if (life.helped_size() >= server.variable("GUILD_HELPS")) return status::kNoTimesLeft;
        if (contains(life.helped(), member->id())) return status::kAlreadyDone;
        auto& slots = member->state<TrainingState>().trains();
        auto slot = std::find_if(slots.begin(), slots.end(), [&](auto& one) { return one.train() == request.train(); });
        // The client names the slot and the unit it saw there. If the owner has since emptied the
        // slot or put another unit in, the help is refused and does not go to a unit the helper
        // did not choose.
        if (slot == slots.end() || !slot->refer_id() || slot->refer_id() != request.refer_id() ||
            slot->refer_type() != request.refer_type())
          return status::kChanged;
        // Entered after the last check, so a refused request uses up no help.
        life.add_helped(member->id());
        reply.set_add_xp(int(help(server, player, *member, *slot)));
        // Made-up members return the favour.
        if (auto* pupil = isMadeUp(*member) ? pupilOf(server, player) : nullptr) help(server, *member, player, *pupil);
        reply.set_train(request.train());
        // Depends on the helper's own level: at level 30 he gets 1000 + 3000 = 4000 gold.
        reply.set_gold(1000 + 100 * player.info().level());
        player.give(COST_COIN_TYPE, reply.gold());
        return 0;
      });
}

}  // namespace zaro::server
