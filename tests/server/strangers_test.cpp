// What comes from somebody who isn't logged in harms nobody else.
#include <gtest/gtest.h>

#include <asio.hpp>
#include <filesystem>

#include "base/log.h"
#include "proto/login.pb.h"
#include "proto/options.pb.h"
#include "server/game_server.h"

namespace zaro::server {
namespace {

using asio::ip::tcp;

TEST(StrangersTest, NeitherMessagesNorHalfRequestsStopTheServer) {
  ServerOptions options;
  options.folder = std::filesystem::temp_directory_path() / ("zaro-strangers-" + std::to_string(getpid()));
  options.tls = false;
  std::filesystem::remove_all(options.folder);
  {
    GameServer server(options);
    asio::io_context context;
    auto connect = [&](int port) {
      tcp::socket socket(context);
      socket.connect({asio::ip::address_v4::loopback(), uint16_t(port)});
      return socket;
    };
    tcp::socket shop = connect(server.httpPort());
    asio::write(shop, asio::buffer(std::string("POST /pay HTTP/1.1\r\nContent-Length: 100\r\n\r\naccount=")));

    std::string all;
    int count = 0;
    for (auto* file : protoFiles())
      for (int i = 0; i < file->message_type_count(); ++i) {
        if (!file->message_type(i)->name().ends_with("Req")) continue;
        auto& said = file->message_type(i)->options();
        for (int k = 0; k < said.ExtensionSize(proto::id); ++k, ++count) {
          ServiceCommand to = splitMessageId(said.GetExtension(proto::id, k));
          all += encodeFrame({uint16_t(to.service), uint16_t(to.command), 0, 0, 1, ""});
        }
      }
    EXPECT_GT(count, 150);
    constexpr uint32_t kLast = 77;
    all += encodeFrame({3, 2009, 0, 0, kLast, ""});
    tcp::socket game = connect(server.gamePort());
    asio::write(game, asio::buffer(all));
    FrameReader reader;
    std::string bytes(65536, '\0');
    for (bool answered = false; !answered;) {
      asio::error_code broken;
      size_t size = game.read_some(asio::buffer(bytes), broken);
      ASSERT_FALSE(broken) << broken.message();
      reader.add({bytes.data(), size});
      while (auto frame = reader.next()) answered = answered || frame->request == kLast;
    }
  }
  std::filesystem::remove_all(options.folder);
}

}  // namespace
}  // namespace zaro::server
