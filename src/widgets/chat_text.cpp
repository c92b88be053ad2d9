/*
 * Turns chat lines into coloured words and face pictures, and keeps the rows of a scrolling list
 * in place. chatParts() splits a line by colour and has each piece searched for face words in
 * brackets. addRow() lays out all rows again from the bottom up, and follows the newest only if
 * the list stood at its end before.
 */
#include "widgets/chat_text.h"

#include <algorithm>

#include "base/chat_markup.h"
#include "services/language_manager.h"
#include "widgets/gui_creator.h"

namespace zaro {

const std::vector<std::string>& chatFaces() {
  static const std::vector<std::string> faces = [] {
    std::vector<std::string> list;
    // The order ties a word to its picture: m00201 is index 0 and shows 1.png, m00236 is index 35
    // and shows 36.png.
    for (int64_t i = 1; i <= 36; ++i) list.push_back(getTxt("m00" + toText(200 + i)));
    return list;
  }();
  return faces;
}

std::string chatFacePicture(size_t index) { return g_load_ui + "chatRoom/face/" + toText(index + 1) + ".png"; }

static void addWords(std::vector<RichPart>& parts, const std::string& words, float size, Color color) {
  auto say = [&](std::string text) {
    if (!text.empty()) parts.push_back({.text = std::move(text), .color = color, .size = size});
  };
  auto& faces = chatFaces();
  size_t said = 0;
  for (size_t open = 0; (open = words.find('[', open)) != std::string::npos;) {
    size_t close = words.find(']', open);
    if (close == std::string::npos) break;
    auto face = std::find(faces.begin(), faces.end(), words.substr(open + 1, close - open - 1));
    if (face == faces.end()) {
      // Brackets around anything else stay as text. Going on by one character only lets a face be
      // found inside, as in "[[word]": the first bracket is said, the rest becomes the picture.
      ++open;
      continue;
    }
    say(words.substr(said, open - said));
    parts.push_back({.picture = chatFacePicture(size_t(face - faces.begin())), .scale = size * 1.3f / 64});
    said = open = close + 1;
  }
  say(words.substr(said));
}

std::vector<RichPart> chatParts(const std::string& markup, float size, Color said) {
  std::vector<RichPart> parts;
  // A colour is packed as red, green, blue from the high byte down: 0xFF8000 gives 255, 128, 0.
  // Pieces without one take the caller's colour.
  for (auto& [text, rgb] : chatPieces(markup))
    addWords(parts, text, size, rgb ? Color{uint8_t(*rgb >> 16), uint8_t(*rgb >> 8), uint8_t(*rgb)} : said);
  return parts;
}

void ChatText::ctor(Size size, size_t mostRows, float gap, bool wholeRows) {
  ScrollView::ctor(size);
  mostRows_ = mostRows;
  gap_ = gap;
  wholeRows_ = wholeRows;
}

void ChatText::addRow(const Ref<Node>& row) {
  // Has to be asked before the new row changes the layout. Up to 20 away from the resting place
  // still counts as the end.
  bool atEnd = rows_.empty() || inner().y() > rest_ - 20;
  rows_.push_back(row);
  inner().addChild(row);
  if (rows_.size() > mostRows_) {
    rows_.front()->removeFromParent();
    rows_.pop_front();
  }
  // The last rows that fit in together. Of a single one that is too high the beginning is shown.
  float whole = 0;
  // With a height of 100, a gap of 4 and rows of 40, 30 and 50 from the newest back, the first two
  // make 74 and the third would make 128, so `whole` is 74. The list then begins 26 above the
  // bottom, and the third row lies just out of sight.
  for (auto at = rows_.rbegin(); wholeRows_ && at != rows_.rend(); ++at) {
    float with = whole + (*at)->height() + (whole > 0 ? gap_ : 0);
    if (whole > 0 && with > this->height()) break;
    whole = with;
  }
  float below = wholeRows_ ? std::max(0.f, this->height() - whole) : 0, height = below;
  for (auto at = rows_.rbegin(); at != rows_.rend(); ++at) {
    (*at)->setPosition((*at)->x(), height);
    height += (*at)->height() + gap_;
  }
  height -= wholeRows_ ? gap_ : 0;
  setInnerSize({width(), height});
  // Few lines begin at the top.
  if (float room = inner().height() - height; room > 0)
    for (auto& one : rows_) one->setY(one->y() + room);
  if (!atEnd) return;
  // `hidden` is set only for a newest row higher than the list: a row of 150 in a height of 100
  // scrolls up by 50, to where it begins.
  float way = inner().height() - this->height(), hidden = std::max(0.f, whole - this->height());
  scrollToPercent(way > 0 ? 100 * (1 - hidden / way) : 100);
  // Taken after scrolling, as the place that the next addRow() compares with.
  rest_ = inner().y();
}

void ChatText::clear() {
  for (auto& row : std::exchange(rows_, {})) row->removeFromParent();
  setInnerSize(contentSize());
}

}  // namespace zaro
