// The log: trace() for what happens, logError() for what must not. Tests and scripted play fail on errors.
// Trace lines are printed with the setting ZARO_LOG.
#pragma once
#include <functional>
#include <string>
#include <string_view>

namespace zaro {

enum class LogLevel { Trace, Error };

[[gnu::format(printf, 1, 2)]] void trace(const char* format, ...);
[[gnu::format(printf, 1, 2)]] void logError(const char* format, ...);

// Errors logged since the process started (or since the last reset).
int loggedErrors();
void resetLoggedErrors();

// Every line also goes into this file, which begins empty; "" ends that.
void logToFile(const std::string& file);
bool logsToFile();

// Replaces where lines go (the standard error output by default); an empty sink restores it.
void setLogSink(std::function<void(LogLevel, std::string_view)> sink);

}  // namespace zaro
