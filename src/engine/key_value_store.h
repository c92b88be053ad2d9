// Small values that the client keeps between its runs. Changes reach the disk with flush(); what finds no room there
// waits for the next one.
#pragma once
#include <map>
#include <string>

struct sqlite3;

namespace zaro {

class KeyValueStore {
 public:
  explicit KeyValueStore(const std::string& file);
  ~KeyValueStore();

  std::string getString(const std::string& key, const std::string& otherwise = "") const;
  void setString(const std::string& key, const std::string& value);
  bool getBool(const std::string& key, bool otherwise = false) const;
  void setBool(const std::string& key, bool value) { setString(key, value ? "true" : "false"); }
  void remove(const std::string& key);
  bool flush();

 private:
  sqlite3* db_ = nullptr;
  std::map<std::string, std::string> values_;
  std::map<std::string, bool> changed_;  // key -> still there
};

}  // namespace zaro
