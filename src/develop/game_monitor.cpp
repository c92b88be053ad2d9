/*
 * Shows which objects outlive their use: they are entered with a label and the time, and held by
 * weak references, so watching doesn't keep them alive. living drops the dead entries and gives
 * the rest, oldest first; start writes that list to the log at intervals.
 */
#include "develop/game_monitor.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "engine/clock.h"
#include "engine/engine.h"

namespace zaro {

GameMonitor* g_GameMonitor = nullptr;

constexpr float kInterval = 2;  // seconds

void GameMonitor::addTblToUnderMemLeakMonitor(const std::string& label, const RefCounted& object) {
  std::string key = format("%s@%p", label.c_str(), static_cast<const void*>(&object));
  auto found = entries_.find(key);
  // A living object keeps its first time when entered again. If it has died and a new one got the
  // same address and label, the entry starts afresh.
  if (found != entries_.end() && found->second.object) return;
  entries_[key] = {Weak<RefCounted>(&object), engine().clock().millis()};
}

void GameMonitor::removeTblToUnderMemLeakMonitor(const std::string& key) { entries_.erase(key); }

std::vector<GameMonitor::Living> GameMonitor::living() {
  std::erase_if(entries_, [](auto& entry) { return !entry.second.object; });
  std::vector<Living> list;
  int64_t now = engine().clock().millis();
  // Milliseconds to seconds: 3500 becomes 3.5. The object goes out as a plain pointer, for use at
  // once and not for keeping.
  for (auto& [key, entry] : entries_) list.push_back({key, float(now - entry.since) / 1000, entry.object.get()});
  std::stable_sort(list.begin(), list.end(), [](auto& a, auto& b) { return a.seconds > b.seconds; });
  return list;
}

void GameMonitor::start() {
  report_ = engine().scheduler().every(kInterval, [this] {
    for (auto& one : living()) trace("[memory] %s lives for %.0f s", one.key.c_str(), double(one.seconds));
  });
}

}  // namespace zaro
