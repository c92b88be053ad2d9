// Where a wrapped text breaks.
#include "engine/label.h"

#include "engine/rich_text.h"
#include "fixture.h"

namespace zaro {

// Finds out at which character a wrapped text goes on to the next line. Widths are given in
// multiples of one measured character, so the expected breaks don't depend on its exact size.
class LabelTest : public EngineTest {};

TEST_F(LabelTest, ACentredTextDoesntEndWithASyllable) {
  struct Case {
    const char* text;
    size_t lastLine;  // its first character
  };
  for (auto& [text, lastLine] : {Case{"一二三四五六，七八九十一", 7},
                                 {"一二三四五六七，八九十一二三四五", 8},
                                 {"一二三四五，六七八九十一二三四五", 10},
                                 {"一二三四五六七八九十一二，四五六七八九十一二", 20},
                                 {"一二三四五六七八九十一", 10},
                                 {"一二三四，五六七八九十\n一二三", 12}}) {
    auto label = make<Label>(text, 20);
    label->setHAlign(HAlign::Center);
    // Ten characters fit. The first text has twelve, but instead of leaving two over it breaks
    // after the comma, so character 7 begins the last line.
    label->setBox({10.5f * Label::measure("一", 20), 0});
    EXPECT_LT(label->penAt(lastLine).y, label->penAt(lastLine - 1).y) << text;
  }
}

TEST_F(LabelTest, NoLineOfARichTextBeginsWithWhatClosesOne) {
  float width = 5.5f * Label::measure("一", 20);
  auto text = make<RichText>(std::vector<RichPart>{{.text = "一二三四五？！六七八九，", .size = 20}}, width);
  std::string lines;
  for (auto& part : text->children()) lines += part->shownText() + "|";
  // Five characters fit, but then "？" would begin the second line, so "五" moves down with it.
  EXPECT_EQ(lines, "一二三四|五？！六七|八九，|");
}

}  // namespace zaro
