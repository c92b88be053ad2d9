// A logged-in player whose record a test changes on the server, and who asks the server without screens.
#pragma once
#include "engine/clock.h"
#include "model/level_manager.h"
#include "model/role_data.h"
#include "net/msg_dispatcher.h"
#include "net/net_manager.h"
#include "programs/comparison.h"
#include "proto/login.pb.h"
#include "support/game_test.h"

namespace zaro {

class PlayerTest : public GameTest {
 protected:
  void edit(const std::function<void(server::Player&)>& change) {
    server_->perform([&] { change(*server_->sessionOf(g_roleData->player.id)->player); });
    ask<proto::HeartbeatRes>(proto::HeartbeatReq());
    play(0.1f);
  }
  template <class Reply>
  Reply ask(const Message& request) {
    Reply got;
    bool done = false;
    g_socketManager->request<Reply>(
        request, nullptr,
        [&](const Reply& reply) {
          got = reply;
          done = true;
        },
        [&](const RequestFailure& failure) {
          refusal = failure.status;
          done = true;
        },
        {.ownErrors = true});
    refusal = 0;
    for (int i = 0; i < 300 && !done; ++i) frame();
    EXPECT_TRUE(done);
    return got;
  }

  // A login now would bring the same as what the client holds.
  void expectSame() { EXPECT_THAT(differencesFromServer(*game_), testing::IsEmpty()); }

  int refusal = 0;
};

}  // namespace zaro
