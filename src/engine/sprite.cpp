/*
 * Draws pictures, digits, bitmap text and plain rectangles. Setting a picture or text also sets
 * the node's content size, and draw() later maps areas of a texture onto that size. Texture areas
 * count pixels from the top left, while nodes count upwards from the bottom, so the drawing code
 * turns y round where the two meet. Parsed bitmap fonts are shared among the labels that use them.
 */
#include "engine/sprite.h"

#include <algorithm>
#include <array>
#include <sstream>

#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/renderer.h"

namespace zaro {

Sprite::Sprite() = default;
Sprite::~Sprite() = default;

void Sprite::ctor(const std::string& picture) {
  setAnchor({0.5f, 0.5f});
  if (!picture.empty()) setPicture(picture);
}

void Sprite::ctor(const std::string& picture, const Rect& part) {
  // The picture comes first, since setting it resets the part to the whole texture.
  ctor(picture);
  setTextureRect(part);
}

void Sprite::ctor(const Ref<Texture>& texture) {
  setAnchor({0.5f, 0.5f});
  setTexture(texture);
}

bool Sprite::setPicture(const std::string& picture) {
  Ref<Texture> texture = engine().textures().load(picture);
  // A failed load leaves the former texture, part and size as they were.
  if (!texture) return false;
  setTexture(texture);
  return true;
}

void Sprite::setTexture(const Ref<Texture>& texture) {
  texture_ = texture;
  // Without a texture, part and size become empty and draw() does nothing.
  setTextureRect(texture ? Rect{0, 0, texture->size().width, texture->size().height} : Rect{});
}

void Sprite::setTextureRect(const Rect& part) {
  part_ = part;
  // Replaces any size set before; to stretch the picture, set the content size after this.
  setContentSize({part.width, part.height});
}

void Sprite::setFlipped(bool x, bool y) {
  flipX_ = x;
  flipY_ = y;
}

void Sprite::setShader(const Ref<ShaderProgram>& shader) { shader_ = shader; }

void Sprite::draw(Renderer& renderer, const DrawState& state) {
  if (!texture_) return;
  Rect part = part_;
  // A flipped part starts at its far edge and runs backwards: x 10 with width 20 becomes x 30 with
  // width -20. The second flip works on the result of the first, so both can be combined.
  if (flipX_) part = {part.x + part.width, part.y, -part.width, part.height};
  if (flipY_) part = {part.x, part.y + part.height, part.width, -part.height};
  if (shader_) renderer.setShader(shader_.get());
  renderer.image(*texture_, part, {0, 0, width(), height()}, state);
  // Taken off again, so that it does not stay set for the nodes drawn next.
  if (shader_) renderer.setShader(nullptr);
}

void Scale9Sprite::ctor(const std::string& picture, Margins margins) {
  Sprite::ctor(picture);
  margins_ = margins;
}

void Scale9Sprite::draw(Renderer& renderer, const DrawState& state) {
  if (!texture_) return;
  // Too small a size shrinks the corners rather than letting them overlap.
  float fitX = std::min(1.f, width() / std::max(1.f, margins_.left + margins_.right));
  // Margins of 20 and 20 in a height of 30 give 0.75, so both corners become 15 high. The inner
  // max() avoids a division by zero without margins, and the outer min() never enlarges corners.
  float fitY = std::min(1.f, height() / std::max(1.f, margins_.top + margins_.bottom));
  const Rect& p = part_;
  std::array<float, 4> fromX{p.x, p.x + margins_.left, p.x + p.width - margins_.right, p.x + p.width};
  // Listed from the bottom up, against the texture's direction, so that row 0 is the bottom row
  // here and in `toY`. A part 60 high at y 0 with top 10 and bottom 20 gives 60, 40, 10, 0.
  std::array<float, 4> fromY{p.y + p.height, p.y + p.height - margins_.bottom, p.y + margins_.top, p.y};
  std::array<float, 4> toX{0, margins_.left * fitX, width() - margins_.right * fitX, width()};
  std::array<float, 4> toY{0, margins_.bottom * fitY, height() - margins_.top * fitY, height()};
  // Mirrors the target lines instead of the source: 0, 20, 70, 100 become 100, 80, 30, 0. The
  // pieces get negative widths, which turns their contents as well as their places.
  if (flipX_) {
    for (float& x : toX) x = width() - x;
  }
  if (flipY_) {
    for (float& y : toY) y = height() - y;
  }
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      Rect from{fromX[column], fromY[row + 1], fromX[column + 1] - fromX[column], fromY[row] - fromY[row + 1]};
      Rect to{toX[column], toY[row], toX[column + 1] - toX[column], toY[row + 1] - toY[row]};
      // Zero margins make empty strips, and margins larger than the part make a middle of negative
      // size; both are left out. Targets are tested against zero only, because flipped ones are
      // negative.
      if (from.width > 0 && from.height > 0 && to.width != 0 && to.height != 0)
        renderer.image(*texture_, from, to, state);
    }
  }
}

void DigitLabel::ctor(const std::string& text, const std::string& strip, float glyphWidth, float glyphHeight,
                      char first) {
  setAnchor({0.5f, 0.5f});
  strip_ = engine().textures().load(strip);
  glyph_ = {glyphWidth, glyphHeight};
  first_ = first;
  // Needs `glyph_`, which sets the content size.
  setText(text);
}

