/*
 * Shows a dialog with a multi-line field for the announcement and hands the text to onOk when the
 * button is pressed. Each insertion is filtered through toTextString() and stripped of line
 * breaks, so the return key ends the typing instead of adding a line.
 */
#include "features/guild/announcement_panel.h"

#include "base/text.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

constexpr int kLongest = 30;

void SociatyMainAnnouncementPanel::ctor(const std::string& announcement, std::function<void(const std::string&)> onOk) {
  constexpr Size size{600, 380};
  MMDialog::ctor(size, getTxt("w10026"), {.closeButton = false, .closeOutside = false});
  auto ground = createScale9Sprite(g_load_ui + "group_info_inputBg.png", {14, 14, 14, 14}, {460, 150});
  ground->setPosition(size.width / 2, 222);
  addChild(ground);
  auto field = createMMTextField(24, "", {size.width / 2, 222}, 0, {0.5f, 0.5f}, {430, 130});
  field->setName("test_text_input");
  field->setMultiline(true);
  field->setText(announcement);
  field->setMaxLength(kLongest);
  field->onEvent([field = field.get()](TextField::Event event) {
    if (event != TextField::Event::Inserted) return;
    std::string plain = toTextString(field->text());
    bool isDone = plain.find('\n') != std::string::npos;  // the return key
    std::erase(plain, '\n');
    // Written back only when something was removed, which leaves the field alone during plain
    // typing.
    if (plain != field->text()) field->setText(plain);
    if (isDone) field->detach();
  });
  addChild(field);
  add_txt(22, getTxt("c00291"), size.width / 2, 124, this, {.color = {144, 122, 107}});
  auto ok = add_btn(g_load_ui + "btn_green.png", "btn_ok", size.width / 2, 66, this, getTxt("f00013"));
  ok->setOnClickHandlerWithSound([this, announcement, field = field.get(), onOk = std::move(onOk)] {
    // What nobody touched stays as it was, however long.
    std::string text = field->text() == announcement ? announcement : firstCharacters(field->text(), kLongest);
    // The text is a local copy by now, so nothing reads the field after closing. Empty text is
    // replaced by x04021.
    close();
    onOk(text.empty() ? getTxt("x04021") : text);
  });
}

std::string SociatyMainAnnouncementPanel::toTextString(const std::string& text) {
  std::string plain;
  for (size_t at = 0; at < text.size();) {
    char32_t letter = nextCodepoint(text, at);
    // Drops U+1F000 to U+1FFFF: U+1F600 goes, while the rarer Chinese characters from U+20000 on
    // stay.
    if (letter < 0x1F000 || letter >= 0x20000) appendCodepoint(plain, letter);
  }
  return plain;
}

}  // namespace zaro
