#include "pack/sounds/loudness.h"

#include <algorithm>

namespace zaro::pack {

static double inLufs(double power) { return -0.691 + 10 * std::log10(std::max(power, 1e-12)); }

// The first filter of BS.1770, for any sample rate.
static Filter headFilter(double rate) {
  double k = std::tan(M_PI * 1681.97 / rate);
  double q = 0.70718;
  double high = std::pow(10, 4 / 20.0);
  double middle = std::sqrt(high);
  double all = 1 + k / q + k * k;
  return {(high + middle * k / q + k * k) / all, 2 * (k * k - high) / all, (high - middle * k / q + k * k) / all,
          2 * (k * k - 1) / all, (1 - k / q + k * k) / all};
}

Loudness::Loudness(int channels, double rate)
    : ears_(size_t(channels), Ear{headFilter(rate), Filter::highPass(38.135, rate, 0.5)}),
      step_(size_t(rate / 10)),
      left_(step_) {}

void Loudness::add(const float* const* samples, size_t count) {
  for (size_t i = 0; i < count; ++i) {
    if (left_ == 0) {
      steps_.push_back(0);
      left_ = step_;
    }
    --left_;
    for (size_t c = 0; c < ears_.size(); ++c) {
      double value = ears_[c].deep.next(ears_[c].head.next(double(samples[c][i])));
      steps_.back() += value * value / double(step_);
    }
  }
}

// The power of every 0.4 s of the sound, which counts as followed by silence when it is shorter.
std::vector<double> Loudness::blocks() const {
  constexpr size_t kSteps = 4;
  std::vector<double> steps = steps_, blocks;
  steps.resize(std::max(steps.size(), kSteps));
  for (size_t i = 0; i + kSteps <= steps.size(); ++i)
    blocks.push_back((steps[i] + steps[i + 1] + steps[i + 2] + steps[i + 3]) / kSteps);
  return blocks;
}

double Loudness::loudest() const { return inLufs(std::ranges::max(blocks())); }

// What is quieter than -70, or 10 less than the rest, is a pause.
double Loudness::whole() const {
  double least = -70, mean = 0;
  for (int turn = 0; turn < 2; ++turn) {
    double sum = 0;
    int count = 0;
    for (double power : blocks()) {
      if (inLufs(power) > least) {
        sum += power;
        ++count;
      }
    }
    mean = count ? sum / count : 0;
    least = std::max(least, inLufs(mean) - 10);
  }
  return inLufs(mean);
}

}  // namespace zaro::pack
