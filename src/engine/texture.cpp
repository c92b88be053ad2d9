#include "engine/texture.h"

#include <GLES2/gl2.h>
#include <SDL2/SDL_image.h>

#include <algorithm>
#include <cstring>
#include <nlohmann/json.hpp>

#include "base/log.h"
#include "engine/engine.h"
#include "engine/files.h"

namespace zaro {
namespace {

constexpr int kPageSize = 2048;
constexpr int kLargestShared = 512;  // larger pictures get a texture of their own
constexpr int kLargestPicture = 8192;

}  // namespace

// --- pixels

Image decodeImage(std::string_view bytes) {
  Image image;
  SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
  SDL_Surface* loaded = stream ? IMG_Load_RW(stream, 1) : nullptr;
  if (!loaded) return image;
  SDL_Surface* rgba = nullptr;
  if (loaded->w <= kLargestPicture && loaded->h <= kLargestPicture)
    rgba = SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0);
  SDL_FreeSurface(loaded);
  if (!rgba) return image;
  image.width = rgba->w;
  image.height = rgba->h;
  image.pixels.resize(size_t(rgba->w) * rgba->h * 4);
  for (int y = 0; y < rgba->h; ++y) {
    auto from = static_cast<const uint8_t*>(rgba->pixels) + y * rgba->pitch;
    auto to = image.pixels.data() + size_t(y) * rgba->w * 4;
    for (int x = 0; x < rgba->w; ++x, from += 4, to += 4) {
      unsigned alpha = from[3];
      for (int i = 0; i < 3; ++i) to[i] = uint8_t((from[i] * alpha + 127) / 255);
      to[3] = uint8_t(alpha);
    }
  }
  SDL_FreeSurface(rgba);
  return image;
}

std::string encodePng(const Image& image) {
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(image.pixels.data()), image.width,
                                                            image.height, 32, image.width * 4, SDL_PIXELFORMAT_RGBA32);
  std::string bytes(size_t(image.width) * image.height * 4 + 65536, '\0');
  SDL_RWops* stream = SDL_RWFromMem(bytes.data(), int(bytes.size()));
  bool written = surface && IMG_SavePNG_RW(surface, stream, 0) == 0;
  bytes.resize(written ? size_t(SDL_RWtell(stream)) : 0);
  SDL_RWclose(stream);
  SDL_FreeSurface(surface);
  return bytes;
}

// --- GL textures

