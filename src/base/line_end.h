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
  void sent(size_t bytes);                    // counts also before
  void taken(size_t bytes);                   // and all that follows from them has been sent or handed on
  void close();

 private:
  void count(int64_t bytes);

  std::pair<int, int> ports_;
  int64_t early_ = 0;
};

// On every line with both ends here, the other end has taken what one has sent, and knows when one is closed.
bool hasAllArrived();

}  // namespace zaro
