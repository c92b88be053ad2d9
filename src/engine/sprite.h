// Pictures on the display: plain, stretched by nine slices, and rows of digits.
#pragma once
#include <string>

#include "engine/node.h"
#include "engine/texture.h"

namespace zaro {

class ShaderProgram;

class Sprite : public Node {
 public:
  Sprite();
  void ctor() { setAnchor({0.5f, 0.5f}); }
  void ctor(const std::string& picture);
  void ctor(const std::string& picture, const Rect& part);  // pixels from the top left
  void ctor(const Ref<Texture>& texture);

  bool setPicture(const std::string& picture);  // takes the new picture's size; false when there is none
  void setTexture(const Ref<Texture>& texture);
  void setTextureRect(const Rect& part);
  Texture* texture() const { return texture_.get(); }
  Size pictureSize() const { return {part_.width, part_.height}; }
  void setFlipped(bool x, bool y);
  void setShader(const Ref<ShaderProgram>& shader);

 protected:
  ~Sprite() override;
  void draw(Renderer& renderer, const DrawState& state) override;

  Ref<Texture> texture_;
  Rect part_;
  bool flipX_ = false, flipY_ = false;

 private:
  Ref<ShaderProgram> shader_;
};

// Keeps its corners while its middle stretches to the content size.
class Scale9Sprite : public Sprite {
 public:
  struct Margins {
    float left = 0, top = 0, right = 0, bottom = 0;
  };
  void ctor(const std::string& picture, Margins margins);
  void setMargins(Margins margins) { margins_ = margins; }

 protected:
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  Margins margins_;
};

// Numbers cut from a strip of equal glyphs, the first of which stands for `first`.
class DigitLabel : public Node {
 public:
  void ctor(const std::string& text, const std::string& strip, float glyphWidth, float glyphHeight, char first = '0');
  const std::string& text() const { return text_; }
  void setText(const std::string& text);
  std::string shownText() const override { return text_; }

 protected:
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  std::string text_;
  Ref<Texture> strip_;
  Size glyph_;
  char first_ = '0';
};

// Text in a font of pictures: a .fnt list in the common text form with its picture beside it.
class BitmapLabel : public Node {
 public:
  void ctor(const std::string& text, const std::string& font);
  const std::string& text() const { return text_; }
  void setText(const std::string& text);
  std::string shownText() const override { return text_; }

 protected:
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  struct Letters;
  static std::shared_ptr<const Letters> load(const std::string& font);

  std::string text_;
  std::shared_ptr<const Letters> letters_;
};

// A rectangle of one colour (the node's tint), filled or as an outline.
class ColorRect : public Node {
 public:
  void ctor(Size size, Color color, float opacity = 255, float lineWidth = 0);

 protected:
  void draw(Renderer& renderer, const DrawState& state) override;

 private:
  float line_ = 0;
};

}  // namespace zaro
