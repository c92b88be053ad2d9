// The mystery merchant, who comes now and then where energy is spent.
#pragma once

namespace zaro::server {

class Session;

void energySpent(Session& session);

}  // namespace zaro::server
