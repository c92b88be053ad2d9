/*
 * Finds the game's files on the disk or in a package, reads them, and replaces files so that the
 * old one stays whole until the new one is complete. find() turns a short path into a full one by
 * trying the search folders in order; read() and onDisk() build on it. write() and writeCopy()
 * share one way: write beside the target, then rename over it. unzip() does the same for a whole
 * archive. A mutex guards the search paths and another the lists of copies, so lookups may come
 * from several threads.
 */
#include "engine/files.h"

#include <SDL2/SDL_rwops.h>
#include <fcntl.h>
#include <unistd.h>
#include <zip.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>
#include <unordered_map>

#include "base/log.h"

namespace zaro {
namespace fs = std::filesystem;

// Folders kept with a final slash can be joined to names by plain +, and a prefix test can't take
// "saves/" for "save/". An empty path becomes "/".
static std::string folderPath(std::string path) {
  if (path.empty() || path.back() != '/') path += '/';
  return path;
}

// Waits until a file, or the names in a folder, would outlive a loss of power.
static bool reachesDisk(const std::string& path) {
  // Opening read-only works for folders, too. An empty path is the parent of a bare file name,
  // hence the current folder.
  int file = open(path.empty() ? "." : path.c_str(), O_RDONLY | O_CLOEXEC);
  bool good = file >= 0 && fsync(file) == 0;
  if (file >= 0) close(file);
  return good;
}

using Opener = decltype(Files::openPackaged);

// A file on the disk, or else in the package; of a long one only the beginning, when no more is wanted.
static std::optional<std::string> readFile(const std::string& full, const Opener& openPackaged, size_t most) {
  std::string bytes;
  if (std::ifstream stream(full, std::ios::binary | std::ios::ate); stream) {
    // The stream was opened at its end, so tellg() is the size. Of 5000 bytes with `most` 16, the
    // first 16 are read. A short read gives nothing, never a part.
    bytes.resize(std::min(size_t(stream.tellg()), most));
    stream.seekg(0);
    if (stream.read(bytes.data(), std::streamsize(bytes.size()))) return bytes;
  } else if (SDL_RWops* packaged = openPackaged ? openPackaged(full) : nullptr) {
    bytes.resize(std::min(size_t(SDL_RWsize(packaged)), most));
    size_t got = SDL_RWread(packaged, bytes.data(), 1, bytes.size());
    SDL_RWclose(packaged);
    if (got == bytes.size()) return bytes;
  }
  return {};
}

static bool isFile(const std::string& full, const Opener& openPackaged) {
  std::error_code error;
  if (fs::is_regular_file(full, error)) return true;
  // The package is asked by opening the file, so the handle must be closed again.
  SDL_RWops* packaged = openPackaged ? openPackaged(full) : nullptr;
  if (packaged) SDL_RWclose(packaged);
  return packaged != nullptr;
}

// What a folder's copies.txt names: files that are the same as others there, a line "path = other" each.
using Copies = std::unordered_map<std::string, std::string>;
static std::shared_ptr<const Copies> copiesOf(const std::string& folder, const Opener& openPackaged) {
  static std::mutex mutex;
  static std::unordered_map<std::string, std::pair<fs::file_time_type, std::shared_ptr<const Copies>>> known;
  std::error_code error;
  std::string file = folder + "copies.txt";
  // For a file that is only in the package this fails and yields the same minimum time on each
  // call, so the packaged list is read once and then kept.
  auto time = fs::last_write_time(file, error);
  // Without a package a missing list means no copies. With one, the list may be inside it, and a
  // missing one is remembered as empty.
  if (error && !openPackaged) return nullptr;
  std::lock_guard lock(mutex);
  auto& [read, copies] = known[file];
  if (copies && read == time) return copies;
  Copies list;
  std::istringstream stream(readFile(file, openPackaged, size_t(-1)).value_or(""));
  for (std::string line; std::getline(stream, line);)
    if (size_t cut = line.find(" = "); cut != std::string::npos) list[line.substr(0, cut)] = line.substr(cut + 3);
  read = time;
  // Shared, so a caller can go on using its list while another thread puts a newer one in its
  // place.
  return copies = std::make_shared<Copies>(std::move(list));
}

Files::Files(std::string writableFolder)
    : writable_(folderPath(std::move(writableFolder))), cache_(writable_ + "cache/") {
  makeFolder(writable_);
  makeFolder(cache_);
}

void Files::setSearchPaths(std::vector<std::string> paths) {
  std::lock_guard lock(mutex_);
  searchPaths_ = std::move(paths);
  for (auto& path : searchPaths_) path = folderPath(path);
}

void Files::addSearchPath(const std::string& path) {
  std::lock_guard lock(mutex_);
  std::string folder = folderPath(path);
  // A folder that is already listed moves to the front instead of appearing twice.
  std::erase(searchPaths_, folder);
  searchPaths_.insert(searchPaths_.begin(), folder);
}

std::string Files::find(const std::string& path) const {
  if (path.empty()) return {};
  // An absolute path is looked for on the disk only, never in the package or the search folders.
  if (path[0] == '/') return isFile(path, nullptr) ? path : std::string();
  std::vector<std::string> folders;
  {
    // Works on a copy, so that the lock isn't held during slow file access.
    std::lock_guard lock(mutex_);
    folders = searchPaths_;
  }
  // Last comes the path as it stands, with no folder before it.
  folders.emplace_back();
  for (auto& folder : folders) {
    if (isFile(folder + path, openPackaged)) return folder + path;
    if (!path.starts_with("assets/audio/")) continue;
    auto copies = copiesOf(folder, openPackaged);
    if (!copies) continue;
    // With "assets/audio/a.ogg = assets/audio/b.ogg" in res/copies.txt, a missing a.ogg is
    // answered with "res/assets/audio/b.ogg". The file itself takes precedence over its entry.
    if (auto copy = copies->find(path); copy != copies->end()) return folder + copy->second;
  }
  return {};
}

std::optional<std::string> Files::read(const std::string& path, size_t most) const {
  std::string full = find(path);
  return full.empty() ? std::nullopt : readFile(full, openPackaged, most);
}

std::string Files::onDisk(const std::string& path) const {
  std::string full = find(path);
  std::error_code error;
  if (full.empty() || fs::is_regular_file(full, error)) return full;
  // For callers that need a real path: a packaged file is copied to the cache under its bare name.
  // The bytes are compared, so an equal copy isn't written again and a different one is replaced.
  std::string copy = cache_ + fs::path(full).filename().string();
  auto bytes = read(full);
  return bytes && (read(copy) == bytes || writeCopy(copy, *bytes)) ? copy : std::string();
}

static bool writeFile(const std::string& path, std::string_view bytes, bool lasting) {
  std::string fresh = path + ".new", folder = fs::path(path).parent_path();
  std::error_code error;
  fs::create_directories(folder, error);
  {
    std::ofstream stream(fresh, std::ios::binary | std::ios::trunc);
    stream.write(bytes.data(), std::streamsize(bytes.size()));
    // Closed before the check, because a full disk may show only when the last bytes are flushed.
    stream.close();
    // The content must reach the disk before the rename; otherwise a loss of power could leave the
    // final name on an incomplete file.
    if (!stream || (lasting && !reachesDisk(fresh))) {
      logError("can't write %s", path.c_str());
      fs::remove(fresh, error);
      return false;
    }
  }
  fs::rename(fresh, path, error);
  if (error) logError("can't replace %s: %s", path.c_str(), error.message().c_str());
  else if (lasting) reachesDisk(folder);
  return !error;
}

bool Files::write(const std::string& path, std::string_view bytes) const { return writeFile(path, bytes, true); }
bool Files::writeCopy(const std::string& path, std::string_view bytes) const { return writeFile(path, bytes, false); }

bool Files::append(const std::string& path, std::string_view bytes) const {
  // Adds in place, with no file beside it, and neither makes the folder nor waits for the disk.
  std::ofstream stream(path, std::ios::binary | std::ios::app);
  stream.write(bytes.data(), std::streamsize(bytes.size()));
  stream.close();
  if (!stream) logError("can't append to %s", path.c_str());
  return bool(stream);
}

bool Files::remove(const std::string& path) const {
  std::error_code error;
  // Also false when there was nothing to remove.
  return fs::remove(path, error) && !error;
}

bool Files::makeFolder(const std::string& path) const {
  std::error_code error;
  fs::create_directories(path, error);
  if (error) logError("can't make folder %s: %s", path.c_str(), error.message().c_str());
  return !error;
}

bool Files::removeFolder(const std::string& path) const {
  // Normalized before it is compared: with "/data/zaro/" as the writable folder,
  // "/data/zaro/a/../../b" becomes "/data/b/" and is refused. The writable folder itself is
  // refused by its length.
  std::string folder = folderPath(fs::path(path).lexically_normal().string());
  if (folder.size() <= writable_.size() || !folder.starts_with(writable_) || folder.find("/../") != std::string::npos) {
    logError("not ours to remove: %s", path.c_str());
    return false;
  }
  std::error_code error;
  fs::remove_all(folder, error);
  return !error;
}

std::vector<std::string> Files::list(const std::string& folder) const {
  std::vector<std::string> files;
  std::error_code error;
  for (fs::recursive_directory_iterator at(folder, error), end; !error && at != end; at.increment(error))
    if (at->is_regular_file(error)) files.push_back(at->path().lexically_relative(folder).string());
  // Directories are walked in no fixed order; sorting makes the result repeatable.
  std::sort(files.begin(), files.end());
  return files;
}

std::optional<std::vector<std::string>> Files::unzip(const std::string& archive, const std::string& folder,
                                                     std::function<void(int, int)> progress) const {
  int code = 0;
  zip_t* zip = zip_open(archive.c_str(), ZIP_RDONLY | ZIP_CHECKCONS, &code);
  if (!zip) {
    logError("not a whole archive: %s", archive.c_str());
    return {};
  }
  int count = int(zip_get_num_entries(zip, 0));
  bool good = true;
  // Every name is checked before anything is unpacked, and one bad name refuses the whole archive.
  // Parts are compared whole, so "a..b" passes and "a/../b" doesn't.
  for (int i = 0; good && i < count; ++i) {
    fs::path name(zip_get_name(zip, i, 0));
    good = !name.is_absolute() && std::none_of(name.begin(), name.end(), [](const auto& part) { return part == ".."; });
  }
  if (!good) logError("archive names a path outside its folder: %s", archive.c_str());
  // Beside the folder's files first: what turns out to be damaged, or finds no room, replaces none of them.
  const std::string target = folderPath(folder), fresh = target + ".unpacked/";
  std::error_code error;
  fs::remove_all(fresh, error);  // of an archive that was broken off, and may have been replaced since
  for (int i = 0; good && i < count; ++i) {
    std::string name = zip_get_name(zip, i, 0);
    zip_stat_t info;
    if (name.ends_with('/')) {
      good = makeFolder(target + name);
    } else if (zip_file_t* file = zip_stat_index(zip, i, 0, &info) == 0 ? zip_fopen_index(zip, i, 0) : nullptr) {
      fs::create_directories(fs::path(fresh + name).parent_path(), error);
      std::ofstream stream(fresh + name, std::ios::binary);
      char buffer[1 << 16];
      zip_int64_t got;
      while ((got = zip_fread(file, buffer, sizeof buffer)) > 0 && stream) stream.write(buffer, got);
      stream.close();
      // Closing reports a wrong checksum, `got` is negative after a read error, and the stream
      // shows a failed write. Any of them ends the loop.
      good = zip_fclose(file) == 0 && got == 0 && stream;
    } else {
      good = false;
    }
    if (good && progress) progress(i + 1, count);
  }
  zip_discard(zip);
  std::set<std::string> folders;
  std::vector<std::string> unpacked = good ? list(fresh) : std::vector<std::string>();
  // Moves the files one by one, each only after its content is on the disk. After a failure no
  // more are moved, and the result is empty.
  for (auto& name : unpacked) {
    std::string place = fs::path(target + name).parent_path();
    fs::create_directories(place, error);
    good = good && reachesDisk(fresh + name);
    if (good) fs::rename(fresh + name, target + name, error);
    good = good && !error;
    folders.insert(place);
  }
  // Each folder is synced once, after all the renames in it.
  for (auto& place : folders) reachesDisk(place);
  fs::remove_all(fresh, error);
  if (good) return unpacked;
  logError("archive not unpacked: %s", archive.c_str());
  return {};
}

bool isPlainFileName(std::string_view name) {
  // At most 199 characters and no slash, so the name stays within one folder; the ban on a leading
  // dot rules out "." and "..", too.
  return !name.empty() && name.size() < 200 && name[0] != '.' && std::all_of(name.begin(), name.end(), [](char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == '-' ||
           c == '.';
  });
}

}  // namespace zaro
