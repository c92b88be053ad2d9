/*
 * Case, kinds and moves are worked out byte by byte, with ASCII ranges written out; only the
 * cutting into characters knows UTF-8. What replaces, counts or collects by a pattern goes through
 * changed(), which hands each match to a callback, and uuencode and uudecode share regroup().
 * Percents are worked out from totals or counts. A malformed pattern throws std::regex_error.
 */
#include "base/string_lib.h"

#include <algorithm>
#include <numeric>
#include <regex>

namespace zaro {

std::string HexToBin(std::string_view hex) {
  auto digit = [](char c) {
    return c >= '0' && c <= '9'   ? c - '0'
           : c >= 'a' && c <= 'f' ? c - 'a' + 10
           : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                  : -1;
  };
  std::string bytes;
  // "4a4B" gives the bytes 0x4A and 0x4B. One bad digit in a pair empties the whole result, not
  // just that byte.
  for (size_t i = 0; i + 1 < hex.size(); i += 2) {
    int high = digit(hex[i]), low = digit(hex[i + 1]);
    if (high < 0 || low < 0) return {};
    bytes += char(high << 4 | low);
  }
  return bytes;
}

std::string BinToHex(std::string_view bytes) {
  constexpr char digits[] = "0123456789ABCDEF";
  std::string hex;
  // Unsigned, or bytes from 0x80 on could be negative and index outside the table.
  for (unsigned char c : bytes) hex += {digits[c >> 4], digits[c & 15]};
  return hex;
}

std::vector<std::string> getStringChar(std::string_view text) {
  std::vector<std::string> characters;
  for (size_t at = 0; at < text.size();) {
    size_t from = at;
    nextCodepoint(text, at);
    characters.emplace_back(text.substr(from, at - from));
  }
  return characters;
}

namespace StringLib {
namespace {

char upper(char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; }
char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }

bool is(Kind kind, char c) {
  bool digit = c >= '0' && c <= '9', small = c >= 'a' && c <= 'z', capital = c >= 'A' && c <= 'Z';
  switch (kind) {
    case Kind::Char: return true;
    case Kind::Letter: return small || capital;
    case Kind::Space: return c == ' ' || (c >= '\t' && c <= '\r');
    case Kind::Upper: return capital;
    case Kind::Lower: return small;
    case Kind::Digit: return digit;
    case Kind::Punc: return c > ' ' && c <= '~' && !digit && !small && !capital;
  }
  return false;
}

// The text with every match as `change` gives it back.
template <class Change>
std::string changed(const std::string& text, const std::string& pattern, const Change& change) {
  // An empty pattern would match at each place; here it changes nothing, and patternCount gives 0.
  if (pattern.empty()) return text;
  std::string result;
  size_t from = 0;
  const std::regex wanted(pattern);
  for (std::sregex_iterator it(text.begin(), text.end(), wanted), end; it != end; ++it) {
    // Positions count from the start of the whole text, so replacements of another length don't
    // shift them.
    result += text.substr(from, size_t(it->position()) - from) + change(*it);
    from = size_t(it->position() + it->length());
  }
  return result + text.substr(from);
}

std::string each(std::string text, char (*change)(char)) {
  std::transform(text.begin(), text.end(), text.begin(), change);
  return text;
}

constexpr char kWord[] = "[A-Za-z0-9]+";
constexpr char kFiller = 1;  // fills a block that isn't full

// Blocks of bits, cut into pieces of another size; those of six are letters from the blank on.
std::string regroup(std::string text, size_t from, size_t to) {
  while (text.size() * from % 24) text += kFiller;
  constexpr int kFirst = ' ';
  std::string result;
  uint32_t bits = 0;
  size_t count = 0;
  for (unsigned char c : text) {
    // New bits enter at the low end, and pieces are taken from the top of the `count` bits still
    // unread; what is shifted out of the 32 has been used. "Cat", in hex 43 61 74, is 16, 54, 5
    // and 52 in sixes, written "0V%T".
    bits = bits << from | (uint32_t(c - (from == 6 ? kFirst : 0)) & ((1u << from) - 1));
    for (count += from; count >= to; count -= to)
      result += char((bits >> (count - to) & ((1u << to) - 1)) + unsigned(to == 6 ? kFirst : 0));
  }
  return result;
}

}  // namespace

// --- search and comparison

std::optional<std::pair<size_t, size_t>> findi(const std::string& text, const std::string& pattern) {
  std::smatch match;
  if (!std::regex_search(text, match, std::regex(pattern, std::regex::icase))) return {};
  return std::pair(size_t(match.position()), size_t(match.position() + match.length()));
}

int comparei(std::string_view a, std::string_view b) {
  int order = each(std::string(a), lower).compare(each(std::string(b), lower));
  return (order > 0) - (order < 0);
}

std::string findPattern(const std::string& text, const std::string& pattern, size_t start) {
  std::smatch match;
  // The search sees only the part from `start`, so ^ matches there. A start past the end finds
  // nothing.
  bool found = !pattern.empty() && start <= text.size() &&
               std::regex_search(text.begin() + long(start), text.end(), match, std::regex(pattern));
  return found ? match.str() : "";
}

size_t levenshtein(std::string_view a, std::string_view b) {
  // One row of the table is enough: row[j] is the distance from the bytes of a read so far to the
  // first j of b. At first that is j, all inserted.
  std::vector<size_t> row(b.size() + 1);
  std::iota(row.begin(), row.end(), 0);
  for (size_t i = 0; i < a.size(); ++i) {
    size_t corner = std::exchange(row[0], i + 1);
    for (size_t j = 0; j < b.size(); ++j) {
      // corner is the old entry to the upper left; after the next line it is the one above. The
      // choices are to keep or change a byte, drop one of a, or insert one of b. For "ab" and "b"
      // the row goes 0 1, 1 1, 2 1: distance 1.
      size_t change = corner + (a[i] != b[j]);
      corner = row[j + 1];
      row[j + 1] = std::min({change, corner + 1, row[j] + 1});
    }
  }
  return row.back();
}

// --- another case

std::string patternToUpper(const std::string& text, const std::string& pattern) {
  return changed(text, pattern, [](auto& match) { return each(match.str(), upper); });
}

std::string patternToLower(const std::string& text, const std::string& pattern) {
  return changed(text, pattern, [](auto& match) { return each(match.str(), lower); });
}

std::string upperFirst(std::string text) {
  if (!text.empty()) text[0] = upper(text[0]);
  return text;
}

std::string lowerFirst(std::string text) {
  if (!text.empty()) text[0] = lower(text[0]);
  return text;
}

// --- bytes that move

std::string insertRep(std::string text, std::string_view piece, int count, size_t place) {
  std::string pieces;
  while (count-- > 0) pieces += piece;
  return text.insert(std::min(place, text.size()), pieces);
}

std::string rotate(std::string text, size_t count) {
  // A count beyond the length is capped, not wrapped: "abcd" by 1 is "bcda", by 9 still "abcd".
  std::rotate(text.begin(), text.begin() + long(std::min(count, text.size())), text.end());
  return text;
}

std::string swap(std::string text, size_t i, size_t j) {
  if (i < text.size() && j < text.size()) std::swap(text[i], text[j]);
  return text;
}

std::string shuffle(std::string text, std::mt19937& random) {
  // Fisher-Yates from the end. The plain remainder, unlike std::uniform_int_distribution, gives
  // the same order with any standard library.
  for (size_t i = text.size(); i > 1; --i) std::swap(text[i - 1], text[random() % i]);
  return text;
}

std::string sortAscending(std::string text) {
  // Compares as unsigned, since char may be signed and bytes from 0x80 on would come first.
  std::sort(text.begin(), text.end(), [](uint8_t a, uint8_t b) { return a < b; });
  return text;
}

std::string sortDescending(std::string text) {
  text = sortAscending(std::move(text));
  return {text.rbegin(), text.rend()};
}

std::string average(std::string_view a, std::string_view b) {
  if (a.size() < b.size()) std::swap(a, b);
  std::string result(a);
  for (size_t i = 0; i < b.size(); ++i) result[i] = char((uint8_t(a[i]) + uint8_t(b[i])) / 2);
  return result;
}

std::string highest(std::string_view text) { return sortDescending(std::string(text)).substr(0, 1); }
std::string lowest(std::string_view text) { return sortAscending(std::string(text)).substr(0, 1); }

int hash(std::string_view text, int modulus) {
  if (text.empty()) return 0;
  // The max keeps the index of a single byte at 0. For "abc" the middle is index 0 and the sum 97
  // + 1 + 99 + 3 + 97 + 2 = 299, which modulo 17 gives 10.
  size_t length = text.size(), middle = std::max<size_t>(length / 2, 1) - 1;
  size_t sum = uint8_t(text.front()) + 1 + uint8_t(text.back()) + length + uint8_t(text[middle]) + (length + 1) / 2;
  return int(sum % size_t(std::max(modulus, 1)));
}

// --- other forms

std::string subvar(const std::string& text, const std::map<std::string, std::string>& values) {
  // Values put in aren't searched again, so a "$(name)" inside one stays.
  return changed(text, "\\$\\((\\w+)\\)", [&](auto& match) {
    auto value = values.find(match[1]);
    return value == values.end() ? match.str() : value->second;
  });
}

std::string dectobin(uint64_t number, size_t width) {
  std::string digits;
  // Collects the lowest bit first, hence the reversal below, and goes on until the length is a
  // multiple of width: 5 gives "00000101" with 8. A width of 0 counts as 1.
  for (; number || digits.empty() || digits.size() % std::max<size_t>(width, 1); number >>= 1)
    digits += number & 1 ? '1' : '0';
  return {digits.rbegin(), digits.rend()};
}

std::string uuencode(std::string text) { return regroup(std::move(text), 8, 6); }

std::string uudecode(std::string text) {
  text = regroup(std::move(text), 6, 8);
  // Drops the filler that uuencode added to reach whole groups of three bytes; nothing but filler
  // gives "".
  size_t from = text.find_first_not_of(kFiller);
  return from == std::string::npos ? "" : text.substr(from, text.find_last_not_of(kFiller) + 1 - from);
}

// --- what it consists of

int countOf(std::string_view text, Kind kind) {
  return int(std::count_if(text.begin(), text.end(), [kind](char c) { return is(kind, c); }));
}

int patternCount(const std::string& text, const std::string& pattern) {
  int count = 0;
  changed(text, pattern, [&](auto& match) {
    ++count;
    return match.str();
  });
  return count;
}

std::vector<std::string> toWordArray(const std::string& text) {
  std::vector<std::string> words;
  changed(text, kWord, [&](auto& match) { return words.emplace_back(match.str()); });
  return words;
}

std::string wordLengths(const std::string& text) {
  return changed(text, kWord, [](auto& match) { return toText(match.length()); });
}

Totals totalsOf(std::string_view text, Kind kind) {
  Totals totals;
  for (char c : text)
    if (is(kind, c)) ++totals[std::string(1, c)];
  return totals;
}

Totals wordTotals(const std::string& text) {
  Totals totals;
  for (auto& word : toWordArray(text)) ++totals[word];
  return totals;
}

Percents percentsOf(const Totals& totals, std::string_view text) {
  Percents percents;
  // A key weighs as much as its length: in "ab ab" the word "ab" makes up 2 * 2 / 5, or 80
  // percent.
  for (auto& [key, count] : totals) percents[key] = double(key.size()) * count / double(text.size()) * 100;
  return percents;
}

double percentOf(std::string_view text, Kind kind) {
  return text.empty() ? 0 : double(countOf(text, kind)) / double(text.size()) * 100;
}

}  // namespace StringLib
}  // namespace zaro
