// Says something in the chat for the player: calls to a guild, invitations, red packets.
#pragma once
#include <functional>
#include <string>

namespace zaro {

enum class ChatChannel { World = 0, Guild = 1 };

// `posted` is called when everybody can read it. A refusal (too often, too soon) is told to the player.
void shareWords(const std::string& text, ChatChannel channel, std::function<void()> posted = {});

}  // namespace zaro
