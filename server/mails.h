// Letters that the server writes to players.
#pragma once
#include <string>

#include "proto/mail.pb.h"
#include "server/player.h"

namespace zaro::server {

proto::Mail& sendMail(GameServer& server, Player& player, const std::string& subject, const std::string& body,
                      const Drops& attachments = {});

}  // namespace zaro::server
