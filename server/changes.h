// Red points: what the client's main screen is told of news that its player can't know.
#pragma once
#include "proto/change.pb.h"
#include "proto/red_points.h"

namespace zaro::server {

// Lights a red point of the client's main screen, or puts it out.
proto::ChangeNotification redPoint(RedPointOf what, bool lit);

}  // namespace zaro::server
