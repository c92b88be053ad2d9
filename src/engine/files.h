// Files: resources are found through search paths and read whole; the writable folder takes what the game keeps.
// Reading may happen on any thread.
#pragma once
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct SDL_RWops;

namespace zaro {

class Files {
 public:
  explicit Files(std::string writableFolder);

  // Resources. The path that was added last is looked in first; absolute paths are taken as they are.
  void setSearchPaths(std::vector<std::string> paths);
  void addSearchPath(const std::string& path);
  std::string find(const std::string& path) const;  // the full path, "" when there is no such file
  bool exists(const std::string& path) const { return !find(path).empty(); }
  // Reads `most` bytes at the most.
  std::optional<std::string> read(const std::string& path, size_t most = size_t(-1)) const;
  // The full path for a library that opens files by itself: what lies in a package is copied out.
  std::string onDisk(const std::string& path) const;

  // Where the installation package is no folder: opens a resource in it, or gives null. Set before the first read.
  std::function<SDL_RWops*(const std::string& path)> openPackaged;

  // Both end in "/".
  const std::string& writableFolder() const { return writable_; }
  const std::string& cacheFolder() const { return cache_; }

  // Writing replaces the file as a whole or leaves the old one, whatever happens to the device meanwhile; false when it
  // failed (the log tells why).
  bool write(const std::string& path, std::string_view bytes) const;
  // The same without waiting for the disk: for what can be made again. A loss of power may leave a damaged file.
  bool writeCopy(const std::string& path, std::string_view bytes) const;
  bool append(const std::string& path, std::string_view bytes) const;
  bool remove(const std::string& path) const;
  bool makeFolder(const std::string& path) const;
  // Removes a folder with all that is in it. Only below the writable or the cache folder.
  bool removeFolder(const std::string& path) const;
  // Every file below a folder, by its path relative to it, in order.
  std::vector<std::string> list(const std::string& folder) const;

  // Unpacks an archive and tells which files it held. A damaged one, or one that names a path outside the folder, is
  // refused as a whole.
  std::optional<std::vector<std::string>> unzip(const std::string& archive, const std::string& folder,
                                                std::function<void(int done, int all)> progress = {}) const;

 private:
  std::string writable_, cache_;
  mutable std::mutex mutex_;
  std::vector<std::string> searchPaths_;
};

// Whether a name from outside may be used as a file name: no folders, nothing hidden, nothing special.
bool isPlainFileName(std::string_view name);

}  // namespace zaro
