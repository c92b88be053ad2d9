// Watches objects for leaks: who registers one sees later whether it still lives, and for how long.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "base/ref.h"
#include "engine/scheduler.h"

namespace zaro {

class GameMonitor {
 public:
  // The key is the label with the object's address; while the first object under a key lives, it stays.
  void addTblToUnderMemLeakMonitor(const std::string& label, const RefCounted& object);
  void removeTblToUnderMemLeakMonitor(const std::string& key);

  struct Living {
    std::string key;
    float seconds;  // since it was registered
    const RefCounted* object;
  };
  std::vector<Living> living();  // the oldest first

  void start();  // from now on the log tells every two seconds who lives
  void stop() { report_.cancel(); }
  bool isStarted() const { return report_.isActive(); }

 private:
  struct Entry {
    Weak<RefCounted> object;
    int64_t since;  // milliseconds
  };
  std::map<std::string, Entry> entries_;
  Timer report_;
};

extern GameMonitor* g_GameMonitor;

}  // namespace zaro
