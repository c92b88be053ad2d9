#include "base/chat_markup.h"

#include <gtest/gtest.h>

namespace zaro {

TEST(ChatMarkup, KeepsWordsAndForeignColours) {
  struct {
    std::string markup, words;
    std::optional<uint32_t> rgb;
  } cases[] = {{chatMarkup("a<b & 'c'"), "a<b & 'c'", {}},
               {"<content><text value = 'x&#38;#180;' color='16711680' tag='1'/></content>", "x&#180;", 0xff0000},
               {"no markup", "no markup", {}},
               {"<content> <text value='cut", "cut", {}}};
  for (auto& c : cases) {
    auto pieces = chatPieces(c.markup);
    ASSERT_EQ(pieces.size(), 1u) << c.markup;
    EXPECT_EQ(pieces[0].text, c.words);
    EXPECT_EQ(pieces[0].rgb, c.rgb) << c.markup;
  }
  EXPECT_EQ(chatPieces("<text value='a'/> <text value='b'/>").size(), 2u);
}

}  // namespace zaro
