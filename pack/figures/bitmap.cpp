/*
 * Reads, draws, filters and writes pictures whose colours are multiplied by their opacity; the
 * mixing and clamping here rely on that. Hand-set pixels grow in enlarge(), which doubles them
 * twice along their edges and then brings them to the wanted size. resize() and blur() share one
 * filter and differ only in the weights they give it. Reading beyond a picture's rim yields clear
 * pixels, which the filters and cut() make use of.
 */
#include "pack/figures/bitmap.h"

#include <SDL2/SDL_image.h>
#include <librsvg/rsvg.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "pack/picture.h"

namespace zaro::pack {

// The file's colours aren't multiplied yet, so it's done here, rounded to the nearest: 200 at
// opacity 128 becomes 100. Rows are found by pitch, which may be more than four bytes a pixel.
Bitmap readBitmap(const std::filesystem::path& file) {
  SDL_Surface* loaded = IMG_Load(file.c_str());
  SDL_Surface* rgba = loaded ? SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0) : nullptr;
  SDL_FreeSurface(loaded);
  if (!rgba) throw std::runtime_error("can't read " + file.string() + ": " + SDL_GetError());
  Bitmap picture(rgba->w, rgba->h);
  for (int y = 0; y < rgba->h; ++y) {
    auto from = static_cast<const uint8_t*>(rgba->pixels) + size_t(y) * rgba->pitch;
    for (int x = 0; x < rgba->w; ++x, from += 4) {
      unsigned a = from[3];
      auto by = [a](unsigned c) { return uint8_t((c * a + 127) / 255); };
      picture.at(x, y) = {by(from[0]), by(from[1]), by(from[2]), uint8_t(a)};
    }
  }
  SDL_FreeSurface(rgba);
  return picture;
}

// Hands the pixels over as a plain run of bytes r, g, b, a. There must be at least one pixel,
// since the first one's address is taken.
std::string encodePicture(const Bitmap& picture) {
  return packPicture(picture.width, picture.height, &picture.pixels[0].r);
}

Bitmap drawSvg(const std::string& svg, int width, int height) {
  GError* error = nullptr;
  RsvgHandle* handle = rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error);
  if (!handle) throw std::runtime_error(std::string("damaged drawing: ") + error->message);
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
  cairo_t* pen = cairo_create(surface);
  RsvgRectangle page{0, 0, double(width), double(height)};
  // The result is only looked at after everything below is released, so a failed drawing leaves
  // nothing behind when it throws.
  bool good = rsvg_handle_render_document(handle, pen, &page, &error);
  cairo_surface_flush(surface);
  Bitmap picture(width, height);
  const uint8_t* from = cairo_image_surface_get_data(surface);
  int row = cairo_image_surface_get_stride(surface);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      // Cairo keeps a pixel as one 32-bit number with the opacity on top and the colours already
      // multiplied, so they are only sorted into place.
      uint32_t value = reinterpret_cast<const uint32_t*>(from + size_t(y) * row)[x];
      picture.at(x, y) = {uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value), uint8_t(value >> 24)};
    }
  }
  cairo_destroy(pen);
  cairo_surface_destroy(surface);
  g_object_unref(handle);
  if (!good) throw std::runtime_error(std::string("can't draw: ") + error->message);
  return picture;
}

