// Screens to try widgets and fights with.
#pragma once
#include "features/trials/hero_try.h"
#include "shell/base_ui.h"

namespace zaro {

// A long list: forty rows of six items.
class TestUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
};

// Its back button starts a fight of the gold trial.
class TestUI2 : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 protected:
  void onBackHandler() override;
};

// The hero trial's cards, as the second war's entry to its bosses would look.
class GuildBattleBossEntryUI : public HeroTryTypeUI {
 public:
  void ctor(const OpenArgs& data) {
    tellsDouble_ = false;
    HeroTryTypeUI::ctor(data);
  }
};

}  // namespace zaro
