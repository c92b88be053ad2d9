#include "base/log.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <string>

#include "base/text.h"

namespace zaro {
namespace {

std::atomic<int> errors{0};
const bool traceEnabled = std::getenv("ZARO_LOG") != nullptr;
std::mutex sinkMutex;
std::function<void(LogLevel, std::string_view)> sink;

void write(LogLevel level, std::string_view line) {
  std::lock_guard lock(sinkMutex);
  if (sink) {
    sink(level, line);
  } else if (level == LogLevel::Error || traceEnabled) {
    std::fprintf(stderr, "%s%.*s\n", level == LogLevel::Error ? "ERROR " : "", int(line.size()), line.data());
  }
}

}  // namespace

void trace(const char* format, ...) {
  if (!traceEnabled && !sink) return;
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

int loggedErrors() { return errors; }
void resetLoggedErrors() { errors = 0; }

void setLogSink(std::function<void(LogLevel, std::string_view)> newSink) {
  std::lock_guard lock(sinkMutex);
  sink = std::move(newSink);
}

}  // namespace zaro
