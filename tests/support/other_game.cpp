#include "support/other_game.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "base/log.h"
#include "base/text.h"
#include "programs/local_game.h"

namespace zaro {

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
    close(steps[1]), close(answers[0]);
    follow(fdopen(steps[0], "r"), fdopen(answers[1], "w"));
  }
  close(steps[0]), close(answers[1]);
  steps_ = fdopen(steps[1], "w");
  answers_ = fdopen(answers[0], "r");
}

OtherGame::~OtherGame() {
  std::fclose(steps_);  // he ends with them
  std::fclose(answers_);
  waitpid(process_, nullptr, 0);
}

// The first line names server and player.
void OtherGame::follow(std::FILE* steps, std::FILE* answers) {
  std::string home = std::filesystem::temp_directory_path() / format("zaro-other-game-%d", int(getpid()));
  {
    auto login = split(readLine(steps), "|");
    EngineOptions options;
    options.sound = false;
    LocalGame game(home, options, false);
    if (login.size() == 4) {
      AppSettings settings{.player = login[0]};
      settings.directoryPort = int(toInt(login[1]));
      settings.patchUrl = "http://127.0.0.1:" + login[2] + "/";
      settings.certificate = login[3];
      game.start(settings);
      std::fputs("\n", answers), std::fflush(answers);
    }
    for (std::string line; !(line = readLine(steps)).empty();) {
      std::string why = game.driver->step(line);
      if (why.empty() && loggedErrors()) why = "an error was logged";
      std::fputs((why + "\n").c_str(), answers), std::fflush(answers);
    }
  }
  std::error_code ignored;
  std::filesystem::remove_all(home, ignored);
  _exit(0);
}

std::string OtherGame::tell(const std::string& line) {
  std::fputs((line + "\n").c_str(), steps_), std::fflush(steps_);
  return readLine(answers_);
}

void OtherGame::loginOther(const std::string& player, const server::GameServer& server) {
  tell(format("%s|%d|%d|%s", player.c_str(), server.directoryPort(), server.httpPort(), server.certificate().c_str()));
}

void OtherGame::other(const std::string& step) { EXPECT_EQ(tell(step), "") << "the other player: " << step; }

}  // namespace zaro
