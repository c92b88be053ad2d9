// The travelling merchants.
#pragma once

namespace zaro::server {

class Session;

void energySpent(Session& session);    // now and then it brings the mystery merchant
void playerIsThere(Session& session);  // a merchant who has waited for him stays for his time from now on

}  // namespace zaro::server