void DigitLabel::setText(const std::string& text) {
  text_ = text;
  // One byte is one glyph here, unlike in BitmapLabel.
  setContentSize({glyph_.width * float(text.size()), glyph_.height});
}

void DigitLabel::draw(Renderer& renderer, const DrawState& state) {
  if (!strip_) return;
  for (size_t i = 0; i < text_.size(); ++i) {
    // With `first_` '0' and glyphs 16 wide, '7' is cut at x 112.
    float x = float(text_[i] - first_) * glyph_.width;
    // A character outside the strip leaves a gap of one glyph, as the target place depends on `i`
    // alone. The 1 forgives rounding: ten glyphs of 12.05 still fit a strip of 120.
    if (x < 0 || x + glyph_.width > float(strip_->width()) + 1) continue;
    renderer.image(*strip_, {x, 0, glyph_.width, glyph_.height},
                   {float(i) * glyph_.width, 0, glyph_.width, glyph_.height}, state);
  }
}

struct BitmapLabel::Letters {
  struct Letter {
    Rect area;
    Vec2 offset;  // from the top of the line
    float advance;
  };
  Ref<Texture> picture;
  std::unordered_map<char32_t, Letter> letters;
  float lineHeight = 0;
};

std::shared_ptr<const BitmapLabel::Letters> BitmapLabel::load(const std::string& font) {
  // Weak pointers: the labels own the table. When the last one with this font goes, it is freed,
  // and the next load reads the file again.
  static std::unordered_map<std::string, std::weak_ptr<const Letters>> known;
  if (auto letters = known[font].lock()) return letters;
  auto letters = std::make_shared<Letters>();
  // An unreadable file counts as an empty one. The result is then a table without letters, not
  // null, so the callers need no check of the pointer.
  std::istringstream lines(engine().files().read(font).value_or(""));
  for (std::string line; std::getline(lines, line);) {
    auto value = [&](const char* name) {
      // The space and the equals sign keep "x" from matching "xoffset"; they are also the 2
      // skipped below. A missing value is 0.
      size_t at = line.find(std::string(" ") + name + "=");
      return at == std::string::npos
                 ? 0.f
                 : float(toNumber(std::string_view(line).substr(at + std::string_view(name).size() + 2)));
    };
    if (line.starts_with("common ")) letters->lineHeight = value("lineHeight");
    if (line.starts_with("page ")) {
      // The name stands between file=" (6 characters) and the last quote of the line. It is looked
      // for in the font's own folder; for a font without a slash, npos + 1 wraps to 0 and the
      // prefix is empty.
      size_t from = line.find("file=\""), to = line.rfind('"');
      if (from != std::string::npos && to > from + 6) {
        letters->picture =
            engine().textures().load(font.substr(0, font.rfind('/') + 1) + line.substr(from + 6, to - from - 6));
      }
    }
    if (line.starts_with("char ")) {
      letters->letters[char32_t(value("id"))] = {{value("x"), value("y"), value("width"), value("height")},
                                                 {value("xoffset"), value("yoffset")},
                                                 value("xadvance")};
    }
  }
  if (!letters->picture || letters->letters.empty()) logError("damaged bitmap font %s", font.c_str());
  known[font] = letters;
  return letters;
}

void BitmapLabel::ctor(const std::string& text, const std::string& font) {
  setAnchor({0.5f, 0.5f});
  letters_ = load(font);
  setText(text);
}

void BitmapLabel::setText(const std::string& text) {
  text_ = text;
  float width = 0;
  for (size_t at = 0; at < text_.size();) {
    auto letter = letters_->letters.find(nextCodepoint(text_, at));
    // Letters that the font lacks take no width. draw() skips them in the same way, and the two
    // must agree or the text no longer fits its size.
    if (letter != letters_->letters.end()) width += letter->second.advance;
  }
  setContentSize({width, letters_->lineHeight});
}

void BitmapLabel::draw(Renderer& renderer, const DrawState& state) {
  if (!letters_->picture) return;
  float pen = 0;
  for (size_t at = 0; at < text_.size();) {
    auto found = letters_->letters.find(nextCodepoint(text_, at));
    if (found == letters_->letters.end()) continue;
    auto& letter = found->second;
    // The offset counts down from the top of the line: with line height 40, offset 5 and a letter
    // 30 high, its lower edge is at 5.
    renderer.image(*letters_->picture, letter.area,
                   {pen + letter.offset.x, letters_->lineHeight - letter.offset.y - letter.area.height,
                    letter.area.width, letter.area.height},
                   state);
    pen += letter.advance;
  }
}

void ColorRect::ctor(Size size, Color color, float opacity, float lineWidth) {
  setContentSize(size);
  setColor(color);
  setOpacity(opacity);
  line_ = lineWidth;
}

void ColorRect::draw(Renderer& renderer, const DrawState& state) {
  float w = width(), h = height(), l = line_;
  if (l <= 0) return renderer.fill({0, 0, w, h}, state);
  for (Rect side : {Rect{0, 0, w, l}, Rect{0, h - l, w, l}, Rect{0, l, l, h - 2 * l}, Rect{w - l, l, l, h - 2 * l}})
    renderer.fill(side, state);
}

}  // namespace zaro
