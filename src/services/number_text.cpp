/*
 * Turns numbers into text for the player by working on their decimal digits, and cuts long texts
 * into lines without splitting a character.
 */
#include "services/number_text.h"

#include <cmath>

#include "base/text.h"
#include "services/language_manager.h"

namespace zaro {

std::string splitToString(std::string_view digits, size_t size, std::string_view separator) {
  std::string result;
  for (size_t i = 0; i < digits.size(); ++i) {
    // What is still to come decides: "1234567" in threes gets commas at i = 1 and i = 4, where 6
    // and 3 digits remain. Size 0 means no groups.
    if (i && size && (digits.size() - i) % size == 0) result += separator;
    result += digits[i];
  }
  return result;
}

std::string getShowNum(int64_t number) {
  std::string digits = std::to_string(number);
  // The sign stays out of the grouping, else -123456 would read "-,123,456".
  return number < 0 ? "-" + splitToString(std::string_view(digits).substr(1)) : splitToString(digits);
}

std::string rateToPercent(double rate, int decimals) {
  return rate == 0 ? "0.0%" : format("%.*f%%", decimals, rate * 100);
}

std::string formatDiscount(double rate) {
  // The small addend makes up for binary rounding: 0.29 * 100 comes out just below 29 and would
  // floor to 28.
  int hundredths = int(std::floor(rate * 100 + 1e-6));
  return hundredths % 10 ? format("%d.%d", hundredths / 10, hundredths % 10) : std::to_string(hundredths / 10);
}

std::string getWordNum(int64_t number) {
  static constexpr const char* places[] = {"", "c00181", "c00182", "c00183", "c00184"};
  std::string digits = std::to_string(number), words;
  size_t lastNonZero = digits.find_last_not_of('0');
  if (number <= 0) return {};
  for (size_t i = 0; i <= lastNonZero; ++i) {
    size_t place = digits.size() - 1 - i;  // 0: units
    if (digits[i] == '0') {
      // A positive number doesn't begin with 0, so i - 1 stays in range. Of the two zeros in 1005
      // only the first adds a word.
      if (digits[i - 1] != '0') words += getTxt("c00180");
      continue;
    }
    words += getTxt(format("c%05d", 185 + digits[i] - '0'));
    if (place) words += getTxt(place < std::size(places) ? places[place] : "c00185");
  }
  return words;
}

std::vector<std::string> subForNum(std::string_view text, size_t bytes) {
  std::vector<std::string> lines;
  size_t from = 0;
  for (size_t at = 0; at < text.size();) {
    nextCodepoint(text, at);
    // A character that crosses the limit stays whole: with bytes = 4, two of three bytes each make
    // a line of 6. The last line may be shorter.
    if (at - from < bytes && at < text.size()) continue;
    lines.emplace_back(text.substr(from, at - from));
    from = at;
  }
  return lines;
}

}  // namespace zaro
