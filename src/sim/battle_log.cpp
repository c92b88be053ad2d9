/*
 * Turns printf-like formats into text and gathers the lines in a buffer that goes to a file, to
 * memory or to both in chunks. open() starts a record, line() adds to it and close() hands over
 * the rest.
 */
#include "sim/battle_log.h"

#include <charconv>
#include <cmath>

#include "base/log.h"
#include "base/text.h"

namespace zaro {

std::string BattleLog::format(std::string_view format, std::initializer_list<Value> values) {
  std::string text;
  auto value = values.begin();
  for (size_t at = 0; at < format.size(); ++at) {
    if (format[at] != '%') {
      text += format[at];
      continue;
    }
    bool sign = false;
    int decimals = 6;
    while (++at < format.size() &&
           (format[at] == '+' || format[at] == '.' || (format[at] >= '0' && format[at] <= '9'))) {
      if (format[at] == '+') sign = true;
      // Only the last digit counts, so decimals stays within 0 to 9: %.6f gives 6, %.12f gives 2.
      if (format[at] >= '0' && format[at] <= '9') decimals = format[at] - '0';
    }
    // Too few values cut the text off here; surplus ones are ignored.
    if (at >= format.size() || value == values.end()) break;
    if (value->isText) {
      text += value->text;
    } else if (format[at] == 's') {
      text += toText(value->number);
    } else {
      if (sign && !std::signbit(value->number)) text += '+';
      // Room for the longest double: a sign, 309 digits, a point and 9 decimals make 320.
      char digits[400];
      auto end = std::to_chars(digits, digits + sizeof digits, value->number, std::chars_format::fixed,
                               format[at] == 'd' ? 0 : decimals);
      text.append(digits, end.ptr);
    }
    ++value;
  }
  return text;
}

std::string BattleLog::joined(const std::vector<uint32_t>& numbers, const char* separator) {
  std::vector<std::string> texts;
  for (uint32_t number : numbers) texts.push_back(toText(number));
  return join(texts, separator);
}

void BattleLog::open(const std::string& folder, const std::string& name) {
  battleLogStr_.clear();
  battleMemery.clear();
  if (battleFile_.is_open()) battleFile_.close();
  // Switching battleLogFile on later opens no file before the next open().
  if (battleLogFile) battleFile_.open(folder + "/fightResult_" + name + ".txt", std::ios::binary | std::ios::trunc);
}

void BattleLog::line(std::string_view format, std::initializer_list<Value> values) {
  if (!battleLogShow && !battleLogFile && !battleLogMemery) return;
  std::string text = BattleLog::format(format, values);
  if (battleLogShow) trace("%s", text.c_str());
  if (!battleLogFile && !battleLogMemery) return;
  battleLogStr_ += text;
  battleLogStr_ += '\n';
  // Up to 1000 characters wait here until more lines or close() push them out, so battleMemery
  // holds chunks, not single lines.
  if (battleLogStr_.size() <= 1000) return;
  if (battleLogMemery) battleMemery.push_back(battleLogStr_);
  if (battleFile_.is_open()) battleFile_ << battleLogStr_;
  battleLogStr_.clear();
}

void BattleLog::close() {
  if (battleLogMemery) battleMemery.push_back(battleLogStr_);
  if (battleFile_.is_open()) {
    battleFile_ << battleLogStr_;
    battleFile_.close();
  }
  battleLogStr_.clear();
}

}  // namespace zaro
