// The player's own name and head, gift codes, other players' cards and friendly fights.
#include "base/text.h"
#include "proto/fight_kind.h"
#include "proto/profile.pb.h"
#include "proto/server_state.pb.h"
#include "server/fights.h"
#include "server/game_server.h"
#include "server/rules/rewards.h"
#include "server/rules/status.h"
#include "server/teams.h"
#include "tables/names.h"

namespace zaro::server {

using namespace proto;

// Answers requests about a player's avatar, name and gift code, shows the cards of others and runs
// friendly fights. The handlers make their checks before they change anything, and the changes go
// to the player's info, Account state or daily stats. profileOf builds the card that both card
// requests start from. For friendly fights pk_num holds the tries left and next_pk the earliest
// time of the next one; a new day fills up the first, and a fight changes both.
constexpr const char* kGiftCode = "ZARO";
constexpr int kFriendlyFights = 10, kFriendlyPause = 180;  // a day; seconds between two

static PlayerProfile profileOf(Player& player) {
  PlayerProfile profile;
  profile.set_server_name(player.info().server_name());
  profile.set_guild_name(player.info().guild_name());
  profile.set_guild(player.info().guild_id());
  profile.set_nobility_level(player.info().nobility_level());
  return profile;
}

void answerProfile(GameServer& server) {
  server.on<SetAvatarReq, SetAvatarRes>([](Session& session, const SetAvatarReq& request, SetAvatarRes& reply) {
    if (request.avatar_type() < AVATAR_BASE || request.avatar_type() > AVATAR_SPECIAL) return status::kBadRequest;
    session.player->info().set_avatar(request.avatar());
    session.player->info().set_avatar_type(request.avatar_type());
    reply.set_avatar(request.avatar());
    reply.set_avatar_type(request.avatar_type());
    return 0;
  });

  server.on<RenameReq, RenameRes>([&](Session& session, const RenameReq& request, RenameRes&) {
    Player& player = *session.player;
    // Trimmed before the checks, so a name of nothing but blanks counts as empty, and the search
    // for a namesake sees the same text that is stored later.
    std::string name = trim(request.nickname());
    // The length comes from characterCount and not from size(), which gives bytes: a Chinese
    // character takes three of them in UTF-8.
    if (name.empty() || int64_t(characterCount(name)) > server.variable("PLAYER_NAME_LENGTH") || !isReadableName(name))
      return status::kBadText;
    // Finding oneself is no clash. A player may send the present name again, and it is charged
    // like any other change.
    if (Player* other = server.players().findByNickname(name); other && other != &player) return status::kNameTaken;
    // change_nickname is 0 until the first change has gone through. Payment is the last thing that
    // can refuse, so a player isn't charged for a name that is then turned down.
    if (player.info().change_nickname())  // the first time is free
      if (int refused = player.pay(COST_CASH_TYPE, server.variable("CHANGE_NAME_COST"))) return refused;
    player.info().set_nickname(name);
    player.info().set_change_nickname(1);
    return 0;
  });

  // These avatars come with a festival's greeting gift.
  server.on<SpecialAvatarsReq, SpecialAvatarsRes>(
      [](Session& session, const SpecialAvatarsReq&, SpecialAvatarsRes& reply) {
        // A player who hasn't been greeted gets an empty list, not an error.
        if (session.player->state<Account>().greeted())
          for (int avatar : {1, 2}) reply.add_avatars(avatar);
        return 0;
      });

  server.on<ExchangePackageReq, ExchangePackageRes>(
      [](Session& session, const ExchangePackageReq& request, ExchangePackageRes& reply) {
        Account& account = session.player->state<Account>();
        // A wrong code and a gift already taken are refused with the same status, so the client
        // can't tell them apart.
        if (trim(request.code()) != kGiftCode || account.gift_taken()) return status::kBadGiftCode;
        account.set_gift_taken(true);
        // The reply lists what give returned, not the drop that was handed to it.
        append(reply.mutable_prizes(), session.player->give(Drops{makeDrop(COST_CASH_TYPE, 500)}));
        return 0;
      });

  server.on<PlayerProfileReq, PlayerProfileRes>(
      [&](Session& session, const PlayerProfileReq& request, PlayerProfileRes& reply) {
        Player* player = server.players().find(request.playerid());
        if (!player) return status::kNotFound;
        *reply.mutable_player() = profileOf(*player);
        // Both live on the same server; its name is learnt at a login, which not everybody has had.
        reply.mutable_player()->set_server_name(session.player->info().server_name());
        return 0;
      });

  server.on<DistrictPlayerReq, DistrictPlayerRes>(
      [&](Session&, const DistrictPlayerReq& request, DistrictPlayerRes& reply) {
        Player* player = server.players().find(request.playerid());
        if (!player) return status::kNotFound;
        *reply.mutable_player() = profileOf(*player);
        // Shows the team from defence, the same one that a challenge to this player is fought
        // against.
        describeTeam(*player, defence(*player), *reply.mutable_heroes(), *reply.mutable_angel());
        return 0;
      });

  server.once<ChallengeReq, ChallengeRes>([&](Session& session, const ChallengeReq& request, ChallengeRes& reply) {
    Player& player = *session.player;
    Player* other = server.players().find(request.player_id());
    if (!other || other == &player) return status::kNotFound;
    Team team;
    *team.mutable_heroes() = request.heroes();
    team.set_angel(request.angel());
    // The team comes from the client, so it is checked before a try is spent on it.
    if (!isOwnTeam(player, team)) return status::kInvalidTeam;
    DailyStats& stats = *player.record().mutable_stats();
    if (stats.pk_num() <= 0) return status::kNoTimesLeft;
    if (stats.next_pk() > server.now()) return status::kCoolingDown;
    // Try and pause are booked before the fight and whatever its outcome. With 10 tries left at
    // time 1000, 9 remain and the next fight can start at 1180.
    stats.set_pk_num(stats.pk_num() - 1);
    stats.set_next_pk(server.now() + kFriendlyPause);
    FightRecordRes fight;
    fight.set_fight_type(FightKind::CHANGLLENGE);
    // The challenged player fights with the defence team and isn't asked; only the challenger's
    // counters are changed here.
    duel(server, fight, fightTeam(server, player, team), {fightTeam(server, *other, defence(*other))});
    // The reply carries just the number under which the fight is kept, not the fight itself.
    reply.set_report_id(server.players().keepFight(fight));
    reply.set_pk_num(stats.pk_num());
    reply.set_cd(kFriendlyPause);
    return 0;
  });

  // Set, not added, so tries left over from yesterday are lost. next_pk isn't touched, and a pause
  // begun before the change of day runs on.
  server.onNewDay([](Player& player) { player.record().mutable_stats()->set_pk_num(kFriendlyFights); });
}

}  // namespace zaro::server
