// The two travelling merchants: when they visit a player. Their shops are stores 2 and 7.
#pragma once

namespace zaro::server {

class Session;

void meetMerchants(Session& session);    // the player has come into the game
void energySpent(Session& session);      // which now and then brings the mystery merchant

}  // namespace zaro::server
