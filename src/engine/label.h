// Text on the display: one line or wrapped, with an outline, in a box or as wide as it comes.
#pragma once
#include <string>
#include <vector>

#include "engine/font.h"
#include "engine/node.h"

namespace zaro {

bool mayNotBegin(char32_t letter);  // a line of text: commas, closing brackets and their like

enum class HAlign { Left, Center, Right };
enum class VAlign { Top, Center, Bottom };

class Label : public Node {
 public:
  void ctor(std::string text = "", float size = 24);

  const std::string& text() const { return text_; }
  void setText(std::string text);
  float fontSize() const { return fontSize_; }
  void setFontSize(float size);
  void setOutline(Color color, float width = 2);  // width 0: none
  void setHAlign(HAlign align);
  void setVAlign(VAlign align);
  // The box that the text is wrapped and aligned in. A width of 0 doesn't wrap; a height of 0 is as high as the text.
  void setBox(Size box);
  Size box() const { return box_; }
  void setLineHeight(float height);  // 0: the font's own
  // A text wider than this is drawn narrower and smaller, so that names never run over their place. 0: any width.
  void setMaxWidth(float width);
  Size textSize() const { return textSize_; }  // without the box around it
  // Where the pen stands before a character, in the middle of its line; and the character that begins nearest to a
  // point.
  Vec2 penAt(size_t character) const;
  size_t characterAt(Vec2 point) const;

  std::string shownText() const override { return text_; }

  // How wide a text would be, without making a label.
  static float measure(const std::string& text, float size);

 protected:
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  struct Piece {
    Ref<Texture> texture;
    Vec2 at;
    bool outline;
  };
  void layout();
  std::vector<std::vector<Vec2>> pens() const;  // of each line, one more than it has characters

  std::string text_;
  std::vector<Piece> pieces_;
  float fontSize_ = 24, lineHeight_ = 0, maxWidth_ = 0;
  float outline_ = 0, pixelScale_ = 1, squeeze_ = 1, shrink_ = 1;
  Color outlineColor_{0, 0, 0};
  Size box_, textSize_;
  HAlign hAlign_ = HAlign::Left;
  VAlign vAlign_ = VAlign::Top;
};

}  // namespace zaro
