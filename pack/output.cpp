#include "pack/output.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <random>
#include <sstream>
#include <stdexcept>
#include <system_error>
#include <thread>

#include "base/digest.h"
#include "base/text.h"
#include "pack/art_sources.h"

namespace zaro::pack {
namespace fs = std::filesystem;

std::string readFile(const std::string& path) {
  std::ifstream stream(path, std::ios::binary);
  if (!stream) throw std::runtime_error("can't read " + path);
  std::ostringstream all;
  all << stream.rdbuf();
  return all.str();
}

void writeFile(const std::string& path, std::string_view bytes, const std::string& ending) {
  std::string fresh = path + ending;
  std::error_code ignored;
  fs::remove(fresh, ignored);  // what a process that was broken off has left can't be written to
  std::ofstream stream(fresh, std::ios::binary);
  stream.write(bytes.data(), std::streamsize(bytes.size()));
  stream.close();
  std::error_code failed(stream ? 0 : errno, std::generic_category());
  // Whoever tries a change in the resource folder must replace the file: all checkouts share it.
  if (!failed)
    fs::permissions(fresh, fs::perms::owner_write | fs::perms::group_write, fs::perm_options::remove, failed);
  if (!failed) fs::rename(fresh, path, failed);
  if (!failed) return;
  fs::remove(fresh, ignored);
  throw std::system_error(failed, "can't write into " + fs::path(path).parent_path().string());
}

namespace {

// Keeps other packs from a folder, or shares it with them, until the lock or its process ends.
class FolderLock {
 public:
  explicit FolderLock(const std::string& folder)
      : folder_(::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {}
  ~FolderLock() { ::close(folder_); }
  FolderLock(const FolderLock&) = delete;

  void take(int how) { ::flock(folder_, how); }
  bool takeIfFree(int how) { return ::flock(folder_, how | LOCK_NB) == 0 || errno != EWOULDBLOCK; }

 private:
  int folder_;
};

}  // namespace

// Part of every recipe: another number makes everything anew, when files are written in another form.
static constexpr char kForm[] = "3 ";

void Output::add(const std::string& path, std::string_view recipe, std::function<std::string()> make) {
  Job job{md5(kForm + std::string(recipe)), std::move(make)};
  if (auto [it, fresh] = jobs_.emplace(path, job); !fresh && it->second.key != job.key)
    throw std::runtime_error("made twice: " + path);
}

void Output::copy(const std::string& path, const std::string& source) {
  std::string bytes = readFile(source);
  add(path, bytes, [bytes] { return bytes; });
}

void Output::listCopies() {
  std::map<std::string, std::string> first;  // path, by content
  std::string copies;
  std::erase_if(jobs_, [&](auto& entry) {
    auto& [path, job] = entry;
    if (!path.starts_with("assets/audio/")) return false;
    auto [original, fresh] = first.try_emplace(job.key, path);
    if (!fresh) copies += path + " = " + original->second + "\n";
    return !fresh;
  });
  add("copies.txt", copies, [copies] { return copies; });
}

void Output::finish(const std::function<void(size_t number, size_t count)>& tell) {
  listCopies();
  fs::create_directories(folder_);
  FolderLock own(folder_);
  if (!own.takeIfFree(LOCK_EX)) {
    std::fprintf(stderr, "waiting: something else packs here\n");
    own.take(LOCK_EX);
  }
  // What lies in the folder since the last time: path and key, a line each.
  std::string list = folder_ + "/.packed";
  std::map<std::string, std::string> old;
  if (fs::exists(list)) {
    for (auto& line : split(readFile(list), "\n"))
      if (auto cut = line.find('\t'); cut != std::string::npos) old[line.substr(0, cut)] = line.substr(cut + 1);
  }
  std::string now, begun;  // what the list says afterwards, and meanwhile, when what changes has no key
  using Entry = decltype(jobs_)::value_type;
  std::vector<const Entry*> changed;
  for (auto& job : jobs_) {
    auto before = old.find(job.first);
    bool good = before != old.end() && before->second == job.second.key && fs::exists(folder_ + "/" + job.first);
    if (!good) changed.push_back(&job);
    now += job.first + '\t' + job.second.key + '\n';
    begun += job.first + '\t' + (good ? job.second.key : "") + '\n';
  }
  std::erase_if(old, [&](auto& entry) { return jobs_.contains(entry.first); });
  if (changed.empty() && old.empty()) return;

  fs::path cache = cacheFolder() / "packed";
  fs::create_directories(cache);
  FolderLock shared(cache);
  shared.take(LOCK_SH);
  size_t next = 0;
  std::mutex mutex;
  std::map<std::string, std::string> failures;  // the first file by what went wrong
  auto take = [&]() -> const Entry* {
    std::lock_guard lock(mutex);
    if (next == changed.size()) return nullptr;
    if (tell) tell(next + 1, changed.size());
    return changed[next++];
  };
  auto work = [&] {
    while (auto* entry = take()) {
      auto& [path, job] = *entry;
      bool isMade = false;
      try {
        std::string kept = cache / job.key;
        if (fs::exists(kept)) continue;
        std::string bytes = job.make();
        isMade = true;
        writeFile(kept, bytes, format(".%u", std::random_device()()));  // another checkout may be making it too
      } catch (const std::exception& error) {
        std::lock_guard lock(mutex);
        failures.emplace(error.what(), path);
        if (isMade) next = changed.size();  // no other could be written either
      }
    }
  };
  {
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) threads.emplace_back(work);
  }
  std::string told;
  for (auto& [failure, path] : failures) told += (told.empty() ? "" : "\n") + path + ": " + failure;
  if (!told.empty()) throw std::runtime_error(told);

  for (auto& [path, key] : old) begun += path + "\t\n";
  writeFile(list, begun);
  for (auto& [path, key] : old) fs::remove(folder_ + "/" + path);
  for (auto* entry : changed) {
    auto& [path, job] = *entry;
    fs::path kept = cache / job.key, file = folder_ + "/" + path;
    fs::create_directories(file.parent_path());
    fs::remove(file);
    std::error_code failed;
    fs::create_hard_link(kept, file, failed);
    if (failed) fs::copy_file(kept, file);
  }
  writeFile(list, now);

  // What no checkout has used for a week goes: a file that others still link to stays.
  if (!shared.takeIfFree(LOCK_EX)) return;  // who packs beside this one may be about to link to it
  std::error_code ignored;
  for (auto& entry : fs::directory_iterator(cache, ignored)) {
    if (entry.hard_link_count(ignored) == 1 &&
        fs::file_time_type::clock::now() - entry.last_write_time(ignored) > std::chrono::days(7))
      fs::remove(entry, ignored);
  }
}

}  // namespace zaro::pack
