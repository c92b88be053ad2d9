// Where the player chooses a game server: the last one, the recommended one, and all of them.
#pragma once
#include <string>
#include <vector>

#include "services/colors.h"
#include "services/sdk_manager.h"
#include "widgets/dialog.h"

namespace zaro {

struct ServerState {
  const char* text;  // key; "" for an unknown state
  Color color;
};
ServerState serverState(int status);
constexpr bool isServerClosed(int status) { return status == 4 || status == 5; }

// Null when the player went back.
inline constexpr Event<const GameServerInfo*> selected_server_complete_event{"selected_server_complete_event"};

class NewLoginServerPanel : public MMDialog {
 public:
  void ctor(const std::string& lastServer, const GameServerInfo& recommended,
            const std::vector<GameServerInfo>& servers);
  void close() override { choose(nullptr); }

 protected:
  Ref<Node> cell(const GameServerInfo& server);
  void choose(const GameServerInfo* server);
};

// The earlier one: the given server, and all of them below each other.
class LoginServerPanel : public NewLoginServerPanel {
 public:
  void ctor(const std::string& server, const std::vector<GameServerInfo>& servers);
};

}  // namespace zaro
