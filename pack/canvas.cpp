/*
 * Draws pictures in memory with cairo: SVG documents through librsvg, and photos that are scaled,
 * cut and recoloured pixel by pixel. A photo is first laid out on a layer of its own, then changed
 * there step by step, and only at the end painted on the canvas with its shadow. All pixels are
 * premultiplied ARGB32, on a little-endian machine the bytes blue, green, red, alpha, and the
 * helpers count on that order. No colour byte may exceed its alpha, which is why so many steps
 * clamp to it.
 */
#include "pack/canvas.h"

#include <SDL_image.h>
#include <librsvg/rsvg.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "pack/figures/bitmap.h"
#include "pack/picture.h"
#include "pack/svg.h"

namespace zaro::pack {

Surface makeSurface(int width, int height) {
  return {cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height), cairo_surface_destroy};
}

// SDL delivers plain colours, while cairo expects them multiplied by alpha, so each pixel is
// converted on the way.
Surface loadPicture(const std::string& file) {
  using Sdl = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
  Sdl raw(IMG_Load(file.c_str()), SDL_FreeSurface);
  if (!raw) throw std::runtime_error("can't read " + file + ": " + IMG_GetError());
  Sdl pixels(SDL_ConvertSurfaceFormat(raw.get(), SDL_PIXELFORMAT_ARGB8888, 0), SDL_FreeSurface);
  Surface surface = makeSurface(pixels->w, pixels->h);
  int stride = cairo_image_surface_get_stride(surface.get());
  for (int y = 0; y < pixels->h; ++y) {
    auto* from = reinterpret_cast<const uint32_t*>(static_cast<const char*>(pixels->pixels) + y * pixels->pitch);
    auto* to = reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(surface.get()) + y * stride);
    for (int x = 0; x < pixels->w; ++x) {
      uint32_t c = from[x], a = c >> 24;
      // Adding 127 rounds to the nearest value: 201 at alpha 128 becomes 101, where a bare
      // division would give 100.
      auto part = [&](int shift) { return (((c >> shift & 255) * a + 127) / 255) << shift; };
      to[x] = a << 24 | part(16) | part(8) | part(0);
    }
  }
  cairo_surface_mark_dirty(surface.get());
  return surface;
}

namespace {

// Direct access to a surface's bytes: cairo's pending drawing is flushed at the start, and the
// destructor tells cairo that the bytes have changed. It doesn't own the surface, which must
// outlive it.
struct Pixels {
  explicit Pixels(cairo_surface_t* surface)
      : surface(surface),
        width(cairo_image_surface_get_width(surface)),
        height(cairo_image_surface_get_height(surface)) {
    cairo_surface_flush(surface);
    data = cairo_image_surface_get_data(surface);
    stride = cairo_image_surface_get_stride(surface);
  }
  ~Pixels() { cairo_surface_mark_dirty(surface); }
  uint8_t* at(int x, int y) { return data + y * stride + x * 4; }

