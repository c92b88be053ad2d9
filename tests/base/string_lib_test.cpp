#include "base/string_lib.h"

#include <gtest/gtest.h>

namespace zaro {
namespace {

using namespace StringLib;

std::string joined(const Totals& totals) { return replaceAll(valueOf(totals), "\n", " "); }

TEST(StringLibTest, EachFunctionByExample) {
  std::mt19937 random;
  auto found = findi("a <B>c", "<b>").value_or(std::pair<size_t, size_t>());
  const struct {
    std::string got, expected;
  } cases[] = {
      {HexToBin("4a4B7"), "JK"},
      {HexToBin("4x"), ""},
      {BinToHex("JK\xff"), "4A4BFF"},
      {join(getStringChar("a金b"), "|"), "a|金|b"},
      {valueOf(found.first) + valueOf(found.second), "25"},
      {valueOf(findi("abc", "x").has_value()), "false"},
      {valueOf(comparei("AB", "abc")) + valueOf(comparei("b", "ABC")), "-11"},
      {valueOf(equali("ABC", "abc")) + valueOf(equali("abc", "abd")), "truefalse"},
      {findPattern("ab12cd34", "[0-9]+", 4), "34"},
      {valueOf(levenshtein("kitten", "sitting")) + valueOf(levenshtein("", "abc")), "33"},
      {patternToUpper("one two", "t\\w+"), "one TWO"},
      {patternToLower("ONE TWO", ""), "ONE TWO"},
      {upperFirst("abc") + lowerFirst("ABC"), "AbcaBC"},
      {insertRep("abc", "x", 2, 1), "axxbc"},
      {rotate("abcd", 1) + swap("abc", 0, 2), "bcdacba"},
      {sortAscending(shuffle("dbca", random)), "abcd"},
      {sortDescending("a\xe9z"), "\xe9za"},
      {average("aa", "cczz"), "bbzz"},
      {highest("bca") + lowest("bca"), "ca"},
      {valueOf(hash("abcd") < 17), "true"},
      {subvar("$(hp)/$(max)", {{"hp", "5"}}), "5/$(max)"},
      {valueOf(std::map<std::string, double>{{"a", 1.5}, {"b", 2}}), "[a] = 1.5\n[b] = 2"},
      {dectobin(5) + " " + dectobin(0, 4) + " " + dectobin(256), "00000101 0000 0000000100000000"},
      {uuencode("Cat"), "0V%T"},
      {uudecode(uuencode("金 and 4")), "金 and 4"},
      {valueOf(letterCount("aB 1!")) + valueOf(spaceCount("aB 1!")) + valueOf(upperCount("aB 1!")), "211"},
      {valueOf(lowerCount("aB 1!")) + valueOf(digitCount("aB 1!")) + valueOf(puncCount("aB 1!")), "111"},
      {valueOf(patternCount("a1b22", "[0-9]+")), "2"},
      {join(toWordArray("ab, c1 ab"), "|") + valueOf(wordCount("ab, c1 ab")), "ab|c1|ab3"},
      {wordLengths("ab, c1d"), "2, 3"},
      {joined(wordTotals("ab c ab")) + joined(charTotals("aba")), "[ab] = 2 [c] = 1[a] = 2 [b] = 1"},
      {joined(digitTotals("a1b1")) + joined(puncTotals("a,b,")), "[1] = 2[,] = 2"},
      {valueOf(wordPercent("ab c ab ", "ab")) + " " + valueOf(charPercent("aabb", "a")), "50 50"},
      {valueOf(upperPercent("aB")) + " " + valueOf(spacePercent("")) + " " + valueOf(digitPercent("a", "1")), "50 0 0"},
  };
  for (auto& [got, expected] : cases) EXPECT_EQ(got, expected);
}

}  // namespace
}  // namespace zaro
