// Typing: the cursor, what an input method is still composing, limits, and who has the keyboard.
#include "engine/text_field.h"

#include <SDL2/SDL_keycode.h>

#include "engine/touch.h"
#include "fixture.h"

namespace zaro {

class TextFieldTest : public EngineTest {
 protected:
  Ref<TextField> field(float x) {
    auto field = make<TextField>(Size{200, 40});
    field->setPosition(x, 300);
    top().addChild(field);
    return field;
  }
  // The keyboard is won by touch here: down and up at one point, with no frame between.
  void tap(Vec2 at) {
    engine_.touches().handle(1, TouchPhase::Began, at);
    engine_.touches().handle(1, TouchPhase::Ended, at);
  }
};

TEST_F(TextFieldTest, TypesAtTheCursor) {
  auto name = field(200);
  // Counted in characters, not in bytes: the six that fit below take 18 bytes of UTF-8.
  name->setMaxLength(6);
  name->setPlaceholder("名字");
  EXPECT_EQ(name->shownText(), "名字");
  tap({200, 300});
  TextField::typeText("天使战");
  // Puts the cursor before 战, so Backspace takes 使 and 之 lands in its place.
  TextField::pressKey(SDLK_LEFT);
  TextField::pressKey(SDLK_BACKSPACE);
  TextField::typeText("之");
  EXPECT_EQ(name->text(), "天之战");
  // What is still being composed shows at the cursor but is not yet part of text().
  TextField::composeText("ying");
  EXPECT_EQ(name->shownText(), "天之ying战");
  EXPECT_EQ(name->text(), "天之战");
  // Three of the six places are taken, so 英雄们 fits and the rest is dropped; 战 stays behind the
  // cursor.
  TextField::typeText("英雄们都来了");
  EXPECT_EQ(name->text(), "天之英雄们战") << "never longer than allowed";
  TextField::pressKey(SDLK_HOME);
  TextField::pressKey(SDLK_DELETE);
  EXPECT_EQ(name->text(), "之英雄们战");
}

TEST_F(TextFieldTest, OneFieldHasTheKeyboard) {
  auto one = field(200), other = field(600);
  std::vector<TextField::Event> events;
  one->onEvent([&](TextField::Event event) { events.push_back(event); });
  tap({200, 300});
  tap({600, 300});
  EXPECT_TRUE(other->isAttached());
  // These are the first field's events: the second tap takes the keyboard from it.
  EXPECT_EQ(events, (std::vector<TextField::Event>{TextField::Event::Attached, TextField::Event::Detached}));
  tap({10, 10});
  EXPECT_FALSE(other->isAttached());
  EXPECT_FALSE(TextField::pressKey(SDLK_RETURN)) << "keys go to the game again";
  other->setMultiline(true);
  tap({600, 300});
  TextField::typeText("a");
  TextField::pressKey(SDLK_RETURN);
  TextField::typeText("b");
  EXPECT_EQ(other->text(), "a\nb");
}

}  // namespace zaro
