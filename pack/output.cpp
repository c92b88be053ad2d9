#include "pack/output.h"

#include <unistd.h>

#include <atomic>
#include <chrono>
#include <exception>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <sstream>
#include <stdexcept>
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

void writeFile(const std::string& path, std::string_view bytes) {
  static std::atomic<int> number{0};
  std::string fresh = format("%s.%d-%d", path.c_str(), int(::getpid()), ++number);
  std::ofstream stream(fresh, std::ios::binary);
  stream.write(bytes.data(), std::streamsize(bytes.size()));
  stream.close();
  if (!stream) throw std::runtime_error("can't write " + path);
  fs::rename(fresh, path);
}

// Part of every recipe: another number makes everything anew, when files are written in another form.
static constexpr char kForm[] = "2 ";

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

void Output::finish() {
  listCopies();
  // What lies in the folder since the last time: path and key, a line each.
  std::string list = folder_ + "/.packed";
  std::map<std::string, std::string> old;
  if (fs::exists(list)) {
    for (auto& line : split(readFile(list), "\n"))
      if (auto cut = line.find('\t'); cut != std::string::npos) old[line.substr(0, cut)] = line.substr(cut + 1);
  }
  std::string now, begun;  // what the list says afterwards, and meanwhile, when what changes has no key
  std::vector<const std::pair<const std::string, Job>*> changed;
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
  std::atomic<size_t> next{0};
  std::mutex mutex;
  std::map<std::string, std::string> failures;  // the first file by what went wrong
  auto work = [&] {
    for (size_t i; (i = next++) < changed.size();) {
      auto& [path, job] = *changed[i];
      try {
        fs::path kept = cache / job.key;
        if (fs::exists(kept)) continue;
        writeFile(kept, job.make());
        // Whoever tries a change in the folder must replace the file: all checkouts share this one.
        fs::permissions(kept, fs::perms::owner_write | fs::perms::group_write, fs::perm_options::remove);
      } catch (const std::exception& error) {
        std::lock_guard lock(mutex);
        failures.emplace(error.what(), path);
      }
    }
  };
  {
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) threads.emplace_back(work);
  }
  std::string told;
  for (auto& [failure, path] : failures) told += path + ": " + failure + "\n";
  if (!told.empty()) throw std::runtime_error(told);

  for (auto& [path, key] : old) begun += path + "\t\n";
  fs::create_directories(folder_);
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
  std::error_code ignored;
  for (auto& entry : fs::directory_iterator(cache, ignored))
    if (entry.hard_link_count(ignored) == 1 &&
        fs::file_time_type::clock::now() - entry.last_write_time(ignored) > std::chrono::days(7))
      fs::remove(entry, ignored);
}

}  // namespace zaro::pack