namespace {

Pixel mix(Pixel from, Pixel to, int share /* of 256 */) {
  auto by = [share](int a, int b) { return uint8_t(a + (b - a) * share / 256); };
  return {by(from.r, to.r), by(from.g, to.g), by(from.b, to.b), by(from.a, to.a)};
}

// How unlike two pixels look: brightness weighs far more than the two colour parts, and opacity is
// added on its own. Opaque black and white are 765 apart, a grey step of 5 gives 15.
int difference(Pixel a, Pixel b) {
  int r = a.r - b.r, g = a.g - b.g, bl = a.b - b.b;
  int light = 299 * r + 587 * g + 114 * bl;
  int blue = -169 * r - 331 * g + 500 * bl, red = 500 * r - 419 * g - 81 * bl;
  return (std::abs(light) * 48 + std::abs(blue) * 7 + std::abs(red) * 6) / 16000 + std::abs(a.a - b.a) * 3 / 2;
}

// Doubles a picture. A corner of a pixel takes its neighbours' colour where an edge runs across it.
Bitmap twice(const Bitmap& source) {
  Bitmap result(source.width * 2, source.height * 2);
  for (int y = 0; y < source.height; ++y) {
    for (int x = 0; x < source.width; ++x) {
      Pixel centre = source.at(x, y);
      std::array<Pixel, 4> out;
      out.fill(centre);
      // The four corners by turning the neighbourhood: (dx, dy) -> (-dy, dx).
      for (int turn = 0; turn < 4; ++turn) {
        // The names below fit turn 0. At turn 1 "right" is the pixel below and "below" the one on
        // the left, so the same rules serve the lower left corner.
        auto near = [&](int dx, int dy) {
          for (int i = 0; i < turn; ++i) dx = -std::exchange(dy, dx);
          return source.get(x + dx, y + dy);
        };
        Pixel right = near(1, 0), below = near(0, 1);
        // An edge cuts this corner only if both neighbours differ from the centre.
        if (right == centre || below == centre) continue;
        Pixel corner = near(1, 1), upRight = near(1, -1), downLeft = near(-1, 1), up = near(0, -1), left = near(-1, 0);
        Pixel right2 = near(2, 0), right2Down = near(2, 1), below2 = near(0, 2), below2Right = near(1, 2);
        // Two sums weigh the diagonals: along is small when the edge runs from below to right and
        // cuts the corner off, across when it runs from the centre through the corner. The nearest
        // pair counts four times. If along is the larger, the corner stays as it is.
        int along = difference(centre, upRight) + difference(centre, downLeft) + difference(corner, below2) +
                    difference(corner, right2) + 4 * difference(below, right);
        int across = difference(below, left) + difference(below, below2Right) + difference(right, right2Down) +
                     difference(right, up) + 4 * difference(centre, corner);
        if (along > across) continue;
        // Of the two neighbours the one more like the centre gives the colour, which keeps the
        // step soft.
        Pixel ink = difference(centre, right) <= difference(centre, below) ? right : below;
        // Places in `out`: 0 1 / 2 3; the corner of this turn and its neighbours along the edges.
        static constexpr int kCorner[4] = {3, 2, 0, 1}, kUp[4] = {1, 3, 2, 0}, kSide[4] = {2, 0, 1, 3};
        Pixel &at = out[size_t(kCorner[turn])], &above = out[size_t(kUp[turn])], &beside = out[size_t(kSide[turn])];
        constexpr int kSame = 15;
        // Only a clear winner with a real edge around it is shaped further; a tie or a doubtful
        // case takes half of the neighbour's colour.
        bool sharp = along < across && ((difference(right, up) > kSame && difference(below, left) > kSame) ||
                                        (difference(centre, corner) <= kSame && difference(right, right2Down) > kSame &&
                                         difference(below, below2Right) > kSame) ||
                                        difference(centre, downLeft) <= kSame || difference(centre, upRight) <= kSame);
        if (!sharp) {
          at = mix(at, ink, 128);
          continue;
        }
        // Finds how the edge slopes. If right resembles downLeft it runs flat: the corner takes
        // three quarters of the ink and the quarter beside it one quarter. A steep edge does the
        // same with the quarter above, and both together give the corner seven eighths.
        int flat = difference(right, downLeft), steep = difference(below, upRight);
        bool isFlat = flat * 2 <= steep && !(centre == downLeft) && !(left == downLeft);
        bool isSteep = flat >= steep * 2 && !(centre == upRight) && !(up == upRight);
        at = mix(at, ink, isFlat && isSteep ? 224 : isFlat || isSteep ? 192 : 128);
        if (isFlat) beside = mix(beside, ink, 64);
        if (isSteep) above = mix(above, ink, 64);
      }
      result.at(x * 2, y * 2) = out[0];
      result.at(x * 2 + 1, y * 2) = out[1];
      result.at(x * 2, y * 2 + 1) = out[2];
      result.at(x * 2 + 1, y * 2 + 1) = out[3];
    }
  }
  return result;
}

// One line of a separable filter: for each target pixel the source pixels it takes and their weights.
struct Tap {
  int from;
  std::vector<float> weights;
};

std::vector<Tap> lanczosTaps(int from, int to) {
  std::vector<Tap> taps(size_t(to), Tap{});
  float step = float(from) / to, stretch = std::max(step, 1.f), reach = 2 * stretch;
  auto sinc = [](float x) { return x == 0 ? 1.f : std::sin(float(M_PI) * x) / (float(M_PI) * x); };
  for (int i = 0; i < to; ++i) {
    float middle = (i + 0.5f) * step - 0.5f, sum = 0;
    Tap& tap = taps[size_t(i)];
    tap.from = int(std::ceil(middle - reach));
    for (int j = tap.from; j <= middle + reach; ++j) {
      float x = (j - middle) / stretch;
      tap.weights.push_back(std::abs(x) < 2 ? sinc(x) * sinc(x / 2) : 0);
      sum += tap.weights.back();
    }
    // With a sum of 1 an even area keeps its colour.
    for (float& weight : tap.weights) weight /= sum;
  }
  return taps;
}

struct Sum {
  float r = 0, g = 0, b = 0, a = 0;
  void add(Pixel p, float weight) {
    r += p.r * weight;
    g += p.g * weight;
    b += p.b * weight;
    a += p.a * weight;
  }
  // Lanczos has negative weights, so a sum can leave its range at hard edges. Opacity is held
  // within 0 to 255 and the colours within the opacity, or drawOver() could run past 255.
  Pixel pixel() const {
    float alpha = std::clamp(a, 0.f, 255.f);
    auto by = [alpha](float c) { return uint8_t(std::clamp(c, 0.f, alpha) + 0.5f); };
    return {by(r), by(g), by(b), uint8_t(alpha + 0.5f)};
  }
};

// Goes across first, then down over the result, so a pixel costs the sum of both tap lengths
// instead of their product. The number of taps in each list sets the new size.
Bitmap filter(const Bitmap& source, const std::vector<Tap>& columns, const std::vector<Tap>& rows) {
  Bitmap wide(int(columns.size()), source.height);
  for (int y = 0; y < wide.height; ++y) {
    for (int x = 0; x < wide.width; ++x) {
      const Tap& tap = columns[size_t(x)];
      Sum sum;
      for (size_t i = 0; i < tap.weights.size(); ++i) sum.add(source.get(tap.from + int(i), y), tap.weights[i]);
      wide.at(x, y) = sum.pixel();
    }
  }
  Bitmap result(wide.width, int(rows.size()));
  for (int y = 0; y < result.height; ++y) {
    const Tap& tap = rows[size_t(y)];
    for (int x = 0; x < result.width; ++x) {
      Sum sum;
      for (size_t i = 0; i < tap.weights.size(); ++i) sum.add(wide.get(x, tap.from + int(i)), tap.weights[i]);
      result.at(x, y) = sum.pixel();
    }
  }
  return result;
}

}  // namespace

