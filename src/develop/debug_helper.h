// Keeps the last lines of the log for the developer's panel, by tags: a line "[net] ..." has the tag "net", errors have
// "ERROR", all others "default".
#pragma once
#include <deque>
#include <mutex>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace zaro {

struct LogLine {
  std::string tag, text;
};

class DebugHelper {
 public:
  DebugHelper();
  ~DebugHelper();

  // Which tags are shown beside "default" and "ERROR"; a hidden one of these two is shown again.
  void setDefaultTag(const std::vector<std::string>& tags);
  void showTag(const std::string& tag, bool shown);
  bool isShown(const std::string& tag) const;
  std::set<std::string> tags() const;  // all that have come
  std::vector<LogLine> lines() const;  // of the shown tags, the newest first

 private:
  void add(bool isError, std::string_view text);

  mutable std::mutex mutex_;  // lines come from any thread
  std::deque<LogLine> lines_;
  std::set<std::string> tags_{"default", "ERROR"}, tagTable_{"default", "ERROR"};
};

extern DebugHelper* g_debugHelper;

}  // namespace zaro
