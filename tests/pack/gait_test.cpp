// A character without pictures of steps and falls gets them from the one in which it stands.
#include "pack/figures/gait.h"

#include <gtest/gtest.h>

namespace zaro::pack {

// A head, a body and two legs, with a foot at the end of each.
static Bitmap standing() {
  Bitmap picture(80, 80);
  auto fill = [&](int left, int top, int right, int bottom) {
    for (int y = top; y < bottom; ++y)
      for (int x = left; x < right; ++x) picture.at(x, y) = {200, 100, 50, 255};
  };
  fill(37, 12, 43, 20);
  fill(32, 20, 48, 48);
  fill(32, 48, 38, 66);
  fill(42, 48, 48, 66);
  fill(31, 62, 39, 66);
  fill(41, 62, 49, 66);
  return picture;
}

// How far apart the outermost feet are.
static int stride(const Bitmap& picture) {
  Area feet = inkArea(cut(picture, {0, 62, picture.width, picture.height - 62}));
  return feet.width;
}

TEST(Gait, LegsPassEachOtherBelowABodyThatStaysWhereItIs) {
  auto steps = Puppet(standing(), "walks", 1).steps(6);
  ASSERT_EQ(steps.size(), 6u);
  int least = 100, most = 0;
  for (auto& step : steps) {
    least = std::min(least, stride(step));
    most = std::max(most, stride(step));
    Area head = inkArea(cut(step, {0, 0, step.width, 18}));
    EXPECT_NEAR(head.x, 37, 2);
    EXPECT_NEAR(head.width, 6, 2);
  }
  EXPECT_GT(most, least + 6);
}

TEST(Gait, WhoFallsLiesOnTheGround) {
  auto fall = Puppet(standing(), "walks", 1).fall(4);
  ASSERT_EQ(fall.size(), 4u);
  Area lying = inkArea(fall.back());
  EXPECT_GT(lying.width, lying.height);
  EXPECT_NEAR(lying.y + lying.height, 66, 12);
}

TEST(Gait, GhostsFadeAway) {
  auto fall = Puppet(standing(), "haunts", 1).fall(4);
  EXPECT_GT(inkArea(fall.front()).width, 0);
  EXPECT_EQ(inkArea(fall.back()).width, 0);
}

}  // namespace zaro::pack
