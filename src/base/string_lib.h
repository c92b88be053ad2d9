// What can be done with a text beyond text.h: compared without regard to case, its bytes moved about, counted and put
// into other forms; for tools, and for texts that players make. Places are counted from 0, letters are ASCII's, and
// patterns regular expressions.
#pragma once
#include <concepts>
#include <map>
#include <optional>
#include <random>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/text.h"

namespace zaro {

std::string HexToBin(std::string_view hex);  // "" when it holds anything else; an odd last digit doesn't count
std::string BinToHex(std::string_view bytes);
std::vector<std::string> getStringChar(std::string_view text);  // its characters, of UTF-8

namespace StringLib {

// Search and comparison.
std::optional<std::pair<size_t, size_t>> findi(const std::string& text, const std::string& pattern);  // begin and end
int comparei(std::string_view a, std::string_view b);                                                 // -1, 0 or 1
inline bool equali(std::string_view a, std::string_view b) { return comparei(a, b) == 0; }
std::string findPattern(const std::string& text, const std::string& pattern, size_t start = 0);  // "" without a match
size_t levenshtein(std::string_view a, std::string_view b);

// Another case: of all matches, or of the first letter.
std::string patternToUpper(const std::string& text, const std::string& pattern);
std::string patternToLower(const std::string& text, const std::string& pattern);
std::string upperFirst(std::string text);
std::string lowerFirst(std::string text);

// Bytes that move.
std::string insertRep(std::string text, std::string_view piece, int count, size_t place);
std::string rotate(std::string text, size_t count);  // the first ones come last
std::string swap(std::string text, size_t i, size_t j);
std::string shuffle(std::string text, std::mt19937& random);
std::string sortAscending(std::string text);
std::string sortDescending(std::string text);
std::string average(std::string_view a, std::string_view b);  // byte by byte; the rest of the longer one follows
std::string highest(std::string_view text);
std::string lowest(std::string_view text);
int hash(std::string_view text, int modulus = 17);

// Other forms. subvar puts values in the place of "$(name)"; a name without one stays.
std::string subvar(const std::string& text, const std::map<std::string, std::string>& values);
std::string dectobin(uint64_t number, size_t width = 8);  // padded to a multiple of it
std::string uuencode(std::string text);                   // four bytes from " " to "_" for three
std::string uudecode(std::string text);
template <class T>
std::string valueOf(const T& value) {
  if constexpr (std::same_as<T, bool>) return value ? "true" : "false";
  else if constexpr (std::integral<T>) return toText(int64_t(value));
  else if constexpr (std::floating_point<T>) return toText(double(value));
  else if constexpr (std::convertible_to<T, std::string_view>) return std::string(std::string_view(value));
  else {
    std::vector<std::string> lines;
    for (auto& [key, entry] : value) lines.push_back("[" + valueOf(key) + "] = " + valueOf(entry));
    return join(lines, "\n");
  }
}

// What a text consists of. Totals say how often each thing occurs, percents which part of the text it makes up.
enum class Kind { Char, Letter, Space, Upper, Lower, Digit, Punc };
int countOf(std::string_view text, Kind kind);
inline int letterCount(std::string_view text) { return countOf(text, Kind::Letter); }
inline int spaceCount(std::string_view text) { return countOf(text, Kind::Space); }
inline int upperCount(std::string_view text) { return countOf(text, Kind::Upper); }
inline int lowerCount(std::string_view text) { return countOf(text, Kind::Lower); }
inline int digitCount(std::string_view text) { return countOf(text, Kind::Digit); }
inline int puncCount(std::string_view text) { return countOf(text, Kind::Punc); }
int patternCount(const std::string& text, const std::string& pattern);

std::vector<std::string> toWordArray(const std::string& text);  // runs of letters and digits
inline int wordCount(const std::string& text) { return int(toWordArray(text).size()); }
std::string wordLengths(const std::string& text);  // each word replaced by its length

using Totals = std::map<std::string, int>;
Totals totalsOf(std::string_view text, Kind kind);
inline Totals charTotals(std::string_view text) { return totalsOf(text, Kind::Char); }
inline Totals digitTotals(std::string_view text) { return totalsOf(text, Kind::Digit); }
inline Totals puncTotals(std::string_view text) { return totalsOf(text, Kind::Punc); }
Totals wordTotals(const std::string& text);

using Percents = std::map<std::string, double>;
Percents percentsOf(const Totals& totals, std::string_view text);
inline Percents charPercents(std::string_view text) { return percentsOf(charTotals(text), text); }
inline Percents digitPercents(std::string_view text) { return percentsOf(digitTotals(text), text); }
inline Percents puncPercents(std::string_view text) { return percentsOf(puncTotals(text), text); }
inline Percents wordPercents(const std::string& text) { return percentsOf(wordTotals(text), text); }
inline double charPercent(std::string_view text, const std::string& key) { return charPercents(text)[key]; }
inline double digitPercent(std::string_view text, const std::string& key) { return digitPercents(text)[key]; }
inline double puncPercent(std::string_view text, const std::string& key) { return puncPercents(text)[key]; }
inline double wordPercent(const std::string& text, const std::string& key) { return wordPercents(text)[key]; }
double percentOf(std::string_view text, Kind kind);
inline double spacePercent(std::string_view text) { return percentOf(text, Kind::Space); }
inline double upperPercent(std::string_view text) { return percentOf(text, Kind::Upper); }
inline double lowerPercent(std::string_view text) { return percentOf(text, Kind::Lower); }

}  // namespace StringLib
}  // namespace zaro
