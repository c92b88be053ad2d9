// A folder of a run's own: empty when it begins, gone when it ends. What works in it is declared after it.
#pragma once
#include <unistd.h>

#include <filesystem>
#include <string>

namespace zaro {

struct ScratchFolder {
  explicit ScratchFolder(const std::string& name)
      : path(std::filesystem::temp_directory_path() / ("zaro-" + name + "-" + std::to_string(getpid()))) {
    std::filesystem::remove_all(path);
    std::filesystem::create_directories(path);
  }
  ~ScratchFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }
  ScratchFolder(const ScratchFolder&) = delete;

  const std::string path;
};

}  // namespace zaro
