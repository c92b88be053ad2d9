/*
 * Keeps a table, shared by all threads under one mutex, of lines and the bytes under way on them.
 * Both ends find the same entry by their pair of ports; sending adds, taking subtracts.
 */
#include "base/line_end.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace zaro {

struct Line {
  bool isWhole = false;  // has, or had, both ends
  int ends = 0;
  int64_t underWay = 0;  // bytes, in both directions
};

static std::mutex mutex;
static std::map<std::pair<int, int>, Line> lines;

void LineEnd::open(int clientPort, int serverPort) {
  std::lock_guard lock(mutex);
  ports_ = {clientPort, serverPort};
  Line& line = lines[ports_];
  line.isWhole = ++line.ends == 2;
  // Bytes counted before the ports were known are brought in here.
  line.underWay += early_;
}

void LineEnd::count(int64_t bytes) {
  std::lock_guard lock(mutex);
  auto line = lines.find(ports_);
  (line == lines.end() ? early_ : line->second.underWay) += bytes;
}
void LineEnd::sent(size_t bytes) { count(int64_t(bytes)); }
void LineEnd::taken(size_t bytes) { count(-int64_t(bytes)); }

void LineEnd::close() {
  std::lock_guard lock(mutex);
  // The ports are cleared, so the destructor's close() after an explicit one finds no line.
  auto line = lines.find(std::exchange(ports_, {}));
  if (line != lines.end() && --line->second.ends == 0) lines.erase(line);
}

bool hasAllArrived() {
  std::lock_guard lock(mutex);
  return std::all_of(lines.begin(), lines.end(), [](auto& entry) {
    const Line& line = entry.second;
    // A line that was whole and has one end left still waits for the other to close.
    return !line.isWhole || (line.ends == 2 && line.underWay == 0);
  });
}

}  // namespace zaro
