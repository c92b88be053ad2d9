// What a picture is painted on: SVG by librsvg, and parts of paintings between it.
#pragma once
#include <cairo.h>

#include <memory>
#include <string>

#include "pack/art_list.h"

namespace zaro::pack {

// Part of every picture's recipe: another number makes all of them anew. Needed when the canvas paints the same orders
// differently; shapes and lists are part of the recipe themselves.
inline constexpr int kCanvasVersion = 8;

// A part of a painting laid on a picture.
struct Photo {
  std::string file;
  Box part;    // of the source, in its pixels; empty: all of it
  Box target;  // filled as a whole: the part is cut to its shape, unless `whole`
  bool whole = false, flip = false;
  bool cutSky = false, cutBlack = false;  // clear where the painting has sky; where a thing's black ground shows
  bool trim = false;                      // a thing of hand-set pixels: it fills the target without its empty rim
  // A figure on the lower edge, its face this share of the target high.
  double faceX = 0, faceY = 0, face = 0, faceShare = 0;
  double radius = 0, blur = 0, light = 1, color = 1, contrast = 1, opacity = 1;
  // Shares of the height or width that run out into nothing.
  double fadeBottom = 0, fadeTop = 0, fadeLeft = 0, fadeRight = 0;
  int loop = 0;       // the right edge runs on into the left one, blended over this many pixels
  double shadow = 0;  // a dark edge around the figure, in pixels
  std::string tint;   // a colour laid over it
  double tinted = 0;  // how much of it
};

using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;
using Cairo = std::unique_ptr<cairo_t, decltype(&cairo_destroy)>;
Surface makeSurface(int width, int height);
Surface loadPicture(const std::string& file);  // premultiplied pixels of a PNG or JPEG

class Canvas {
 public:
  Canvas(int width, int height);

  cairo_t* cairo() { return cairo_.get(); }

  void svg(const std::string& document);
  void photo(const Photo& photo);
  // Leaves only what lies within a rectangle with round corners.
  void clip(const Box& box, double radius);
  // Leaves only the snow that would lie on what is there, up to so many pixels deep.
  void snow(int depth);

  std::string encode() const;

 private:
  int width_, height_;
  Surface surface_;
  Cairo cairo_;
};

}  // namespace zaro::pack
