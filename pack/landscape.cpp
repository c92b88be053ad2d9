/*
 * Paints the part of the hex map that a canvas shows, first at the pictures' own size on a surface
 * of its own, then enlarged onto the canvas in one go. Grounds are laid one over the other through
 * soft masks, then the road, then the things that stand on the hexes. All drawing uses map
 * coordinates, and variety comes from a hash of column and row, so parts painted separately agree
 * where they meet.
 */
#include "pack/landscape.h"

#include <cmath>
#include <functional>
#include <map>

#include "base/text.h"

namespace zaro::pack {
namespace {

constexpr int kStep = CampaignMap::kStep, kHigh = CampaignMap::kHigh;
constexpr char kRoad[] = "flat/dirt*7";

// The same for the same place, whichever tile is painted.
unsigned chance(int column, int row, unsigned what) {
  // Unsigned arithmetic wraps, so the negative columns and rows beyond the map's edge work too.
  // Each use passes its own `what` to get an independent number: 2 for grounds, 3 for things, 10
  // to 15 and 20 to 25 for the edges.
  unsigned h = unsigned(column) * 73856093u ^ unsigned(row) * 19349663u ^ what * 83492791u;
  h ^= h >> 13;
  h *= 0x5bd1e995u;
  return h ^ h >> 15;
}

// Mountains are painted to stand in rows, and each is cut off along the lower edge of its hex. There it fades into the
// ground that it stands on.
void softenFoot(cairo_surface_t* mountain) {
  Cairo cairo(cairo_create(mountain), cairo_destroy);
  cairo_translate(cairo.get(), cairo_image_surface_get_width(mountain) / 2.0,
                  cairo_image_surface_get_height(mountain) / 2.0);
  cairo_set_operator(cairo.get(), CAIRO_OPERATOR_DEST_OUT);
  cairo_move_to(cairo.get(), -40, -8);
  for (auto [x, y] : {std::pair{-18, 36}, {18, 36}, {40, -8}}) cairo_line_to(cairo.get(), x, y);
  // Thirteen strokes, 28 down to 4 wide, each take away 16 percent of what is left. On the line
  // itself all of them overlap and about a tenth remains (0.84 to the 13th); 14 pixels away
  // nothing is lost.
  for (double width = 28; width > 2; width -= 2) {
    cairo_set_source_rgba(cairo.get(), 0, 0, 0, 0.16);
    cairo_set_line_width(cairo.get(), width);
    cairo_stroke_preserve(cairo.get());
  }
}

class Landscape {
 public:
  // Keeps references to map and art, so both must outlive the object. The three extra columns on
  // each side let spots and things reach into the view from hexes whose middle lies outside it.
  Landscape(const CampaignMap& map, const std::filesystem::path& art, const Box& view)
      : map_(map),
        art_(art),
        surface_(makeSurface(int(view.w), int(view.h))),
        cairo_(cairo_create(surface_.get()), cairo_destroy),
        left_(int(view.x) / kStep - 3),
        right_(int(view.x + view.w) / kStep + 3) {
    cairo_translate(cairo_.get(), -view.x, -view.y);
  }

  // To be called once, as it paints over what is there. The surface stays the object's own. Later
  // grounds cover the soft edges of earlier ones, so the order of grounds() shows.
  cairo_surface_t* paint() {
    for (char letter : map_.grounds()) {
      const auto& land = map_.land(letter);
      auto spot = [&](double radius) {
        return [this, letter, radius](cairo_t* mask) {
          forHexes([&](int column, int row, double x, double y) {
            if (map_.letter(column, row) != letter) return;
            addSpot(mask, x, y, radius);
            for (unsigned i = 0; i < 6; ++i) {  // gives each hex an edge of its own
              // Six smaller spots, roughly 60 degrees apart and 18 to 33 pixels out. Shore and
              // ground draw the same numbers, so the wider shore follows the ground's outline.
              double angle = i * M_PI / 3 + chance(column, row, 10 + i) % 100 / 100.0;
              double far = 18 + chance(column, row, 20 + i) % 16;
              addSpot(mask, x + far * std::cos(angle), y + far * std::sin(angle), radius * 0.55);
            }
          });
        };
      };
      if (!land.shore.empty()) lay(land.shore, spot(56));
      lay(land.ground, spot(42));
    }
    lay(kRoad, [this](cairo_t* mask) { addRoad(mask); });
    addThings();
    return surface_.get();
  }

