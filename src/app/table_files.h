// The configuration tables of this device.
#pragma once

namespace zaro {

// Takes the tables out of the package (or out of the newest patch) into the writable folder and opens them. False when
// one is missing or damaged.
bool openTables();

}  // namespace zaro
