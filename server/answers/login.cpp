// Directory, version check, login and the player's own record.
#include "proto/login.pb.h"
#include "server/game_server.h"
#include "server/rules/status.h"
#include "server/world.h"

namespace zaro::server {

using namespace proto;

// The common end of login and registration: both tie the session to the player here and fill the
// same fields of their replies.
static void welcome(GameServer& server, Session& session, Player& player, auto& reply) {
  server.login(session, player);
  // An empty name leaves the one in the player's record as it is.
  if (std::string name = server.web().serverName(session.district); !name.empty()) player.info().set_server_name(name);
  reply.set_timestamp(server.now());
  reply.set_time_zone_offset(kTimeZone);
}

void answerLogin(GameServer& server) {
  server.on<ServerAddressReq, ServerAddressRes>(
      [&](Session&, const ServerAddressReq& request, ServerAddressRes& reply) {
        reply.set_district(request.server_id());
        // The loopback address: the game port is sought on the machine the client itself runs on.
        reply.set_addr("127.0.0.1:" + std::to_string(server.gamePort()));
        return 0;
      });
  server.on<VersionReq, VersionRes>([&](Session&, const VersionReq&, VersionRes& reply) {
    server.web().publishPatches();
    // Version and digests share one string, so a change in either gives the client a different
    // one.
    reply.set_issue_required(server.web().newestVersion() + ":" + server.tableDigests());
    return 0;
  });
  server.on<LoginReq, LoginRes>([&](Session& session, const LoginReq& request, LoginRes& reply) {
    Player* player = server.players().findByName(request.username());
    if (!player) return status::kUnknownAccount;
    welcome(server, session, *player, reply);
    return 0;
  });
  server.on<RegisterReq, RegisterRes>([&](Session& session, const RegisterReq& request, RegisterRes& reply) {
    if (request.username().empty()) return status::kBadText;
    // Kept names get the same answer as names that are in use.
    if (isKeptName(request.username()) || server.players().findByName(request.username())) return status::kNameTaken;
    Player* player = nullptr;
    server.players().together([&] {
      player = &server.players().create(request.username());
      // The loop below compares players, not names: the nickname must lead back to this very
      // player. If "mia" belongs to somebody else, "mia2" is tried, then "mia3".
      beginPlayer(*player, request.username());
      // Somebody may call himself like this account.
      for (int number = 2; server.players().findByNickname(player->info().nickname()) != player; ++number)
        player->info().set_nickname(request.username() + std::to_string(number));
      if (request.username() == "early") passFirstChapter(server, *player);
    });
    // Relies on together having run its callback before it returns, since player is set in there.
    welcome(server, session, *player, reply);
    return 0;
  });
  server.on<PlayerReq, PlayerRes>([](Session& session, const PlayerReq&, PlayerRes& reply) {
    reply = session.tellAll();
    session.server.tellNews(session);
    return 0;
  });
  server.on<HeartbeatReq, HeartbeatRes>([&](Session&, const HeartbeatReq&, HeartbeatRes& reply) {
    reply.set_time(server.now());
    return 0;
  });
  // Reports are accepted and dropped, and no reply is sent.
  server.hear<ErrorReportReq>([](Session&, const ErrorReportReq&) {});
}

}  // namespace zaro::server