 private:
  template <class Call>
  void forHexes(Call call) {
    for (int row = -1; row <= CampaignMap::kRows; ++row) {
      for (int odd = 0; odd < 2; ++odd) {  // from back to front
        for (int column = left_; column <= right_; ++column) {
          // The bit test also holds for negative columns, where % would give -1.
          if ((column & 1) == odd) {
            auto [x, y] = CampaignMap::middle(column, row);
            call(column, row, x, y);
          }
        }
      }
    }
  }

  // "grass/green*8" is green.png, green2.png to green8.png.
  cairo_surface_t* picture(const std::string& name, unsigned chance) {
    auto parts = split(name, "*");
    // With *8, a chance of 19 leaves 3 and picks green4.png; 16 leaves 0 and picks green.png. The
    // number after the star must be at least 1.
    unsigned number = parts.size() > 1 ? chance % unsigned(toInt(parts[1])) : 0;
    std::string file = parts[0] + (number ? std::to_string(number + 1) : "");
    auto at = pictures_.find(file);
    if (at == pictures_.end()) {
      at = pictures_.emplace(file, loadPicture(art_ / (file + ".png"))).first;
      // This changes the pixels, so it happens only on loading; the stored picture is already
      // soft.
      if (file.starts_with("mountains/")) softenFoot(at->second.get());
    }
    return at->second.get();
  }

  // A ground where the mask lets it through.
  void lay(const std::string& ground, const std::function<void(cairo_t*)>& shape) {
    cairo_t* cairo = cairo_.get();
    // Two groups: the first collects the mask's alpha, the second the ground, which is then
    // painted through it. Popping a group also restores the state, so the operator set for frozen
    // ground doesn't leak into later painting.
    cairo_push_group_with_content(cairo, CAIRO_CONTENT_ALPHA);
    shape(cairo);
    cairo_pattern_t* mask = cairo_pop_group(cairo);
    cairo_push_group(cairo);
    cairo_surface_t* first = picture(ground, 0);
    if (cairo_image_surface_get_width(first) > kHigh) {  // one large piece, as water has
      // Repeats from the map's origin, not the view's, so the pattern runs on from one painted
      // part to the next.
      cairo_set_source_surface(cairo, first, 0, 0);
      cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_REPEAT);
      cairo_paint(cairo);
    } else {
      forHexes([&](int column, int row, double x, double y) {
        cairo_set_source_surface(cairo, picture(ground, chance(column, row, 2)), x - 36, y - 36);
        cairo_paint(cairo);
      });
    }
    if (ground.starts_with("frozen/")) {  // blue with shade: the art's snow would outshine all else
      cairo_set_operator(cairo, CAIRO_OPERATOR_MULTIPLY);
      cairo_set_source_rgb(cairo, 0.86, 0.89, 0.95);
      cairo_paint(cairo);
    }
    cairo_pop_group_to_source(cairo);
    cairo_mask(cairo, mask);
    cairo_pattern_destroy(mask);
  }

  static void addSpot(cairo_t* mask, double x, double y, double radius) {
    // Solid up to the radius, then fading out over 12 pixels: a radius of 42 ends at 54, which the
    // rectangle just encloses.
    cairo_pattern_t* soft = cairo_pattern_create_radial(x, y, radius, x, y, radius + 12);
    cairo_pattern_add_color_stop_rgba(soft, 0, 0, 0, 0, 1);
    cairo_pattern_add_color_stop_rgba(soft, 1, 0, 0, 0, 0);
    cairo_set_source(mask, soft);
    cairo_rectangle(mask, x - radius - 12, y - radius - 12, 2 * radius + 24, 2 * radius + 24);
    cairo_fill(mask);
    cairo_pattern_destroy(soft);
  }