  cairo_surface_t* surface;
  int width, height, stride;
  uint8_t* data;
};

// std::lround is a call for each value.
uint8_t nearest(double value) { return uint8_t(value + 0.5); }

// Three passes of a moving average come close to a soft lens. Edges are held, so that no dark rim creeps in.
void blur(cairo_surface_t* surface, double strength) {
  Pixels p(surface);
  // The window reaches r pixels to both sides: a strength of 40 gives r = 36 and a window of 73
  // pixels.
  int r = std::max(1, int(std::lround(strength * 0.9)));
  auto pass = [&](int lines, int length, auto at) {
    std::vector<uint8_t> line(size_t(length) * 4);
    for (int i = 0; i < lines; ++i) {
      // The line is copied first, because the pass writes its results back in place while the
      // window still needs the old values.
      for (int k = 0; k < length; ++k) std::memcpy(&line[size_t(k) * 4], at(i, k), 4);
      int sum[4] = {};
      auto sample = [&](int k) { return &line[size_t(std::clamp(k, 0, length - 1)) * 4]; };
      for (int k = -r; k <= r; ++k)
        for (int c = 0; c < 4; ++c) sum[c] += sample(k)[c];
      // The sum slides along: after each pixel the next one on the right enters and the last one
      // on the left leaves. The work therefore doesn't grow with r.
      for (int k = 0; k < length; ++k) {
        for (int c = 0; c < 4; ++c) {
          at(i, k)[c] = uint8_t(sum[c] / (2 * r + 1));
          sum[c] += sample(k + r + 1)[c] - sample(k - r)[c];
        }
      }
    }
  };
  for (int i = 0; i < 3; ++i) {
    pass(p.height, p.width, [&](int y, int x) { return p.at(x, y); });
    pass(p.width, p.height, [&](int x, int y) { return p.at(x, y); });
  }
}

// A part of a painting, so many times as large: Lanczos keeps the edges that cairo's filters leave soft or in steps.
Surface enlarge(cairo_surface_t* surface, const Box& part, int times) {
  constexpr int kTaps = 6;
  std::vector<float> weights;  // of the nearest pixels, for each place between two of them
  for (int i = 0; i < times; ++i) {
    // The middle of a new pixel, measured from the middle of an old one. With times = 2 the places
    // are -0.25 and 0.25, and every further group of two repeats them, so one set of weights for
    // each i is enough.
    double place = (i + 0.5) / times - 0.5, sum = 0;
    for (int k = 0; k < kTaps; ++k) {
      double x = M_PI * (place - std::floor(place) - (k - kTaps / 2 + 1));
      // The Lanczos window of three pixels to each side. At x = 0 the formula would be 0 / 0,
      // which happens with odd factors: for times = 3 and i = 1 the place is exactly 0.
      weights.push_back(std::abs(x) < 1e-6 ? 1 : float(3 * std::sin(x) * std::sin(x / 3) / (x * x)));
      sum += weights.back();
    }
    // The weights must add up to one, or even areas would change in brightness.
    for (int k = 0; k < kTaps; ++k) weights[size_t(i * kTaps + k)] /= float(sum);
  }
  Pixels from(surface);
  int left = int(part.x), top = int(part.y), width = int(part.w), height = int(part.h);
  // Stretched across first, then down: two runs of six pixels for each result instead of one of
  // 36.
  Surface wide = makeSurface(width * times, height), whole = makeSurface(width * times, height * times);
  Pixels across(wide.get()), to(whole.get());
  auto stretch = [&](int lines, int length, auto source, auto target) {
    for (int line = 0; line < lines; ++line) {
      for (int i = 0; i < length * times; ++i) {
        // With times = 2, pixel 5 lies at 2.25 in the source, so its six taps are 0 to 5, and it
        // uses the weights of place 5 % 2 = 1.
        int first = int(std::floor((i + 0.5) / times - 0.5)) - kTaps / 2 + 1;
        float sum[4] = {};
        for (int k = 0; k < kTaps; ++k) {
          const uint8_t* pixel = source(line, std::clamp(first + k, 0, length - 1));
          for (int c = 0; c < 4; ++c) sum[c] += weights[size_t(i % times * kTaps + k)] * pixel[c];
        }
        uint8_t* pixel = target(line, i);
        // Lanczos overshoots at hard edges, hence the clamps. Alpha comes first, as it is the
        // upper limit for the colours.
        pixel[3] = nearest(std::clamp(sum[3], 0.f, 255.f));
        for (int c = 0; c < 3; ++c) pixel[c] = nearest(std::clamp(sum[c], 0.f, float(pixel[3])));
      }
    }
  };
  // Taps are held within the part, not within the whole source, so pixels at its rim repeat. The
  // caller has to add a margin if the rim will be seen.
  stretch(
      height, width, [&](int y, int x) { return from.at(left + x, top + y); },
      [&](int y, int x) { return across.at(x, y); });
  stretch(
      to.width, height, [&](int x, int y) { return across.at(x, y); }, [&](int x, int y) { return to.at(x, y); });
  return whole;
}

// A part of a picture of hand-set pixels, so many times as large: its edges become lines, not steps.
Surface redraw(cairo_surface_t* surface, const Box& part, int times) {
  // Goes through a Bitmap and the enlarge() that takes one. Bitmap wants red first and cairo's
  // bytes have blue first, so the order is swapped on the way in and back again on the way out.
  // The values stay premultiplied.
  Pixels from(surface);
  Bitmap small(int(part.w), int(part.h));
  for (int y = 0; y < small.height; ++y) {
    for (int x = 0; x < small.width; ++x) {
      const uint8_t* p = from.at(int(part.x) + x, int(part.y) + y);
      small.at(x, y) = {p[2], p[1], p[0], p[3]};
    }
  }
  Bitmap large = enlarge(small, float(times));
  Surface whole = makeSurface(large.width, large.height);
  Pixels to(whole.get());
  for (int y = 0; y < large.height; ++y) {
    for (int x = 0; x < large.width; ++x) {
      Pixel p = large.at(x, y);
      uint8_t* at = to.at(x, y);
      at[0] = p.b;
      at[1] = p.g;
      at[2] = p.r;
      at[3] = p.a;
    }
  }
  return whole;
}

void regrade(cairo_surface_t* surface, const Photo& photo) {
  Pixels p(surface);
  double tint[3] = {};
  if (!photo.tint.empty()) {
    // The lowest byte of the number goes to tint[0], which meets the pixel's first byte, blue,
    // further down.
    auto value = std::stoul(color(photo.tint).substr(1), nullptr, 16);
    for (int c = 0; c < 3; ++c) tint[c] = double(value >> (8 * c) & 255) / 255;
  }
  for (int y = 0; y < p.height; ++y) {
    for (int x = 0; x < p.width; ++x) {
      uint8_t* pixel = p.at(x, y);
      double a = pixel[3] / 255.0;
      // Nothing is to be seen here, and the division by alpha below would fail.
      if (a == 0) continue;
      double c[3];
      for (int i = 0; i < 3; ++i) c[i] = pixel[i] / 255.0 / a;
      // The weights stand in the order blue, green, red and add up to one.
      double grey = 0.11 * c[0] + 0.59 * c[1] + 0.3 * c[2];
      for (int i = 0; i < 3; ++i) {
        // A colour of 0 leaves only grey, 1 changes nothing, and more than 1 makes the colours
        // stronger.
        double v = grey + (c[i] - grey) * photo.color;
        // A tint keeps light and dark, like coloured glass.
        v += (tint[i] * (0.25 + 1.1 * grey) - v) * photo.tinted;
        // Contrast turns around 0.45: at 2, a value of 0.6 becomes 0.75 and 0.3 becomes 0.15.
        v = (v - 0.45) * photo.contrast + 0.45;
        pixel[i] = nearest(std::clamp(v * photo.light, 0.0, 1.0) * a * 255);
      }
    }
  }
}

// Fades out the picture's edges, or the painting's own where it ends within the picture.
void fadeEdges(cairo_surface_t* surface, const Photo& photo, const Box& painting) {
  Pixels p(surface);
  // A share of 0 means no fading at that edge and also avoids dividing by it. With a share of 0.2,
  // a place at 0.05 gives 0.25.
  auto edge = [](double place, double share) { return share > 0 ? std::clamp(place / share, 0.0, 1.0) : 1.0; };
  for (int y = 0; y < p.height; ++y) {
    for (int x = 0; x < p.width; ++x) {
      double v = (y + 0.5 - painting.y) / painting.h, u = (x + 0.5 - painting.x) / painting.w;
      double k = edge(v, photo.fadeTop) * edge(1 - v, photo.fadeBottom) * edge(u, photo.fadeLeft) *
                 edge(1 - u, photo.fadeRight);
      if (k >= 1) continue;
      // Smooths the ramp at both ends: 0.25 becomes about 0.16, while 0.5 stays.
      k = k * k * (3 - 2 * k);
      for (int c = 0; c < 4; ++c) p.at(x, y)[c] = nearest(p.at(x, y)[c] * k);
    }
  }
}

uint8_t brightest(const uint8_t* pixel) { return std::max({pixel[0], pixel[1], pixel[2]}); }

// Marks the surface that spreads from where it `begins` as far as its pixels `belong` to it.
std::vector<bool> findGround(Pixels& p, auto begins, auto belongs) {
  std::vector<bool> ground(size_t(p.width * p.height));
  std::vector<std::pair<int, int>> open;
  auto reach = [&](int x, int y) {
    // The bounds are tested before the pixel is touched. A pixel is marked as soon as it is
    // reached, so it enters the open list only once.
    if (x < 0 || y < 0 || x >= p.width || y >= p.height || ground[size_t(y * p.width + x)] || !belongs(p.at(x, y)))
      return;
    ground[size_t(y * p.width + x)] = true;
    open.emplace_back(x, y);
  };
  for (int y = 0; y < p.height; ++y) {
    for (int x = 0; x < p.width; ++x)
      if (begins(x, y)) reach(x, y);
  }
  while (!open.empty()) {
    auto [x, y] = open.back();
    open.pop_back();
    reach(x - 1, y);
    reach(x + 1, y);
    reach(x, y - 1);
    reach(x, y + 1);
  }
  return ground;
}

// Clears the black that a thing is painted on. A glow in it stays as light.
void cutBlack(cairo_surface_t* surface) {
  Pixels p(surface);
  // The ground starts only at nearly pure black and then spreads through anything below 12. A dark
  // grey spot inside the thing stays unless it is joined to such black.
  auto ground = findGround(
      p, [&](int x, int y) { return p.at(x, y)[3] && brightest(p.at(x, y)) < 2; },
      [](const uint8_t* c) { return brightest(c) < 12; });
  std::vector<uint8_t> opacity(ground.size());
  for (int y = 0; y < p.height; ++y) {
    for (int x = 0; x < p.width; ++x) {
      // On the edge, a thing's colour is mixed with black: as much as it is darker than what lies beside it.
      int light = brightest(p.at(x, y)), beside = light;
      bool edge = false;
      for (int v = std::max(0, y - 1); v <= std::min(p.height - 1, y + 1); ++v) {
        for (int u = std::max(0, x - 1); u <= std::min(p.width - 1, x + 1); ++u) {
          edge |= ground[size_t(v * p.width + u)];
          beside = std::max<int>(beside, brightest(p.at(u, v)));
        }
      }
      size_t i = size_t(y * p.width + x);
      // Ground keeps its brightness as alpha, so a glow of 8 becomes a faint 8. An edge pixel of
      // 60 beside 200 gets 255 * 60 / 200 = 76. In both cases alpha is no less than the colour.
      // The divisor can't be 0: where the ground touches a dark pixel only at a corner, the pixels
      // between them have at least 12.
      opacity[i] = ground[i] ? uint8_t(light) : edge ? uint8_t(255 * light / beside) : p.at(x, y)[3];
    }
  }
  for (int y = 0; y < p.height; ++y)
    for (int x = 0; x < p.width; ++x) p.at(x, y)[3] = opacity[size_t(y * p.width + x)];
}

// Clears the bright, pale surface that begins at the upper edge.
void cutSky(cairo_surface_t* surface) {
  Pixels p(surface);
  // Only what is joined to the top row counts as sky; a pale wall further down stays unless the
  // sky runs into it.
  auto sky = findGround(
      p, [](int, int y) { return y == 0; },
      [](const uint8_t* c) {
        auto [low, high] = std::minmax({c[0], c[1], c[2]});
        // Bright and nearly grey: 200, 180, 170 belongs to it, but 250, 200, 190 doesn't, as its
        // channels lie 60 apart.
        return low >= 118 && high - low <= 48;
      });
  // Each pixel keeps the share of its neighbourhood that is no sky, so that the edge is soft.
  for (int y = 0; y < p.height; ++y) {
    for (int x = 0; x < p.width; ++x) {
      int count = 0, land = 0;
      for (int v = std::max(0, y - 1); v <= std::min(p.height - 1, y + 1); ++v) {
        for (int u = std::max(0, x - 1); u <= std::min(p.width - 1, x + 1); ++u) {
          ++count;
          land += !sky[size_t(v * p.width + u)];
        }
      }
      // With 3 sky pixels among 9, the pixel keeps two thirds of its colour and alpha. At the
      // picture's border count is smaller, so the share still holds.
      if (land < count)
        for (int c = 0; c < 4; ++c) p.at(x, y)[c] = uint8_t(p.at(x, y)[c] * land / count);
    }
  }
}

// Lays the last columns over the first ones and cuts from one to the other where they differ least: the picture can
// stand beside itself.
Surface closeLoop(cairo_surface_t* surface, int columns) {
  constexpr int kSoft = 20;  // the cut is this wide
  Pixels from(surface);
  // The result is narrower by the overlap. Its first column comes from source column to.width, the
  // right neighbour of the one it ends with, and that closes the loop. The second surface is for a
  // strongly blurred copy, which holds the broad light without the detail.
  Surface closed = makeSurface(from.width - columns, from.height), light = makeSurface(from.width, from.height);
  {
    Cairo cairo(cairo_create(light.get()), cairo_destroy);
    cairo_set_source_surface(cairo.get(), surface, 0, 0);
    cairo_paint(cairo.get());
  }
  blur(light.get(), 40);
  Pixels to(closed.get()), soft(light.get());
  // How much a cut down to here differs at the least.
  std::vector<std::vector<int>> cost(size_t(to.height), std::vector<int>(size_t(columns)));
  // On a tie the cut goes straight on, as a side must be cheaper to win.
  auto better = [&](int y, int x) {  // of the three places above
    int best = x;
    for (int side : {x - 1, x + 1})
      if (side >= 0 && side < columns && cost[size_t(y)][size_t(side)] < cost[size_t(y)][size_t(best)]) best = side;
    return best;
  };
  for (int y = 0; y < to.height; ++y) {
    for (int x = 0; x < columns; ++x) {
      int& here = cost[size_t(y)][size_t(x)];
      // The toll of 4096 is more than the three channels of one pixel can differ (765), which
      // keeps the cut and its soft band away from both ends of the overlap.
      if (x < kSoft || x >= columns - kSoft) here = 1 << 12;  // both ends stay as they are
      for (int c = 0; c < 3; ++c) here += std::abs(from.at(x, y)[c] - from.at(x + to.width, y)[c]);
      // Each place adds the cheapest way that leads to it, so the last row holds the cost of
      // complete cuts and the search can start from there.
      if (y > 0) here += cost[size_t(y - 1)][size_t(better(y - 1, x))];
    }
  }
  auto& last = cost.back();
  int cut = int(std::min_element(last.begin(), last.end()) - last.begin());
  // Runs upwards, because the cut is known at the bottom and is traced back row by row.
  for (int y = to.height - 1; y >= 0; --y) {
    for (int x = 0; x < to.width; ++x) {
      // k switches sharply at the cut: with the cut at 100 it is 0 up to x = 90, 0.5 at 100 and 1
      // from 110 on. run climbs slowly over the whole overlap.
      double k = std::clamp(double(x - cut) / kSoft + 0.5, 0.0, 1.0), run = std::min(1.0, double(x) / columns);
      uint8_t* pixel = to.at(x, y);
      std::memcpy(pixel, from.at(x, y), 4);
      if (x >= columns) continue;
      const uint8_t* a = from.at(x + to.width, y);
      const uint8_t* b = from.at(x, y);
      const uint8_t* lightA = soft.at(x + to.width, y);
      const uint8_t* lightB = soft.at(x, y);
      pixel[3] = nearest(a[3] * (1 - run) + b[3] * run);
      for (int c = 0; c < 3; ++c) {
        // Detail, which is the pixel less its light, changes over at the cut, while the broad
        // light fades across the full overlap. Different brightness on the two sides therefore
        // leaves no visible seam at the cut.
        pixel[c] = nearest(
            std::clamp((a[c] - lightA[c]) * (1 - k) + (b[c] - lightB[c]) * k + lightA[c] * (1 - run) + lightB[c] * run,
                       0.0, double(pixel[3])));
      }
    }
    // Only after the row is drawn, since the row still needs its own cut.
    if (y > 0) cut = better(y - 1, cut);
  }
  return closed;
}

// Where a picture is drawn at all; its shadow doesn't count.
Box drawnPart(cairo_surface_t* surface) {
  Pixels p(surface);
  int left = p.width, top = p.height, right = 0, bottom = 0;
  for (int y = 0; y < p.height; ++y) {
    for (int x = 0; x < p.width; ++x) {
      if (p.at(x, y)[3] > 180) {
        left = std::min(left, x);
        top = std::min(top, y);
        right = std::max(right, x + 1);
        // Rows come from top to bottom, so the latest one is the lowest and needs no max.
        bottom = y + 1;
      }
    }
  }
  return {double(left), double(top), double(right - left), double(bottom - top)};
}

// Four quarter circles, clockwise from the upper right corner; cairo draws the straight sides
// between them by itself. The new sub-path keeps a line from being drawn from wherever the canvas
// last stood.
void roundedPath(cairo_t* canvas, const Box& box, double r) {
  cairo_new_sub_path(canvas);
  cairo_arc(canvas, box.x + box.w - r, box.y + r, r, -M_PI / 2, 0);
  cairo_arc(canvas, box.x + box.w - r, box.y + box.h - r, r, 0, M_PI / 2);
  cairo_arc(canvas, box.x + r, box.y + box.h - r, r, M_PI / 2, M_PI);
  cairo_arc(canvas, box.x + r, box.y + r, r, M_PI, 3 * M_PI / 2);
  cairo_close_path(canvas);
}

// Boxes that don't meet give a negative width or height, not zero.
Box overlap(const Box& a, const Box& b) {
  double x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::min(a.x + a.w, b.x + b.w) - x, std::min(a.y + a.h, b.y + b.h) - y};
}

