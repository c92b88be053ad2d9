// Red points: what the client's main screen is told of news that its player can't know.
#pragma once
#include <functional>

#include "proto/change.h"
#include "proto/change.pb.h"
#include "proto/red_points.h"

namespace zaro::server {

class GameServer;
class Session;

// Lights a red point of the client's main screen, or puts it out.
proto::ChangeNotification redPoint(RedPointOf what, bool lit);
// The same for the wars, each by its own kind of record; `bits`: what there is news of.
proto::ChangeNotification warNews(ChangeIdent war, int bits);

// For what a feature's red points show: they are told with each record, and whenever the city asks.
void onRedPoints(GameServer& server, const std::function<void(Session&)>& tell);

}  // namespace zaro::server
