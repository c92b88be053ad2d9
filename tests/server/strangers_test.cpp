// What comes from somebody who isn't logged in harms nobody else.
#include <gtest/gtest.h>
#include <sys/resource.h>

#include "proto/login.pb.h"
#include "proto/options.pb.h"
#include "server/caller.h"

namespace zaro::server {
namespace {

TEST(StrangersTest, NeitherMessagesNorHalfRequestsStopTheServer) {
  OpenServer open("strangers");
  Caller shop(open.server->httpPort()), files(open.server->httpPort());
  // Promises 100 bytes and sends 8. The connection stays open until the test ends, so the server
  // has this half request on its hands while it answers the others.
  shop.write("POST /pay HTTP/1.1\r\nContent-Length: 100\r\n\r\naccount=");
  files.write("GET /" + std::string(5000, 'a') + " HTTP/1.1\r\n\r\n");
  EXPECT_TRUE(files.read().starts_with("HTTP/1.1 404"));

  Caller game(open.server->gamePort());
  int count = 0;
  for (auto* file : protoFiles()) {
    for (int i = 0; i < file->message_type_count(); ++i) {
      auto* type = file->message_type(i);
      if (!type->name().ends_with("Req")) continue;
      for (int k = 0; k < type->options().ExtensionSize(proto::id); ++k, ++count) {
        std::string id = type->options().GetExtension(proto::id, k);
        game.tell(*newMessage(id), splitMessageId(id).service);
      }
    }
  }
  // Makes sure that the loop really found the protocol's requests.
  EXPECT_GT(count, 150);
  EXPECT_EQ(game.ask(proto::HeartbeatReq()), 0);
}

TEST(StrangersTest, AFullHouseIsOpenAgainWhenTheyHaveLeft) {
  OpenServer open("full");
  // The limit counts for the whole process, and server and callers share it: a connection takes
  // one descriptor at each end.
  rlimit before{};
  getrlimit(RLIMIT_NOFILE, &before);
  for (rlim_t most = 200; most < 205; ++most) {  // sometimes a caller gets the last one, sometimes the server
    rlimit few = before;
    few.rlim_cur = most;
    setrlimit(RLIMIT_NOFILE, &few);
    {
      std::vector<std::unique_ptr<Caller>> crowd;
      try {
        while (crowd.size() < most) {
          crowd.push_back(std::make_unique<Caller>(open.server->gamePort()));
          // Gives the server a turn before the next caller comes.
          open.server->perform([] {});
        }
      } catch (const std::exception&) {
      }
      // The crowd leaves at the end of this block, when its sockets close.
      EXPECT_GT(crowd.size(), 5u);
    }
    // The limit is lifted before the last caller, so that his failure could come only from the
    // server.
    setrlimit(RLIMIT_NOFILE, &before);
    EXPECT_EQ(Caller(open.server->gamePort()).ask(proto::HeartbeatReq()), 0);
  }
}

}  // namespace
}  // namespace zaro::server