// The painting as it fills a picture of this size, and where in it there is painting at all.
std::pair<Surface, Box> layOut(const Photo& photo, int w, int h) {
  Surface source = loadPicture(photo.file);
  // Done before the size is worked out, because drawnPart() goes by alpha and would otherwise
  // count the black as well.
  if (photo.cutBlack) cutBlack(source.get());
  const Box all{0, 0, double(cairo_image_surface_get_width(source.get())),
                double(cairo_image_surface_get_height(source.get()))};
  const Box view{0, 0, double(w), double(h)};
  const Box& target = photo.target;
  Box part = photo.trim ? drawnPart(source.get()) : photo.part.w > 0 ? photo.part : all;
  double across = target.w / part.w;
  double down = target.h / part.h;
  // For a part of 100x100 and a target of 300x200, across is 3 and down is 2: a whole picture
  // takes 2, a trimmed one 1.68 to leave a margin, and any other takes 3 and is cut off above and
  // below.
  double scale = photo.trim    ? 0.84 * std::min(across, down)
                 : photo.whole ? std::min(across, down)
                               : std::max(across, down);
  // The point of the source that comes to the middle of the target's lower edge (or, for a plain part, of the target).
  double middle = part.x + part.w / 2, level = photo.whole ? part.y + part.h : part.y + part.h / 2;
  // With a share of 0.5, a target 200 high and a face of 50, the wish is a scale of 2. If the
  // source is 400 high and faceY is 100, the room allows only 186 / 330 = 0.56, and the smaller
  // one counts.
  if (photo.faceShare > 0) {
    // As large as the room above the crown allows, unless the face would become larger than asked for.
    scale =
        std::min(photo.faceShare * target.h / photo.face, 0.93 * target.h / (all.h - photo.faceY + photo.face * 0.6));
    middle = photo.faceX;
  }
  // w includes the extra columns for the overlap here, which target.w doesn't, so the width is
  // measured anew.
  if (photo.loop > 0) scale = std::max(w / part.w, down);

  // Where the source's upper left corner comes to lie in the layer. A whole picture stands on the
  // lower edge, others are centred.
  double left = w / 2.0 - middle * scale, top = (photo.whole ? h : h / 2.0) - level * scale;
  bool opaque = photo.file.ends_with(".jpg");  // the colours of its edges run on beyond it
  // Flipping mirrors the canvas below, so left stays as it is, and only this box has to be
  // mirrored by hand.
  Box painting{photo.flip ? w - left - all.w * scale : left, top, all.w * scale, all.h * scale};
  if (scale > 1.2) {
    // Enlarged by the next whole factor, and cairo shrinks the rest: a scale of 2.5 means 3 times
    // here and then 0.83.
    int times = int(std::ceil(scale));
    constexpr double kRim = 4;
    // Only what will be seen is enlarged, in source pixels, with a rim so that the filters find
    // real neighbours at the borders.
    Box seen = overlap({std::floor(-left / scale) - kRim, std::floor(-top / scale) - kRim,
                        std::ceil(w / scale) + 2 * kRim + 1, std::ceil(h / scale) + 2 * kRim + 1},
                       all);
    source = photo.trim ? redraw(source.get(), seen, times) : enlarge(source.get(), seen, times);
    // The origin moves to the corner of the piece that was cut out. Both shifts need the old
    // scale, so it is divided last.
    left += seen.x * scale;
    top += seen.y * scale;
    scale /= times;
  }
  Surface layer = makeSurface(w, h);
  Cairo cairo(cairo_create(layer.get()), cairo_destroy);
  if (photo.flip) {
    cairo_translate(cairo.get(), w, 0);
    cairo_scale(cairo.get(), -1, 1);
  }
  cairo_translate(cairo.get(), left, top);
  cairo_scale(cairo.get(), scale, scale);
  cairo_set_source_surface(cairo.get(), source.get(), 0, 0);
  cairo_pattern_set_filter(cairo_get_source(cairo.get()), CAIRO_FILTER_BEST);
  if (opaque) cairo_pattern_set_extend(cairo_get_source(cairo.get()), CAIRO_EXTEND_PAD);
  cairo_paint(cairo.get());
  // Padding fills the layer to its borders, so for an opaque painting the whole view counts as
  // painted, and fades start from there.
  return {std::move(layer), opaque ? view : overlap(painting, view)};
}

}  // namespace

