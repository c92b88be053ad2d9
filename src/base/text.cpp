/*
 * Failures become plain values here: 0 for a number that can't be read, U+FFFD for a broken
 * character. toInt tries the exact whole-number path first and falls back on toNumber and toWhole.
 * trim, characterCount and firstCharacters step through a text with nextCodepoint, which alone
 * decides where a character ends.
 */
#include "base/text.h"

#include <fast_float/fast_float.h>

#include <charconv>
#include <cmath>
#include <cstdio>

namespace zaro {

std::string formatList(const char* format, va_list args) {
  va_list again;
  // vsnprintf uses up args, so a second pass needs its own copy, made beforehand.
  va_copy(again, args);
  char small[256];
  int length = std::vsnprintf(small, sizeof small, format, args);
  std::string result;
  // length leaves out the closing zero, so 255 characters still fit and 256 need the second pass.
  if (length >= int(sizeof small)) {
    result.resize(length);
    std::vsnprintf(result.data(), length + 1, format, again);
  } else if (length > 0) {
    result.assign(small, length);
  }
  va_end(again);
  return result;
}

std::string format(const char* format, ...) {
  va_list args;
  va_start(args, format);
  std::string result = formatList(format, args);
  va_end(args);
  return result;
}

namespace {

std::string_view numberStart(std::string_view text) {
  size_t at = 0;
  while (at < text.size() && (text[at] == ' ' || (text[at] >= '\t' && text[at] <= '\r'))) ++at;
  // from_chars takes no leading plus. Before a minus it is left standing, so that "+-5" is 0 and
  // not -5.
  if (at + 1 < text.size() && text[at] == '+' && text[at + 1] != '-') ++at;
  return text.substr(at);
}

}  // namespace

double toNumber(std::string_view text) {
  text = numberStart(text);
  double value = 0;
  // As std::from_chars does, which not every phone's library has for fractions.
  auto [end, error] = fast_float::from_chars(text.data(), text.data() + text.size(), value);
  return error == std::errc() && std::isfinite(value) ? value : 0;
}

int64_t toInt(std::string_view text) {
  std::string_view digits = numberStart(text);
  int64_t value = 0;
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  // Stopped at a fraction or exponent: "1e3" must be read again as a double to give 1000, not 1.
  // Numbers too large for int64_t go that way too and end as 0 in toWhole.
  bool fraction = end != digits.data() + digits.size() && (*end == '.' || *end == 'e' || *end == 'E');
  if (error == std::errc() && !fraction) return value;
  return toWhole(toNumber(text));
}

// The bound lies just below 2^63, from which on the cast is undefined. NaN fails the comparison
// and gives 0 as well.
int64_t toWhole(double value) { return std::abs(value) < 9.2e18 ? int64_t(value) : 0; }

std::string toText(int64_t value) { return std::to_string(value); }

std::string toText(double value) {
  char buffer[40];
  auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, value);
  return {buffer, end};
}

std::vector<std::string> split(std::string_view text, std::string_view separator) {
  std::vector<std::string> pieces;
  size_t from = 0;
  while (!separator.empty()) {
    size_t at = text.find(separator, from);
    if (at == std::string_view::npos) break;
    pieces.emplace_back(text.substr(from, at - from));
    from = at + separator.size();
  }
  pieces.emplace_back(text.substr(from));
  return pieces;
}

std::string join(const std::vector<std::string>& pieces, std::string_view separator) {
  std::string result;
  for (size_t i = 0; i < pieces.size(); ++i) {
    if (i) result += separator;
    result += pieces[i];
  }
  return result;
}

std::string replaceAll(std::string text, std::string_view what, std::string_view with) {
  if (what.empty()) return text;
  // Goes on behind what was put in, so replacing "a" by "aa" ends.
  for (size_t at = 0; (at = text.find(what, at)) != std::string::npos; at += with.size())
    text.replace(at, what.size(), with);
  return text;
}

// Blanks of all alphabets, and characters without a width.
static bool isBlank(char32_t c) {
  return c == ' ' || (c >= '\t' && c <= '\r') || c == 0xA0 || (c >= 0x2000 && c <= 0x200F) || c == 0x2060 ||
         c == 0x3000 || c == 0xFEFF;
}

std::string trim(std::string_view text) {
  // from and to start crossed, so a text of blanks only gives "". For " a b " they end at 1 and 4.
  size_t from = text.size(), to = 0;
  for (size_t at = 0, start = 0; at < text.size(); start = at) {
    if (isBlank(nextCodepoint(text, at))) continue;
    from = std::min(from, start);
    to = at;
  }
  return std::string(from < to ? text.substr(from, to - from) : "");
}

char32_t nextCodepoint(std::string_view text, size_t& at) {
  constexpr char32_t broken = 0xFFFD;
  auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
  unsigned first = byte(at++);
  if (first < 0x80) return first;
  // How many bytes follow the first; 0 for stray continuation bytes and for 0xC0 and 0xC1, which
  // could only begin overlong forms. Where `broken` is returned, at has moved by just one byte, so
  // reading resumes right behind it.
  int more = first >= 0xF0 && first < 0xF5 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
  if (more == 0 || first >= 0xF5 || at + more > text.size()) return broken;
  // Keeps the 5, 4 or 3 value bits of the first byte. E2 82 AC gives 2, then 0x82, then 0x20AC.
  char32_t value = first & (0x3F >> more);
  for (int i = 0; i < more; ++i) {
    if ((byte(at + i) & 0xC0) != 0x80) return broken;
    value = value << 6 | (byte(at + i) & 0x3F);
  }
  constexpr char32_t least[] = {0, 0x80, 0x800, 0x10000};
  if (value < least[more] || value > 0x10FFFF || (value >= 0xD800 && value < 0xE000)) return broken;
  at += more;
  return value;
}

void appendCodepoint(std::string& text, char32_t c) {
  if (c < 0x80) {
    text += char(c);
  } else if (c < 0x800) {
    // 0xE9 gives 0xC0 | 3 and 0x80 | 0x29, the bytes C3 A9.
    text += {char(0xC0 | c >> 6), char(0x80 | (c & 0x3F))};
  } else if (c < 0x10000) {
    text += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
  } else {
    text +=
        {char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 0x3F)), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
  }
}

size_t characterCount(std::string_view text) {
  size_t count = 0;
  for (size_t at = 0; at < text.size(); ++count) nextCodepoint(text, at);
  return count;
}

std::string firstCharacters(std::string_view text, size_t count) {
  size_t at = 0;
  while (count-- && at < text.size()) nextCodepoint(text, at);
  return std::string(text.substr(0, at));
}

}  // namespace zaro
