// Talks to the server as anybody could: bytes on a plain connection, in any order, with any numbers.
#pragma once
#include <gtest/gtest.h>

#include <asio.hpp>

#include "programs/scratch_folder.h"
#include "proto/messages.h"
#include "server/game_server.h"

namespace zaro::server {

// A server without TLS, in a folder of its own.
class OpenServer {
 public:
  explicit OpenServer(const std::string& name) : folder(name) { start(); }
  void start() {
    ServerOptions options;
    options.folder = folder.path;
    options.tls = false;
    server = std::make_unique<GameServer>(options);
  }

  ScratchFolder folder;
  std::unique_ptr<GameServer> server;
};

class Caller {
 public:
  explicit Caller(int port) : socket_(context_) { socket_.connect({asio::ip::address_v4::loopback(), uint16_t(port)}); }

  void write(const std::string& bytes) { asio::write(socket_, asio::buffer(bytes)); }
  std::string read() {
    std::string bytes(65536, '\0');
    bytes.resize(socket_.read_some(asio::buffer(bytes)));
    return bytes;
  }

  // On the message's own service, or another one's. Gives the status of the answer.
  int ask(const Message& message, int service = 0) {
    send(message, service);
    return answer_.status;
  }
  template <class Reply>
  Reply ask(const Message& message, int service = 0) {
    send(message, service);
    Reply reply;
    EXPECT_EQ(answer_.status, 0) << message.GetTypeName() << " " << message.ShortDebugString();
    EXPECT_TRUE(reply.ParseFromString(answer_.body));
    return reply;
  }
  // Without waiting, for those that have no answer.
  void tell(const Message& message, int service = 0) { write(frameOf(message, service)); }

 private:
  std::string frameOf(const Message& message, int service) {
    ServiceCommand to = splitMessageId(messageId(message.GetDescriptor(), service));
    return encodeFrame(
        {uint16_t(to.service), uint16_t(to.command), 0, 0, ++request_, message.SerializePartialAsString()});
  }
  void send(const Message& message, int service) {
    tell(message, service);
    for (;;) {
      while (auto frame = reader_.next()) {
        if (frame->request == request_) {
          answer_ = *frame;
          return;
        }
      }
      reader_.add(read());
    }
  }

  asio::io_context context_;
  asio::ip::tcp::socket socket_;
  FrameReader reader_;
  WireFrame answer_;
  uint32_t request_ = 0;
};

}  // namespace zaro::server