Canvas::Canvas(int width, int height)
    : width_(width),
      height_(height),
      surface_(makeSurface(width, height)),
      cairo_(cairo_create(surface_.get()), cairo_destroy) {}

void Canvas::svg(const std::string& document) {
  GError* error = nullptr;
  // Rendering is tried only if the handle was made, so error is set once at most. Its text is
  // copied before it is freed, and the handle is released before the throw.
  RsvgHandle* handle =
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(document.data()), document.size(), &error);
  RsvgRectangle all{0, 0, double(width_), double(height_)};
  bool drawn = handle && rsvg_handle_render_document(handle, cairo_.get(), &all, &error);
  std::string reason = error ? error->message : "";
  if (error) g_error_free(error);
  if (handle) g_object_unref(handle);
  if (!drawn) throw std::runtime_error("librsvg: " + reason);
}

void Canvas::clip(const Box& box, double radius) {
  cairo_save(cairo_.get());
  // Keeps what has been drawn so far inside the shape and clears everything outside. It has to
  // come after the drawing, as later drawing isn't limited by it.
  cairo_set_operator(cairo_.get(), CAIRO_OPERATOR_DEST_IN);
  roundedPath(cairo_.get(), box, radius);
  cairo_fill(cairo_.get());
  cairo_restore(cairo_.get());
}