Bitmap resize(const Bitmap& picture, int width, int height) {
  return filter(picture, lanczosTaps(picture.width, width), lanczosTaps(picture.height, height));
}

// At scale 3 a picture of 50 by 60 grows to 200 by 240 and is then shrunk to 150 by 180. At
// exactly 4 the second step falls away.
Bitmap enlarge(const Bitmap& picture, float scale) {
  Bitmap large = twice(twice(picture));
  int width = int(std::lround(picture.width * scale)), height = int(std::lround(picture.height * scale));
  return width == large.width && height == large.height ? large : resize(large, width, height);
}

// Gives bell-shaped weights out to two and a half radii: radius 2 takes 11 pixels, 5 on each side.
// The radius must be above 0, as the weights divide by its square. The size stays, so ink at the
// rim fades into the clear outside.
Bitmap blur(const Bitmap& picture, float radius) {
  int reach = int(std::ceil(radius * 2.5f));
  std::vector<float> weights;
  float sum = 0;
  for (int i = -reach; i <= reach; ++i) sum += weights.emplace_back(std::exp(-i * i / (2 * radius * radius)));
  for (float& weight : weights) weight /= sum;
  auto taps = [&](int length) {
    std::vector<Tap> all;
    for (int i = 0; i < length; ++i) all.push_back({i - reach, weights});
    return all;
  };
  return filter(picture, taps(picture.width), taps(picture.height));
}

Bitmap cut(const Bitmap& picture, Area area) {
  Bitmap result(area.width, area.height);
  for (int y = 0; y < area.height; ++y)
    for (int x = 0; x < area.width; ++x) result.at(x, y) = picture.get(area.x + x, area.y + y);
  return result;
}

// What hangs over the ground's rim is skipped, so left and top may be negative. The sum fits a
// byte because a colour is never above its own opacity.
void drawOver(Bitmap& ground, const Bitmap& picture, int left, int top) {
  for (int y = std::max(0, -top); y < picture.height && top + y < ground.height; ++y) {
    for (int x = std::max(0, -left); x < picture.width && left + x < ground.width; ++x) {
      Pixel over = picture.at(x, y), &under = ground.at(left + x, top + y);
      auto by = [&](int above, int below) { return uint8_t(above + (below * (255 - over.a) + 127) / 255); };
      under = {by(over.r, under.r), by(over.g, under.g), by(over.b, under.b), by(over.a, under.a)};
    }
  }
}

// Opacity up to 3 counts as clear, so a faint rim doesn't widen the area. Without ink the width is
// 0, which callers have to check.
Area inkArea(const Bitmap& picture) {
  int left = picture.width, top = picture.height, right = -1, bottom = -1;
  for (int y = 0; y < picture.height; ++y) {
    for (int x = 0; x < picture.width; ++x) {
      if (picture.at(x, y).a > 3) {
        left = std::min(left, x);
        right = std::max(right, x);
        top = std::min(top, y);
        bottom = std::max(bottom, y);
      }
    }
  }
  return right < 0 ? Area{} : Area{left, top, right - left + 1, bottom - top + 1};
}

}  // namespace zaro::pack
