// Pictures as the drawing sees them. Small ones share big pages, so that most of a screen is drawn at once.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/ref.h"
#include "engine/geometry.h"

namespace zaro {

// Decoded pixels, premultiplied RGBA, top row first. May be made on any thread.
struct Image {
  int width = 0, height = 0;
  std::vector<uint8_t> pixels;
  explicit operator bool() const { return width > 0; }
};

// An empty image when the bytes are no picture (or an absurdly large one).
Image decodeImage(std::string_view bytes);
std::string encodePng(const Image& image);

// One texture of the GL driver.
class GlTexture {
 public:
  GlTexture(int width, int height, const uint8_t* pixels);
  ~GlTexture();
  GlTexture(const GlTexture&) = delete;
  void write(int x, int y, int width, int height, const uint8_t* pixels);

  unsigned id = 0;
  int width, height;
  Vec2 white{-1, -1};  // a place with a plain white pixel (0 to 1), when there is one
};

// A picture or part of one. Coordinates inside it are pixels from its top left corner.
class Texture : public RefCounted {
 public:
  int width() const { return width_; }
  int height() const { return height_; }
  Size size() const { return {float(width_), float(height_)}; }
  GlTexture* page() const { return page_.get(); }
  Vec2 pageOrigin() const { return origin_; }

 private:
  friend class TextureCache;
  friend class RenderTexture;
  ~Texture() override;

  std::shared_ptr<GlTexture> page_;
  Vec2 origin_;
  int width_ = 0, height_ = 0;
  int shelf_ = -1;
};

class TextureCache {
 public:
  TextureCache();
  ~TextureCache();

  // The picture of a file, through the search paths. Null (and an error in the log) when there is none.
  Ref<Texture> load(const std::string& path);
  // Decodes in the background; the picture is in the cache when `done` runs.
  void preload(const std::vector<std::string>& paths, std::function<void()> done);
  Ref<Texture> create(const Image& image, bool own = false);  // own: a page for itself, not shared
  // A dynamic place in the shared pages, for glyphs.
  Ref<Texture> allocate(int width, int height, const uint8_t* pixels);

  void removeUnused();
  void clear();
  size_t count() const { return textures_.size(); }

 private:
  friend class Texture;
  struct Page;
  struct Shelf;
  void place(Texture& texture, const Image& framed, bool letter);
  void release(GlTexture* page, int shelf, int x, int width);
  Ref<Texture> fetch(const std::string& path, bool soon);
  void fill(const Ref<Texture>& texture, const std::string& path, bool soon);
  void restore();

  std::unordered_map<std::string, Ref<Texture>> textures_;
  std::vector<std::unique_ptr<Page>> pages_;
  std::unordered_map<const Texture*, std::vector<std::function<void()>>> waiting_;  // for pixels that are under way
};

}  // namespace zaro
