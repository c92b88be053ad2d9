// The gold trial: the day's boss team, the heroes who do best against it, the tries left, and the way to fight and
// rewards.
#pragma once
#include "features/trials/fade_pages.h"
#include "features/trials/tries.h"
#include "shell/base_ui.h"

namespace zaro {

int goldTryStage();  // the stage_info entry of today's boss team

class GoldTryUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);

 private:
  void addPages();
  void addRecommended(FadePages& pages, const Ref<Node>& page);
  void addBossTeam();
  void addButtons();
  void showAwardGlow();
  void onAwardGetted(const int&) { showAwardGlow(); }
  void onRecord();

  int day_ = 0;                 // whose boss is shown
  std::vector<int> recommand_;  // today's recommended heroes
  Ref<TriesLine> tries_;
  Ref<Node> glow_;
};

// All of them. Opens with their npc entries, a vector of numbers.
class GoldTryRecommandUI : public BaseUI {
 public:
  void ctor(const OpenArgs& data);
};

}  // namespace zaro
