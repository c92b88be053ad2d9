#include "engine/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "base/text.h"
#include "engine/engine.h"
#include "engine/files.h"

namespace zaro {

struct Font::Face {
  ~Face() {
    if (face) FT_Done_Face(face);
  }
  std::string bytes;
  FT_Face face = nullptr;
};

Fonts::Fonts() { FT_Init_FreeType(reinterpret_cast<FT_Library*>(&library_)); }

Fonts::~Fonts() {
  fonts_.clear();
  faces_.clear();
  FT_Done_FreeType(static_cast<FT_Library>(library_));
}

std::shared_ptr<Font::Face> Fonts::open(const std::string& name) {
  auto known = faces_.find(name);
  if (known != faces_.end()) return known->second;
  auto face = std::make_shared<Font::Face>();
  // "file.ttc#2" names a face inside a collection.
  size_t hash = name.find('#');
  int index = hash == std::string::npos ? 0 : int(toInt(name.substr(hash + 1)));
  if (auto bytes = engine().files().read(name.substr(0, hash))) face->bytes = std::move(*bytes);
  if (face->bytes.empty() ||
      FT_New_Memory_Face(static_cast<FT_Library>(library_), reinterpret_cast<const FT_Byte*>(face->bytes.data()),
                         long(face->bytes.size()), index, &face->face) != 0) {
    logError("no font %s", name.c_str());
    face = name == default_ ? face : open(default_);
  }
  return faces_[name] = face;
}

Font& Fonts::font(const std::string& face, float pixels, float outline) {
  const std::string& name = face.empty() ? default_ : face;
  int size = std::max(1, int(std::lround(pixels)));
  std::string key = format("%s/%d/%.1f", name.c_str(), size, double(outline));
  auto& font = fonts_[key];
  if (font) return *font;
  font = std::make_unique<Font>();
  font->face_ = open(name);
  font->size_ = size;
  font->outline_ = outline;
  font->ascent_ = float(size) * 0.88f;
  font->descent_ = float(size) * 0.22f;
  font->lineHeight_ = std::round(float(size) * 1.25f);
  return *font;
}

const Glyph& Font::glyph(char32_t codepoint) {
  auto [known, fresh] = glyphs_.try_emplace(codepoint);
  Glyph& glyph = known->second;
  if (!fresh) return glyph;
  FT_Face face = face_->face;
  glyph.advance = float(size_) / 2;
  if (!face) return glyph;
  FT_Set_Pixel_Sizes(face, 0, FT_UInt(size_));
  if (FT_Load_Char(face, codepoint, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0) return glyph;
  glyph.advance = float(face->glyph->advance.x) / 64;
  FT_Glyph drawn;
  if (FT_Get_Glyph(face->glyph, &drawn) != 0) return glyph;
  if (outline_ > 0) {
    FT_Stroker stroker;
    FT_Stroker_New(face->glyph->library, &stroker);
    FT_Stroker_Set(stroker, FT_Fixed(outline_ * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&drawn, stroker, 0, 1);
    FT_Stroker_Done(stroker);
  }
  FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, nullptr, 1);
  auto bitmapGlyph = reinterpret_cast<FT_BitmapGlyph>(drawn);
  const FT_Bitmap& bitmap = bitmapGlyph->bitmap;
  if (bitmap.width && bitmap.rows) {
    std::vector<uint8_t> pixels(size_t(bitmap.width) * bitmap.rows * 4);
    for (unsigned y = 0; y < bitmap.rows; ++y)
      for (unsigned x = 0; x < bitmap.width; ++x)
        std::fill_n(&pixels[(size_t(y) * bitmap.width + x) * 4], 4, bitmap.buffer[int(y) * bitmap.pitch + int(x)]);
    glyph.texture = engine().textures().allocate(int(bitmap.width), int(bitmap.rows), pixels.data());
    glyph.offset = {float(bitmapGlyph->left), float(bitmapGlyph->top) - float(bitmap.rows)};
  }
  FT_Done_Glyph(drawn);
  return glyph;
}

}  // namespace zaro