  void addRoad(cairo_t* mask) {
    std::vector<CampaignMap::Point> points;
    for (auto& [number, point] : map_.stages()) points.push_back(point);
    if (points.size() < 2) return;
    // An extra point left of the map, level with the first stage, lets the road come in from the
    // edge.
    points.insert(points.begin(), {-60, points[0].y});
    cairo_move_to(mask, points[0].x, points[0].y);
    for (size_t i = 0; i + 1 < points.size(); ++i) {
      // A smooth curve through all points: the handles at b follow the line from a to c, a sixth
      // of its length, so pieces meet without a kink. With a.x 0 and c.x 120 the first handle lies
      // 20 right of b. At the ends the missing neighbour is the end point itself.
      auto& a = points[i ? i - 1 : 0];
      auto& b = points[i];
      auto& c = points[i + 1];
      auto& d = points[std::min(i + 2, points.size() - 1)];
      cairo_curve_to(mask, b.x + (c.x - a.x) / 6, b.y + (c.y - a.y) / 6, c.x - (d.x - b.x) / 6, c.y - (d.y - b.y) / 6,
                     c.x, c.y);
    }
    cairo_set_line_join(mask, CAIRO_LINE_JOIN_ROUND);
    // Trodden patches, one behind the other.
    cairo_set_line_cap(mask, CAIRO_LINE_CAP_ROUND);
    // Dash and gap in turn. Round caps eat half the line's width at both ends of a gap: at width 9
    // the gap of 11 shrinks to 2, at width 5 to 6. A gap must stay above 9 to show at all widths.
    constexpr double kPatches[] = {9, 11, 4, 10, 13, 12};
    cairo_set_dash(mask, kPatches, std::size(kPatches), 0);
    for (double width : {9.0, 7.0, 5.0}) {
      cairo_set_source_rgba(mask, 0, 0, 0, 0.4);
      cairo_set_line_width(mask, width);
      cairo_stroke_preserve(mask);
    }
    cairo_new_path(mask);
  }

  void addThings() {
    forHexes([&](int column, int row, double x, double y) {
      const auto& things = map_.land(map_.letter(column, row)).things;
      if (things.empty()) return;
      unsigned number = chance(column, row, 3);
      // Dividing by 7 unties the picture from the choice of thing. With two things and eight
      // pictures, the bare number would give the first thing only every other picture.
      cairo_surface_t* thing = picture(things[number % things.size()], number / 7);
      cairo_set_source_surface(cairo_.get(), thing, std::floor(x - cairo_image_surface_get_width(thing) / 2.0),
                               std::floor(y - cairo_image_surface_get_height(thing) / 2.0));
      cairo_paint(cairo_.get());
    });
  }

  const CampaignMap& map_;
  const std::filesystem::path& art_;
  // Must be declared before cairo_, which is created on it: members are initialized in this order.
  Surface surface_;
  Cairo cairo_;
  int left_, right_;  // columns that the view can show something of
  std::map<std::string, Surface> pictures_;
};

}  // namespace

void paintLandscape(Canvas& canvas, const CampaignMap& map, const Box& whole, const std::filesystem::path& art) {
  constexpr double scale = CampaignMap::kScale;
  cairo_t* cairo = canvas.cairo();
  double right, bottom, left, top;
  cairo_clip_extents(cairo, &left, &top, &right, &bottom);
  // The land is put together in the size of its pieces and enlarged as a whole, so that no seam shows.
  Box view{std::floor(-whole.x / scale) - 2, std::floor(-whole.y / scale) - 2, std::ceil((right - left) / scale) + 5,
           std::ceil((bottom - top) / scale) + 5};
  // The view is in unscaled pixels, with some to spare for the filter. If the scale were 2,
  // whole.x -500 would give view.x 248, and the land would start at -4 on the canvas.
  Landscape land(map, art, view);
  cairo_save(cairo);
  cairo_translate(cairo, whole.x + view.x * scale, whole.y + view.y * scale);
  cairo_scale(cairo, scale, scale);
  cairo_set_source_surface(cairo, land.paint(), 0, 0);
  cairo_pattern_set_filter(cairo_get_source(cairo), CAIRO_FILTER_BEST);
  // Filter and extend belong to the source, so they are set after it. Padding keeps the filter
  // from mixing in transparency at the rim.
  cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_PAD);
  cairo_paint(cairo);
  cairo_restore(cairo);
}

}  // namespace zaro::pack
