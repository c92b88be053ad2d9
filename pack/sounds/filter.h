// Takes deep or high tones away, 12 dB an octave.
#pragma once
#include <cmath>

namespace zaro::pack {

struct Filter {
  double b0, b1, b2, a1, a2;
  double past[2] = {};

  // past carries two sums from call to call, so each channel needs its own Filter, fed in order.
  // past[0] is set first because it needs the old past[1].
  double next(double value) {
    double result = b0 * value + past[0];
    past[0] = b1 * value - a1 * result + past[1];
    past[1] = b2 * value - a2 * result;
    return result;
  }

  // hertz must stay below half of rate, where the tangent breaks. The b values sum to 0, so a
  // steady level fades away.
  static Filter highPass(double hertz, double rate, double q = M_SQRT1_2) {
    double k = std::tan(M_PI * hertz / rate), all = 1 + k / q + k * k;
    return {1 / all, -2 / all, 1 / all, 2 * (k * k - 1) / all, (1 - k / q + k * k) / all};
  }
  static Filter lowPass(double hertz, double rate, double q = M_SQRT1_2) {
    double k = std::tan(M_PI * hertz / rate), all = 1 + k / q + k * k, b = k * k / all;
    return {b, 2 * b, b, 2 * (k * k - 1) / all, (1 - k / q + k * k) / all};
  }
};

}  // namespace zaro::pack
