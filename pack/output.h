// What the pack writes: files of the resource folder, made in parallel, and only when their recipe changed. Finished
// files are shared by all checkouts of this machine through the user's cache, and can't be written to.
#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace zaro::pack {

class Output {
 public:
  explicit Output(std::string folder) : folder_(std::move(folder)) {}

  // `recipe` is everything that decides the bytes: two files with the same recipe are the same. Sounds that are the
  // same are written once, and the others named in copies.txt (engine/files.h).
  void add(const std::string& path, std::string_view recipe, std::function<std::string()> make);
  // A file as it is.
  void copy(const std::string& path, const std::string& source);
  bool has(const std::string& path) const { return jobs_.contains(path); }

  // Makes what is new or changed, on all cores, and removes what this pack no longer has. After a failure the folder is
  // as it was. `tell` hears which file is begun, of how many. Waits for another process that does the same.
  void finish(const std::function<void(size_t number, size_t count)>& tell = nullptr);

 private:
  void listCopies();

  struct Job {
    std::string key;
    std::function<std::string()> make;
  };
  std::string folder_;
  std::map<std::string, Job> jobs_;
};

std::string readFile(const std::string& path);  // throws when there is none
// Writes into `path` + `ending` and then renames that, so that the file is always whole. Processes that may write it at
// the same time need endings of their own.
void writeFile(const std::string& path, std::string_view bytes, const std::string& ending = ".new");

}  // namespace zaro::pack
