/*
 * Measures letters at once and has their pictures drawn later by jobs. Font::glyph() makes an
 * entry with the advance and puts an order into `wanted`; drawWanted(), which Preparing calls,
 * turns the orders into jobs that draw with pens, and a second step puts the pictures into
 * textures. One Face is shared by all sizes and outlines. `wanted`, `fonts` and the glyphs have no
 * lock, so they must stay with one thread; the mutex guards only the list of pens.
 */
#include "engine/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include <algorithm>
#include <cmath>
#include <mutex>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/preparing.h"

namespace zaro {

// FreeType's objects serve one thread at a time: the game thread measures with `face`, others draw with pens.
struct Font::Face {
  struct Pen {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
  };
  struct Drawn {
    Image image;
    Vec2 offset;
  };
  ~Face() {
    if (face) FT_Done_Face(face);
    // Closing a pen's library closes the face that was opened with it.
    for (Pen& pen : pens) FT_Done_FreeType(pen.library);
  }
  // Each pen has a library of its own, so drawing needs no lock. A pen is opened outside the lock,
  // as reading the font takes time, and there are never more pens than jobs that drew at once.
  Pen takePen() {
    {
      std::lock_guard lock(mutex);
      if (!pens.empty()) {
        Pen pen = pens.back();
        pens.pop_back();
        return pen;
      }
    }
    Pen pen;
    FT_Init_FreeType(&pen.library);
    FT_New_Face(pen.library, file.c_str(), 0, &pen.face);
    return pen;
  }
  void giveBack(Pen pen) {
    std::lock_guard lock(mutex);
    pens.push_back(pen);
  }
  static Drawn draw(FT_Face face, char32_t codepoint, int size, float outline);

  // Letters that labels have asked for since the last frame, and all fonts that have some.
  struct Order {
    Font* font;
    char32_t codepoint;
  };
  static inline std::vector<Order> wanted;
  static inline std::vector<Font*> fonts;
  static void drawWanted();
  static void removeUnused();
  static void restore();

