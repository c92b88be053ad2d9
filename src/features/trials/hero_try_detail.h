// One stage of the hero trial before the fight: what it is about, its rewards, its enemies one by one. Opens with
// HeroTryOpen.
#pragma once
#include "features/trials/tries.h"
#include "shell/base_ui.h"
#include "tables/row.h"

namespace zaro {

class HeroTryDetailUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
  void show() override;

 protected:
  void onBackHandler() override;

 private:
  void onRecord();
  void addRewards();
  void addEnemies();
  void addFight();
  void challenge();

  Row tryInfo_;  // of herotrials_stage_info
  Ref<TriesLine> tries_;
};

// What each number of stars brings. Opens with HeroTryOpen.
class HeroTryAwardUI2 : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
};

}  // namespace zaro
