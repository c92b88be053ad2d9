/*
 * Runs a second game client by forking and re-executing this test program with a filter that
 * selects the disabled test below. Two pipes join the processes: lines written to steps_ arrive on
 * the child's stdin, and its stdout comes back through answers_, where real answers are marked
 * with kAnswer. The child reads the login line before it enters its step loop, so loginOther() has
 * to come before other(). After that both sides work in lockstep: one step is sent, and the sender
 * blocks until its answer is there.
 */
#include "support/other_game.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "base/log.h"
#include "base/text.h"
#include "net/net_manager.h"
#include "programs/local_game.h"
#include "programs/scratch_folder.h"
#include "proto/login.pb.h"

namespace zaro {

static const std::string kAnswer = "answer:";

// An empty line and the end of the file both come back as "". The child's step loop relies on
// this: it ends when the parent closes the pipe.
static std::string readLine(std::FILE* file) {
  std::string line;
  for (int letter; (letter = std::fgetc(file)) != EOF && letter != '\n';) line += char(letter);
  return line;
}

OtherGame::OtherGame() {
  int steps[2], answers[2];
  if (pipe(steps) || pipe(answers)) throw std::runtime_error("no pipe");
  process_ = fork();
  if (process_ == 0) {
    // This program from its beginning: threads of earlier tests don't come along.
    constexpr int kMostFiles = 4096;
    dup2(steps[0], 0);
    dup2(answers[1], 1);
    // This also closes the child's copies of the pipe ends. If it kept the writing end of steps,
    // it would hold its own stdin open and wait forever for the end of input.
    for (int file = 3; file < kMostFiles; ++file) close(file);
    execl("/proc/self/exe", "other game", "--gtest_also_run_disabled_tests",
          "--gtest_filter=OtherGame.DISABLED_Follows", nullptr);
    // Reached when execl fails; _exit leaves without running the exit handlers and flushing the
    // buffers copied from the parent.
    _exit(1);
  }
  close(steps[0]);
  close(answers[1]);
  steps_ = fdopen(steps[1], "w");
  answers_ = fdopen(answers[0], "r");
}

OtherGame::~OtherGame() {
  std::fclose(steps_);  // the other process ends when its steps do
  std::fclose(answers_);
  // The wait has to follow the closing of steps_; before that the child still blocks on its next
  // line, and both would wait for each other.
  waitpid(process_, nullptr, 0);
}

// What the other process runs. The first line names server and player.
TEST(OtherGame, DISABLED_Follows) {
  ScratchFolder home("other-game");
  auto answer = [](const std::string& text) {
    std::fputs((kAnswer + text + "\n").c_str(), stdout);
    std::fflush(stdout);
  };
  // Four fields are expected: player, directory port, patch port and certificate, for example
  // "max|7000|7001|...".
  auto login = split(readLine(stdin), "|");
  EngineOptions options;
  options.sound = false;
  LocalGame game(home.path, options, false);
  if (login.size() == 4) {
    AppSettings settings{.player = login[0]};
    settings.directoryPort = int(toInt(login[1]));
    settings.patchUrl = "http://127.0.0.1:" + login[2] + "/";
    settings.certificate = login[3];
    game.start(settings);
    answer("");
  }
  // Nothing overtakes a heartbeat and its answer: what either side has sent before is there then.
  auto settle = [&] {
    if (g_socketManager->isConnected()) g_socketManager->sendMsg(proto::HeartbeatReq(), {.noWait = true});
    game.driver->frame();
  };
  for (std::string line; !(line = readLine(stdin)).empty();) {
    settle();
    // An empty result means success. A step that reports none still counts as failed if the client
    // has logged an error.
    std::string why = game.driver->step(line);
    settle();
    if (why.empty() && loggedErrors()) why = "an error was logged";
    answer(why);
  }
}

// Sends one line and blocks until its answer comes. The flush is needed because a stream on a pipe
// is buffered, and the child would not see the line. If the output ends without a marked line, the
// text returned is not empty, so other() fails.
std::string OtherGame::tell(const std::string& line) {
  std::fputs((line + "\n").c_str(), steps_);
  std::fflush(steps_);
  std::string answer;
  do answer = readLine(answers_);
  while (!answer.starts_with(kAnswer) && !std::feof(answers_));  // the test framework speaks there too
  return answer.starts_with(kAnswer) ? answer.substr(kAnswer.size()) : "he is gone";
}

void OtherGame::loginOther(const std::string& player, const server::GameServer& server) {
  tell(format("%s|%d|%d|%s", player.c_str(), server.directoryPort(), server.httpPort(), server.certificate().c_str()));
}

void OtherGame::other(const std::string& step) { EXPECT_EQ(tell(step), "") << "the other player: " << step; }

}  // namespace zaro
