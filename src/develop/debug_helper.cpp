/*
 * Takes over the log sink for as long as the object lives: a line may be echoed to stderr, then
 * add files it under a tag at the front of a bounded queue. Readers get copies, filtered by
 * tagTable_. One mutex guards the three containers; it isn't recursive, so a method that holds it
 * must not call another that locks.
 */
#include "develop/debug_helper.h"

#include <cctype>
#include <cstdio>
#include <cstdlib>

#include "base/log.h"

namespace zaro {

DebugHelper* g_debugHelper = nullptr;

constexpr size_t kKeptLines = 500;

DebugHelper::DebugHelper() {
  setLogSink([this, traces = std::getenv("ZARO_LOG") != nullptr](LogLevel level, std::string_view text) {
    bool isError = level == LogLevel::Error;
    if (isError || traces) std::fprintf(stderr, "%s%.*s\n", isError ? "ERROR " : "", int(text.size()), text.data());
    add(isError, text);
  });
}

// The sink's closure holds this, so it must be gone before the object is.
DebugHelper::~DebugHelper() { setLogSink({}); }

static std::string tagOf(std::string_view text) {
  if (!text.starts_with('[')) return "default";
  // "[net] x" stops at 4 and gives "net"; "[]" and an unclosed "[net" give "default". The cast is
  // needed because isalnum is undefined for negative chars.
  size_t end = 1;
  while (end < text.size() && std::isalnum(static_cast<unsigned char>(text[end]))) ++end;
  return end > 1 && end < text.size() ? std::string(text.substr(1, end - 1)) : "default";
}

void DebugHelper::add(bool isError, std::string_view text) {
  std::lock_guard lock(mutex_);
  std::string tag = isError ? "ERROR" : tagOf(text);
  // A tag stays listed even after its last line has dropped out of the queue.
  tags_.insert(tag);
  lines_.push_front({tag, std::string(text)});
  if (lines_.size() > kKeptLines) lines_.pop_back();
}

void DebugHelper::setDefaultTag(const std::vector<std::string>& tags) {
  std::lock_guard lock(mutex_);
  tagTable_ = {"default", "ERROR"};
  tagTable_.insert(tags.begin(), tags.end());
}

void DebugHelper::showTag(const std::string& tag, bool shown) {
  std::lock_guard lock(mutex_);
  if (shown) tagTable_.insert(tag);
  else tagTable_.erase(tag);
}

bool DebugHelper::isShown(const std::string& tag) const {
  std::lock_guard lock(mutex_);
  return tagTable_.contains(tag);
}

std::set<std::string> DebugHelper::tags() const {
  std::lock_guard lock(mutex_);
  return tags_;
}

std::vector<LogLine> DebugHelper::lines() const {
  std::lock_guard lock(mutex_);
  std::vector<LogLine> shown;
  for (auto& line : lines_)
    if (tagTable_.contains(line.tag)) shown.push_back(line);
  return shown;
}

}  // namespace zaro
