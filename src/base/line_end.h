// Connections that begin and end in this process, between a client and its development server: scripted play lets no
// time pass while something is on its way there.
#pragma once
#include <cstddef>
#include <cstdint>
#include <utility>

namespace zaro {

// For any thread.
class LineEnd {
 public:
  ~LineEnd() { close(); }
  void open(int clientPort, int serverPort);  // alike at both ends
  void sent(size_t bytes);                    // also before open()
  void taken(size_t bytes);                   // once all that they cause has been sent or handed on
  void close();

 private:
  void count(int64_t bytes);

  std::pair<int, int> ports_;
  int64_t early_ = 0;
};

// Whether nothing is under way on any line with both ends here: no bytes, and no close that one end has yet to notice.
bool hasAllArrived();

}  // namespace zaro
