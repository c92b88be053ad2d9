// The trials in their earlier form, which nothing in the game leads to: stages and grades of rising level, and the
// week's rewards.
#pragma once
#include <vector>

#include "features/trials/tries.h"
#include "shell/base_ui.h"

namespace zaro {

class TrialGradesUI : public BaseUI {
 protected:
  struct Grade {
    int64_t level = 0, energy = 0;  // from which level on it is open, and what it costs
    std::string title{};            // without one it tells that level while it is closed
    std::function<void()> enter{};
  };
  void build(const OpenArgs& data, const std::string& title, const std::vector<Grade>& grades, const TriesTexts& texts,
             std::function<Tries()> tries);

 private:
  void addGrade(const Grade& grade, int number, float x);
  Ref<TriesLine> tries_;
};

class CoinTryUI : public TrialGradesUI {
 public:
  void ctor(const OpenArgs& data);
};

class HeroTryUI : public TrialGradesUI {
 public:
  void ctor(const OpenArgs& data);
};

class HeroTryAwardUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
};

}  // namespace zaro
