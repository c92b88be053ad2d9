/*
 * Passes log lines to a file, a sink or the error stream, and counts the errors. trace() and
 * logError() both end in write(), where one mutex keeps lines from mixing.
 */
#include "base/log.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <mutex>
#include <string>

#include "base/text.h"

namespace zaro {
namespace {

std::atomic<int> errors{0};
const bool traceEnabled = std::getenv("ZARO_LOG") != nullptr;
std::mutex sinkMutex;
std::function<void(LogLevel, std::string_view)> sink;
std::ofstream file;
std::atomic<bool> hasFile{false}, hasSink{false};  // what trace() may ask without the lock

void write(LogLevel level, std::string_view line) {
  // The sink runs while the lock is held, so it must not log or replace the sink itself.
  std::lock_guard lock(sinkMutex);
  if (hasFile) file << line << std::endl;
  // A sink takes the place of the error stream, while the file gets its line in either case.
  if (sink) {
    sink(level, line);
  } else if (level == LogLevel::Error || traceEnabled) {
    std::fprintf(stderr, "%s%.*s\n", level == LogLevel::Error ? "ERROR " : "", int(line.size()), line.data());
  }
}

}  // namespace

void trace(const char* format, ...) {
  // Leaves before any formatting when nobody listens.
  if (!traceEnabled && !hasSink && !hasFile) return;
  va_list args;
  va_start(args, format);
  write(LogLevel::Trace, formatList(format, args));
  va_end(args);
}

void logError(const char* format, ...) {
  ++errors;
  va_list args;
  va_start(args, format);
  write(LogLevel::Error, formatList(format, args));
  va_end(args);
}

void logToFile(const std::string& path) {
  std::lock_guard lock(sinkMutex);
  file.close();
  if (!path.empty()) file.open(path, std::ios::trunc);
  // An empty path, or one that can't be opened, leaves the file log off.
  hasFile = file.is_open();
}
bool logsToFile() { return hasFile; }

int loggedErrors() { return errors; }
void resetLoggedErrors() { errors = 0; }

void setLogSink(std::function<void(LogLevel, std::string_view)> newSink) {
  std::lock_guard lock(sinkMutex);
  sink = std::move(newSink);
  hasSink = bool(sink);
}

}  // namespace zaro
