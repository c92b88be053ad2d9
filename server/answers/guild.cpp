// Founding and joining guilds, and what members do with each other there.
#include <algorithm>

#include "proto/chat_state.pb.h"
#include "proto/guild_state.pb.h"
#include "server/changes.h"
#include "server/guilds.h"
#include "server/lists.h"
#include "server/open_level.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/world.h"
#include "tables/names.h"

namespace zaro::server {

using namespace proto;

namespace {

// An officer here is one listed in the guild besides the leader. The length of a notice is counted
// in bytes, so characters outside ASCII take more than one.
constexpr int kMostOfficers = 3, kLongestNotice = 150;
// The most guilds that one answer to a list or a search holds.
constexpr int kShown = 40;

// The guild in which the player may do what takes a role; with a target, also over that member.
struct Office {
  // Null whenever the request is refused, so callers must look at refused first.
  WorldGuild* guild = nullptr;
  // Set only if a target was asked for and passed the checks.
  Player* target = nullptr;
  // The status to answer with, or 0 if the player may go on.
  int refused = 0;
};
// The common gate for what officers do. Callers unpack the result and return at once if it is
// refused. Lower values of GuildRole stand for higher rank, which both comparisons below depend
// on.
Office office(Session& session, GuildRole needed, std::optional<int64_t> target = {}) {
  GameServer& server = session.server;
  Office office{guildOf(server, *session.player)};
  if (!office.guild) return {.refused = status::kNoGuild};
  int role = roleIn(*office.guild, session.player->id());
  // Needing the vice president's role lets the president pass too, as his value is lower.
  if (role > needed) return {.refused = status::kNoRight};
  if (!target) return office;
  office.target = server.players().find(*target);
  // The target must belong to the same guild. Otherwise an officer could act on members of another
  // one by their id.
  if (!office.target || office.target->info().guild_id() != office.guild->id()) return {.refused = status::kNotFound};
  // The target must rank strictly below. So officers can't act on each other or on the leader, and
  // nobody can act on himself.
  if (roleIn(*office.guild, *target) <= role) return {.refused = status::kNoRight};
  return office;
}

// What the hall shows: buildings, banquets, and who strolls about.
Guild hallRecord(GameServer& server, WorldGuild& guild) {
  Guild record = guildWithMembers(server, guild);
  // The hall is open to every member, so the list of applicants isn't shown in it.
  record.clear_applications();
  for (auto& row : server.table("guild_building_info")) {
    GuildBuilding& building = *record.add_buildings();
    building.set_building(int(row.integer("entry")));
    // Buildings have no level of their own, it follows from the guild's. Level 1 gives 0, raised
    // to 1; level 7 gives 3; level 25 gives 12, cut to 10.
    building.set_level(std::clamp(guild.level() / 2, 1, 10));
  }
  // The position in the list is handed on as well, so the order of the banquets matters.
  for (int i = 0; i < guild.banquets_size(); ++i) *record.add_picnics() = banquetRecord(server, guild.banquets(i), i);
  record.set_tech_picnic_small_effect(int(techOf(server, guild, kBanquetHall, 1).integer("value")));
  record.set_tech_picnic_big_effect(record.tech_picnic_small_effect());
  return record;
}

// The player is let in, or waits for an officer.
int askToJoin(GameServer& server, Player& player, WorldGuild& guild) {
  // The wait is kept as the moment when it ends. Any time that has passed, and 0 too, means there
  // is none.
  if (player.info().guild_level_time() > server.now()) return status::kCoolingDown;
  // Without reviews the level and a free seat decide, and the player is in at once. With reviews
  // neither is checked here, as an officer decides.
  if (!guild.reviews()) {
    if (player.info().level() < guild.review_level()) return status::kLevelTooLow;
    if (int(membersOf(server, guild).size()) >= mostMembers(guild)) return status::kFull;
    enterGuild(server, player, guild);
    return 0;
  }
  // Asking twice isn't an error, but neither does it add a second entry.
  if (contains(guild.applicants(), player.id())) return 0;
  auto& guilds = world(server).guilds();
  // The limit is on the guilds where he waits at the same time. They are counted from the
  // applicants of every guild, so withdrawing from one makes room again.
  if (std::count_if(guilds.begin(), guilds.end(), [&](auto& one) { return contains(one.applicants(), player.id()); }) >=
      server.variable("GUILD_APPLICATIONS"))
    return status::kNoTimesLeft;
  guild.add_applicants(player.id());
  player.state<GuildLife>().set_applied(server.now());
  tellChange(server, guild);
  return 0;
}

// Some minutes after a call made-up players without a guild ask to join: each day others do, and each guild has others.
bool followCalls(GameServer& server) {
  // The wait after a call in seconds, the number of days after which the same players have their
  // turn again, and how far guilds with neighbouring ids are shifted against each other.
  constexpr int64_t kAfter = 180, kTurns = 8, kApart = 3;
  for (auto& guild : *world(server).mutable_guilds()) {
    int64_t passed = server.now() - guild.called();
    // A negative time means that the clock was set back behind the call. It is then answered now
    // instead of waiting for the clock to catch up.
    if (!guild.called() || (passed >= 0 && passed < kAfter)) continue;
    // Cleared before anybody asks, so one call is answered once, even if nobody comes.
    guild.set_called(0);
    for (int64_t id : server.players().all()) {
      Player& player = *server.players().find(id);
      // Player 10 and guild 2 give (10 + 3 * 2) % 8 = 0, so he asks there on days whose number
      // leaves 0. For guild 3 it is 19 % 8 = 3, so he has another day there.
      if ((id + kApart * guild.id()) % kTurns != server.today().number() % kTurns) continue;
      if (!isMadeUp(player) || player.info().guild_id()) continue;
      if (!isOpenTo(server, player, GuildFeature)) continue;
      // A made-up player with no recorded activity is furnished first, so that he is complete
      // before the guild sees him.
      if (player.state<GuildLife>().activity().empty()) furnishMember(server, player);
      // The result is left aside: who is refused, for a full guild or a low level, just doesn't
      // join. Without reviews the others enter at once.
      askToJoin(server, player, guild);
    }
    // One guild is served in a call. Others whose time has come wait for the next one.
    return true;
  }
  return false;
}

// Registers what players do to get into a guild: founding, searching, applying, withdrawing and
// paying off the wait.
void answerJoining(GameServer& server) {
  server.on<CreateGuildReq, CreateGuildRes>([&](Session& session, const CreateGuildReq& request,
                                                CreateGuildRes& reply) -> int {
    Player& player = *session.player;
    if (player.info().guild_id()) return status::kInGuild;
    if (!isOpenTo(server, player, GuildFeature)) return status::kLevelTooLow;
    const std::string& name = request.guild_name();
    // The name is limited in characters, not bytes, so Chinese names may be as long as others.
    if (name.empty() || int64_t(characterCount(name)) > server.variable("GUILD_NAME_LENGTH") || !isReadableName(name))
      return status::kBadText;
    // The new id lies above the last one given and above those in use, so the id of a vanished
    // guild isn't given again. With 12 as the last and guilds 3 and 9 it is 13; if a guild 20
    // exists, it is 21.
    int64_t id = world(server).last_guild() + 1;
    for (auto& guild : world(server).guilds()) {
      if (guild.name() == name) return status::kNameTaken;
      id = std::max(id, guild.id() + 1);
    }
    // Paid after the other checks, so a taken name or a bad one costs nothing. Nothing has been
    // changed up to here.
    if (int refused = player.pay(COST_CASH_TYPE, server.variable("GUILD_FOUNDING_COST"))) return refused;
    world(server).set_last_guild(id);
    WorldGuild& guild = *world(server).add_guilds();
    guild.set_id(id);
    guild.set_name(name);
    guild.set_level(1);
    guild.set_leader(player.id());
    // The lowest level for joining while reviews are off, as they are in a new guild. Officers can
    // change it.
    guild.set_review_level(22);
    // The list is filled at once, because banquets are addressed by their position in it.
    for (int i = 0; i < 3; ++i) guild.add_banquets();
    enterGuild(server, player, guild);
    *reply.mutable_guild() = hallRecord(server, guild);
    return 0;
  });

  server.on<GuildListReq, GuildListRes>([&](Session& session, const GuildListReq& request, GuildListRes& reply) {
    for (auto& guild : world(server).guilds()) {
      // The key matches a part of the name or the whole id. "12" finds guild 12 and any name with
      // 12 in it, but not guild 120 by its id. An empty key matches everything.
      if (!request.search_key().empty() && guild.name().find(request.search_key()) == std::string::npos &&
          toText(guild.id()) != request.search_key())
        continue;
      // The reference is to the entry within the reply, so the mark set on the next line goes out
      // with it.
      Guild& record = *reply.add_guilds() = guildRecord(server, guild);
      record.set_has_application(contains(guild.applicants(), session.player->id()));
      if (reply.guilds_size() >= kShown) break;
    }
    return 0;
  });

  server.on<ApplyGuildReq, ApplyGuildRes>(
      [&](Session& session, const ApplyGuildReq& request, ApplyGuildRes& reply) -> int {
        Player& player = *session.player;
        WorldGuild* guild = findGuild(server, request.guild_id());
        if (!guild) return status::kNotFound;
        if (player.info().guild_id()) return status::kInGuild;
        reply.set_op(request.op());
        reply.set_guild_id(guild->id());
        // Whatever isn't an application withdraws one.
        if (request.op() != ApplyGuildReq::APPLY) {
          removeValue(*guild->mutable_applicants(), player.id());
          tellChange(server, *guild);
          return 0;
        }
        int refused = askToJoin(server, player, *guild);
        // Asked after the attempt: the player has a guild now only if he was let in without a
        // review. Otherwise he waits or was refused.
        reply.set_review_pass(player.info().guild_id() > 0);
        return refused;
      });

  server.on<ForceApplicationReq, ForceApplicationRes>(
      [&](Session& session, const ForceApplicationReq&, ForceApplicationRes&) {
        if (session.player->info().guild_level_time() <= server.now()) return 0;  // there is nothing to pay for
        if (int refused = session.player->pay(COST_CASH_TYPE, server.variable("FORCE_APPLICATION_COST")))
          return refused;
        // This ends the wait and no more. The player still has to apply to a guild.
        session.player->info().set_guild_level_time(0);
        return 0;
      });
}

// Registers what members see and do in the hall. Shown figures are worked out for each request,
// and the awards already taken are remembered in the player's GuildLife.
void answerHall(GameServer& server) {
  server.on<GuildHallReq, GuildHallRes>([&](Session& session, const GuildHallReq&, GuildHallRes& reply) -> int {
    WorldGuild* guild = guildOf(server, *session.player);
    if (!guild) return status::kNoGuild;
    *reply.mutable_guild() = hallRecord(server, *guild);
    *reply.mutable_member() = memberRecord(server, *guild, *session.player);
    return 0;
  });

  server.on<GuildInfoReq, GuildInfoRes>([&](Session& session, const GuildInfoReq& request, GuildInfoRes& reply) -> int {
    // An id of 0 asks for the player's own guild.
    WorldGuild* guild = request.guild_id() ? findGuild(server, request.guild_id()) : guildOf(server, *session.player);
    if (!guild) return status::kNoGuild;
    *reply.mutable_guild() = guildWithMembers(server, *guild);
    // Outsiders may look at a guild, but its applicants are shown to its members alone.
    if (guild->id() != session.player->info().guild_id()) reply.mutable_guild()->clear_applications();
    // A wait that is still running is pushed beside the reply. One that is over isn't mentioned.
    if (int64_t next = session.player->state<TalkState>().next(); next > server.now()) {
      RecruitNtf wait;
      wait.set_left_second(next);
      wait.set_success(true);
      session.push(wait);
    }
    return 0;
  });

  server.on<AnnouncementReq, AnnouncementRes>(
      [&](Session& session, const AnnouncementReq& request, AnnouncementRes&) -> int {
        auto [guild, target, refused] = office(session, GUILD_VICE_PRESIDENT);
        if (refused) return refused;
        if (request.announcement().empty() || request.announcement().size() > kLongestNotice) return status::kBadText;
        guild->set_notice(request.announcement());
        tellChange(server, *guild);
        return 0;
      });

  server.on<ActivityAwardReq, ActivityAwardRes>(
      [&](Session& session, const ActivityAwardReq& request, ActivityAwardRes& reply) -> int {
        WorldGuild* guild = guildOf(server, *session.player);
        if (!guild) return status::kNoGuild;
        auto& awards = server.table("guild_active_reward_info");
        // The index is the position in the table, from 0, and also the bit in the mask. Moving
        // rows would therefore change what the stored bits mean.
        if (request.index() < 0 || request.index() >= int(awards.size())) return status::kNotFound;
        GuildLife& life = session.player->state<GuildLife>();
        if (life.awards() >> request.index() & 1) return status::kAlreadyDone;
        const Row& award = awards[size_t(request.index())];
        // The whole guild's activity of the day counts, not the player's own.
        if (guildWithMembers(server, *guild).tdy_total_actives() < award.integer("active_val"))
          return status::kNotReached;
        // The shift binds before the or: awards 0b001 and index 2 give 0b101. The new day clears
        // the mask.
        life.set_awards(life.awards() | 1 << request.index());
        append(reply.mutable_reward(),
               session.player->give(rollDrop(server.tables(), award.integer("reward"), server.random())));
        reply.set_index(request.index());
        return 0;
      });
}

// Registers how officers and members deal with each other. Those that need a role go through
// office first; leaving needs none.
void answerMembers(GameServer& server) {
  server.on<ReviewReq, ReviewRes>([&](Session& session, const ReviewReq& request, ReviewRes& reply) -> int {
    auto [guild, nobody, refused] = office(session, GUILD_VICE_PRESIDENT);
    if (refused) return refused;
    reply.set_op_type(request.op_type());
    reply.set_application_id(request.application_id());
    auto tellRefused = [&](int64_t id) {  // the applicant's client renews its list
      if (Session* asks = server.sessionOf(id)) asks->push(redPoint(RedPointOf::GuildApplications, false));
    };
    // The applicants are told before the list is cleared, as it is the only place where they are
    // named.
    if (request.op_type() == ReviewReq::REFUSE_ALL) {
      for (int64_t id : guild->applicants()) tellRefused(id);
      guild->clear_applicants();
      tellChange(server, *guild);
      return 0;
    }
    if (request.op_type() != ReviewReq::ACCEPT && request.op_type() != ReviewReq::REFUSE) return status::kBadRequest;
    Player* applicant = server.players().find(request.application_id());
    // Meanwhile the player may have withdrawn or another officer may have answered him. The
    // officer's list is then out of date, which is what this status tells.
    if (!applicant || !contains(guild->applicants(), applicant->id())) return status::kChanged;
    if (request.op_type() == ReviewReq::ACCEPT) {
      // Seats are counted again now, since others may have come in after he applied. If the guild
      // is full he stays on the list.
      if (int(membersOf(server, *guild).size()) >= mostMembers(*guild)) return status::kFull;
      enterGuild(server, *applicant, *guild);
      *reply.add_member() = memberRecord(server, *guild, *applicant);
    } else {
      tellRefused(applicant->id());
    }
    // Accepted or refused, the application is settled. By the early returns above, a failed one
    // stays.
    removeValue(*guild->mutable_applicants(), request.application_id());
    tellChange(server, *guild);
    return 0;
  });

  // The lambda captures nothing, because the session leads to all it needs.
  server.on<ReviewLevelReq, ReviewLevelRes>(
      [](Session& session, const ReviewLevelReq& request, ReviewLevelRes&) -> int {
        auto [guild, nobody, refused] = office(session, GUILD_VICE_PRESIDENT);
        if (refused) return refused;
        if (request.review_lv() < 1 || request.review_lv() > 99) return status::kBadRequest;
        guild->set_reviews(request.is_review());
        // The level is checked while reviews are off. With reviews on it is kept but has no effect
        // on who may apply.
        guild->set_review_level(request.review_lv());
        return 0;
      });

  server.on<KickMemberReq, KickMemberRes>(
      [&](Session& session, const KickMemberReq& request, KickMemberRes& reply) -> int {
        // The target has to rank lower, so an officer can remove ordinary members but not other
        // officers or the president.
        auto [guild, target, refused] = office(session, GUILD_VICE_PRESIDENT, request.player_id());
        if (refused) return refused;
        quitGuild(server, *target);
        reply.set_player_id(request.player_id());
        return 0;
      });

  server.on<TransferGuildReq, TransferGuildRes>(
      [&](Session& session, const TransferGuildReq& request, TransferGuildRes& reply) -> int {
        auto [guild, target, refused] = office(session, GUILD_PRESIDENT, request.player_id());
        if (refused) return refused;
        // Being president is this one id, so writing it takes the role from the old leader too. He
        // isn't made an officer in exchange.
        guild->set_leader(target->id());
        // The new leader may have been an officer. Left in the list, he would still use up one of
        // the few places.
        removeValue(*guild->mutable_officers(), target->id());
        reply.set_player_id(target->id());
        reply.set_role(GUILD_PRESIDENT);
        tellChange(server, *guild);
        return 0;
      });

  server.on<ChangeRoleReq, ChangeRoleRes>(
      [&](Session& session, const ChangeRoleReq& request, ChangeRoleRes& reply) -> int {
        auto [guild, target, refused] = office(session, GUILD_PRESIDENT, request.player_id());
        if (refused) return refused;
        // Whatever isn't a promotion is treated as a demotion.
        bool up = request.op() == ChangeRoleReq::PROMOTE;
        // One comparison for two cases: promoting who is already vice president gives true ==
        // true, and demoting who isn't gives false == false. In both there is nothing to do.
        if (up == (roleIn(*guild, target->id()) == GUILD_VICE_PRESIDENT)) return status::kAlreadyDone;
        if (up && guild->officers_size() >= kMostOfficers) return status::kFull;
        if (up) guild->add_officers(target->id());
        else removeValue(*guild->mutable_officers(), target->id());
        reply.set_player_id(target->id());
        // The role is read from the changed guild, so the reply shows what really holds now.
        reply.set_role(roleIn(*guild, target->id()));
        tellChange(server, *guild);
        return 0;
      });

  server.on<LeaveGuildReq, LeaveGuildRes>([&](Session& session, const LeaveGuildReq&, LeaveGuildRes& reply) -> int {
    WorldGuild* guild = guildOf(server, *session.player);
    if (!guild) return status::kNoGuild;
    // Must be asked before he quits, while he still counts. The last member gets half the founding
    // cost back: 500 would return 250. For others the field stays 0.
    if (membersOf(server, *guild).size() == 1)
      reply.set_return_diamond(int(server.variable("GUILD_FOUNDING_COST") / 2));
    quitGuild(server, *session.player);
    session.player->give(COST_CASH_TYPE, reply.return_diamond());
    // Read after quitting, so it shows the wait that holds from now on.
    reply.set_guild_level_time(session.player->info().guild_level_time());
    return 0;
  });
}

}  // namespace

// Registers everything about guilds. Besides the requests there is work done as time passes, the
// strength given by nobility, and the upkeep at login and on a new day.
void answerGuild(GameServer& server) {
  // Applications and calls are served as time passes, without any request, so they go on for
  // guilds whose members are away.
  server.onTime([&] { return answerApplications(server); });
  server.onTime([&] { return followCalls(server); });
  answerJoining(server);
  answerHall(server);
  answerMembers(server);
  // Every rank of nobility makes the heroes a little tougher.
  server.onStrength([&](Player& player, UnitAttributes& given) {
    Row title = server.row("nobility_level_info", "level", player.info().nobility_level());
    // Added to what is already there, as other sources of strength may have given to the same
    // attributes.
    given.set_max_hp(given.max_hp() + title.number("max_hp"));
  });
  server.onLogin([&](Player& player) {
    player.state<GuildLife>().set_seen(server.now());
    auto& brief = *player.record().mutable_guild();
    // The record's short copy of the guild is built anew at login. Cleared first, it is left empty
    // for a player who no longer has a guild.
    brief.Clear();
    if (WorldGuild* guild = guildOf(server, player)) {
      brief.set_id(guild->id());
      brief.set_name(guild->name());
      brief.set_level(guild->level());
      brief.set_role(roleIn(*guild, player.id()));
    }
  });
  server.onNewDay([&](Player& player) {
    // The deeds of yesterday are still there: the tasks' day begins after this one.
    if (WorldGuild* guild = guildOf(server, player)) countActivity(server, *guild, player);
    // These resets must stay behind countActivity above, as they also clear what has been counted
    // of the player's activity.
    GuildLife& life = player.state<GuildLife>();
    life.clear_awards();
    life.clear_gold_donations();
    life.clear_diamond_donations();
    life.clear_banquets();
    life.clear_helped();
    life.clear_got_help();
    life.clear_hired();
    life.clear_counted_activity();
    // The clock may have been set back: nothing happened later than now, and no wait lasts longer than this day.
    life.set_applied(std::min(life.applied(), server.now()));
    life.set_donate_cooldown(std::min(life.donate_cooldown(), server.nextDay()));
    // At most the player waits until the next day begins, even if the stored time lies far ahead.
    player.info().set_guild_level_time(std::min(player.info().guild_level_time(), server.nextDay()));
    // Lent heroes stay lent over the day. Just the day's count of hirings begins again, and the
    // time of lending is kept from lying in the future.
    for (auto& mercenary : *life.mutable_mercenaries()) {
      mercenary.set_rent_day_count(0);
      mercenary.set_rent_time(std::min(mercenary.rent_time(), server.now()));
    }
  });
}

}  // namespace zaro::server