// Snow lies on every edge that faces up, deeper here and there.
void Canvas::snow(int depth) {
  constexpr int solid = 90, soft = 3;
  // The drawing only serves as a shape: each pixel is replaced by snow or by nothing, so that the
  // canvas holds the snow alone afterwards.
  cairo_surface_flush(surface_.get());
  uint8_t* pixels = cairo_image_surface_get_data(surface_.get());
  int stride = cairo_image_surface_get_stride(surface_.get());
  for (int x = 0; x < width_; ++x) {
    // The two waves let the depth vary between half and all of depth.
    double here = depth * (0.75 + 0.15 * std::sin(x * 0.55) + 0.1 * std::sin(x * 0.23 + 2));
    int below = 0;  // pixels from the edge down to here
    for (int y = 0; y < height_; ++y) {
      uint8_t* pixel = pixels + y * stride + x * 4;
      // Counts down from the last upper edge and starts again after each gap, so ledges further
      // down get snow of their own.
      below = pixel[3] >= solid ? below + 1 : 0;
      // With a depth of 6 here, the snow is full down to pixel 6, a third of that at 8 and gone at
      // 9. Faint pixels above the edge count as snow too.
      double share = std::clamp((here - below) / soft + 1, 0.0, 1.0) * (below || pixel[3] ? 0.95 : 0);
      uint8_t alpha = uint8_t(pixel[3] * share);
      double shade = 1 - 0.12 * std::min(1.0, below / std::max(here, 1.0));  // bluish towards its lower side
      // Blue keeps the full alpha while red and green sink with the shade, and none of them
      // exceeds alpha.
      pixel[0] = alpha;
      pixel[1] = uint8_t(alpha * (0.03 + 0.97 * shade));
      pixel[2] = uint8_t(alpha * shade);
      pixel[3] = alpha;
    }
  }
  cairo_surface_mark_dirty(surface_.get());
}

