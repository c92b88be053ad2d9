#include "base/text.h"

#include <gtest/gtest.h>

namespace zaro {

TEST(Text, NumbersFromTexts) {
  struct Case {
    const char* text;
    int64_t whole;
    double number;
  } cases[] = {{"12", 12, 12},
               {" +7", 7, 7},
               {"-3.9", -3, -3.9},
               {"", 0, 0},
               {"abc", 0, 0},
               {"12abc", 12, 12},
               {"1e3", 1000, 1000},
               {"9007199254740993", 9007199254740993, 9007199254740992.0},
               {"nan", 0, 0},
               {"inf", 0, 0},
               {"99999999999999999999", 0, 1e20}};
  for (auto& c : cases) {
    EXPECT_EQ(toInt(c.text), c.whole) << c.text;
    EXPECT_EQ(toNumber(c.text), c.number) << c.text;
  }
}

TEST(Text, BlanksOfAnyAlphabetAreTrimmed) {
  EXPECT_EQ(trim("\u3000夜桥\u00A0不睡觉 \u200B\n"), "夜桥\u00A0不睡觉");
  EXPECT_EQ(trim("\u3000\u3000"), "");
  EXPECT_EQ(trim("\xE8 "), "\xE8");  // a broken byte is no blank
}

TEST(Text, BrokenUtf8StepsByte) {
  EXPECT_EQ(characterCount("英雄a"), 3u);
  EXPECT_EQ(firstCharacters("英雄a", 2), "英雄");
  EXPECT_EQ(characterCount("\xE8\x8B"), 2u);      // cut in the middle
  EXPECT_EQ(characterCount("\xC0\x80\xF5"), 3u);  // never valid
  EXPECT_EQ(characterCount("\xF0\x9F\x98\x80"), 1u);
}

}  // namespace zaro
