// Says something in the chat for the player: calls to a guild, invitations, red packets.
#pragma once
#include <functional>
#include <string>

#include "proto/chat.pb.h"

namespace zaro {

// `posted` is called when everybody can read it. A refusal (too often, too soon) is told to the player.
void shareWords(const std::string& text, proto::ChatLine::Channel channel, std::function<void()> posted = {});

}  // namespace zaro
