// A disk that is full, or nearly, for whoever writes below one folder: a file system in memory that only this process
// sees.
#pragma once
#include <string>

namespace zaro {

class SmallDisk {
 public:
  // Before other threads begin. Throws where the system allows no such thing.
  SmallDisk(const std::string& folder, int kilobytes);
  ~SmallDisk();
  SmallDisk(const SmallDisk&) = delete;

 private:
  std::string folder_;
};

}  // namespace zaro
