// Plain lines and downloads, against the development server.
#include "net/message_line.h"

#include <fstream>

#include "base/version.h"
#include "engine/files.h"
#include "proto/login.pb.h"
#include "support/game_test.h"

namespace zaro {
namespace {

// Talks to the development server over its real ports, with TLS for game messages and plain HTTP
// for files. What arrives on a line goes from the NetManager to the dispatcher, and from there to
// the handler bound to its number. Answers come only while play() runs, so each test sends first,
// plays, and then compares.
class MessageLineTest : public GameTest {};

TEST_F(MessageLineTest, AMessageGoesOutAndItsAnswerComesToWhoIsBound) {
  // Declared before the line, which is built on it, so that it is also destroyed after the line.
  MessageDispatcher dispatcher;
  NetManager line(dispatcher);
  line.tls = {.enabled = true, .trustedCertificate = server_->certificate()};
  std::string log;
  dispatcher.setConnectHandler([&](ConnectState state, int index) {
    log += (state == ConnectState::Connected ? "up" : "down") + std::to_string(index) + " ";
  });
  proto::VersionRes version;
  // The answer has a number of its own, 2006 for the request 2005, and it is the answer's number
  // that gets bound.
  dispatcher.bindMsg(messageNumber(3, 2006), [&](int, const std::string& bytes) { version.ParseFromString(bytes); });
  line.hookNetEvent([&](bool sent, int, const std::string&) { log += sent ? "out " : "in "; });
  // The hook is already in place, yet the log has no out before up3: a message for a line that
  // isn't connected is not sent.
  line.sendMsg(messageNumber(3, 2005), "");  // nobody is there yet
  line.connectToServer(3, "127.0.0.1", server_->gamePort());
  play(0.2f);
  ASSERT_TRUE(line.isConnected(3));
  // Index 3 is connected, so this call changes nothing despite its other port; the log below has a
  // single up3 and no down.
  line.connectToServer(3, "127.0.0.1", 1);  // stands already
  proto::VersionReq request;
  request.set_issue("1.2.3.4");
  line.sendMsg(messageNumber(3, 2005), request.SerializeAsString());
  play(0.2f);
  EXPECT_TRUE(version.issue_required().starts_with(std::string(kPackageVersion) + ":"));
  EXPECT_EQ(log, "up3 out in ");
  line.removeConnect(3);
  EXPECT_FALSE(line.isConnected(3));
}

TEST_F(MessageLineTest, WhoWantsTheSameFileWaitsForOneDownload) {
  // The stream is a temporary that closes at the end of this statement, so the whole text is on
  // disk before the server is asked for it.
  std::ofstream(home_ + "/server/http/notes.txt") << "hello";
  DownloadManager downloads;
  std::string url = "http://127.0.0.1:" + std::to_string(server_->httpPort()) + "/notes.txt";
  std::string log;
  std::string file = engine_->files().writableFolder() + "notes.txt";
  downloads.addDownloadTask(url, file, [&](const std::string&, bool good) { log += good ? "a" : "-"; });
  downloads.addDownloadTask(url, file, [&](const std::string&, bool good) { log += good ? "b" : "-"; });
  // The server has no file of this name, so this caller is told of a failure and the other two
  // aren't affected.
  downloads.addDownloadTask(url + "x", file + "x", [&](const std::string&, bool good) { log += good ? "c" : "-"; });
  play(0.2f);
  // The downloads may finish in any order. Sorted, the minus comes before the letters.
  std::sort(log.begin(), log.end());
  EXPECT_EQ(log, "-ab");
  EXPECT_EQ(engine_->files().read(file), "hello");
}

}  // namespace
}  // namespace zaro
