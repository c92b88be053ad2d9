/*
 * Turns a text into placed glyph pictures and draws them. Each setter that alters the arrangement
 * calls layout(), which decodes the text, breaks it into lines and fills pieces_ in device pixels;
 * draw() scales these back to node units. pens() breaks the same text again in the same way to
 * find the places between characters, on which penAt() and characterAt() rest. The two must
 * therefore keep to the same line rules, or a cursor would stand elsewhere than the letters.
 */
#include "engine/label.h"

#include <algorithm>

#include "base/text.h"
#include "engine/engine.h"
#include "engine/renderer.h"

namespace zaro {

bool mayNotBegin(char32_t letter) {
  constexpr std::u32string_view closing = U"，。！？；：、）》」』】”’…%,.!?;:)]}";
  return closing.find(letter) != std::u32string_view::npos;
}

namespace {

struct Letter {
  char32_t codepoint;
  float advance;
};

struct Line {
  size_t from, to;  // letters, without trailing blanks
  float width;
};

// The marks belong here so that "1,234", "3.5%" or "12:30" is not split across two lines.
bool isWordLetter(char32_t c) {
  return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= 0xC0 && c < 0x250) ||
         c == '.' || c == ',' || c == '%' || c == '+' || c == '-' || c == '/' || c == ':';
}

// Breaks at line ends and, when there is a width, between Chinese characters and words.
std::vector<Line> breakLines(const std::vector<Letter>& letters, float width) {
  std::vector<Line> lines;
  size_t from = 0;
  // Ends the current line before letter "to" and starts the following one at "next". At a line end
  // the two differ by one, which skips the newline itself.
  auto close = [&](size_t to, size_t next) {
    while (to > from && letters[to - 1].codepoint == ' ') --to;
    float sum = 0;
    for (size_t i = from; i < to; ++i) sum += letters[i].advance;
    lines.push_back({from, to, sum});
    from = next;
  };
  float used = 0;
  // The latest place where a new line may begin. It moves on with each letter that starts a word
  // or stands alone, but not at a blank or a closing mark.
  size_t breakAt = 0;
  for (size_t i = 0; i < letters.size(); ++i) {
    char32_t c = letters[i].codepoint;
    if (c == '\n') {
      close(i, i + 1);
      used = 0;
      breakAt = i + 1;
      continue;
    }
    bool word = i > from && isWordLetter(c) && isWordLetter(letters[i - 1].codepoint);
    if (!word && !mayNotBegin(c) && c != ' ') breakAt = i;
    used += letters[i].advance;
    // Blanks may hang over the edge, as close() trims them. The test i > from leaves at least one
    // letter on a line, even in a box narrower than that letter.
    if (width > 0 && used > width + 0.5f && i > from && c != ' ') {
      // With letters and blank 10 wide and a width of 50, "abc defg" overflows at the e with 60.
      // It breaks at 4, the d; the first line is trimmed to "abc", 30 wide, and the next starts
      // with d and e, 20. A word longer than the whole line has no such place and is cut at i.
      size_t at = breakAt > from ? breakAt : i;
      close(at, at);
      used = 0;
      for (size_t k = at; k <= i; ++k) used += letters[k].advance;
      breakAt = at;
    }
  }
  // Also runs for an empty text, so there is at least one line; pens() and penAt() count on that.
  close(letters.size(), letters.size());
  return lines;
}

// A centred text breaks after a clause where it would else tear off a few syllables.
std::vector<Line> breakCentred(const std::vector<Letter>& letters, float width) {
  constexpr std::u32string_view clauseEnds = U"，。！？；：";
  constexpr size_t few = 4;
  auto sum = [&](size_t from, size_t to) {
    float all = 0;
    for (size_t i = from; i < to; ++i) all += letters[i].advance;
    return all;
  };
  auto lines = breakLines(letters, width);
  auto begins = [&](size_t n) { return n == lines.size() || letters[lines[n].from - 1].codepoint == '\n'; };
  for (size_t n = 1; n < lines.size(); ++n) {
    // Looks at the last line of a paragraph that was wrapped, together with the one before it.
    if (begins(n) || !begins(n + 1)) continue;
    Line &before = lines[n - 1], &last = lines[n];
    size_t at = before.to;
    while (at > before.from && clauseEnds.find(letters[at - 1].codepoint) == clauseEnds.npos) --at;
    bool torn = last.to - last.from <= few || before.to - at <= few;
    // Twelve letters of 20 in a width of 200, the seventh a comma, come in as 10 and 2. Then at is
    // 7 and 2 letters count as torn; 7 is no less than 5, and 100 fits, so they become 7 and 5.
    // Without a clause mark at equals before.from, and the length test keeps the lines as they
    // are.
    if (!torn || at == before.to || at - before.from < last.to - at || sum(at, last.to) > width) continue;
    before = {before.from, at, sum(before.from, at)};
    last = {at, last.to, sum(at, last.to)};
  }
  return lines;
}

// Character indices in this class count these letters, not bytes; a carriage return is dropped and
// has no index.
std::vector<Letter> lettersOf(const std::string& text, Font& font) {
  std::vector<Letter> letters;
  letters.reserve(text.size());
  for (size_t at = 0; at < text.size();) {
    char32_t c = nextCodepoint(text, at);
    if (c == '\r') continue;
    letters.push_back({c, c == '\n' ? 0 : font.glyph(c).advance});
  }
  return letters;
}

}  // namespace

