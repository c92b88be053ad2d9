/*
 * Brings one standing picture to life. The constructor cuts it up once, into legs, what is above
 * them and what hangs between them, and a frame is then made by bending these parts and drawing
 * them over one another from back to front. Measures stay in pixels of the art while the stored
 * parts are already enlarged, so the frame code divides by scale_ before it reckons and multiplies
 * afterwards. Bending runs backwards, from a pixel of the result to its source, so shifts are
 * subtracted.
 */
#include "pack/figures/gait.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

namespace zaro::pack {

// Lengths are shares of the height, strides and lifts of the leg's length.
struct Gait {
  const char* name;
  float length, stride, lift, arms;
  size_t legs;
  int foot, depth;  // how wide a foot is at least, and how far apart feet stand in height; pixels
  float pairs;      // how much later the next pair of legs comes
  bool cloth;       // covers the legs
  float trail;      // how far its end waves
  float falls;      // how far it turns, in degrees; 0: dissolves
};

// Puppet keeps a pointer into this table. With `walks`, a figure 40 pixels tall has legs of 0.26 *
// 40 = 10.4, cut to 10 pixels.
static constexpr Gait kGaits[] = {
    {"walks", 0.26f, 0.4f, 0.3f, 0.035f, 2, 4, 8, 0, false, 0, 84},
    {"gallops", 0.34f, 0.42f, 0.3f, 0, 4, 2, 14, 2.6f, false, 0, 84},
    {"crawls", 0.2f, 0.3f, 0.3f, 0, 9, 2, 14, 1.6f, false, 0, 170},
    {"strides", 0.4f, 0.2f, 0.15f, 0.03f, 2, 4, 6, 0, true, 0.6f, 84},
    {"trails", 0.5f, 0, 0, 0.01f, 0, 4, 8, 0, true, 3, 84},
    {"haunts", 0.5f, 0, 0, 0.01f, 0, 4, 8, 0, true, 3, 0},
};

namespace {

struct Point {
  float x, y;
};

// Pixel (x, y) of the result shows what the picture has at from(x, y).
template <class From>
Bitmap bend(const Bitmap& picture, From from) {
  Bitmap result(picture.width, picture.height);
  for (int y = 0; y < result.height; ++y) {
    for (int x = 0; x < result.width; ++x) {
      Point at = from(float(x), float(y));
      // floor() and not a cast, which would round towards zero: -0.25 must give column -1 and a
      // share of 0.75. Places beyond the edges count on get() to answer with clear pixels.
      float left = std::floor(at.x), top = std::floor(at.y), dx = at.x - left, dy = at.y - top;
      int column = int(left), row = int(top);
      Pixel a = picture.get(column, row);
      Pixel b = picture.get(column + 1, row);
      Pixel c = picture.get(column, row + 1);
      Pixel d = picture.get(column + 1, row + 1);
      if (!(a.a | b.a | c.a | d.a)) continue;
      auto by = [&](uint8_t Pixel::*v) {
        return uint8_t((a.*v * (1 - dx) + b.*v * dx) * (1 - dy) + (c.*v * (1 - dx) + d.*v * dx) * dy + 0.5f);
      };
      result.at(x, y) = {by(&Pixel::r), by(&Pixel::g), by(&Pixel::b), by(&Pixel::a)};
    }
  }
  return result;
}

bool isInk(Pixel p) { return p.a > 90; }

struct Foot {
  int from, to, bottom;  // without `to` and `bottom`
};

// Where the lower edge of the picture comes down by some pixels and goes up again.
std::vector<Foot> findFeet(const Bitmap& picture, int above, int least, int notch) {
  // One past the lowest ink of the column, or `above` if there is none below that row, so higher
  // parts can't pass for feet.
  auto lowest = [&](int x) {
    int y = picture.height;
    while (y > above && !isInk(picture.get(x, y - 1))) --y;
    return y;
  };
  std::vector<Foot> feet;
  int peak = 0, valley = above;
  // Rows count downwards, so a foot is a maximum of y. `peak` follows the lowest point until the
  // edge is `notch` pixels higher; then the next foot can't begin before the edge has come down
  // from `valley` by as much. With a notch of 3, edges at 60, 60, 58, 56 close a foot at 56.
  bool rises = true;  // towards a foot
  for (int x = 0; x <= picture.width; ++x) {
    int y = lowest(x);
    if (rises && y > lowest(peak)) peak = x;
    if (rises && y <= lowest(peak) - notch) {
      Foot foot{peak, peak + 1, lowest(peak)};
      // Spreads while the edge stays within two pixels of the bottom and doesn't come down again:
      // with a bottom of 60, 58 still belongs, 57 doesn't.
      auto widens = [&](int x, int next) {
        return lowest(next) > std::max(above, foot.bottom - 3) && lowest(next) <= lowest(x);
      };
      while (widens(foot.from, foot.from - 1)) --foot.from;
      while (widens(foot.to - 1, foot.to)) ++foot.to;
      if (foot.to - foot.from >= least) feet.push_back(foot);
      rises = false;
      valley = y;
    }
    if (!rises) valley = std::min(valley, y);
    if (!rises && y >= valley + notch) {
      rises = true;
      peak = x;
    }
  }
  return feet;
}

// Takes a leg out of `rest`, from its foot upwards; it widens by a pixel a row at most. Some of the body above it comes
// along, to be hidden behind it.
Bitmap takeLeg(const Bitmap& whole, Bitmap& rest, Foot foot, int top) {
  constexpr int kAnkle = 4, kHidden = 4;
  Bitmap leg(whole.width, whole.height);
  int from = foot.from, to = foot.to;
  for (int y = foot.bottom - 1; y >= top - kHidden; --y) {
    auto ink = [&](int x) { return isInk(whole.get(x, y)); };
    if (y >= top && y < foot.bottom - kAnkle) {
      int middle = (from + to) / 2;
      while (from < middle && !ink(from)) ++from;
      while (to > middle + 1 && !ink(to - 1)) --to;
      if (ink(from - 1)) --from;
      if (ink(to)) ++to;
    }
    for (int x = from; x < to; ++x) {
      // Copied from `whole`, since an earlier leg may have cleared these pixels in `rest`. The
      // rows above `top` stay in both, which covers the joint when the leg moves.
      leg.at(x, y) = whole.get(x, y);
      if (y >= top) rest.at(x, y) = {};
    }
  }
  return leg;
}

// Keeps what hangs together with row `top`, without the thin lines that taking out the legs has left between them.
Bitmap hanging(const Bitmap& picture, int top, float middle, float aside) {
  Bitmap kept(picture.width, picture.height);
  // Solid is what belongs to a full block of two by two pixels; farther than `aside` from the
  // middle a single pixel will do.
  auto solid = [&](int x, int y) {
    auto block = [&](int x, int y) {
      return picture.get(x, y).a && picture.get(x + 1, y).a && picture.get(x, y + 1).a && picture.get(x + 1, y + 1).a;
    };
    return (picture.at(x, y).a && std::abs(float(x) - middle) > aside) || block(x, y) || block(x - 1, y) ||
           block(x, y - 1) || block(x - 1, y - 1);
  };
  for (int x = 0; x < picture.width; ++x)
    if (solid(x, top)) kept.at(x, top) = picture.at(x, top);
  for (bool more = true; std::exchange(more, false);) {
    for (int y = top; y < picture.height; ++y) {
      for (int x = 0; x < picture.width; ++x) {
        if (!kept.at(x, y).a && solid(x, y) &&
            (kept.get(x - 1, y).a || kept.get(x + 1, y).a || kept.get(x, y - 1).a || kept.get(x, y + 1).a)) {
          kept.at(x, y) = picture.at(x, y);
          more = true;
        }
      }
    }
  }
  return kept;
}

float soft(float t) {
  t = std::clamp(t, 0.f, 1.f);
  return t * t * (3 - 2 * t);
}

}  // namespace

Puppet::Puppet(const Bitmap& standing, const std::string& gait, float scale) : scale_(scale) {
  auto kind = std::find_if(std::begin(kGaits), std::end(kGaits), [&](auto& known) { return gait == known.name; });
  if (kind == std::end(kGaits)) throw std::runtime_error("no gait " + gait);
  gait_ = kind;
  Area ink = inkArea(standing);
  int bottom = ink.y + ink.height;
  tall_ = float(std::min(ink.height, 52));
  bottom_ = float(bottom);
  int length = int(tall_ * kind->length), top = bottom - length;
  std::vector<Foot> feet = findFeet(standing, bottom - kind->depth, kind->foot, kind->cloth ? 1 : 3);
  // The narrowest go first, and the order from left to right stays. If no foot is left, middle_
  // and hem_ come from the ink's width.
  while (feet.size() > kind->legs) {
    feet.erase(
        std::min_element(feet.begin(), feet.end(), [](Foot a, Foot b) { return a.to - a.from < b.to - b.from; }));
  }
  middle_ = float(ink.x) + float(ink.width) / 2;
  hem_ = float(ink.width) / 2;
  if (!feet.empty()) {
    middle_ = float(feet.front().from + feet.back().to) / 2;
    hem_ = float(feet.back().to - feet.front().from) / 2;
  }
  Bitmap rest = standing;
  // Under cloth the feet are cut off only if as many were found as the gait has; otherwise they
  // stay part of the garment.
  if (!kind->cloth || feet.size() == kind->legs) {
    for (Foot foot : feet) {
      int own = foot.bottom - (kind->cloth ? 4 : length);
      if (!kind->cloth) top = std::max(top, own);
      legs_.push_back({float(foot.from + foot.to) / 2, float(own), float(foot.bottom),
                       enlarge(takeLeg(standing, rest, foot, own), scale)});
    }
  }
  top_ = float(top);
  thick_ =
      kind->falls > 90 ? std::min(top_ - float(ink.y), tall_ * 0.6f) : std::min(middle_ - float(ink.x), tall_ * 0.35f);
  Bitmap below(rest.width, rest.height);
  // `below` is clear at first, so a swap moves a pixel and clears its old place. With cloth the
  // loop doesn't run and the garment stays whole in `rest`.
  for (int y = kind->cloth ? rest.height : top; y < rest.height; ++y)
    for (int x = 0; x < rest.width; ++x) std::swap(below.at(x, y), rest.at(x, y));
  below_ = enlarge(hanging(below, top, middle_, hem_), scale);
  above_ = enlarge(rest, scale);
}

Bitmap Puppet::step(float turn) const {
  float length = tall_ * gait_->length, swing = std::cos(turn) * tall_ * gait_->arms, bob = -std::cos(2 * turn) * 0.5f;
  float shoulder = top_ - tall_ * 0.32f;
  auto body = [&](float x, float y) {
    x /= scale_;
    y /= scale_;
    // Arms swing against the legs.
    float side = (x - middle_) / tall_, low = std::max((y - shoulder) / (top_ - shoulder), -1.5f);
    // No swing within 0.12 of the height from the middle, the full swing from 0.28 on. `low` is
    // negative above the shoulder, so that part leans the other way.
    float dx = (side < 0 ? -swing : swing) * soft((std::abs(side) - 0.12f) / 0.16f) * std::min(low, 1.f), dy = -bob;
    if (gait_->cloth) {
      float share = std::clamp((y - top_) / length, 0.f, 1.f);
      float aside = std::abs(x - middle_);
      float knee = soft(aside / hem_ * 2) * (1 - soft((aside - hem_) / 4));
      float own = turn + (x > middle_ ? float(M_PI) : 0);
      dx += knee * std::cos(own) * gait_->stride * length * share +
            gait_->trail * share * share * std::sin(turn - 3 * share);
      dy -= knee * std::max(0.f, -std::sin(own)) * gait_->lift * length * share;
      // Takes the bob back towards the hem, whose end thus keeps its height.
      dy += bob * share;
    }
    return Point{(x - dx) * scale_, (y - dy) * scale_};
  };
  Bitmap picture = bend(below_, body);
  for (size_t n = legs_.size(); n-- > 0;) {
    const Leg& leg = legs_[n];
    // Neighbours step half a cycle apart, the next pair `pairs` radians later: 0, 3.14, 2.6 and
    // 5.74 for `gallops`.
    float own = turn + float(M_PI) * float(n % 2) + gait_->pairs * float(n / 2);
    float forward = std::cos(own) * gait_->stride * length;
    // The foot is lifted during the half cycle in which it moves forward, not while it goes back.
    float up = std::max(0.f, -std::sin(own)) * gait_->lift * length - forward * 0.15f;
    float hip = leg.top * scale_, ankle = (leg.bottom - 4) * scale_, moved = ankle - up * scale_;
    if (legs_.size() == 2) forward += (middle_ - leg.middle) * 0.18f;
    // A foot keeps its shape; what is between it and the hip follows.
    drawOver(picture,
             bend(leg.picture,
                  [&](float x, float y) {
                    // With hip 100, ankle 140 and moved 130, row 115 shows row 120, and row 135,
                    // in the foot, shows row 145.
                    float share = std::clamp((y - hip) / (moved - hip), 0.f, 1.f);
                    return Point{x - forward * scale_ * share, y < hip     ? y
                                                               : y > moved ? y + ankle - moved
                                                                           : hip + share * (ankle - hip)};
                  }),
             0, 0);
  }
  drawOver(picture, bend(above_, body), 0, 0);
  return picture;
}

Bitmap Puppet::fallen(float t) const {
  if (!gait_->falls) {  // dissolves, from below
    Bitmap picture = step(2 * float(M_PI) * t);
    for (int y = 0; y < picture.height; ++y) {
      // Halfway through, the top still has 0.9 of its strength and the lowest rows about 0.1; at t
      // = 1 nothing is left.
      float left = std::clamp((1 - t) * 1.8f - 0.8f * float(y) / float(picture.height), 0.f, 1.f);
      for (int x = 0; x < picture.width; ++x) {
        for (auto part : {&Pixel::r, &Pixel::g, &Pixel::b, &Pixel::a})
          picture.at(x, y).*part = uint8_t(float(picture.at(x, y).*part) * left);
      }
    }
    return picture;
  }
  // The knees give way, then the body goes over its hip.
  float length = tall_ * gait_->length, sinks = soft(t / 0.7f), over = std::pow(t, 1.7f);
  float whole = gait_->falls * float(M_PI / 180), lean = whole * over;
  float limp = gait_->falls > 90 ? 0 : 1;  // what lands on its back is stiff
  float knees = top_ + sinks * length * 0.35f, ground = bottom_ + 5 - thick_;
  Point hip{middle_ + over * tall_ * 0.3f * std::sin(whole), knees + over * (ground - knees)};
  // Undoes the fall: a place relative to the present hip is turned back by `angle` and set against
  // the hip of the standing figure. Takes enlarged pixels, gives pixels of the art.
  auto turned = [&](float x, float y, float angle) {
    float dx = x / scale_ - hip.x, dy = y / scale_ - hip.y;
    return Point{middle_ + dx * std::cos(angle) - dy * std::sin(angle),
                 top_ + dx * std::sin(angle) + dy * std::cos(angle)};
  };
  auto body = [&](float x, float y) {
    Point at = turned(x, y, lean);
    // The first turn tells how far below the hip a pixel lies; the second uses a smaller angle
    // there, so what hangs lags by up to a quarter.
    at = turned(x, y, lean * (1 - limp * 0.25f * soft((at.y - top_) / length)));
    return Point{at.x * scale_, at.y * scale_};
  };
  Bitmap picture = bend(below_, body);
  for (size_t n = legs_.size(); n-- > 0;) {
    // Shortens the legs as the knees bend: 0.85 at the end, so 20 pixels of leg show as 17.
    float bent = 1 - sinks * (0.3f - 0.15f * over);
    drawOver(picture,
             bend(legs_[n].picture,
                  [&](float x, float y) {
                    Point at = turned(x, y, lean * (1 - limp * (n % 2 ? -0.02f : 0.28f)));
                    return Point{at.x * scale_, (at.y < top_ ? at.y : top_ + (at.y - top_) / bent) * scale_};
                  }),
             0, 0);
  }
  drawOver(picture, bend(above_, body), 0, 0);
  return picture;
}

std::vector<Bitmap> Puppet::steps(int count) const {
  std::vector<Bitmap> pictures;
  // Stops short of a full turn, which would show the first picture twice in a loop.
  for (int i = 0; i < count; ++i) pictures.push_back(step(2 * float(M_PI) * float(i) / float(count)));
  return pictures;
}

std::vector<Bitmap> Puppet::fall(int count) const {
  std::vector<Bitmap> pictures;
  // Leaves out the standing figure at 0 and ends at exactly 1.
  for (int i = 1; i <= count; ++i) pictures.push_back(fallen(float(i) / float(count)));
  return pictures;
}

}  // namespace zaro::pack
