// The choice of trials, and a stage of the hero trial.
#pragma once

namespace zaro {

inline constexpr char UI_COIN_LINE[] = "CoinLine";
inline constexpr char UI_HERO_TRAIN[] = "HeroTryTypeUI";
inline constexpr char UI_HERO_TRAIN_DETAIL[] = "HeroTryDetailUI";
inline constexpr char UI_HERO_TRAIN_AWARD[] = "HeroTryAwardUI2";
inline constexpr char UI_HERO_TRY_LINE[] = "HeroTryLine";
inline constexpr char UI_COIN_TRAIN[] = "GoldTryUI";
inline constexpr char UI_COIN_TRAIN_AWARD[] = "GoldTryAwardUI";
inline constexpr char UI_COIN_TRAIN_RECOMMAND[] = "GoldTryRecommandUI";
inline constexpr char UI_TRAIN_SELECT[] = "TryTypeSelectUI";

struct TrialSelectOpen {
  int moveIndex = 1;  // the card in front: angel trial, gold trial, hero trial, tower
};

struct GoldTryOpen {
  bool hasWonGold = false;  // the fight that the player comes from
};

struct HeroTryOpen {
  int trial = 0;  // its entry in herotrials_stage_info
};

}  // namespace zaro
