/*
 * Plays a scripted client in a child process that is this same test program, started again with a
 * filter for the disabled test below. The constructor sends four login lines and then the steps
 * through a pipe to the child's stdin and closes it. The child collects its whole input before it
 * starts a game, so it is the closing that lets it begin. isPlaying() polls for the child's exit
 * and turns a bad exit status into a failure of the parent's test.
 */
#include "support/second_device.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <iostream>

#include "base/text.h"
#include "programs/local_game.h"

namespace zaro {

// What the other process runs. It reads port, patches, certificate, player, and the steps, a line each.
TEST(SecondDevice, DISABLED_Plays) {
  std::vector<std::string> lines;
  for (std::string line; std::getline(std::cin, line);) lines.push_back(line);
  ASSERT_GE(lines.size(), 4u);
  // The process id keeps the folders of devices that play at the same time apart.
  std::string home = std::filesystem::temp_directory_path() / format("zaro-second-device-%d", int(getpid()));
  {
    // The game lives in an inner block so that it is destroyed before its folder is removed.
    LocalGame game(home, {}, false);
    AppSettings settings;
    settings.directoryPort = int(toInt(lines[0]));
    settings.patchUrl = lines[1], settings.certificate = lines[2], settings.player = lines[3];
    game.start(settings);
    // Steps begin at index 4, behind the login lines. The first failed step ends the script, since
    // later ones build on it.
    for (size_t i = 4; i < lines.size() && !HasFailure(); ++i) EXPECT_EQ(game.driver->step(lines[i]), "") << lines[i];
  }
  std::error_code ignored;
  std::filesystem::remove_all(home, ignored);
}

SecondDevice::SecondDevice(server::GameServer& server, const std::string& player,
                           const std::vector<std::string>& steps) {
  std::string text = format("%d\nhttp://127.0.0.1:%d/\n", server.directoryPort(), server.httpPort()) +
                     server.certificate() + "\n" + player + "\n";
  for (auto& step : steps) text += step + "\n";
  int ends[2];
  if (pipe(ends)) return;
  process_ = fork();
  if (!process_) {
    dup2(ends[0], 0);
    constexpr int kMostFiles = 4096;
    // The child's copy of the pipe's writing end goes too; with it open, getline would never meet
    // the end of input.
    for (int file = 3; file < kMostFiles; ++file) close(file);  // the server's own
    execl("/proc/self/exe", "second device", "--gtest_also_run_disabled_tests",
          "--gtest_filter=SecondDevice.DISABLED_Plays", "--gtest_brief=1", nullptr);
    _exit(1);
  }
  EXPECT_EQ(write(ends[1], text.data(), text.size()), ssize_t(text.size()));
  for (int end : ends) close(end);
}

// isPlaying() sets process_ to 0 once it has collected the child, so the child is not waited for
// twice.
SecondDevice::~SecondDevice() {
  if (process_ > 0) waitpid(process_, nullptr, 0);
}

bool SecondDevice::isPlaying() {
  int status = 0;
  if (process_ <= 0) return false;
  usleep(2000);  // the other one plays as fast as it can
  // With WNOHANG, waitpid returns 0 while the child still runs. After its exit, status holds how
  // it ended, and 0 stands for a script without failures.
  if (!waitpid(process_, &status, WNOHANG)) return true;
  EXPECT_EQ(status, 0) << "the second device failed: see above";
  process_ = 0;
  return false;
}

}  // namespace zaro