void Canvas::photo(const Photo& photo) {
  cairo_t* canvas = cairo_.get();
  const Box& target = photo.target;
  int w = int(std::lround(target.w)), h = int(std::lround(target.h));
  // The extra columns are used up by closeLoop(), which brings the layer back to w.
  auto [layer, painting] = layOut(photo, w + photo.loop, h);
  if (photo.loop > 0) layer = closeLoop(layer.get(), photo.loop);
  // Comes before the regrading, since the limits for sky apply to the painting's own colours.
  if (photo.cutSky) cutSky(layer.get());
  if (photo.blur > 0) blur(layer.get(), photo.blur);
  if (photo.light != 1 || photo.color != 1 || photo.contrast != 1 || photo.tinted > 0) regrade(layer.get(), photo);
  if (photo.fadeBottom + photo.fadeTop + photo.fadeLeft + photo.fadeRight > 0) fadeEdges(layer.get(), photo, painting);

  cairo_save(canvas);
  if (photo.radius > 0) {
    roundedPath(canvas, target, photo.radius);
    cairo_clip(canvas);
  }
  if (photo.shadow > 0) {
    Surface dark = makeSurface(w, h);
    Cairo cairo(cairo_create(dark.get()), cairo_destroy);
    // A new cairo context paints in opaque black, so this leaves the layer's outline in black.
    cairo_mask_surface(cairo.get(), layer.get(), 0, 0);
    cairo_surface_flush(dark.get());
    blur(dark.get(), photo.shadow);
    cairo_set_source_surface(canvas, dark.get(), target.x, target.y + photo.shadow * 0.6);
    // Two coats at 0.6 cover 1 - 0.4 * 0.4 = 0.84 of what lies below. The photo's opacity doesn't
    // weaken the shadow.
    for (int i = 0; i < 2; ++i) cairo_paint_with_alpha(canvas, 0.6);
  }
  cairo_set_source_surface(canvas, layer.get(), target.x, target.y);
  cairo_paint_with_alpha(canvas, photo.opacity);
  cairo_restore(canvas);
}

std::string Canvas::encode() const {
  Pixels p(surface_.get());
  std::vector<uint8_t> rgba;
  rgba.reserve(size_t(p.width * p.height * 4));
  for (int y = 0; y < p.height; ++y) {
    for (int x = 0; x < p.width; ++x) {
      const uint8_t* c = p.at(x, y);
      // Turns cairo's order into red, green, blue, alpha; the colours are passed on premultiplied.
      rgba.insert(rgba.end(), {c[2], c[1], c[0], c[3]});
    }
  }
  return packPicture(p.width, p.height, rgba.data());
}

}  // namespace zaro::pack
