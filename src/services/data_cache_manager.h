// Caches by name, for features that keep more than their screens need. What is removed is emptied as well.
#pragma once
#include <functional>
#include <map>
#include <string>

namespace zaro {

class DataCacheManager {
 public:
  void add(const std::string& name, std::function<void()> clear) { caches_[name] = std::move(clear); }
  void remove(const std::string& name) {
    if (auto cache = caches_.extract(name)) cache.mapped()();
  }
  void removeAll() {
    while (!caches_.empty()) remove(std::string(caches_.begin()->first));
  }

 private:
  std::map<std::string, std::function<void()>> caches_;
};

}  // namespace zaro