void Label::ctor(std::string text, float size) {
  setAnchor({0.5f, 0.5f});
  text_ = std::move(text);
  fontSize_ = size;
  layout();
}

void Label::setText(std::string text) {
  if (text == text_) return;
  text_ = std::move(text);
  layout();
}

void Label::setFontSize(float size) {
  fontSize_ = size;
  layout();
}

void Label::setOutline(Color color, float width) {
  // The colour is read when drawing, so a change of colour alone needs no new layout.
  outlineColor_ = color;
  if (outline_ == width) return;
  outline_ = width;
  layout();
}

void Label::setHAlign(HAlign align) {
  hAlign_ = align;
  layout();
}

void Label::setVAlign(VAlign align) {
  vAlign_ = align;
  layout();
}

void Label::setBox(Size box) {
  box_ = box;
  layout();
}

void Label::setLineHeight(float height) {
  lineHeight_ = height;
  layout();
}

void Label::setMaxWidth(float width) {
  maxWidth_ = width;
  layout();
}

float Label::measure(const std::string& text, float size) {
  // Measures at the display's pixel size, as layout() does, and converts back at the end.
  float scale = engine().pixelScale(), widest = 0;
  Font& font = engine().fonts().font(size * scale, 0);
  for (auto& line : breakLines(lettersOf(text, font), 0)) widest = std::max(widest, line.width);
  return widest / scale;
}

void Label::layout() {
  pixelScale_ = engine().pixelScale();
  Font& font = engine().fonts().font(fontSize_ * pixelScale_, 0);
  // The outline has its own font, but the advances come from the plain one, so an outline doesn't
  // move the letters.
  Font* border = outline_ > 0 ? &engine().fonts().font(fontSize_ * pixelScale_, outline_ * pixelScale_) : nullptr;
  auto letters = lettersOf(text_, font);
  auto lines = (hAlign_ == HAlign::Center ? breakCentred : breakLines)(letters, box_.width * pixelScale_);

  float step = lineHeight_ > 0 ? lineHeight_ * pixelScale_ : font.lineHeight();
  float widest = 0;
  for (auto& line : lines) widest = std::max(widest, line.width);
  float textHeight = step * float(lines.size());
  textSize_ = {widest / pixelScale_, textHeight / pixelScale_};
  // A text 200 wide with a limit of 100 gets squeeze_ 0.5 and shrink_ 0.5 / 0.85, about 0.59. At
  // 110 squeeze_ is about 0.91 and shrink_ stays 1: narrower, but just as tall.
  squeeze_ = maxWidth_ > 0 && textSize_.width > maxWidth_ ? maxWidth_ / textSize_.width : 1;
  shrink_ = std::min(1.f, squeeze_ / 0.85f);  // a little narrower looks better than smaller, much narrower doesn't
  Size size{box_.width > 0 ? box_.width : textSize_.width * squeeze_, box_.height > 0 ? box_.height : textSize_.height};
  setContentSize(size);

  float width = box_.width > 0 ? box_.width * pixelScale_ : widest, height = size.height * pixelScale_;
  // The y axis points up and top is the upper edge of the first line. For a text of 40 in a height
  // of 100 it is 100, 70 or 40.
  float top = vAlign_ == VAlign::Top ? height : vAlign_ == VAlign::Center ? (height + textHeight) / 2 : textHeight;
  pieces_.clear();
  for (size_t n = 0; n < lines.size(); ++n) {
    const Line& line = lines[n];
    float pen = hAlign_ == HAlign::Left ? 0 : hAlign_ == HAlign::Center ? (width - line.width) / 2 : width - line.width;
    pen = std::round(pen);
    // What the step leaves over is split above and below the letters: a step of 40 with ascent 24
    // and descent 8 leaves 4 on each side, so the baseline lies 28 below the line's top.
    float blank = (step - font.ascent() - font.descent()) / 2;
    float base = std::round(top - step * float(n) - blank - font.ascent());
    for (size_t i = line.from; i < line.to; ++i) {
      char32_t c = letters[i].codepoint;
      if (c != ' ') {
        for (Font* each : {border, &font}) {
          if (!each) continue;
          const Glyph& glyph = each->glyph(c);
          pieces_.push_back({glyph.texture, Vec2{pen, base} + glyph.offset, each == border});
        }
      }
      pen += letters[i].advance;
    }
  }
  // All outlines lie below all letters.
  std::stable_partition(pieces_.begin(), pieces_.end(), [](const Piece& piece) { return piece.outline; });
}

