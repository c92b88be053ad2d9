/*
 * Brings pictures and glyphs into GL textures and keeps pictures by their path. load and preload
 * go through fetch, which as a rule reads just the size from the head of the file and returns a
 * Texture at once. fill then has the pixels decoded in the background and sets the page when they
 * are there, so a texture may have a size and no page yet. place packs small pictures into rows of
 * shared pages, and the destructor of a Texture gives its span back through release. restore
 * forgets the GL names and fills the cached pictures again.
 */
#include "engine/texture.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <cstring>
#include <unordered_set>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/picture_size.h"
#include "engine/preparing.h"
#include "engine/texture_watch.h"

namespace zaro {
namespace {

constexpr int kPageSize = 2048, kLetterPageHeight = 1024;
constexpr int kLargestShared = 512;  // larger pictures get a texture of their own
// In bytes, four for a pixel: a page of 2048 by 2048 counts 16777216.
size_t allTextures = 0;
// Those that were made with video, so that restore also reaches textures that no page of the cache
// holds.
std::unordered_set<GlTexture*> living;

bool isShared(int width, int height) { return width <= kLargestShared && height <= kLargestShared; }

}  // namespace

// With one pixel around that repeats the edge, so that smooth scaling never draws a neighbour of its page in.
static Image framed(const Image& image) {
  int w = image.width + 2, h = image.height + 2;
  Image wide{w, h, std::vector<uint8_t>(size_t(w) * h * 4)};
  size_t line = size_t(image.width) * 4;
  for (int row = 0; row < h; ++row) {
    // Clamping repeats the outer rows: a picture of 3 by 2 becomes 5 by 4, with its rows taken
    // from 0, 0, 1, 1. There must be at least one pixel.
    const uint8_t* from = &image.pixels[size_t(std::clamp(row - 1, 0, image.height - 1)) * line];
    uint8_t* to = &wide.pixels[size_t(row) * w * 4];
    std::memcpy(to, from, 4);
    std::memcpy(to + 4, from, line);
    std::memcpy(to + 4 + line, from + line - 4, 4);
  }
  return wide;
}

// --- GL textures

GlTexture::GlTexture(int width, int height, const uint8_t* pixels) : width(width), height(height) {
  // Without video the object knows its size but keeps id 0; it isn't counted, and write does
  // nothing.
  if (!engine().hasVideo()) return;
  allTextures += size_t(width) * height * 4;
  living.insert(this);
  glGenTextures(1, &id);
  glBindTexture(GL_TEXTURE_2D, id);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

GlTexture::~GlTexture() {
  living.erase(this);
  // After restore the id is 0 as well, and the sum no longer holds these bytes: taking them off
  // would wrap it around.
  if (!id) return;
  allTextures -= size_t(width) * height * 4;
  if (Engine::exists() && engine().hasVideo()) glDeleteTextures(1, &id);
}

size_t textureBytes() { return allTextures; }

void GlTexture::write(int x, int y, int w, int h, const uint8_t* pixels) {
  if (!id) return;
  glBindTexture(GL_TEXTURE_2D, id);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, w, h, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

// --- shared pages: rows of like height, free spans are used again

struct TextureCache::Shelf {
  // Free spans of a row never touch each other, since release joins neighbours.
  int y, height;
  std::map<int, int> free;  // x -> width
};

struct TextureCache::Page {
  std::shared_ptr<GlTexture> texture;
  bool letters = false;
  // Rows are added but never removed, so the index in Texture::shelf_ stays right as long as the
  // page lives.
  std::vector<Shelf> shelves;
  int top = 0;
};

// The pictures of the only texture cache, for texture_watch.h.
static const std::unordered_map<std::string, Ref<Texture>>* held = nullptr;
static bool logsReleases = false;

std::vector<HeldTexture> heldTextures() {
  std::vector<HeldTexture> list;
  if (!held) return list;
  for (auto& [path, texture] : *held)
    list.push_back({path, texture->width(), texture->height(), texture->refCount() > 1});
  return list;
}

void showTextureLog(bool show) { logsReleases = show; }

TextureCache::TextureCache() {
  held = &textures_;
  Preparing::get().restorePictures = [this] { restore(); };
  // The Texture object stays and only gets a new place, so its holders can keep their references.
  Preparing::get().refill = [this](Texture& texture, const Image& image) { place(texture, framed(image), true); };
}
TextureCache::~TextureCache() { held = nullptr; }

Texture::~Texture() {
  // This runs before page_ is let go, so release can still find the page by it. The frame is why
  // the span starts one pixel further left and is two wider. A texture with a page of its own has
  // shelf_ -1 and gives nothing back.
  if (shelf_ >= 0 && Engine::exists()) engine().textures().release(page_.get(), shelf_, int(origin_.x) - 1, width_ + 2);
}

// Joins the span with free neighbours on both sides. With 100 free at 0 and 50 at 150, giving back
// 50 at 100 first makes 100 at 100, then 200 at 0. When the page is gone, as after restore,
// nothing happens.
void TextureCache::release(GlTexture* texture, int shelfIndex, int x, int width) {
  for (auto& page : pages_) {
    if (page->texture.get() != texture) continue;
    auto& free = page->shelves[shelfIndex].free;
    auto next = free.lower_bound(x);
    if (next != free.end() && next->first == x + width) {
      width += next->second;
      next = free.erase(next);
    }
    if (next != free.begin()) {
      auto before = std::prev(next);
      if (before->first + before->second == x) {
        before->second += width;
        return;
      }
    }
    free[x] = width;
    return;
  }
}

// Finds room on a page for a picture with its frame, and brings it there.
void TextureCache::place(Texture& texture, const Image& framed, bool letter) {
  // Row heights are multiples of 8. A height of 34 gives 40, and fits then takes rows up to 50
  // high, so that low pictures don't fill up high rows.
  int w = framed.width, h = framed.height, rowHeight = (h + 7) / 8 * 8;
  Page* page = nullptr;
  int shelfIndex = -1;
  auto fits = [&](Shelf& shelf) {
    return shelf.height >= h && shelf.height <= std::max(rowHeight + 8, rowHeight * 5 / 4) &&
           std::any_of(shelf.free.begin(), shelf.free.end(), [&](auto& span) { return span.second >= w; });
  };
  for (auto& candidate : pages_) {
    if (candidate->letters != letter) continue;
    auto found = std::find_if(candidate->shelves.begin(), candidate->shelves.end(), fits);
    if (found == candidate->shelves.end()) {
      if (candidate->top + rowHeight > candidate->texture->height) continue;
      candidate->shelves.push_back({candidate->top, rowHeight, {{0, kPageSize}}});
      candidate->top += rowHeight;
      found = candidate->shelves.end() - 1;
    }
    page = candidate.get();
    shelfIndex = int(found - candidate->shelves.begin());
    break;
  }
  if (!page) {
    auto fresh = std::make_unique<Page>();
    int height = letter ? kLetterPageHeight : kPageSize;
    fresh->letters = letter;
    fresh->texture = std::make_shared<GlTexture>(kPageSize, height, nullptr);
    // The middle of a white block of 8 by 8, so that linear filtering there meets only white. The
    // first row starts with its free span at 8 to keep the block.
    std::vector<uint8_t> white(8 * 8 * 4, 255);
    fresh->texture->write(0, 0, 8, 8, white.data());
    fresh->texture->white = {4.f / kPageSize, 4.f / float(height)};
    fresh->shelves.push_back({0, 8, {{8, kPageSize - 8}}});
    fresh->top = 8;
    pages_.push_back(std::move(fresh));
    // The second pass opens a row on the new page. A shared picture is at most 514 high with its
    // frame and takes a row of 520.
    return place(texture, framed, letter);
  }
  Shelf& shelf = page->shelves[shelfIndex];
  auto span = std::find_if(shelf.free.begin(), shelf.free.end(), [&](auto& free) { return free.second >= w; });
  int x = span->first, rest = span->second - w;
  shelf.free.erase(span);
  if (rest > 0) shelf.free[x + w] = rest;
  page->texture->write(x, shelf.y, w, h, framed.pixels.data());
  texture.page_ = page->texture;
  // The origin and size leave out the frame, which the destructor adds again.
  texture.origin_ = {float(x + 1), float(shelf.y + 1)};
  texture.width_ = w - 2;
  texture.height_ = h - 2;
  texture.shelf_ = shelfIndex;
}

// --- the cache

Ref<Texture> TextureCache::allocate(int width, int height, const uint8_t* pixels) {
  Ref<Texture> texture(new Texture);
  Image image{width, height, std::vector<uint8_t>(pixels, pixels + size_t(width) * height * 4)};
  place(*texture, framed(image), true);
  return texture;
}

Ref<Texture> TextureCache::create(const Image& image, bool own) {
  if (!image) return nullptr;
  Ref<Texture> texture(new Texture);
  if (!own && isShared(image.width, image.height)) {
    place(*texture, framed(image), false);
    return texture;
  }
  texture->page_ = std::make_shared<GlTexture>(image.width, image.height, image.pixels.data());
  texture->width_ = image.width;
  texture->height_ = image.height;
  return texture;
}

Ref<Texture> TextureCache::load(const std::string& path) {
  auto found = textures_.find(path);
  if (found != textures_.end()) return found->second;
  return path.empty() ? nullptr : fetch(path, true);
}

Ref<Texture> TextureCache::fetch(const std::string& path, bool soon) {
  auto& files = engine().files();
  auto [width, height] = pictureSize(files.read(path, kPictureHeadBytes).value_or(""));
  if (!width) {  // of another form, or none at all
    auto bytes = files.read(path);
    Image image = bytes ? decodeImage(*bytes) : Image();
    // A picture decoded here is complete at once and never enters waiting_. A failure isn't
    // stored, so the next load tries the file again.
    if (image) return textures_[path] = create(image);
    logError(bytes ? "not a picture: %s" : "no picture %s", path.c_str());
    return nullptr;
  }
  Ref<Texture> texture(new Texture);
  texture->width_ = width;
  texture->height_ = height;
  // Entered before its pixels are there: a second load of the path gets this same texture and
  // starts no second decoding.
  textures_[path] = texture;
  if (engine().hasVideo()) fill(texture, path, soon);
  return texture;
}

// Another thread decodes the picture; then it takes its place.
void TextureCache::fill(const Ref<Texture>& texture, const std::string& path, bool soon) {
  // The bare entry marks the texture as under way, which is how preload knows that it must wait.
  waiting_[texture.get()];
  auto& files = engine().files();
  auto image = std::make_shared<Image>();
  bool shared = isShared(texture->width_, texture->height_);
  auto decode = [file = files.find(path), image, &files, shared] {
    auto bytes = files.read(file);
    *image = bytes ? decodeImage(*bytes) : Image();
    if (shared && *image) *image = framed(*image);
  };
  // The reference held here keeps the count above one, so removeUnused leaves a texture alone
  // while it is being filled.
  auto show = [this, texture, path, image, shared] {
    if (!*image) logError("damaged picture %s", path.c_str());
    else if (shared) place(*texture, *image, false);
    else texture->page_ = std::make_shared<GlTexture>(image->width, image->height, image->pixels.data());
    // Taken out before the calls run, as they may load more and change waiting_. This happens for
    // a damaged picture too, or the count in preload would never reach zero.
    if (auto calls = waiting_.extract(texture.get()))
      for (auto& call : calls.mapped()) call();
  };
  Preparing::get().add(decode, show, soon);
}

void TextureCache::restore() {
  // Must come before the pages go: with id 0 their destructors neither delete a GL name, which may
  // belong to a new texture by then, nor subtract from the sum.
  for (GlTexture* texture : living) texture->id = 0;
  allTextures = 0;
  pages_.clear();
  for (auto& [path, texture] : textures_) {
    texture->page_ = nullptr;
    texture->shelf_ = -1;
    fill(texture, path, true);
  }
}

void TextureCache::preload(const std::vector<std::string>& paths, std::function<void()> done) {
  // Counts down what is under way; the last step is always a later one, so that `done` never runs inside this call.
  auto left = std::make_shared<size_t>(1);
  auto one = [left, done = std::move(done)] {
    if (--*left == 0 && done) done();
  };
  for (auto& path : paths) {
    auto known = textures_.find(path);
    Ref<Texture> texture = known == textures_.end() ? fetch(path, false) : known->second;
    auto calls = waiting_.find(texture.get());
    // Pictures that are complete or missing aren't waited for. Of three paths with one complete,
    // left goes from 1 to 3: two for the pictures and one for the posted call.
    if (calls == waiting_.end()) continue;
    ++*left;
    calls->second.push_back(one);
  }
  engine().post(one);
}

void TextureCache::removeUnused() {
  std::erase_if(textures_, [](auto& entry) {
    // One reference is the cache's own.
    bool unused = entry.second->refCount() == 1;
    if (unused && logsReleases) trace("texture released: %s", entry.first.c_str());
    return unused;
  });
  // Comes after the textures, whose destructors give up their hold on the pages; a page that only
  // the cache still holds shows nothing.
  std::erase_if(pages_, [](auto& page) { return page->texture.use_count() == 1; });
}

void TextureCache::clear() {
  textures_.clear();
  // Calls that still wait are dropped without being run.
  waiting_.clear();
}

}  // namespace zaro
