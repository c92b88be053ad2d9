/*
 * Finds tile sets, tile properties and layers, and converts between tiles and pixels with the grid
 * that sizeOf gives, where a layer name that isn't found stands for the whole map.
 */
#include "features/guild/tile_map_data.h"

#include <algorithm>
#include <cmath>

namespace zaro {

const TileMapData::TileSet* TileMapData::getTileSetData(int gid) const {
  // The search from the back finds the last set that starts at or before gid, so the sets must be
  // sorted by rising firstgid: with starts 1 and 101, gid 150 is tile 49 of the second set.
  auto set = std::find_if(tilesets.rbegin(), tilesets.rend(), [gid](auto& set) { return set.firstgid <= gid; });
  return gid < 1 || set == tilesets.rend() ? nullptr : &*set;
}

const TileMapData::Properties* TileMapData::getTileProperty(int gid) const {
  const TileSet* set = getTileSetData(gid);
  if (!set) return nullptr;
  auto tile = set->tiles.find(gid - set->firstgid);
  return tile == set->tiles.end() ? nullptr : &tile->second;
}

const TileMapData::Layer* TileMapData::getLayer(const std::string& name) const {
  auto layer = std::ranges::find(layers, name, &Layer::name);
  return layer == layers.end() ? nullptr : &*layer;
}

Size TileMapData::sizeOf(const std::string& name) const {
  const Layer* layer = getLayer(name);
  return layer ? Size{float(layer->width), float(layer->height)} : Size{float(width), float(height)};
}

Vec2 TileMapData::pointToPixel(Tile tile, const std::string& layer) const {
  if (orientation != "isometric") return {};
  auto [w, h] = sizeOf(layer);
  return {tilewidth / 2 * (w + float(tile.col - tile.row) - 1),
          tileheight / 2 * (2 * h - float(tile.col + tile.row) - 2)};
}

TileMapData::Tile TileMapData::pixelToPoint(Vec2 point, const std::string& layer) const {
  if (orientation != "isometric") return {};
  auto [w, h] = sizeOf(layer);
  float x = point.x / tilewidth - w / 2, y = h - point.y / tileheight;  // from the upper corner of the diamond
  // Rounding down, not towards zero, turns -0.5 into -1, so a point just outside isn't taken for
  // column 0. The result isn't clamped to the grid.
  return {int(std::floor(y + x)), int(std::floor(y - x))};
}

}  // namespace zaro
