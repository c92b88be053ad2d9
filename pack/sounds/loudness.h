// How loud ears find a sound, as ITU-R BS.1770 measures it: in LUFS. 0 is as loud as can be, 10 less is half as loud.
#pragma once
#include <vector>

#include "pack/sounds/filter.h"

namespace zaro::pack {

class Loudness {
 public:
  explicit Loudness(int channels = 1, double rate = 44100);

  // `samples[channel][i]`; a sound may come in parts.
  void add(const float* const* samples, size_t count);

  double whole() const;    // without its pauses
  double loudest() const;  // its loudest 0.4 s

 private:
  struct Ear {
    Filter head, deep;  // the head makes high tones louder, and deep ones are hardly heard
  };
  std::vector<double> blocks() const;

  std::vector<Ear> ears_;  // by channel
  size_t step_, left_;
  std::vector<double> steps_{0};  // power, by tenths of a second
};

}  // namespace zaro::pack