  std::string file;
  FT_Face face = nullptr;
  std::mutex mutex;
  std::vector<Pen> pens;
};

static constexpr FT_Int32 kLoad = FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT;

Fonts::Fonts() {
  FT_Init_FreeType(reinterpret_cast<FT_Library*>(&library_));
  Preparing::get().collect = Font::Face::drawWanted;
  Preparing::get().removeLetters = Font::Face::removeUnused;
  Preparing::get().restoreLetters = Font::Face::restore;
}

Fonts::~Fonts() {
  // The orders and the list hold plain pointers to fonts, so they go before the fonts do. The
  // library is closed last, because the face was opened with it.
  Font::Face::wanted.clear();
  Font::Face::fonts.clear();
  fonts_.clear();
  face_.reset();
  FT_Done_FreeType(static_cast<FT_Library>(library_));
}

Font& Fonts::font(float pixels, float outline) {
  // Sizes are shared after rounding: 23.6 and 24.2 both use the font of 24 pixels. Tiny ones
  // become 1.
  int size = std::max(1, int(std::lround(pixels)));
  auto& font = fonts_[{size, outline}];
  if (font) return *font;
  if (!face_) {
    face_ = std::make_shared<Font::Face>();
    face_->file = engine().files().onDisk("game.otf");
    if (FT_New_Face(static_cast<FT_Library>(library_), face_->file.c_str(), 0, &face_->face) != 0)
      logError("no font game.otf");
  }
  font = std::make_unique<Font>();
  Font::Face::fonts.push_back(font.get());
  font->face_ = face_;
  font->size_ = size;
  font->outline_ = outline;
  font->ascent_ = float(size) * 0.88f;
  font->descent_ = float(size) * 0.22f;
  font->lineHeight_ = std::round(float(size) * 1.25f);
  return *font;
}

// The advance is known at once; another thread draws the letter, usually before the next frame.
const Glyph& Font::glyph(char32_t codepoint) {
  // Only the first call for a letter measures and orders it. The reference outlasts the adding of
  // other letters, but not removeUnused().
  auto [known, fresh] = glyphs_.try_emplace(codepoint);
  Glyph& glyph = known->second;
  if (!fresh) return glyph;
  glyph.advance = float(size_) / 2;
  FT_Face face = face_->face;
  if (!face) return glyph;
  FT_Fixed advance = 0;
  // All sizes measure with the same face, so it may still be set to another font's size.
  if (face->size->metrics.x_ppem != size_) FT_Set_Pixel_Sizes(face, 0, FT_UInt(size_));
  // The advance comes in 1/65536 pixels: 786432 is 12 pixels. On failure half the size stays.
  if (FT_Get_Advance(face, FT_Get_Char_Index(face, codepoint), kLoad, &advance) == 0)
    glyph.advance = std::round(float(advance) / 65536);
  if (engine().hasVideo()) Face::wanted.push_back({this, codepoint});
  return glyph;
}

Font::Face::Drawn Font::Face::draw(FT_Face face, char32_t codepoint, int size, float outline) {
  Drawn result;
  if (face->size->metrics.x_ppem != size) FT_Set_Pixel_Sizes(face, 0, FT_UInt(size));
  FT_Glyph drawn;
  if (FT_Load_Char(face, codepoint, kLoad) != 0 || FT_Get_Glyph(face->glyph, &drawn) != 0) return result;
  if (outline > 0) {
    FT_Stroker stroker;
    FT_Stroker_New(face->glyph->library, &stroker);
    // The stroker counts in 1/64 pixels: an outline of 2 is 128.
    FT_Stroker_Set(stroker, FT_Fixed(outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    // Keeps only the outer border, so the result is the letter grown by the outline and filled.
    // The last argument frees the glyph that it replaces, as in the next call, which leaves one to
    // free at the end.
    FT_Glyph_StrokeBorder(&drawn, stroker, 0, 1);
    FT_Stroker_Done(stroker);
  }
  FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, nullptr, 1);
  auto bitmapGlyph = reinterpret_cast<FT_BitmapGlyph>(drawn);
  const FT_Bitmap& bitmap = bitmapGlyph->bitmap;
  if (bitmap.width && bitmap.rows) {
    Image image{int(bitmap.width), int(bitmap.rows), std::vector<uint8_t>(size_t(bitmap.width) * bitmap.rows * 4)};
    for (unsigned y = 0; y < bitmap.rows; ++y) {
      for (unsigned x = 0; x < bitmap.width; ++x) {
        // The coverage goes into all four channels, which is white with premultiplied alpha: 128
        // gives 128, 128, 128, 128.
        std::fill_n(&image.pixels[(size_t(y) * bitmap.width + x) * 4], 4,
                    bitmap.buffer[int(y) * bitmap.pitch + int(x)]);
      }
    }
    // FreeType tells the top edge, the offset wants the bottom: top 20 with 26 rows gives -6,
    // below the base line.
    result = {std::move(image), {float(bitmapGlyph->left), float(bitmapGlyph->top) - float(bitmap.rows)}};
  }
  FT_Done_Glyph(drawn);
  return result;
}

void Font::Face::drawWanted() {
  constexpr size_t kAtOnce = 24;  // letters a job: enough to be worth it, few enough for several threads
  struct Letter {
    Order order;
    int size;
    float outline;
    Drawn drawn;
  };
  while (!wanted.empty()) {
    auto face = wanted.back().font->face_;
    auto letters = std::make_shared<std::vector<Letter>>();
    while (!wanted.empty() && wanted.back().font->face_ == face && letters->size() < kAtOnce) {
      Order order = wanted.back();
      wanted.pop_back();
      // Size and outline are copied here, so that the job never reads the Font. 60 letters of one
      // face make jobs of 24, 24 and 12.
      letters->push_back({order, order.font->size_, order.font->outline_, {}});
    }
    auto work = [face, letters] {
      Pen pen = face->takePen();
      for (Letter& letter : *letters)
        letter.drawn = draw(pen.face, letter.order.codepoint, letter.size, letter.outline);
      face->giveBack(pen);
    };
    Preparing::get().add(work, [letters] {
      for (Letter& letter : *letters) {
        // A letter without a picture, such as a space, gets one transparent pixel. So its glyph
        // has a texture too, by which restore() and removeUnused() tell drawn letters from those
        // still waiting.
        static const Image blank{1, 1, std::vector<uint8_t>(4)};
        const Image& image = letter.drawn.image ? letter.drawn.image : blank;
        auto known = letter.order.font->glyphs_.find(letter.order.codepoint);
        if (known == letter.order.font->glyphs_.end()) continue;  // let go meanwhile
        Glyph& glyph = known->second;
        // After restore() the texture is there already and is filled again in place, so that
        // whoever holds it needn't ask anew.
        if (glyph.texture) Preparing::get().refill(*glyph.texture, image);
        else glyph.texture = engine().textures().allocate(image.width, image.height, image.pixels.data());
        glyph.offset = letter.drawn.offset;
      }
    });
  }
}

void Font::Face::restore() {
  for (Font* font : fonts) {
    for (auto& [codepoint, glyph] : font->glyphs_)
      if (glyph.texture) wanted.push_back({font, codepoint});
  }
}

void Font::Face::removeUnused() {
  for (Font* font : fonts) {
    // A count of 1 means that only the glyph itself holds the texture. Letters without a texture
    // stay, as their drawing is still to come.
    std::erase_if(font->glyphs_,
                  [](auto& entry) { return entry.second.texture && entry.second.texture->refCount() == 1; });
  }
}

}  // namespace zaro
