// A tile map as its editor describes it: sets of tiles, layers, and where their tiles stand. For halls with a floor of
// tiles; places exist in isometric maps only.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/geometry.h"

namespace zaro {

struct TileMapData {
  using Properties = std::map<std::string, std::string>;
  struct TileSet {
    int firstgid = 1;
    std::map<int, Properties> tiles;  // by their numbers in the set
  };
  struct Layer {
    std::string name;
    int width = 0, height = 0;
  };
  struct Tile {
    int col = 0, row = 0;
    bool operator==(const Tile&) const = default;
  };
  int width = 0, height = 0;  // in tiles
  float tilewidth = 0, tileheight = 0;
  std::string orientation = "isometric";
  std::vector<TileSet> tilesets;
  std::vector<Layer> layers;

  // Null for what isn't there.
  const TileSet* getTileSetData(int gid) const;
  const Properties* getTileProperty(int gid) const;
  const Layer* getLayer(const std::string& name) const;

  // The lower left corner of the tile's box, and the tile that lies under a point; of a layer, or of the whole map.
  Vec2 pointToPixel(Tile tile, const std::string& layer = "") const;
  Tile pixelToPoint(Vec2 point, const std::string& layer = "") const;

 private:
  Size sizeOf(const std::string& layer) const;
};

}  // namespace zaro
