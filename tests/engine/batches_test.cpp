#include "engine/batches.h"

#include <gtest/gtest.h>

#include <random>

namespace zaro {
namespace {

// Stands for a texture: only its address is compared.
GlTexture* page(size_t number) { return reinterpret_cast<GlTexture*>(8 * (number + 1)); }

// Draws things one after the other, and gives the order in which they come to the screen.
std::vector<size_t> orderOf(Batches& batches, const std::vector<std::pair<Rect, size_t>>& things) {
  for (size_t i = 0; i < things.size(); ++i)
    batches.at(things[i].first, false, page(things[i].second)).indices.push_back(uint16_t(i));
  std::vector<size_t> order;
  for (auto& call : batches.calls(true))
    for (auto& batch : call.batches) order.insert(order.end(), batch.indices.begin(), batch.indices.end());
  return order;
}

TEST(BatchesTest, NothingComesToLieUnderWhatWasDrawnBefore) {
  std::mt19937 random(5);
  auto part = [&](float most) { return float(random() % 1000) / 1000 * most; };
  for (int round = 0; round < 50; ++round) {
    std::vector<std::pair<Rect, size_t>> things;
    for (int i = 0; i < 120; ++i) {
      Rect area{part(0.95f), part(0.95f), 0, 0};
      area.width = std::min(part(0.2f) + 0.001f, 1 - area.x);
      area.height = std::min(part(0.2f) + 0.001f, 1 - area.y);
      things.emplace_back(area, random() % 5);
    }
    Batches batches;
    auto order = orderOf(batches, things);
    ASSERT_EQ(order.size(), things.size());
    for (size_t later = 0; later < order.size(); ++later) {
      for (size_t before = 0; before < later; ++before) {
        ASSERT_FALSE(order[before] > order[later] && things[order[before]].first.overlaps(things[order[later]].first))
            << order[before] << " lies under " << order[later];
      }
    }
  }
}

// Each cell has a ground, a picture upon it, a mark upon that, and letters, from three textures.
TEST(BatchesTest, CellsOfAListAreFewCalls) {
  std::vector<std::pair<Rect, size_t>> things;
  for (int i = 0; i < 40; ++i) {
    Rect cell{float(i % 5) * 0.2f, float(i / 5) * 0.125f, 0.2f, 0.125f};
    float inner = 0;
    for (size_t page : {0, 1, 0, 2}) {
      things.emplace_back(Rect{cell.x + inner, cell.y + inner, cell.width - 2 * inner, cell.height - 2 * inner}, page);
      inner += 0.01f;
    }
  }
  Batches batches;
  orderOf(batches, things);
  EXPECT_LE(batches.calls(false).size(), 4u);
}

}  // namespace
}  // namespace zaro
