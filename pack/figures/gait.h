// Steps and falls for characters whose art only stands: the picture is taken apart into legs and body, which then move.
#pragma once
#include <string>
#include <vector>

#include "pack/figures/bitmap.h"

namespace zaro::pack {

struct Gait;

class Puppet {
 public:
  // `gait` is a word of data/figures/gaits.csv. The pictures are `scale` times as large as the one in which it stands.
  Puppet(const Bitmap& standing, const std::string& gait, float scale);

  std::vector<Bitmap> steps(int count) const;  // one cycle
  std::vector<Bitmap> fall(int count) const;   // to the ground

 private:
  struct Leg {
    float middle, top, bottom;
    Bitmap picture;
  };
  Bitmap step(float turn) const;
  Bitmap fallen(float t) const;

  const Gait* gait_;
  float scale_, tall_, middle_, top_, bottom_, hem_, thick_;  // in pixels of the art
  std::vector<Leg> legs_;
  Bitmap above_, below_;  // the rest; what hangs between the legs is behind them
};

}  // namespace zaro::pack
