// Both guild wars stand before their first season.
#include "proto/guildwar.pb.h"
#include "server/game_server.h"

namespace zaro::server {

using namespace proto;

constexpr int kBeginsSoon = 1;

template <class Request, class Reply, class State>
static void answerState(GameServer& server) {
  server.on<Request, Reply>([](Session& session, const Request&, Reply&) {
    State state;
    state.set_season_state(kBeginsSoon);
    session.push(state);
    return 0;
  });
}

void answerGuildwar(GameServer& server) {
  answerState<WarStateReq, WarStateRes, WarStateNtf>(server);
  answerState<WarStateReq2, WarStateRes2, WarStateNtf2>(server);
}

}  // namespace zaro::server
