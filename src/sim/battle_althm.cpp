/*
 * Turns one circular list of numbers into the chances of a battle. Happen, Intn and the weighted
 * choices all draw through Random(), which moves a shared position on by one, so adding, dropping
 * or reordering a single draw can change the outcome of those after it.
 */
#include "sim/battle_althm.h"

#include <algorithm>
#include <random>

#include "sim/battle_log.h"

namespace zaro {

bool BattleAlthm::valid(const std::vector<uint32_t>& urandom) {
  return urandom.size() == MAX_URANDOM_SIZE &&
         std::all_of(urandom.begin(), urandom.end(), [](uint32_t value) { return value < SCALE; });
}

std::vector<uint32_t> BattleAlthm::Urandom() {
  std::random_device device;
  std::vector<uint32_t> urandom(MAX_URANDOM_SIZE);
  for (auto& value : urandom) value = device() % SCALE;
  return urandom;
}

double BattleAlthm::Random() {
  if (++current_ > urandom_.size()) current_ = 1;
  double value = urandom_[current_ - 1] / double(SCALE);
  if (log_) log_->line("Algorithm.Random:current=%.6f,value=%.6f", {double(current_ - 1), value});
  return value;
}

double BattleAlthm::Intn(double n) { return ToInt(Random() * n); }

bool BattleAlthm::Happen(double chance) {
  // A number is spent even for a chance of 0 or 1. A chance of 0.25 gives boundary 2500, which
  // samples 1 to 2500 out of 10000 meet.
  double boundary = ToInt(SCALE * chance);
  double sample = Intn(SCALE) + 1;
  bool happens = sample <= boundary;
  if (log_) log_->line("happen boundary=%.6f, sample=%.6f, re=%s", {boundary, sample, happens});
  return happens;
}

int BattleAlthm::ChoiceWeight(std::span<const double> weights) {
  if (weights.empty()) return -1;
  double total = 0;
  for (double weight : weights) {
    if (weight < 0) return -1;
    total += weight * SCALE;
  }
  double drawn = Intn(total - 1), lower = 0;
  for (size_t i = 0; i < weights.size(); ++i) {
    // Weights 0.25 and 0.75 cover 0 to 2499 and 2500 to 9999; a weight of 0 covers nothing and is
    // never chosen.
    double upper = lower + weights[i] * SCALE;
    if (lower <= drawn && drawn < upper) return int(i);
    lower = upper;
  }
  return -1;
}

std::optional<int> BattleAlthm::Choice(std::span<const double> weights) {
  int chosen = ChoiceWeight(weights);
  return chosen < 0 ? std::nullopt : std::optional(chosen + 1);
}

}  // namespace zaro
