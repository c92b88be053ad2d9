#include "engine/files.h"

#include <zip.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <unordered_map>

#include "base/log.h"

namespace zaro {
namespace fs = std::filesystem;

static std::string folderPath(std::string path) {
  if (path.empty() || path.back() != '/') path += '/';
  return path;
}

// What a folder's copies.txt names: files that are the same as others there, a line "path = other" each.
using Copies = std::unordered_map<std::string, std::string>;
static std::shared_ptr<const Copies> copiesOf(const std::string& folder) {
  static std::mutex mutex;
  static std::unordered_map<std::string, std::pair<fs::file_time_type, std::shared_ptr<const Copies>>> known;
  std::error_code error;
  std::string file = folder + "copies.txt";
  auto time = fs::last_write_time(file, error);
  if (error) return nullptr;
  std::lock_guard lock(mutex);
  auto& [read, copies] = known[file];
  if (copies && read == time) return copies;
  Copies list;
  std::ifstream stream(file);
  for (std::string line; std::getline(stream, line);)
    if (size_t cut = line.find(" = "); cut != std::string::npos) list[line.substr(0, cut)] = line.substr(cut + 3);
  read = time;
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
  std::erase(searchPaths_, folder);
  searchPaths_.insert(searchPaths_.begin(), folder);
}

std::string Files::find(const std::string& path) const {
  if (path.empty()) return {};
  std::error_code error;
  if (path[0] == '/') return fs::is_regular_file(path, error) ? path : std::string();
  std::vector<std::string> folders;
  {
    std::lock_guard lock(mutex_);
    folders = searchPaths_;
  }
  folders.emplace_back();
  for (auto& folder : folders) {
    if (fs::is_regular_file(folder + path, error)) return folder + path;
    if (!path.starts_with("assets/audio/")) continue;
    auto copies = copiesOf(folder);
    if (!copies) continue;
    if (auto copy = copies->find(path); copy != copies->end()) return folder + copy->second;
  }
  return {};
}

std::optional<std::string> Files::read(const std::string& path) const {
  std::string full = find(path);
  if (full.empty()) return {};
  std::ifstream stream(full, std::ios::binary | std::ios::ate);
  if (!stream) return {};
  std::string bytes(size_t(stream.tellg()), '\0');
  stream.seekg(0);
  if (!stream.read(bytes.data(), std::streamsize(bytes.size()))) return {};
  return bytes;
}

bool Files::write(const std::string& path, std::string_view bytes) const {
  std::string fresh = path + ".new";
  std::error_code error;
  fs::create_directories(fs::path(path).parent_path(), error);
  {
    std::ofstream stream(fresh, std::ios::binary | std::ios::trunc);
    stream.write(bytes.data(), std::streamsize(bytes.size()));
    stream.close();
    if (!stream) {
      logError("can't write %s", path.c_str());
      fs::remove(fresh, error);
      return false;
    }
  }
  fs::rename(fresh, path, error);
  if (error) logError("can't replace %s: %s", path.c_str(), error.message().c_str());
  return !error;
}

bool Files::append(const std::string& path, std::string_view bytes) const {
  std::ofstream stream(path, std::ios::binary | std::ios::app);
  stream.write(bytes.data(), std::streamsize(bytes.size()));
  stream.close();
  if (!stream) logError("can't append to %s", path.c_str());
  return bool(stream);
}

bool Files::remove(const std::string& path) const {
  std::error_code error;
  return fs::remove(path, error) && !error;
}

bool Files::makeFolder(const std::string& path) const {
  std::error_code error;
  fs::create_directories(path, error);
  if (error) logError("can't make folder %s: %s", path.c_str(), error.message().c_str());
  return !error;
}

bool Files::removeFolder(const std::string& path) const {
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
  std::sort(files.begin(), files.end());
  return files;
}

bool Files::unzip(const std::string& archive, const std::string& folder, std::function<void(int, int)> progress) const {
  int code = 0;
  zip_t* zip = zip_open(archive.c_str(), ZIP_RDONLY | ZIP_CHECKCONS, &code);
  if (!zip) {
    logError("not a whole archive: %s", archive.c_str());
    return false;
  }
  int count = int(zip_get_num_entries(zip, 0));
  bool good = true;
  for (int i = 0; good && i < count; ++i) {
    fs::path name(zip_get_name(zip, i, 0));
    good = !name.is_absolute() && std::none_of(name.begin(), name.end(), [](auto& part) { return part == ".."; });
  }
  if (!good) logError("archive names a path outside its folder: %s", archive.c_str());
  for (int i = 0; good && i < count; ++i) {
    std::string target = folderPath(folder) + zip_get_name(zip, i, 0);
    zip_stat_t info;
    if (target.back() == '/') {
      good = makeFolder(target);
    } else if (zip_file_t* file = zip_stat_index(zip, i, 0, &info) == 0 ? zip_fopen_index(zip, i, 0) : nullptr) {
      std::string bytes;
      char buffer[1 << 16];
      zip_int64_t got;
      while ((got = zip_fread(file, buffer, sizeof buffer)) > 0) bytes.append(buffer, size_t(got));
      good = zip_fclose(file) == 0 && got == 0 && write(target, bytes);
    } else {
      good = false;
    }
    if (good && progress) progress(i + 1, count);
  }
  zip_discard(zip);
  if (!good) logError("archive not unpacked: %s", archive.c_str());
  return good;
}

bool isPlainFileName(std::string_view name) {
  return !name.empty() && name.size() < 200 && name[0] != '.' && std::all_of(name.begin(), name.end(), [](char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == '-' ||
           c == '.';
  });
}

}  // namespace zaro
