// Text as the game handles it: UTF-8, numbers that come as text, printf-style formatting.
#pragma once
#include <concepts>
#include <cstdarg>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace zaro {

[[gnu::format(printf, 1, 2)]] std::string format(const char* format, ...);
std::string formatList(const char* format, va_list args);

// The one rule for numbers in texts: leading blanks are skipped, the longest number counts, anything else is 0.
// Whole numbers are cut towards zero. The locale plays no part.
int64_t toInt(std::string_view text);
double toNumber(std::string_view text);
int64_t toWhole(double value);  // cut towards zero; 0 for what fits into none
std::string toText(int64_t value);
std::string toText(double value);  // shortest form that reads back the same
template <std::integral T>
std::string toText(T value) {
  return toText(int64_t(value));
}

// Cuts at every separator; neighbouring separators give empty pieces, an empty text gives one empty piece.
std::vector<std::string> split(std::string_view text, std::string_view separator);
std::string join(const std::vector<std::string>& pieces, std::string_view separator);
std::string replaceAll(std::string text, std::string_view what, std::string_view with);
std::string trim(std::string_view text);

// UTF-8. A broken byte counts as one character and decodes to U+FFFD.
char32_t nextCodepoint(std::string_view text, size_t& at);
void appendCodepoint(std::string& text, char32_t codepoint);
size_t characterCount(std::string_view text);
std::string firstCharacters(std::string_view text, size_t count);

}  // namespace zaro
