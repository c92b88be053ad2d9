// Paints the pictures of the list: shapes by librsvg, paintings and portraits from the fetched art between them.
#pragma once
#include <map>
#include <memory>
#include <string>

#include "pack/art_list.h"
#include "pack/art_sources.h"
#include "pack/campaign_map.h"
#include "pack/canvas.h"
#include "pack/output.h"
#include "pack/shapes.h"

namespace zaro::pack {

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
  std::shared_ptr<const CampaignMap> map_;
};

// All pictures of data/art/*.art.
std::vector<Picture> pictureList(const std::string& data);
void packPictures(const std::string& data, Output& output);

}  // namespace zaro::pack
