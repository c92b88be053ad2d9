// A second player on the same server. He plays in a process of his own, since a game has many globals, and by the steps
// of docs/playing-by-script.md:
//
//   struct Together : OtherGame, GameTest {};
//   other("tap btn_apply");
#pragma once
#include <cstdio>
#include <string>

namespace zaro {

namespace server {
class GameServer;
}

class OtherGame {
 public:
  OtherGame();
  ~OtherGame();
  OtherGame(const OtherGame&) = delete;

  void loginOther(const std::string& player, const server::GameServer& server);
  void other(const std::string& step);  // it must work

 private:
  std::string tell(const std::string& line);

  std::FILE *steps_ = nullptr, *answers_ = nullptr;
  int process_ = 0;
};

}  // namespace zaro
