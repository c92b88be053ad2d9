// The configuration tables of this device.
#pragma once
#include <functional>
#include <string>
#include <vector>

namespace zaro {

enum class Tables { Open, Damaged, NoRoom };
// Takes the tables out of the package (or out of the newest patch) into the writable folder, as far as they changed or
// were damaged there, and opens them. Another thread does it, as they are some megabytes.
void openTables(std::function<void(Tables)> done);

// Writes down what the tables are like that an archive has just brought into the folder of patches: one that is damaged
// later must not replace its good copy. For another thread.
void listTables(const std::string& patches, const std::vector<std::string>& unpacked);

// Digests of the tables that client and server must have alike, joined by "|". Another thread works them out: it takes
// longer than a few frames.
void findTableDigests(std::function<void(const std::string& digests)> done);

}  // namespace zaro
