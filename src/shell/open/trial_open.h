// The choice of trials, and a stage of the hero trial.
#pragma once

namespace zaro {

struct TrialSelectOpen {
  int moveIndex = 1;  // the card in front: angel trial, gold trial, hero trial, tower
};

struct HeroTryOpen {
  int trial = 0;  // its entry in herotrials_stage_info
};

}  // namespace zaro
