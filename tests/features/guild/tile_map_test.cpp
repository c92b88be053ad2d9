/*
 * Checks that a tile turned into pixels and back stays the same, and that a tile's number finds
 * the right set and properties.
 */
#include <gtest/gtest.h>

#include "features/guild/tile_map_data.h"

namespace zaro {

TEST(TileMapTest, EachTileLiesUnderItsMiddle) {
  TileMapData map{.width = 5, .height = 4, .tilewidth = 128, .tileheight = 64, .layers = {{"roof", 2, 3}}};
  for (const char* layer : {"", "roof"}) {
    for (int col = 0; col < 5; ++col) {
      for (int row = 0; row < 4; ++row) {
        TileMapData::Tile tile{col, row};
        // Half of 128 by 64 leads from the tile's corner to its middle.
        EXPECT_EQ(map.pixelToPoint(map.pointToPixel(tile, layer) + Vec2{64, 32}, layer), tile) << col << " " << row;
      }
    }
  }
}

TEST(TileMapTest, ANumberBelongsToTheLastSetThatBeginsBeforeIt) {
  TileMapData map{.tilesets = {{1, {{0, {{"kind", "grass"}}}}}, {20, {{3, {{"kind", "water"}}}}}}};
  EXPECT_EQ(map.getTileProperty(1)->at("kind"), "grass");
  EXPECT_EQ(map.getTileProperty(23)->at("kind"), "water");
  // Number 19 still belongs to the set that begins at 1, which describes only its tile 0.
  EXPECT_EQ(map.getTileProperty(19), nullptr);
  EXPECT_EQ(map.getTileSetData(0), nullptr);
}

}  // namespace zaro
