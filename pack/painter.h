// Paints the pictures of the list: shapes by librsvg, paintings and portraits from the fetched art between them.
#pragma once
#include <map>
#include <string>

#include "pack/art_list.h"
#include "pack/art_sources.h"
#include "pack/output.h"
#include "pack/shapes.h"

namespace zaro::pack {

// A part of a painting laid on a picture.
struct Photo {
  std::string file;
  Box part;                                          // of the source, in its pixels; empty: all of it
  Box target;                                        // filled as a whole: the part is cut to its shape, unless `whole`
  bool whole = false, flip = false, cutSky = false;  // cutSky: clear where the painting has sky
  double faceX = 0, faceY = 0, face = 0,
         faceShare = 0;  // a figure on the lower edge, its face this share of the target high
  double radius = 0, blur = 0, light = 1, color = 1, contrast = 1, opacity = 1;
  double fadeBottom = 0, fadeTop = 0, fadeLeft = 0,
         fadeRight = 0;  // shares of the height or width that run out into nothing
  int loop = 0;          // the right edge runs on into the left one, blended over this many pixels
  double shadow = 0;     // a dark edge around the figure, in pixels
  std::string tint;      // a colour laid over it
  double tinted = 0;     // how much of it
};

class Painter {
 public:
  // `folder` is data/art: faces.csv there tells where the faces of the portraits are.
  Painter(const ArtSources& sources, const std::string& folder);

  void paint(const Picture& picture, Output& output) const;

 private:
  struct Face {
    double x = 0, y = 0, height = 0;  // middle and height, in pixels of the painting
  };

  void paintFont(Picture picture, Output& output) const;
  bool addPhoto(const Layer& layer, const Box& box, Photo& photo) const;
  std::string fileOf(const std::string& name) const;

  ArtSources sources_;
  Symbols symbols_;
  std::map<std::string, Face> faces_;
};

// All pictures of data/art/*.art.
std::vector<Picture> pictureList(const std::string& data);
void packPictures(const std::string& data, Output& output);

}  // namespace zaro::pack
