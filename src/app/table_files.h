// The configuration tables of this device.
#pragma once
#include <functional>
#include <string>

namespace zaro {

// Takes the tables out of the package (or out of the newest patch) into the writable folder, as far as they changed,
// and opens them.
enum class Tables { Open, Damaged, NoRoom };
Tables openTables();

// Digests of the tables that client and server must have alike, joined by "|". Another thread works them out: it takes
// longer than a few frames.
void findTableDigests(std::function<void(const std::string& digests)> done);

}  // namespace zaro
