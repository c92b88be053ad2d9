// What the connection shows the player while it waits, and when something goes wrong.
#pragma once
#include "net/net_manager.h"

namespace zaro {

NetDisplay makeNetDisplay();

}  // namespace zaro