std::vector<std::vector<Vec2>> Label::pens() const {
  Font& font = engine().fonts().font(fontSize_ * pixelScale_, 0);
  auto letters = lettersOf(text_, font);
  auto lines = (hAlign_ == HAlign::Center ? breakCentred : breakLines)(letters, box_.width * pixelScale_);
  float step = (lineHeight_ > 0 ? lineHeight_ * pixelScale_ : font.lineHeight()) / pixelScale_;
  float blank = height() - step * float(lines.size());
  float top = height() - (vAlign_ == VAlign::Top ? 0 : vAlign_ == VAlign::Center ? blank / 2 : blank);
  std::vector<std::vector<Vec2>> pens;
  for (size_t n = 0; n < lines.size(); ++n) {
    // Runs up to the next line's start, so trimmed blanks and the newline get a pen too and
    // indices have no gaps.
    size_t end = n + 1 < lines.size() ? lines[n + 1].from : letters.size();
    float room = width() - lines[n].width / pixelScale_;
    Vec2 pen{hAlign_ == HAlign::Left ? 0 : hAlign_ == HAlign::Center ? room / 2 : room, top - step * (float(n) + 0.5f)};
    auto& line = pens.emplace_back();
    for (size_t i = lines[n].from; i < end; ++i, pen.x += letters[i - 1].advance / pixelScale_) line.push_back(pen);
    line.push_back(pen);
  }
  return pens;
}

Vec2 Label::penAt(size_t character) const {
  auto lines = pens();
  for (auto& line : lines) {
    bool last = &line == &lines.back();
    // The last pen of a line is the same index as the first of the next, and goes to the next. In
    // "ab\ncd" the first line has 4 pens for 3 characters, so index 3 becomes 0 on the second
    // line. An index past the end gives the final pen.
    if (character < line.size() - (last ? 0 : 1)) return line[character];
    if (!last) character -= line.size() - 1;
  }
  return lines.back().back();
}

size_t Label::characterAt(Vec2 point) const {
  size_t before = 0, found = 0;
  float nearest = 1e9f;
  for (auto& line : pens()) {
    for (size_t i = 0; i < line.size(); ++i) {
      // Height weighs a hundredfold, so the nearest line generally wins before the nearest place
      // in it. On a tie the earlier index stays, which puts a point behind "ab\n" before the
      // newline.
      float distance = std::abs(line[i].y - point.y) * 100 + std::abs(line[i].x - point.x);
      if (distance < nearest) {
        nearest = distance;
        found = before + i;
      }
    }
    before += line.size() - 1;
  }
  return found;
}

void Label::draw(Renderer& renderer, const DrawState& state) {
  // Letters that other threads were still drawing may have their pictures now.
  if (pixelScale_ != engine().pixelScale() ||
      std::any_of(pieces_.begin(), pieces_.end(), [](const Piece& piece) { return !piece.texture; }))
    layout();
  // foot keeps a shrunken text in the middle of the node's height: 30 high with shrink_ 0.8 starts
  // 3 up.
  float unit = 1 / pixelScale_, tall = unit * shrink_, foot = height() * (1 - shrink_) / 2;
  // Drawn on whole pixels where nothing is turned or scaled, so that letters stay sharp.
  DrawState letters = state, border = state;
  // The outline colour replaces the tint handed down, while opacity still applies.
  border.red = outlineColor_.r / 255.f;
  border.green = outlineColor_.g / 255.f;
  border.blue = outlineColor_.b / 255.f;
  if (state.world.a == 1 && state.world.b == 0 && state.world.d == 1) {
    // At a pixel scale of 2, 10.3 becomes 20.6, then 21, then 10.5.
    letters.world.tx = border.world.tx = std::round(state.world.tx * pixelScale_) * unit;
    letters.world.ty = border.world.ty = std::round(state.world.ty * pixelScale_) * unit;
  }
  for (const Piece& piece : pieces_) {
    if (!piece.texture) continue;
    Size size = piece.texture->size();
    renderer.image(
        *piece.texture, {0, 0, size.width, size.height},
        {piece.at.x * unit * squeeze_, foot + piece.at.y * tall, size.width * unit * squeeze_, size.height * tall},
        piece.outline ? border : letters);
  }
}

}  // namespace zaro