GlTexture::GlTexture(int width, int height, const uint8_t* pixels) : width(width), height(height) {
  if (!engine().hasVideo()) return;
  glGenTextures(1, &id);
  glBindTexture(GL_TEXTURE_2D, id);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

GlTexture::~GlTexture() {
  if (id && Engine::exists() && engine().hasVideo()) glDeleteTextures(1, &id);
}

void GlTexture::write(int x, int y, int w, int h, const uint8_t* pixels) {
  if (!id) return;
  glBindTexture(GL_TEXTURE_2D, id);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, w, h, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

// --- shared pages: rows of like height, free spans are used again

struct TextureCache::Shelf {
  int y, height;
  std::map<int, int> free;  // x -> width
};

struct TextureCache::Page {
  std::shared_ptr<GlTexture> texture;
  std::vector<Shelf> shelves;
  int top = 0;
};

TextureCache::TextureCache() = default;
TextureCache::~TextureCache() = default;

Texture::~Texture() {
  if (shelf_ >= 0 && Engine::exists()) engine().textures().release(page_.get(), shelf_, int(origin_.x) - 1, width_ + 2);
}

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

Ref<Texture> TextureCache::allocate(int width, int height, const uint8_t* pixels) {
  // One pixel around repeats the edge, so that smooth scaling never draws a neighbour in.
  int w = width + 2, h = height + 2, rowHeight = (h + 7) / 8 * 8;
  Page* page = nullptr;
  int shelfIndex = -1;
  auto fits = [&](Shelf& shelf) {
    return shelf.height >= h && shelf.height <= std::max(rowHeight + 8, rowHeight * 5 / 4) &&
           std::any_of(shelf.free.begin(), shelf.free.end(), [&](auto& span) { return span.second >= w; });
  };
  for (auto& candidate : pages_) {
    auto found = std::find_if(candidate->shelves.begin(), candidate->shelves.end(), fits);
    if (found == candidate->shelves.end()) {
      if (candidate->top + rowHeight > kPageSize) continue;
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
    fresh->texture = std::make_shared<GlTexture>(kPageSize, kPageSize, nullptr);
    std::vector<uint8_t> white(8 * 8 * 4, 255);
    fresh->texture->write(0, 0, 8, 8, white.data());
    fresh->texture->white = {4.f / kPageSize, 4.f / kPageSize};
    fresh->shelves.push_back({0, 8, {{8, kPageSize - 8}}});
    fresh->top = 8;
    pages_.push_back(std::move(fresh));
    return allocate(width, height, pixels);
  }
  Shelf& shelf = page->shelves[shelfIndex];
  auto span = std::find_if(shelf.free.begin(), shelf.free.end(), [&](auto& free) { return free.second >= w; });
  int x = span->first, rest = span->second - w;
  shelf.free.erase(span);
  if (rest > 0) shelf.free[x + w] = rest;

  std::vector<uint8_t> framed(size_t(w) * h * 4);
  for (int row = 0; row < h; ++row) {
    const uint8_t* from = pixels + size_t(std::clamp(row - 1, 0, height - 1)) * width * 4;
    uint8_t* to = framed.data() + size_t(row) * w * 4;
    std::memcpy(to, from, 4);
    std::memcpy(to + 4, from, size_t(width) * 4);
    std::memcpy(to + 4 + size_t(width) * 4, from + size_t(width - 1) * 4, 4);
  }
  page->texture->write(x, shelf.y, w, h, framed.data());

  Ref<Texture> texture(new Texture);
  texture->page_ = page->texture;
  texture->origin_ = {float(x + 1), float(shelf.y + 1)};
  texture->width_ = width;
  texture->height_ = height;
  texture->shelf_ = shelfIndex;
  return texture;
}

// --- the cache

Ref<Texture> TextureCache::create(const Image& image, bool own) {
  if (!image) return nullptr;
  if (!own && image.width <= kLargestShared && image.height <= kLargestShared)
    return allocate(image.width, image.height, image.pixels.data());
  Ref<Texture> texture(new Texture);
  texture->page_ = std::make_shared<GlTexture>(image.width, image.height, image.pixels.data());
  texture->width_ = image.width;
  texture->height_ = image.height;
  return texture;
}

Ref<Texture> TextureCache::load(const std::string& path) {
  auto found = textures_.find(path);
  if (found != textures_.end()) return found->second;
  if (path.empty()) return nullptr;
  auto bytes = engine().files().read(path);
  Image image = bytes ? decodeImage(*bytes) : Image();
  if (!image) {
    logError(bytes ? "not a picture: %s" : "no picture %s", path.c_str());
    return nullptr;
  }
  return textures_[path] = create(image);
}

void TextureCache::preload(const std::vector<std::string>& paths, std::function<void()> done) {
  std::vector<std::string> missing;
  for (auto& path : paths)
    if (!textures_.contains(path)) missing.push_back(path);
  auto images = std::make_shared<std::vector<Image>>(missing.size());
  engine().background(
      [missing, images, &files = engine().files()] {
        for (size_t i = 0; i < missing.size(); ++i)
          if (auto bytes = files.read(missing[i])) (*images)[i] = decodeImage(*bytes);
      },
      [this, missing, images, done = std::move(done)] {
        for (size_t i = 0; i < missing.size(); ++i) {
          if ((*images)[i]) textures_.try_emplace(missing[i], create((*images)[i]));
          else logError("no picture %s", missing[i].c_str());
        }
        if (done) done();
      });
}

bool TextureCache::addSheet(const std::string& name) {
  if (auto known = sheets_.find(name); known != sheets_.end()) return known->second;
  bool& good = sheets_[name] = false;
  auto bytes = engine().files().read(name + ".json");
  auto list = nlohmann::json::parse(bytes.value_or(""), nullptr, false);
  Ref<Texture> texture = load(name + ".png");
  if (!texture || !list.is_object() || !list["frames"].is_object()) {
    logError("damaged sprite sheet %s", name.c_str());
    return false;
  }
  for (auto& [frame, area] : list["frames"].items()) {
    if (!area.is_array() || area.size() < 4 ||
        !std::all_of(area.begin(), area.end(), [](auto& n) { return n.is_number(); })) {
      logError("damaged frame %s in sprite sheet %s", frame.c_str(), name.c_str());
      continue;
    }
    auto at = [&](size_t i, float otherwise) { return i < area.size() ? area[i].template get<float>() : otherwise; };
    Rect rect{at(0, 0), at(1, 0), at(2, 0), at(3, 0)};
    frames_[frame] = {texture, rect, {at(4, 0), at(5, 0)}, {at(6, rect.width), at(7, rect.height)}};
  }
  return good = true;
}

const SpriteFrame* TextureCache::frame(const std::string& name) const {
  auto found = frames_.find(name);
  return found == frames_.end() ? nullptr : &found->second;
}

void TextureCache::removeUnused() {
  std::erase_if(textures_, [](auto& entry) { return entry.second->refCount() == 1; });
}

void TextureCache::clear() {
  frames_.clear();
  sheets_.clear();
  textures_.clear();
}

}  // namespace zaro
