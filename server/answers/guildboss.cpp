// The bosses of the guild wars: the damage done to them.
#include "proto/battle.pb.h"
#include "server/fights.h"
#include "server/game_server.h"
#include "server/rules/status.h"
#include "server/trial_fights.h"

namespace zaro::server {

using namespace proto;

template <class Request, class Reply>
static void answerBoss(GameServer& server, int fightType, const char* table) {
  onFightResult<Request, Reply>(server, [=, &server](Session& session, const Request& request, Reply& reply) -> int {
    RowList bosses = server.table(table);
    if (bosses.empty()) return status::kNotFound;
    auto damage = bossDamage(server, *session.player, fightType, bosses.front(), request.ops());
    if (!damage) return status::kFightRefused;
    reply.set_damage(*damage);
    return 0;
  });
}

void answerGuildboss(GameServer& server) {
  answerBoss<GuildBossOutReq, GuildBossOutRes>(server, 11, "boss_coming_info");
  answerBoss<SpardaBossOutReq, SpardaBossOutRes>(server, 15, "sparda_boss_coming_info");
}

}  // namespace zaro::server
