#include "base/line_end.h"

#include <algorithm>
#include <cstdint>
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

static void count(const std::pair<int, int>& ports, int64_t bytes) {
  std::lock_guard lock(mutex);
  if (auto line = lines.find(ports); line != lines.end()) line->second.underWay += bytes;
}

void LineEnd::open(int clientPort, int serverPort) {
  ports_ = {clientPort, serverPort};
  std::lock_guard lock(mutex);
  Line& line = lines[ports_];
  line.isWhole = ++line.ends == 2;
}

void LineEnd::sent(size_t bytes) { count(ports_, int64_t(bytes)); }
void LineEnd::taken(size_t bytes) { count(ports_, -int64_t(bytes)); }

void LineEnd::close() {
  std::lock_guard lock(mutex);
  auto line = lines.find(std::exchange(ports_, {}));
  if (line != lines.end() && --line->second.ends == 0) lines.erase(line);
}

bool hasAllArrived() {
  std::lock_guard lock(mutex);
  return std::all_of(lines.begin(), lines.end(), [](auto& entry) {
    const Line& line = entry.second;
    return !line.isWhole || (line.ends == 2 && line.underWay == 0);
  });
}

}  // namespace zaro
