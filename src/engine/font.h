// Glyphs of the game's font, drawn once per size and outline and kept in the shared picture pages.
#pragma once
#include <map>
#include <memory>
#include <unordered_map>

#include "engine/texture.h"

namespace zaro {

struct Glyph {
  Ref<Texture> texture;  // null for blanks
  Vec2 offset;           // of its lower left corner from the pen, in pixels
  float advance = 0;
};

// The letters at one size in pixels, with one width of outline (0: the letter itself).
class Font {
 public:
  const Glyph& glyph(char32_t codepoint);
  float ascent() const { return ascent_; }
  float descent() const { return descent_; }  // below the base line, positive
  float lineHeight() const { return lineHeight_; }

 private:
  friend class Fonts;
  struct Face;
  std::shared_ptr<Face> face_;
  int size_ = 0;
  float outline_ = 0;
  float ascent_ = 0, descent_ = 0, lineHeight_ = 0;
  std::unordered_map<char32_t, Glyph> glyphs_;
};

class Fonts {
 public:
  Fonts();
  ~Fonts();

  Font& font(float pixels, float outlinePixels);

 private:
  void* library_ = nullptr;
  std::shared_ptr<Font::Face> face_;  // opened with the first letter
  std::map<std::pair<int, float>, std::unique_ptr<Font>> fonts_;
};

}  // namespace zaro
